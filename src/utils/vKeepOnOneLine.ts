/**
 * `v-keep-on-one-line` keeps a large number on one line, because a line break could turn 25.90 into 25.9. If the phone enlarges text, the
 * line is shrunk until it fits.
 */
export const vKeepOnOneLine = {
  mounted: (line: HTMLElement) => widthObserver.observe(line),
  updated: fitLine,
  unmounted: (line: HTMLElement) => widthObserver.unobserve(line),
}

/** Fits a line again when its width changes, for example when its dialog opens: before, the width is 0. */
const widthObserver = new ResizeObserver((entries) => entries.forEach(({ target }) => fitLine(target as HTMLElement)))

function fitLine(line: HTMLElement): void {
  line.style.whiteSpace = 'nowrap'
  line.style.zoom = ''
  const { clientWidth, scrollWidth } = line
  if (scrollWidth > clientWidth) line.style.zoom = String(clientWidth / scrollWidth)
}
