// Creates the HTML of pages outside the app, in a common style. They load nothing from other sites.
import { RawResponse } from '../core'

/**
 * Turns each special character into its decimal reference, for example < into &#60;. A single pass
 * means that the inserted ampersands are not escaped again. The result fits in text and in
 * attributes with either kind of quote.
 */
export const escapeHtml = (text: string) => text.replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`)

/**
 * Comes before the page's own style, which can therefore override it with equally specific rules.
 */
const baseStyle = `
  * { box-sizing: border-box }
  body { margin: 0; background: #f4f4f5; color: #1d1d1f; font: 17px/1.7 -apple-system, Roboto, 'Helvetica Neue', Arial, 'PingFang SC', 'Noto Sans SC', sans-serif }
  h1 { margin: 0 0 18px; font-size: 22px; line-height: 1.4 }
  h2 { margin: 26px 0 6px; font-size: 18px }
  p { margin: 0 0 10px }
  button { font: inherit; border: 0 }
  .note { color: #6d6d73; font-size: 15px }
  .paper { max-width: 720px; margin: 12px auto; padding: 28px 20px; background: #fff; box-shadow: 0 1px 6px rgb(0 0 0 / 12%) }
  .paper h1 { text-align: center }
  .notice { padding: 34% 32px 0; text-align: center }
  .notice svg { width: 72px; fill: none; stroke: #b97700; stroke-width: 3; stroke-linecap: round; stroke-linejoin: round }
  .bar { position: sticky; bottom: 0; padding: 12px 16px calc(12px + env(safe-area-inset-bottom)); background: #fff;
    box-shadow: 0 -1px 6px rgb(0 0 0 / 8%) }
  .bar button { display: block; width: 100%; max-width: 688px; height: 50px; margin: 0 auto; border-radius: 12px;
    background: #d80c1e; color: #fff; font-size: 19px }
  .bar button:active { opacity: .7 }
  .bar button:disabled { opacity: .5 }`

/**
 * Escapes the title alone; body, style and script are inserted as they are, so callers must escape
 * the values they put into them. As a module, the script runs after the document is parsed and can
 * query its elements at once. An empty script adds no tag.
 */
export const createHtmlPage = (title: string, body: string, { style = '', script = '' } = {}) =>
  new RawResponse(
    'text/html; charset=utf-8',
    `<!doctype html>
<html lang="zh-CN">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${escapeHtml(title)}</title>
<style>${baseStyle}${style}</style>
</head>
<body>
${body}
${script && `<script type="module">${script}</script>`}
</body>
</html>`,
  )

/**
 * The lines of length 0.1 appear as dots, because the notice style gives strokes round ends.
 */
const windowIcon = '<rect x="6" y="9" width="36" height="30" rx="4"/><path d="M6 18h36M12 13.5h.1M17 13.5h.1M15 27h18M15 32h11"/>'

/**
 * Escapes both texts itself, so pass them as plain text.
 */
export const createNoticeHtml = (title: string, text: string) => `<main class="notice">
  <svg viewBox="0 0 48 48">${windowIcon}</svg>
  <h1>${escapeHtml(title)}</h1>
  <p class="note">${escapeHtml(text)}</p>
</main>`

/** A placeholder for another company's site. */
export const createPlaceholderPage = (title: string, text: string) => createHtmlPage(title, createNoticeHtml(title, text))
