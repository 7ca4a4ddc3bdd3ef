// The signing page of the electronic-signature service.
import { escapeHtml, createHtmlPage, createPlaceholderPage } from './html'
import type { StoredDocument } from './documents'

/**
 * Both states of the page share these styles: `.paper` and `.bar` belong to the open document,
 * `.done` to the signed one. The heading has no outline because the script focuses it, not the
 * user.
 */
const style = `
  header { padding: 14px 20px; background: #1b6fd8; color: #fff; font-size: 16px }
  .paper .text { text-indent: 2em }
  .signature-box { display: inline-block; margin-top: 20px; padding: 6px 18px; border: 2px dashed #1b6fd8; border-radius: 6px;
    color: #1b6fd8; font: 26px/1.5 KaiTi, STKaiti, cursive }
  .bar button { background: #1b6fd8 }
  .done { padding: 26% 32px 0; text-align: center }
  .done h1 { outline: 0 }
  .done svg { width: 84px; fill: none; stroke: #23803a; stroke-width: 4; stroke-linecap: round; stroke-linejoin: round }
  .error { margin: 8px 0 0; color: #c10a1a; text-align: center }`

/**
 * Runs in both states, so `?.` skips the element that the current state lacks. The button stays
 * disabled during the request, which prevents a second submission. After a success the reload
 * fetches the page again, now for the signed document. A failed connection or an answer that isn't
 * JSON becomes `undefined` and leads to the general error text.
 */
const script = `
  // Moves the focus to the heading, so that screen readers announce the success.
  document.querySelector('.done h1')?.focus()
  const button = document.querySelector('.bar button')
  button?.addEventListener('click', async () => {
    button.disabled = true
    button.textContent = '正在提交…'
    const result = await fetch(location.href, { method: 'POST' }).then((response) => response.json()).catch(() => undefined)
    if (result?.success) return location.reload()
    button.disabled = false
    button.textContent = '同意并签署'
    button.focus()
    document.querySelector('.error').textContent = result?.message ?? '网络连接不上，请再试一次'
  })`

/**
 * `tabindex="-1"` lets the script focus the heading without adding it to the tab order.
 */
const createSignedPage = ({ title, signedOn }: StoredDocument) => `<main class="done">
  <svg viewBox="0 0 48 48"><circle cx="24" cy="24" r="20"/><path d="m15 24.5 6.5 6.500 12-13"/></svg>
  <h1 tabindex="-1">签署成功</h1>
  <p>《${escapeHtml(title)}》已于${signedOn}完成签署。</p>
  <p class="note">请返回Tillmora继续操作。</p>
</main>`

/**
 * The empty `role="alert"` paragraph is there from the start, so that screen readers announce the
 * text that the script puts in later.
 */
const createDocumentPage = ({ title, paragraphs, signer, party = '乙方' }: StoredDocument) => `<header>电子签章平台 · 待签署文件</header>
<main class="paper">
  <h1>${escapeHtml(title)}</h1>
  ${paragraphs.map((text) => `<p class="text">${escapeHtml(text)}</p>`).join('\n  ')}
  <div>${party}（签字）<br><span class="signature-box">${escapeHtml(signer)}</span></div>
</main>
<div class="bar"><button>同意并签署</button><p class="error" role="alert"></p></div>`

/**
 * `signedOn` alone decides between the two states. Without a document, the page asks the user to
 * start again.
 */
export const createSigningPage = (document?: StoredDocument) =>
  document
    ? createHtmlPage('电子签章平台', document.signedOn ? createSignedPage(document) : createDocumentPage(document), { style, script })
    : createPlaceholderPage('签署链接已失效', '请返回Tillmora，重新发起签署。')
