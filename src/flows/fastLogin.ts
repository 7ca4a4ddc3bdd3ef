// Signing in with the number of the phone itself. The maker's sheet shows the number, masked, and gives a token for it.
import { hasVendorPlugin, vendorPlugin } from '@/device/vendorPlugins'
import { system } from '@/device/platform'
import { useUserStore } from '@/store/user.store'
import { agreementSite } from '@/utils/environment'
import { withSpinner } from '@/utils/feedback'
import { UserError } from '@/utils/userError'

const TIMEOUT = 5000

const settings = {
  android: { info: import.meta.env.VITE_ONE_TAP_ANDROID },
  ios: { info: import.meta.env.VITE_ONE_TAP_IOS },
  browser: { info: '' },
}

/** How the sheet looks. Lengths are the maker's. */
export function buildSheet() {
  const per = <Value>(android: Value, ios: Value) => ({ android, ios, browser: '' as const })[system]
  const returnPicture = { path: per('static/close_black.png', 'static/close_black_ios.png'), width: 30, height: 30 }
  const agreement = (name: string, page: string) => ({ name, url: `${agreementSite}app/${page}.html` })
  return {
    uiConfig: {
      dialog: { bottom: true, offsetY: per(0, 35) },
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
        size: per(16, 20),
        align: 'top',
      },
      agreementText: {
        color: '#3C3B3B',
        nameColor: '#001995',
        align: '0',
        connectors: "['和','、','、','、']",
        carrierFrame: [' ', ' '],
        bottom: per(50, 70),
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

async function prepare() {
  const plugin = vendorPlugin('OneTapSignIn')
  await plugin.setAuthSDKInfo(settings[system])
  if (system === 'android') await plugin.userControlAuthPageCancel()
  return plugin
}

/** Lets the sheet open faster later on. */
export async function accelerateLogin(): Promise<void> {
  if (!hasVendorPlugin('OneTapSignIn')) return
  await prepare()
    .then((plugin) => plugin.accelerateLoginPage({ timeout: TIMEOUT }))
    // The sheet then takes its time.
    .catch(() => undefined)
}

export const closeFastLogin = () => vendorPlugin('OneTapSignIn').quitLoginPage()

const opened = '600001'
const signedIn = '600000'
const buttonTapped = '700002'
/** Back, another way to sign in, and Android's two ways back. */
const left = ['700000', '700001', '700010', '700011']

/** Resolves with the reply to the sign-in, or with nothing when the user leaves the sheet. */
export async function prevfastLogin() {
  const plugin = await prepare()
  try {
    const accessToken = await new Promise<string | undefined>((resolve, reject) => {
      plugin.getLoginToken({ timeout: TIMEOUT, ...buildSheet() }, ({ code, token, isChecked }) => {
        if (code === signedIn && token) resolve(token)
        else if (left.includes(code)) resolve(undefined)
        else if (code === buttonTapped && !isChecked) plugin.showToast({ text: '请阅读并同意一键登录协议' })
        // No card in the phone, no mobile network, no answer in time.
        else if (/^6/.test(code) && ![opened, signedIn].includes(code)) reject(new UserError('暂时不能用本机号码登录，请使用验证码登录'))
      })
    })
    if (!accessToken) return undefined
    return await withSpinner(() => useUserStore().doLogin({ loginType: 'mobile', accessToken }))
  } finally {
    // After a refusal too: its message would stay unseen under the sheet.
    await closeFastLogin()
  }
}
