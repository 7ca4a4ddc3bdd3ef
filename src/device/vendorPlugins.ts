// Plug-ins that come from their makers: one-tap sign-in, face check, messaging platform, map. The app knows them only by the
// calls below. Each comes as a package of Capacitor's kind, or as a class in native/android, under the name it has here, and
// fits the maker's own calls to these.
import { UserError } from '@/utils/userError'
import { nativePlugin } from './platform'

/** News from the one-tap sheet, by the maker's codes. */
export interface OneTapEvent {
  code: string
  /** With "600000": to be exchanged for a session. */
  token?: string
  /** With "700002": whether the agreements are ticked. */
  isChecked?: boolean
}

export interface SharedPage {
  title: string
  summary?: string
  picture?: string
  /** The web page; of a mini-program's card what phones without it open. */
  address: string
  miniProgram?: { id: string; path: string; type: 0 | 2 }
}

/** A place on the map, with the address that the map gives it. */
export interface MapPlace {
  address: string
  longitude: number
  latitude: number
}

/** What the backend has agreed with the payment service. */
export interface PaymentRequest {
  timeStamp: string
  nonceStr: string
  package: string
  signType: string
  paySign: string
}

export interface VendorPlugins {
  OneTapSignIn: {
    /** The maker's key for this app; before any other call. */
    setAuthSDKInfo(options: { info: string }): Promise<void>
    /** The app closes the sheet itself. */
    userControlAuthPageCancel(): Promise<void>
    accelerateLoginPage(options: { timeout: number }): Promise<OneTapEvent>
    getLoginToken(options: { timeout: number; uiConfig: object }, onNews: (news: OneTapEvent) => void): unknown
    quitLoginPage(): Promise<void>
    /** A short message over the sheet, which covers the app's own. */
    showToast(options: { text: string }): Promise<void>
  }
  FaceCheck: {
    /** What the backend wants to know of the phone before a check. */
    getMetaInfo(): Promise<{ metaInfo: string }>
    /** Codes 1000 and 2006 go on to the backend's verdict. */
    verify(options: { certifyId: string }): Promise<{ code: number }>
  }
  Messaging: {
    /** A one-time code for the sign-in. */
    login(): Promise<{ code: string }>
    getPhoneNumber(): Promise<{ errMsg: string; encryptedData?: string; iv?: string }>
    /** `type` 0 the release, 2 the trial edition. */
    launchMiniProgram(options: { id: string; path: string; type: 0 | 2 }): Promise<void>
    /** Asks the user to pay; resolves once that is done. */
    requestPayment(options: PaymentRequest): Promise<void>
    /** To a chat or to the user's moments; resolves once it has been sent. */
    share(options: SharedPage & { scene: 'WXSceneSession' | 'WXSceneTimeline' }): Promise<void>
  }
  MapView: {
    /** Lets the user choose a place. Nothing when the map was closed. */
    choosePlace(): Promise<{ place?: MapPlace }>
  }
}

const missing: Record<keyof VendorPlugins, string> = {
  OneTapSignIn: '当前设备不支持本机号码登录，请使用验证码登录',
  FaceCheck: '当前设备不支持人脸识别，请选择人工审核或联系客服',
  Messaging: '当前设备不支持微信功能，请换一种方式',
  MapView: '当前设备打不开地图，请在手机应用中选择地址',
}

export const hasVendorPlugin = (name: keyof VendorPlugins) => !!nativePlugin(name)

export function vendorPlugin<Name extends keyof VendorPlugins>(name: Name): VendorPlugins[Name] {
  const plugin = nativePlugin<VendorPlugins[Name]>(name)
  if (!plugin) throw new UserError(missing[name])
  return plugin
}
