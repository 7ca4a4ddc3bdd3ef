// One-tap sign-in with the phone's own number. A plug-in opens a sheet with the masked number, and returns a token to sign in with.
import { hasVendorPlugin, getVendorPlugin } from '@/device/vendorPlugins'
import { system } from '@/device/platform'
import { useUserStore } from '@/store/user.store'
import { agreementSite } from '@/utils/environment'
import { withSpinner } from '@/utils/feedback'
import { UserError } from '@/utils/userError'

/** In milliseconds. */
const SHEET_TIMEOUT = 5000

/** The keys with which the plug-in's vendor recognises this app, by system. */
const vendorKeys = {
  android: { info: import.meta.env.VITE_ONE_TAP_ANDROID },
  ios: { info: import.meta.env.VITE_ONE_TAP_IOS },
  browser: { info: '' },
}

/** Returns the layout of the sign-in sheet. Lengths are in the vendor's unit. */
export function buildSheet() {
  const bySystem = <Value>(android: Value, ios: Value) => ({ android, ios, browser: '' as const })[system]
  const returnPicture = { path: bySystem('static/close_black.png', 'static/close_black_ios.png'), width: 30, height: 30 }
  const agreement = (name: string, page: string) => ({ name, url: `${agreementSite}app/${page}.html` })
  return {
    uiConfig: {
      dialog: { bottom: true, offsetY: bySystem(0, 35) },
      navigationBar: {
        backgroundColor: '#ffffff',
        title: { text: '一键登录', color: '#ffffff', size: 17 },
        returnPicture,
        closesItself: false,
      },
      background: 'static/fastlogin_bg.png',
      logo: { path: 'static/login_header.png', top: 10, width: 80, height: 80 },
      number: { top: 110, size: 25 },
      slogan: { color: '#040000', size: 12, top: 145 },
      loginButton: {
        text: '本机号码一键登录/注册',
        textColor: '#ffffff',
        size: 18,
        path: 'static/loginBtn.png',
        color: '#F0002D',
        top: 250,
        width: 300,
        height: 50,
      },
      otherLogin: { text: '其他登录方式', color: '#000000', size: 15, top: 320 },
      checkbox: {
        checked: false,
        emptyPath: 'static/checkbox.png',
        checkedPath: 'static/checkbox_active.png',
        size: bySystem(16, 20),
        align: 'top',
      },
      agreementText: {
        color: '#3C3B3B',
        nameColor: '#001995',
        align: '0',
        connectors: "['和','、','、','、']",
        carrierFrame: [' ', ' '],
        bottom: bySystem(50, 70),
      },
      agreements: [
        agreement('用户服务协议', 'agreement'),
        agreement('用户隐私协议', 'privacy'),
        agreement('Selvane平台服务协议', 'mall-protocol'),
      ],
      agreementPage: { backgroundColor: '#ffffff', textColor: '#000000', size: 14, returnPicture },
    },
  }
}

async function preparePlugin() {
  const plugin = getVendorPlugin('OneTapSignIn')
  await plugin.setAuthSDKInfo(vendorKeys[system])
  if (system === 'android') await plugin.userControlAuthPageCancel()
  return plugin
}

/** Prepares the sign-in sheet, so that it opens faster later. */
export async function accelerateLogin(): Promise<void> {
  if (!hasVendorPlugin('OneTapSignIn')) return
  await preparePlugin()
    .then((plugin) => plugin.accelerateLoginPage({ timeout: SHEET_TIMEOUT }))
    // Ignore failures: without the preparation the sheet opens too, only more slowly.
    .catch(() => undefined)
}

export const closeFastLogin = () => getVendorPlugin('OneTapSignIn').quitLoginPage()

// The plug-in's event codes.
const SHEET_OPENED = '600001'
const TOKEN_RECEIVED = '600000'
const BUTTON_TAPPED = '700002'
/** The user tapped back or another way to sign in, or used Android's back key or gesture. */
const SHEET_CLOSED_CODES = ['700000', '700001', '700010', '700011']

/** Opens the sign-in sheet and signs the user in. Returns the backend's reply, or undefined if the user left the sheet. */
export async function prevfastLogin() {
  const plugin = await preparePlugin()
  try {
    const accessToken = await new Promise<string | undefined>((resolve, reject) => {
      plugin.getLoginToken({ timeout: SHEET_TIMEOUT, ...buildSheet() }, ({ code, token, isChecked }) => {
        if (code === TOKEN_RECEIVED && token) resolve(token)
        else if (SHEET_CLOSED_CODES.includes(code)) resolve(undefined)
        else if (code === BUTTON_TAPPED && !isChecked) plugin.showToast({ text: '请阅读并同意一键登录协议' })
        // All other codes that begin with 6 are failures: no SIM card, no mobile network, a timeout.
        else if (/^6/.test(code) && ![SHEET_OPENED, TOKEN_RECEIVED].includes(code))
          reject(new UserError('暂时不能用本机号码登录，请使用验证码登录'))
      })
    })
    if (!accessToken) return undefined
    return await withSpinner(() => useUserStore().doLogin({ loginType: 'mobile', accessToken }))
  } finally {
    // Close the sheet after a refusal too, because it would cover the error message.
    await closeFastLogin()
  }
}
