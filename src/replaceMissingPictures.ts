// In poor signal pictures stay away. A quiet tile stands for each instead of the browser's broken frame, with the words of
// those that are to be read, and the picture comes as soon as it can be had.

const MARK = 'data:image/svg+xml;charset=missing,'
const missing = new WeakMap<HTMLImageElement, string>()

const ICON =
  '<path fill="none" stroke="#94949c" stroke-width="2" stroke-linejoin="round" d="M-11-8h22v16h-22zM-11 5l7-6 5 4 4-3 6 5M5-4v.1"/>'

/** The tile has no size of its own, so that nothing in it is stretched with the place that it fills. */
function tile(words: string): string {
  const content = words
    ? `<text x="50%" y="50%" text-anchor="middle" dominant-baseline="central" font-family="sans-serif" fill="#45454b" style="font-size:min(17px,80vh,${90 / words.length}vw)">${words.replace(/[<>&]/g, '')}</text>`
    : `<style>@media(max-width:60px){path{display:none}}</style><svg x="50%" y="50%" overflow="visible">${ICON}</svg>`
  return (
    MARK +
    encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg"><rect width="100%" height="100%" rx="6" fill="#ececef"/>${content}</svg>`)
  )
}

/** What only adorns the text over it leaves nothing behind. */
const NOTHING = `${MARK}${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg"/>')}`

function standIn(image: HTMLImageElement): void {
  const address = image.getAttribute('src')
  if (!address || address.startsWith(MARK)) return
  missing.set(image, address)
  // The picture's own, once it is there.
  image.style.aspectRatio = `auto ${image.alt ? (image.alt.length + 1) / 1.6 : 1}`
  image.src = !image.alt && getComputedStyle(image).position === 'absolute' ? NOTHING : tile(image.alt)
  setTimeout(tryAgain, 10_000, image, 20_000)
}

/** The tile stays until the picture is there. With `wait` it is asked for on and on, less and less often. */
function tryAgain(image: HTMLImageElement, wait?: number): void {
  const address = missing.get(image)
  if (!address || !image.isConnected || !image.src.startsWith(MARK)) return
  const picture = new Image()
  picture.onload = () => {
    if (image.src.startsWith(MARK)) image.src = address
  }
  picture.onerror = () => wait && setTimeout(tryAgain, wait, image, wait * 2)
  picture.src = address
}

export function replaceMissingPictures(): void {
  window.addEventListener('error', ({ target }) => target instanceof HTMLImageElement && standIn(target), true)
  window.addEventListener('online', () => {
    for (const image of document.images) tryAgain(image)
  })
  // Pictures that had failed before this was there.
  for (const image of document.images) if (image.complete && !image.naturalWidth) standIn(image)
}
