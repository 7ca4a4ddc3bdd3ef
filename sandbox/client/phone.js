// Simulates phone features in the browser: SMS messages at the top of the screen, and native plug-ins. Each plug-in opens a
// sheet on which the user selects its result. "?system=android" or "?system=ios" in the address simulates the installed app.
;(() => {
  // Messages have a higher z-index (99999) than sheets (8500), so an SMS stays visible while a
  // sheet is open. The sandbox-in animation repeats the -50% shift because an animated transform
  // replaces the one that centres the message.
  const style = document.createElement('style')
  style.textContent = `
    .sandbox-note{position:fixed;z-index:99999;top:10px;left:50%;transform:translateX(-50%);width:min(92%,440px);box-sizing:border-box;
      padding:12px 16px;border-radius:16px;background:#fff;color:#111;font:16px/1.45 -apple-system,Roboto,Arial,'PingFang SC',sans-serif;
      box-shadow:0 8px 30px rgba(0,0,0,.25);animation:sandbox-in .25s}
    .sandbox-note small{display:block;color:#555;margin-bottom:2px}
    .sandbox-sheet{position:fixed;z-index:8500;inset:0;background:rgba(0,0,0,.35);display:flex;flex-direction:column;justify-content:flex-end;align-items:center}
    .sandbox-sheet>div{width:100%;max-width:480px;box-sizing:border-box;padding:20px 16px calc(16px + env(safe-area-inset-bottom));
      border-radius:20px 20px 0 0;background:#fff;font:17px/1.5 -apple-system,Roboto,Arial,'PingFang SC',sans-serif;animation:sandbox-up .2s}
    .sandbox-sheet p{margin:0 0 14px;text-align:center;color:#333;overflow-wrap:anywhere}
    .sandbox-sheet button{display:block;width:100%;min-height:50px;margin-top:10px;border:0;border-radius:12px;background:#f2f3f5;font:inherit}
    .sandbox-one-tap{position:relative;text-align:center}
    .sandbox-one-tap img{display:block;width:64px;margin:8px auto}
    .sandbox-one-tap b{display:block;font-size:30px;letter-spacing:1px}
    .sandbox-one-tap small{display:block;margin-bottom:20px;color:#666}
    .sandbox-one-tap .sandbox-main{border-radius:25px;color:#fff;font-weight:600}
    .sandbox-one-tap .sandbox-other{background:none}
    .sandbox-one-tap .sandbox-outcome{margin:0;color:#666;font-size:15px}
    .sandbox-one-tap .sandbox-close{position:absolute;top:4px;right:4px;width:48px;margin:0;background:none;
      font-size:28px;line-height:1}
    .sandbox-one-tap label{display:flex;gap:10px;margin-top:12px;color:#3c3b3b;font-size:14px;text-align:left}
    .sandbox-one-tap input{flex:none;width:22px;height:22px;margin:0;accent-color:#d80c1e}
    @keyframes sandbox-in{from{opacity:0;transform:translate(-50%,-30px)}}
    @keyframes sandbox-up{from{transform:translateY(100%)}}`
  document.head.append(style)

  /** Elements that a displayed SMS must not cover, because the user needs them next. */
  const tappableSelector = 'a, button, input, textarea, [role=button], [role=checkbox], .van-cell--clickable'

  /** Finds a vertical position below the page's title where an SMS covers nothing that can be tapped. Returns 10 if there is none. */
  function findFreeTop(currentTop, height) {
    // Inert and invisible elements are left out, since the user can't tap them and they would
    // needlessly block positions.
    const targets = [...document.querySelectorAll(tappableSelector)]
      .filter((element) => !element.closest('[inert], .sandbox-note') && element.checkVisibility())
      .map((element) => element.getBoundingClientRect())
    // Compares vertical positions only. With top 100 and height 60, a target from 165 to 200 is
    // clear of the message, but one from 150 to 190 isn't, even if it is far to the side.
    const isFree = (top) => targets.every((target) => target.bottom < top || target.top > top + height)
    // Keeps the message still as long as its place remains free. On the first call `currentTop` is
    // NaN, because the box has no top style yet, so the search below runs.
    if (currentTop && isFree(currentTop)) return currentTop
    const title = document.querySelector('.page--top h1')?.getBoundingClientRect().bottom ?? 0
    // Tries positions in steps of 8 pixels while the whole message fits in the window. If the
    // title ends at 56, it tries 64, 72, 80 and so on.
    for (let top = title + 8; top + height < innerHeight; top += 8) if (isFree(top)) return top
    return 10
  }

  function showMessage({ phone, text }) {
    const box = document.createElement('div')
    box.className = 'sandbox-note'
    const head = document.createElement('small')
    head.textContent = `短信 · 发送至 ${phone}`
    box.append(head, text)
    document.body.append(box)
    // The box must already be in the document here, because `offsetHeight` is 0 for a detached
    // element and any gap would then seem large enough.
    const updatePosition = () => (box.style.top = `${findFreeTop(parseFloat(box.style.top), box.offsetHeight)}px`)
    updatePosition()

    // A message with a code disappears when the code has been typed, any other message at the next tap.
    const code = /验证码(\d+)/.exec(text)?.[1]
    // For a text with 验证码4821, the code is '4821', and the message closes once a field's whole
    // value equals it. Typing '482' leaves it open.
    const event = code ? 'input' : 'click'
    const onEvent = ({ target }) => (!code || target.value === code) && close()
    // The page can change while the message is displayed, so its position is checked again every
    // 400 ms. After 12 seconds the message closes by itself.
    const positionTimer = setInterval(updatePosition, 400)
    const closeTimer = setTimeout(close, 12000)
    // Every way of closing ends here, so that no timer or listener outlives the box. The listener
    // is only removed if the capture flag is the same as when it was added.
    function close() {
      clearInterval(positionTimer)
      clearTimeout(closeTimer)
      removeEventListener(event, onEvent, true)
      box.remove()
    }
    // Listening on the window in the capture phase notices the event even if the page stops its
    // propagation further down.
    addEventListener(event, onEvent, true)
    box.addEventListener('click', close)
  }

  // Keeps the browser's own fetch before it is replaced, bound to the window because it fails with
  // another receiver. The plug-ins below use it for their own requests, which therefore bypass the
  // message display.
  const plainFetch = window.fetch.bind(window)
  window.fetch = async (...call) => {
    const response = await plainFetch(...call)
    const messages = response.headers.get('x-sandbox-messages')
    // The header holds a URI-encoded JSON list of messages, since header values can't carry
    // Chinese text directly. Only the header is read, so the app can still consume the response's
    // body.
    if (messages) JSON.parse(decodeURIComponent(messages)).forEach(showMessage)
    return response
  }

  function createElement(tag, properties, ...children) {
    const node = Object.assign(document.createElement(tag), properties)
    node.append(...children)
    return node
  }

  const createButton = (textContent, onclick, properties) => createElement('button', { textContent, onclick, ...properties })

  /** Opens a bottom sheet. `createContent` gets a function that closes the sheet; the promise resolves with that function's argument. */
  function openSheet(className, createContent) {
    return new Promise((resolve) => {
      const previousFocus = document.activeElement
      const sheet = createElement('div', { className: 'sandbox-sheet' })
      // Removes the sheet, returns the focus to where it was and only then resolves, so the caller
      // continues with the page restored. A second call can't change the result, because a promise
      // settles once.
      const choose = (value) => {
        sheet.remove()
        previousFocus.focus({ preventScroll: true })
        resolve(value)
      }
      const box = createElement(
        'div',
        { className, role: 'dialog', ariaModal: 'true', ariaLabel: '手机', tabIndex: -1 },
        ...createContent(choose),
      )
      sheet.append(box)
      document.body.append(sheet)
      // A div can take the focus only because of its tabIndex of -1, and only once it is in the
      // document.
      box.focus()
    })
  }

  /** Asks the user which result to simulate. `choices` maps each button's label to its value. */
  const ask = (title, choices) =>
    openSheet('', (choose) => [
      createElement('p', { textContent: title }),
      ...Object.entries(choices).map(([label, value]) => createButton(label, () => choose(value))),
    ])

  async function askToShare(title) {
    // Cancelling rejects the promise, as a cancelled `navigator.share` does. WeChat's `share`
    // below relies on the same behaviour.
    if (!(await ask(title, { 分享: true, 取消: false }))) throw new Error('cancelled')
  }
  // Most desktop browsers can't share, so simulate it.
  navigator.share ??= ({ text, url }) => askToShare(`${text}\n${url}`)

  /** The simulated user's phone number. It starts with 199, because the sandbox treats such users as verified farmers. */
  function getOwnNumber() {
    const savedNumber = /sandbox-phone=(\d+)/.exec(document.cookie)?.[1]
    // Appends the first eight decimals of a random number, padded with zeros if there are fewer:
    // 0.5 gives 199 and 50000000, so the number always has 11 digits.
    const number = savedNumber ?? `199${String(Math.random()).slice(2, 10).padEnd(8, '0')}`
    // Writing the cookie on every call renews its lifetime of 365 days. Thanks to it, one-tap
    // sign-in and WeChat report the same number, also after a reload.
    document.cookie = `sandbox-phone=${number};max-age=31536000;path=/`
    return number
  }

  // Does nothing until `getLoginToken` stores the function that closes its sheet, so
  // `quitLoginPage` may also be called when no sheet was opened.
  let closeOneTap = () => {}

  const Plugins = {
    OneTapSignIn: {
      async setAuthSDKInfo() {},
      async userControlAuthPageCancel() {},
      accelerateLoginPage: async () => ({ code: '600000' }),
      quitLoginPage: async () => closeOneTap(),
      async showToast({ text }) {
        const toast = createElement('div', { className: 'toast', textContent: text })
        document.body.append(toast)
        setTimeout(() => toast.remove(), 2500)
      },
      // Reports through a callback because one sheet yields several results, such as repeated taps
      // on the sign-in button. The buttons only send codes; the sheet stays open until the app
      // calls `quitLoginPage`.
      getLoginToken({ uiConfig: { logo, navigationBar, loginButton, otherLogin, agreements } }, sendResult) {
        const number = getOwnNumber()
        const agreeCheckbox = createElement('input', { type: 'checkbox' })
        // Puts a separator before each link, as the links follow the operator's own terms: two
        // agreements read 条款》和《A》、《B》. There are separators for three agreements, so a fourth
        // needs another entry.
        const links = agreements.flatMap(({ name, url }, index) => [
          ['和', '、', '、'][index],
          createElement('a', { href: url, target: '_blank', textContent: `《${name}》` }),
        ])
        const signIn = () => {
          // Every tap reports the state of the checkbox, but the token follows only if it is
          // checked. Otherwise the sheet remains, and the user can check the box and tap again.
          sendResult({ code: '700002', isChecked: agreeCheckbox.checked })
          if (agreeCheckbox.checked) sendResult({ code: '600000', token: `sandbox-${number}` })
        }
        openSheet('sandbox-one-tap', (choose) => {
          closeOneTap = choose
          return [
            createButton('×', () => sendResult({ code: '700000' }), { className: 'sandbox-close', ariaLabel: '关闭' }),
            createElement('p', { textContent: navigationBar.title.text }),
            createElement('img', { src: `/${logo.path}`, alt: '' }),
            createElement('b', { textContent: number.replace(/(\d{3})\d{4}/, '$1****') }),
            createElement('small', { textContent: '中国移动提供认证服务' }),
            createButton(loginButton.text, signIn, { className: 'sandbox-main', style: `background:${loginButton.color}` }),
            createButton(otherLogin.text, () => sendResult({ code: '700001' }), { className: 'sandbox-other' }),
            createButton('试一试：没有移动网络', () => sendResult({ code: '600008' }), { className: 'sandbox-other sandbox-outcome' }),
            createElement('label', {}, agreeCheckbox, createElement('span', {}, '我已阅读并同意《中国移动认证服务条款》', ...links)),
          ]
        })
        // `openSheet` builds the sheet synchronously, so it is already on the screen when the app
        // receives this result.
        sendResult({ code: '600001' })
        addEventListener('popstate', () => sendResult({ code: '700011' }), { once: true })
      },
    },

    FaceCheck: {
      getMetaInfo: async () => ({ metaInfo: '{"deviceType":"sandbox"}' }),
      async verify({ certifyId }) {
        const code = await ask('人脸识别：选择结果', { 识别通过: 1000, 刷脸失败: 2006, 中途退出: 1003, 网络错误: 2002 })
        // Only a failed face check is reported to the sandbox's server. The request is awaited, so
        // it has finished before the app receives the code and can ask for the outcome.
        if (code === 2006) await plainFetch('/gw/sandbox/failed-face', { method: 'POST', body: JSON.stringify({ certifyId }) })
        return { code }
      },
    },

    WeChat: {
      login: async () => ({ code: `sandbox-${getOwnNumber()}` }),
      async getPhoneNumber() {
        const allowed = await ask(`微信：允许获取您的手机号 ${getOwnNumber()}？`, { 允许: true, 拒绝: false })
        // A refusal is a normal result with another `errMsg`, not an exception, so callers have to
        // check the text. `requestPayment` below differs: cancelling it throws.
        if (!allowed) return { errMsg: 'getPhoneNumber:fail user deny' }
        return { errMsg: 'getPhoneNumber:ok', encryptedData: `sandbox-${getOwnNumber()}`, iv: 'sandbox' }
      },
      launchMiniProgram: async ({ path }) => ask(`微信小程序已打开：${path}`, { 返回Tillmora: undefined }),
      async requestPayment(order) {
        if (!(await ask('微信支付：确认支付？', { 支付: true, 取消: false }))) throw new Error('cancelled')
        // The token is stored as JSON text, so it has to be parsed, or its quotation marks would
        // end up in the header. The headers are set here because this request doesn't pass through
        // the app's own code.
        const token = JSON.parse(localStorage.getItem('token') ?? '""')
        const headers = { 'content-type': 'application/json', 'x-access-token': token }
        await plainFetch('/gw/sandbox/mall-paid', { method: 'POST', headers, body: JSON.stringify(order) })
      },
      async share({ scene, title, miniProgram }) {
        const place = scene === 'WXSceneTimeline' ? '朋友圈' : '微信好友'
        await askToShare(`微信：把${miniProgram ? '小程序卡片' : '网页'}“${title}”分享到${place}？`)
      },
    },

    MapView: {
      choosePlace: async () => ({
        place: await ask('地图：选择一个地点', {
          周家街道东跃村粮点: { address: '黑龙江省哈尔滨市双城区周家街道东跃村粮点', longitude: 126.35, latitude: 45.41 },
          兴隆镇红旗村晒场: { address: '黑龙江省哈尔滨市巴彦县兴隆镇红旗村晒场', longitude: 127.1, latitude: 46.21 },
          关闭地图: undefined,
        }),
      }),
    },

    PhonePermissions: {
      async request({ permissions }) {
        const result = { granted: [], deniedOnce: [], deniedAlways: [] }
        const choice = await ask('允许Tillmora使用该权限？', { 允许: 'granted', 拒绝: 'deniedOnce', 拒绝且不再询问: 'deniedAlways' })
        // Puts all requested permissions into the chosen list and leaves the other two empty:
        // refusing ['camera'] once gives `deniedOnce` ['camera'] and two empty lists.
        return { ...result, [choice]: permissions }
      },
      openSettings: async () => ask('手机设置：Tillmora的权限', { 返回: undefined }),
    },

    PhoneInstaller: {
      open: async () => ask('手机：要安装Tillmora的新版本吗？', { 取消: undefined }),
    },
  }

  // On a real phone, simulate only the plug-ins that aren't installed.
  if (window.Capacitor) {
    // Installed plug-ins are spread last, so they replace simulated ones of the same name. The
    // return then keeps the real Capacitor object from being overwritten below.
    window.Capacitor.Plugins = { ...Plugins, ...window.Capacitor.Plugins }
    return
  }

  // ---- Capacitor's plug-ins ----

  const scanChoices = { 服务顾问的二维码: 'https://tillmora.example/?consultantId=1002', 别的二维码: 'https://tillmora.example/', 关闭: '' }
  const nativePlugins = {
    CapacitorBarcodeScanner: {
      async scanBarcode() {
        const ScanResult = await ask('扫码：选择看到的内容', scanChoices)
        // The choice 关闭 has an empty value, which is turned into an error here, so closing the
        // scanner rejects instead of returning a result.
        if (!ScanResult) throw new Error('cancelled')
        return { ScanResult }
      },
    },
  }

  const listeners = {}
  /** Events that were emitted before the app added a listener. */
  const pendingEvents = {}
  const installedAppPlugins = {
    App: {
      // Keeps one listener per event, so a later one replaces the earlier. An event that was
      // emitted too early is delivered at once.
      addListener({ eventName }, listener) {
        listeners[eventName] = listener
        if (pendingEvents[eventName]) listener(pendingEvents[eventName])
      },
      minimizeApp: async () => ask('Tillmora已退到后台', { 重新打开: undefined }),
    },
  }

  const system = new URLSearchParams(location.search).get('system')
  const getPlatform = () => system ?? 'web'
  // Must run before `PluginHeaders` is built below, or the App plug-in wouldn't be listed there.
  // Without the parameter it stays out, and the platform is 'web'.
  if (system) {
    Object.assign(nativePlugins, installedAppPlugins)
    window.CapacitorCustomPlatform = { name: system }
  }

  window.tillmoraSandbox = {
    getPlatform,
    Plugins,
    /** Emits an event of the phone to the app, for example emit('backButton'). If the app has no listener yet, the event waits for it. */
    emit(event, data = {}) {
      // The default `data` of {} matters for waiting events: `addListener` tests the stored value,
      // and undefined would look like no event. Only the latest data of each event is kept.
      if (listeners[event]) listeners[event](data)
      else pendingEvents[event] = data
    },
  }

  // Derives the method list from the plug-in object, so a new method is announced without further
  // changes. `addListener` is marked as a callback because it can deliver many events, whereas a
  // promise settles once.
  const listMethods = (plugin) => Object.keys(plugin).map((name) => ({ name, rtype: name === 'addListener' ? 'callback' : 'promise' }))
  // `Plugins` is copied, so entries added to or replaced in Capacitor's object don't change the
  // one in `tillmoraSandbox`.
  window.Capacitor = {
    getPlatform,
    Plugins: { ...Plugins },
    PluginHeaders: Object.entries(nativePlugins).map(([name, plugin]) => ({ name, methods: listMethods(plugin) })),
    nativePromise: (plugin, method, options) => nativePlugins[plugin][method](options),
    nativeCallback: (plugin, method, options, callback) => nativePlugins[plugin][method](options, callback),
  }
})()
