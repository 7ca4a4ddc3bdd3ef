// Text-message codes, regions, settings that the backend can change at any time, and the face check before a new phone
// number.
import { shareInFlight } from '@/api/common/shareInFlight'
import { forGuests } from './common/request'
import { createClient } from './common/createClient'

const request = createClient({
  numbers: ['greenInCompleted'],
  flags: ['configFlag'],
})

export interface ConfigEntry {
  configKey: string
  /** "1" for on, as a rule. */
  configValue?: string
  configDes?: string
  /** Free text; JSON for settings with several parts. */
  remark?: string
}

/** Several parts of the app want it as the app starts. */
export const getMiniConfig = shareInFlight(() => request.get<ConfigEntry[] | null>('user-center/api/sys/config/list', {}, forGuests))

/** Answers the newest version itself ("1.10.0"), without the usual envelope. */
export const getIOSAppVersion = async () => String(await request.read('user-center/api/sys/version/itunes', {}, forGuests))

/** Is the adviser programme open? */
export const getAdviserConfig = () =>
  request.read<{ configFlag?: boolean } | null>('bff-consultant/api/recruit/recruit-operator-config/detailByType')

/** How far the user's application as an adviser has come. */
export const getSignConfig = () => request.read('bff-consultant/api/recruit/recruit-operator-apply/currentApplyStatus')

/** A province, city, district, town or village. */
export interface Region {
  code: string
  name: string
}

type Level = 'province' | 'city' | 'district' | 'street' | 'village'

/** A place as records hold it. A level that it doesn't have is empty. */
export type RegionCodes = Record<`${Level}Code`, string>
export type RegionFields = Partial<RegionCodes & Record<`${Level}Name`, string>>

/** The places right under one; the provinces without a code. */
export const getRegions = (code = '') => request.get<Region[] | null>('user-center/api/user/address', { code }, forGuests)

export interface SmsRequest {
  bizCode: number
  phoneNum: string
}

export interface SmsCheck extends SmsRequest {
  validCode: string
}

export const sendSms = (params: SmsRequest) => request.post('user-center/api/sms/send', null, { params })
export const validSms = (params: SmsCheck) => request.post<string | null>('user-center/api/sms/valid', null, { params })

/** Send and check a code for somebody who isn't signed in. */
export const senSmsPub = (params: SmsRequest) => request.post('user-center/api/login/sendByVis', null, { params })

export const checkMobileRegister = (body: { mobile: string }) => request.read('user-center/api/user/checkMobileRegister', body)

/** What is left of the fast lane at a depot. */
export interface GreenChannelTips {
  /** "0003": there is none. */
  code?: string
  /** False: no quota counts. */
  ruleQuotaContrast?: boolean | number
  /** Set where the weight decides. */
  greenQuotaRatio?: boolean | number
  /** Jin that can still be booked. */
  greenInCompleted?: number
}

export const getTips = (body: { grainCategoryId: number | string; graintype: number | string; warehouseId: number | string }) =>
  request.read<GreenChannelTips | null>('order-center/api/grain/saleBook/greenQuotaRatio', body)

export const liveVerifiyForApp = (body: { metaInfo: string; userId: string }) =>
  request.post<{ certifyId: string } | null>('/bff-farmer/app/getCertifyIdForChangePhone', body)

export const liveVerifiyForAppResult = (body: { metaInfo: string; userId: string; certifyId: string }) =>
  request.post('/bff-farmer/app/checkRealNameForChangePhone', body)

// ---- offered by the backend as well; no page asks for them yet ----

export const validSmsPub = (params: SmsCheck) => request.post<string | null>('user-center/api/login/valid', null, { params })

export const liveVerifiyForWX = (body: { faceContrastPictureId: string; userId: string }) =>
  request.post('/bff-farmer/weChat/realNameAuthForChangePhone', body)

export const updateMobile = (body?: object) => request.post('user-center/api/customer/updateCustomerExtPhone', body)
