// The customer service chat. It greets the user by the name in the address, and has fixed replies for a few questions.
import { createHtmlPage } from './html'

/** `pattern` is a regular expression that recognises the question in the user's text. */
const answers: [question: string, pattern: string, answer: string][] = [
  ['粮款什么时候到账', '粮款|到账|钱', '您同意结算以后，粮款一般在一到三个工作日内打到您本人的银行卡。'],
  ['怎样预约送粮', '预约|送粮', '请在首页点“预约售粮”，选好库点和日期就可以。到库时带上身份证和银行卡。'],
  ['收不到验证码', '验证码', '请先看看手机信号和拦截短信。过一分钟还没有，可以再点一次“获取验证码”。'],
]

/**
 * The direct children of `main` are the chat's bubbles, so the script only appends elements.
 * `.own` moves the user's lines to the right and puts the small 4px corner on that side.
 */
const style = `
  main { display: flex; flex-direction: column; align-items: flex-start; gap: 12px; min-height: calc(100vh - 76px); padding: 16px }
  main > * { max-width: 84%; margin: 0; padding: 10px 14px; border-radius: 4px 16px 16px; background: #fff; text-align: left }
  main > button { border-radius: 20px; color: #2465b8 }
  main > .own { align-self: flex-end; border-radius: 16px 4px 16px 16px; background: #d9e8fa }
  .bar { display: flex; gap: 10px }
  .bar input { flex: 1; min-width: 0; height: 48px; padding: 0 14px; border: 0; border-radius: 12px; background: #f0f0f2; font: inherit }
  .bar button { width: 80px; height: 48px; margin: 0 }`

/**
 * JSON can't hold regular expressions, so the patterns stay strings until `ask` tests them in
 * order. The first match wins: “预约以后多久到账” contains both 到账 and 预约, and gets the answer about the
 * payment. Without a match, two lines follow after 0.5 and 3 seconds. A button sends its own text
 * through `ask`, so a question must match its own pattern and none before it. `textContent` shows
 * typed markup as plain text.
 */
const script = `
  const answers = ${JSON.stringify(answers)}
  const person = new URLSearchParams(location.hash.split('?')[1])
  const chat = document.querySelector('main')
  const addLine = (tag, textContent, properties) => {
    const line = chat.appendChild(Object.assign(document.createElement(tag), { textContent, ...properties }))
    line.scrollIntoView({ block: 'end' })
  }
  const ask = (question) => {
    addLine('p', question, { className: 'own' })
    const match = answers.find(([, pattern]) => new RegExp(pattern).test(question))
    if (match) return setTimeout(addLine, 500, 'p', match[2])
    setTimeout(addLine, 500, 'p', '正在为您转接人工客服，请稍等。')
    setTimeout(addLine, 3000, 'p', '您好，我是客服王芳。您的问题我记下了，今天之内给您回电话，请保持手机畅通。')
  }
  addLine('p', (person.get('realName') || '') + '您好，这里是在线客服。您想问什么？')
  for (const [question] of answers) addLine('button', question, { onclick: () => ask(question) })

  const form = document.querySelector('form')
  form.onsubmit = (event) => {
    event.preventDefault()
    const question = form.question.value.trim()
    form.reset()
    if (question) ask(question)
  }`

/**
 * `main` starts empty, because the script adds the greeting and the buttons. The script reads the
 * input as `form.question`, so its name must stay.
 */
export const customerServicePage = createHtmlPage(
  '在线客服',
  `<main></main>
<form class="bar"><input name="question" placeholder="请输入您的问题" aria-label="您的问题"><button>发送</button></form>`,
  { style, script },
)
