// Shows a placeholder for each picture that fails to load, instead of the browser's broken image icon: a grey tile with the picture's
// alternative text or an icon. The picture is retried and replaces the tile as soon as it loads.

/** Distinguishes placeholders from the app's other inline pictures. */
const PLACEHOLDER_PREFIX = 'data:image/svg+xml;charset=missing,'
/** The addresses of the pictures that failed. */
const failedAddresses = new WeakMap<HTMLImageElement, string>()

const ICON =
  '<path fill="none" stroke="#94949c" stroke-width="2" stroke-linejoin="round" d="M-11-8h22v16h-22zM-11 5l7-6 5 4 4-3 6 5M5-4v.1"/>'

/** Creates the grey tile that replaces a missing picture. It has no size of its own, so the browser doesn't distort its content. */
function createTile(text: string): string {
  const content = text
    ? `<text x="50%" y="50%" text-anchor="middle" dominant-baseline="central" font-family="sans-serif" fill="#45454b" style="font-size:min(17px,80vh,${90 / text.length}vw)">${text.replace(/[<>&]/g, '')}</text>`
    : `<style>@media(max-width:60px){path{display:none}}</style><svg x="50%" y="50%" overflow="visible">${ICON}</svg>`
  return (
    PLACEHOLDER_PREFIX +
    encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg"><rect width="100%" height="100%" rx="6" fill="#ececef"/>${content}</svg>`)
  )
}

/** For pictures that only decorate the text over them. */
const EMPTY_PICTURE = `${PLACEHOLDER_PREFIX}${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg"/>')}`

function showPlaceholder(image: HTMLImageElement): void {
  const address = image.getAttribute('src')
  if (!address || address.startsWith(PLACEHOLDER_PREFIX)) return
  failedAddresses.set(image, address)
  // "auto": once the picture has loaded, its own aspect ratio applies.
  image.style.aspectRatio = `auto ${image.alt ? (image.alt.length + 1) / 1.6 : 1}`
  const isDecoration = !image.alt && getComputedStyle(image).position === 'absolute'
  image.src = isDecoration ? EMPTY_PICTURE : createTile(image.alt)
  setTimeout(retry, 10_000, image, 20_000)
}

/**
 * Loads the picture again while the tile stays visible. If that fails, the next try follows after `delay` milliseconds, and the delay
 * doubles each time. Without a delay there is only one try.
 */
function retry(image: HTMLImageElement, delay?: number): void {
  const address = failedAddresses.get(image)
  if (!address || !image.isConnected || !image.src.startsWith(PLACEHOLDER_PREFIX)) return
  const picture = new Image()
  picture.onload = () => {
    if (image.src.startsWith(PLACEHOLDER_PREFIX)) image.src = address
  }
  picture.onerror = () => delay && setTimeout(retry, delay, image, delay * 2)
  picture.src = address
}

export function replaceMissingPictures(): void {
  window.addEventListener('error', ({ target }) => target instanceof HTMLImageElement && showPlaceholder(target), true)
  window.addEventListener('online', () => {
    for (const image of document.images) retry(image)
  })
  // Pictures that failed before this file was loaded.
  for (const image of document.images) if (image.complete && !image.naturalWidth) showPlaceholder(image)
}
