// Articles and notices are written elsewhere. Before they are shown they lose whatever a text doesn't need.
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

/** How a text looks. What moves it out of its place could lie over the app and speak for it. */
const look =
  /^(color|background|font|text|line|letter|word|white-space|vertical|list|border|padding|margin|width|height|max|min|display|float|clear|table|object|aspect|overflow|box)/

function keepInPlace({ style }: HTMLElement): void {
  for (const name of [...style]) {
    if (!look.test(name) || (name.startsWith('margin') && style.getPropertyValue(name).includes('-'))) style.removeProperty(name)
  }
}

function clean(html: string | null | undefined): HTMLElement {
  const text = DOMPurify.sanitize(html ?? '', { ALLOWED_TAGS, ALLOWED_ATTR, ALLOW_DATA_ATTR: false })
  const { body } = new DOMParser().parseFromString(text, 'text/html')
  // A link opens beside the app, not in its place.
  for (const link of body.querySelectorAll('a')) {
    link.target = '_blank'
    link.rel = 'noopener noreferrer'
  }
  body.querySelectorAll<HTMLElement>('[style]').forEach(keepInPlace)
  return body
}

export const cleanHtml = (html: string | null | undefined): string => clean(html).innerHTML

/** Clean, with pictures and blocks made for a wider screen fitted into the phone's. */
export function formatRichText(html: string | null | undefined): string {
  const text = clean(html)
  for (const block of text.querySelectorAll<HTMLElement>('[style]')) {
    const { style } = block
    if (!style.width && !style.minWidth && !style.maxWidth) continue
    style.width = style.minWidth = ''
    style.maxWidth = '100%'
  }
  for (const picture of text.querySelectorAll('img')) {
    picture.removeAttribute('width')
    picture.removeAttribute('height')
    picture.setAttribute('style', 'max-width:100%;height:auto;display:block;margin-top:0;margin-bottom:10px;')
  }
  return text.innerHTML
}
