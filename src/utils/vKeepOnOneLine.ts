/**
 * `v-keep-on-one-line` on a line with a large figure: it never breaks, where one would read 25.9 in place of 25.90. In large type it gets as
 * small as it must.
 */
export const vKeepOnOneLine = {
  mounted: (line: HTMLElement) => widths.observe(line),
  updated: fit,
  unmounted: (line: HTMLElement) => widths.unobserve(line),
}

/** In a dialog that isn't open yet a line has no width. */
const widths = new ResizeObserver((lines) => lines.forEach(({ target }) => fit(target as HTMLElement)))

function fit(line: HTMLElement): void {
  line.style.whiteSpace = 'nowrap'
  line.style.zoom = ''
  const { clientWidth, scrollWidth } = line
  if (scrollWidth > clientWidth) line.style.zoom = String(clientWidth / scrollWidth)
}
