// Plug-ins for the products of other vendors: one-tap sign-in, face check, WeChat, map. The app only uses the functions
// below. Each plug-in is a Capacitor package or a class in native/android with the name used here, and calls the vendor's own library.
import { UserError } from '@/utils/userError'
import { getNativePlugin } from './platform'

/** An event of the one-tap sign-in sheet, with the vendor's code. */
export interface OneTapEvent {
  code: string
  /** Set with code "600000". The backend exchanges this token for a session. */
  token?: string
  /** Set with code "700002": whether the user has accepted the agreements. */
  isChecked?: boolean
}

export interface SharedPage {
  title: string
  summary?: string
  picture?: string
  /** The URL of the web page. If `miniProgram` is set, only phones that can't open mini-programs open this page. */
  url: string
  miniProgram?: { id: string; path: string; type: 0 | 2 }
}

/** A place that the user chose on the map. `address` is the map's name for it. */
export interface MapPlace {
  address: string
  longitude: number
  latitude: number
}

/** The data of a payment that the backend has prepared. WeChat needs it to ask the user to pay. */
export interface PaymentRequest {
  timeStamp: string
  nonceStr: string
  package: string
  signType: string
  paySign: string
}

export interface VendorPlugins {
  OneTapSignIn: {
    /** Sets the vendor's key for this app. Must be called before all other functions. */
    setAuthSDKInfo(options: { info: string }): Promise<void>
    /** Lets the app, not the plug-in, close the sign-in sheet. */
    userControlAuthPageCancel(): Promise<void>
    accelerateLoginPage(options: { timeout: number }): Promise<OneTapEvent>
    getLoginToken(options: { timeout: number; uiConfig: object }, onEvent: (event: OneTapEvent) => void): unknown
    quitLoginPage(): Promise<void>
    /** Shows a short message above the sign-in sheet, which covers the app's own toasts. */
    showToast(options: { text: string }): Promise<void>
  }
  FaceCheck: {
    /** Returns data about the phone that the backend needs to start a check. */
    getMetaInfo(): Promise<{ metaInfo: string }>
    /** Checks the user's face. After code 1000 or 2006, ask the backend for the result. After other codes there is none. */
    verify(options: { certifyId: string }): Promise<{ code: number }>
  }
  WeChat: {
    /** Returns a one-time code for the sign-in. */
    login(): Promise<{ code: string }>
    getPhoneNumber(): Promise<{ errMsg: string; encryptedData?: string; iv?: string }>
    /** `type`: 0 release, 2 trial version. */
    launchMiniProgram(options: { id: string; path: string; type: 0 | 2 }): Promise<void>
    /** Asks the user to pay. Resolves after the payment. */
    requestPayment(options: PaymentRequest): Promise<void>
    /** Shares a page to a chat (Session) or the user's timeline. Resolves after it has been sent. */
    share(options: SharedPage & { scene: 'WXSceneSession' | 'WXSceneTimeline' }): Promise<void>
  }
  MapView: {
    /** Lets the user choose a place on a map. `place` is missing if the user closes the map. */
    choosePlace(): Promise<{ place?: MapPlace }>
  }
}

/** Shown to the user if the app was built without the plug-in. */
const missingPluginTexts: Record<keyof VendorPlugins, string> = {
  OneTapSignIn: '当前设备不支持本机号码登录，请使用验证码登录',
  FaceCheck: '当前设备不支持人脸识别，请选择人工审核或联系客服',
  WeChat: '当前设备不支持微信功能，请换一种方式',
  MapView: '当前设备打不开地图，请在手机应用中选择地址',
}

export const hasVendorPlugin = (name: keyof VendorPlugins) => !!getNativePlugin(name)

export function getVendorPlugin<Name extends keyof VendorPlugins>(name: Name): VendorPlugins[Name] {
  const plugin = getNativePlugin<VendorPlugins[Name]>(name)
  if (!plugin) throw new UserError(missingPluginTexts[name])
  return plugin
}
