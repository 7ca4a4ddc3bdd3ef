// Plays what a phone has and a browser doesn't: text messages at the top of the screen,
// and a sheet that asks for the outcome where a maker's plug-in would do its work.
;(() => {
  const style = document.createElement('style')
  style.textContent = `
    .sandbox-note{position:fixed;z-index:99999;top:10px;left:50%;transform:translateX(-50%);width:min(92%,440px);box-sizing:border-box;
      padding:12px 16px;border-radius:16px;background:rgba(250,250,250,.96);color:#111;font:16px/1.45 system-ui,sans-serif;
      box-shadow:0 8px 30px rgba(0,0,0,.25);animation:sandbox-in .25s}
    .sandbox-note small{display:block;color:#555;margin-bottom:2px}
    .sandbox-sheet{position:fixed;z-index:99998;inset:0;background:rgba(0,0,0,.5);display:flex;flex-direction:column;justify-content:flex-end;align-items:center}
    .sandbox-sheet>div{width:100%;max-width:480px;box-sizing:border-box;padding:20px 16px calc(16px + env(safe-area-inset-bottom));
      border-radius:20px 20px 0 0;background:#fff;font:17px/1.5 system-ui,sans-serif;animation:sandbox-up .2s}
    .sandbox-sheet p{margin:0 0 14px;text-align:center;color:#333}
    .sandbox-sheet button{display:block;width:100%;min-height:50px;margin-top:10px;border:0;border-radius:12px;background:#f2f3f5;font:inherit}
    @keyframes sandbox-in{from{opacity:0;transform:translate(-50%,-30px)}}
    @keyframes sandbox-up{from{transform:translateY(100%)}}`
  document.head.append(style)

  function note({ phone, text }) {
    const box = document.createElement('div')
    box.className = 'sandbox-note'
    const head = document.createElement('small')
    head.textContent = `短信 · 发送至 ${phone}`
    box.append(head, text)
    document.body.append(box)
    const gone = () => box.remove()
    box.addEventListener('click', gone)
    setTimeout(gone, 12000)
  }

  const plainFetch = window.fetch.bind(window)
  window.fetch = async (...call) => {
    const response = await plainFetch(...call)
    const messages = response.headers.get('x-sandbox-messages')
    if (messages) JSON.parse(decodeURIComponent(messages)).forEach(note)
    return response
  }

  /** Asks which outcome to play; `choices` maps a label to a value. */
  function ask(title, choices) {
    return new Promise((resolve) => {
      const sheet = document.createElement('div')
      sheet.className = 'sandbox-sheet'
      const box = document.createElement('div')
      const line = document.createElement('p')
      line.textContent = title
      box.append(line)
      for (const [label, value] of Object.entries(choices)) {
        const button = document.createElement('button')
        button.textContent = label
        button.addEventListener('click', () => {
          sheet.remove()
          resolve(value)
        })
        box.append(button)
      }
      sheet.append(box)
      document.body.append(sheet)
    })
  }

  window.tillmoraSandbox = { ask }
})()
