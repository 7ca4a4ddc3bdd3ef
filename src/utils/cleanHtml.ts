// Removes scripts, forms and unsafe styles from articles and notices, which are written outside the app.
import DOMPurify from 'dompurify'

// prettier-ignore
const ALLOWED_TAGS = [
  'a', 'b', 'blockquote', 'br', 'caption', 'center', 'code', 'col', 'colgroup', 'dd', 'del', 'div', 'dl', 'dt', 'em', 'figcaption',
  'figure', 'font', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'hr', 'i', 'img', 'ins', 'li', 'ol', 'p', 'pre', 'q', 's', 'section',
  'small', 'span', 'strike', 'strong', 'sub', 'sup', 'table', 'tbody', 'td', 'tfoot', 'th', 'thead', 'tr', 'u', 'ul', 'video',
]
// prettier-ignore
const ALLOWED_ATTR = [
  'align', 'alt', 'bgcolor', 'border', 'cellpadding', 'cellspacing', 'color', 'colspan', 'controls', 'face', 'height', 'href',
  'poster', 'rowspan', 'size', 'span', 'src', 'start', 'style', 'title', 'valign', 'width',
]

/** Allowed CSS properties. Others, such as `position`, could place an article's text over the app's own buttons. */
const allowedStyles =
  /^(color|background|font|text|line|letter|word|white-space|vertical|list|border|padding|margin|width|height|max|min|display|float|clear|table|object|aspect|overflow|box)/

function removeUnsafeStyles({ style }: HTMLElement): void {
  for (const name of [...style]) {
    if (!allowedStyles.test(name) || (name.startsWith('margin') && style.getPropertyValue(name).includes('-'))) style.removeProperty(name)
  }
}

function parseSafeHtml(html: string | null | undefined): HTMLElement {
  const safeHtml = DOMPurify.sanitize(html ?? '', { ALLOWED_TAGS, ALLOWED_ATTR, ALLOW_DATA_ATTR: false })
  const { body } = new DOMParser().parseFromString(safeHtml, 'text/html')
  // Links open in a new window; otherwise the linked page would replace the app.
  for (const link of body.querySelectorAll('a')) {
    link.target = '_blank'
    link.rel = 'noopener noreferrer'
  }
  body.querySelectorAll<HTMLElement>('[style]').forEach(removeUnsafeStyles)
  return body
}

export const cleanHtml = (html: string | null | undefined): string => parseSafeHtml(html).innerHTML

/** Like `cleanHtml`, and also fits wide pictures and blocks into the phone's screen. */
export function formatRichText(html: string | null | undefined): string {
  const body = parseSafeHtml(html)
  for (const block of body.querySelectorAll<HTMLElement>('[style]')) {
    const { style } = block
    if (!style.width && !style.minWidth && !style.maxWidth) continue
    style.width = style.minWidth = ''
    style.maxWidth = '100%'
  }
  for (const picture of body.querySelectorAll('img')) {
    picture.removeAttribute('width')
    picture.removeAttribute('height')
    picture.setAttribute('style', 'max-width:100%;height:auto;display:block;margin-top:0;margin-bottom:10px;')
  }
  return body.innerHTML
}
