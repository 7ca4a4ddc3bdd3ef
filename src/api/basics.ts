// SMS codes, regions, backend settings, and the face check before the user changes the phone number.
import { shareRunningRequest } from '@/api/common/shareRunningRequest'
import { guestOptions } from './common/request'
import { createClient } from './common/createClient'

const request = createClient({
  numbers: ['greenInCompleted'],
  flags: ['configFlag'],
})

export interface ConfigEntry {
  configKey: string
  /** Usually "1" for on. */
  configValue?: string
  configDes?: string
  /** Free text; JSON for settings with several parts. */
  remark?: string
}

/** Uses `shareRunningRequest` because several parts of the app load the settings at start. */
export const getMiniConfig = shareRunningRequest(() =>
  request.get<ConfigEntry[] | null>('user-center/api/sys/config/list', {}, guestOptions),
)

/** Returns the newest version ("1.10.0"). The endpoint sends the bare text instead of a JSON object. */
export const getIOSAppVersion = async () => String(await request.read('user-center/api/sys/version/itunes', {}, guestOptions))

/** Whether users can apply to become advisers. */
export const getAdviserConfig = () =>
  request.read<{ configFlag?: boolean } | null>('bff-consultant/api/recruit/recruit-operator-config/detailByType')

/** Status of the user's application as an adviser. */
export const getSignConfig = () => request.read('bff-consultant/api/recruit/recruit-operator-apply/currentApplyStatus')

/** A province, city, district, town or village. */
export interface Region {
  code: string
  name: string
}

type RegionLevel = 'province' | 'city' | 'district' | 'street' | 'village'

/** Region codes in a record, such as `cityCode`. Levels without a region have an empty text. */
export type RegionCodes = Record<`${RegionLevel}Code`, string>
export type RegionFields = Partial<RegionCodes & Record<`${RegionLevel}Name`, string>>

/** Returns the regions directly below `code`, or the provinces if there is no code. */
export const getRegions = (code = '') => request.get<Region[] | null>('user-center/api/user/address', { code }, guestOptions)

export interface SmsRequest {
  bizCode: number
  phoneNum: string
}

export interface SmsCheck extends SmsRequest {
  validCode: string
}

export const sendSms = (params: SmsRequest) => request.post('user-center/api/sms/send', null, { params })
export const validSms = (params: SmsCheck) => request.post<string | null>('user-center/api/sms/valid', null, { params })

/** Sends an SMS code to a user who isn't signed in. */
export const senSmsPub = (params: SmsRequest) => request.post('user-center/api/login/sendByVis', null, { params })

export const checkMobileRegister = (body: { mobile: string }) => request.read('user-center/api/user/checkMobileRegister', body)

/** The remaining green-channel (fast lane) quota at a depot. */
export interface GreenChannelQuota {
  /** "0003": no quota left. */
  code?: string
  /** false: there is no quota limit. */
  ruleQuotaContrast?: boolean | number
  /** true: the quota limits the weight, see `greenInCompleted`. */
  greenQuotaRatio?: boolean | number
  /** Jin (500 g) that can still be booked. */
  greenInCompleted?: number
}

export const getTips = (body: { grainCategoryId: number | string; graintype: number | string; warehouseId: number | string }) =>
  request.read<GreenChannelQuota | null>('order-center/api/grain/saleBook/greenQuotaRatio', body)

/** Starts the face check that is required before the phone number can be changed. */
export const liveVerifiyForApp = (body: { metaInfo: string; userId: string }) =>
  request.post<{ certifyId: string } | null>('/bff-farmer/app/getCertifyIdForChangePhone', body)

export const liveVerifiyForAppResult = (body: { metaInfo: string; userId: string; certifyId: string }) =>
  request.post('/bff-farmer/app/checkRealNameForChangePhone', body)

// ---- endpoints that no page uses yet ----

export const validSmsPub = (params: SmsCheck) => request.post<string | null>('user-center/api/login/valid', null, { params })

export const liveVerifiyForWX = (body: { faceContrastPictureId: string; userId: string }) =>
  request.post('/bff-farmer/weChat/realNameAuthForChangePhone', body)

export const updateMobile = (body?: object) => request.post('user-center/api/customer/updateCustomerExtPhone', body)
