// The gateway's viewer for contracts. The query value `file` is the address of the contract.
import { createHtmlPage } from './html'

/**
 * The `.wait` bars stand in for lines of text during loading. The minimum size of `.signature b`
 * keeps the space for the signature free while the contract is unsigned.
 */
const style = `
  .paper { min-height: 60vh }
  .paper .text { text-indent: 2em }
  .paper .party { margin-bottom: 2px; font-weight: 600 }
  .wait { height: 14px; margin: 18px 0; border-radius: 7px; background: #ededf0 }
  .signature { display: flex; align-items: center; justify-content: space-between; margin-top: 34px }
  .signature b { display: block; min-width: 7em; min-height: 44px; font: 28px/44px KaiTi, STKaiti, cursive; text-indent: .3em }
  .seal { display: grid; place-content: center; flex: none; box-sizing: border-box; width: 110px; height: 110px; padding: 0 15px; border: 3px solid #d80c1e; border-radius: 50%;
    color: #d80c1e; font-size: 13px; line-height: 1.4; text-align: center; text-wrap: balance; transform: rotate(-9deg); opacity: .8 }
  .seal i { font: 26px/1 serif }`

/**
 * `show` adds `as=text` to the contract's address: `/a` becomes `/a?as=text`, and `/a?id=5`
 * becomes `/a?id=5&as=text`. An answer without data throws its message, which the user sees;
 * connection and JSON errors get a general text instead. The seal belongs to the party that isn't
 * signing: “甲方：某某粮食贸易有限公司” is cut to 某某粮食贸易, and a name needs more than four characters to count.
 * The button shows only for an unsigned contract with `showAssignBtn=1`, and leaves the navigation
 * to the parent window.
 */
const script = `
  const query = new URLSearchParams(location.search)
  const paper = document.querySelector('.paper')
  const addElement = (tag, text, parent = paper) => {
    const element = parent.appendChild(document.createElement(tag))
    element.textContent = text
    return element
  }

  async function show() {
    const file = query.get('file') ?? ''
    const response = await fetch(file + (file.includes('?') ? '&' : '?') + 'as=text')
    const { data, message } = await response.json()
    if (!data) throw new Error(message)
    paper.replaceChildren()
    addElement('h1', data.title)
    for (const text of data.paragraphs) addElement('p', text).className = /^[甲乙]方：/.test(text) ? 'party' : 'text'
    const signature = addElement('div', '')
    signature.className = 'signature'
    const signerBox = addElement('div', (data.party ?? '乙方') + '（签字）', signature)
    addElement('b', data.signedOn ? data.signer : '', signerBox)
    addElement('span', data.signedOn ?? '', signerBox)
    const otherParty = new RegExp(data.party === '甲方' ? '^乙方[^：]*：(.+)' : '^甲方[^：]*：(.+)')
    const sealOwner = data.paragraphs.map((text) => otherParty.exec(text)?.[1].replace(/有限公司.*/, '')).find((name) => name?.length > 4)
    const seal = addElement('div', sealOwner ?? 'Varrow粮食集团', signature)
    seal.className = 'seal'
    addElement('i', '★', seal)
    addElement('span', '合同专用章', seal)
    document.querySelector('.bar').hidden = !!data.signedOn || query.get('showAssignBtn') !== '1'
  }
  show().catch((error) => {
    paper.replaceChildren()
    addElement('p', error instanceof TypeError || error instanceof SyntaxError ? '文件打不开，请稍后再试' : error.message)
  })

  document.querySelector('.bar button').addEventListener('click', () => {
    const route = decodeURIComponent(query.get('redirect') ?? '')
    parent.postMessage({ type: 'open', route }, '*')
  })`

/**
 * The nine bars stay until `show` has the contract or an error to put in their place. The button's
 * bar starts hidden, so that nobody can press it before the contract's state is known.
 */
export const viewerPage = createHtmlPage(
  '查看文件',
  `<main class="paper">${'<div class="wait"></div>'.repeat(9)}</main>
<div class="bar" hidden><button>签署</button></div>`,
  { style, script },
)
