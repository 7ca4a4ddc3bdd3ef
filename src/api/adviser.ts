// The service-adviser programme: a farmer's own adviser, complaints, applications and their contracts.
import { createClient } from './common/createClient'
import type { BankCard } from './user'
import { numericIdIfSafe } from '@/utils/numericIdIfSafe'

const request = createClient({
  flags: ['sexFlag'],
  lists: ['recruitContractSignDTOList', 'addressDetailInfoReqList'],
})

export interface AdviserComplaint {
  violationDesc: string
  /** File ids of the proof pictures. */
  badRecordImageList: string[]
  reportName: string
  reportPhone: string
  status: 'New'
}

export interface AdviserApplication {
  id?: string
  userId?: string
  name: string
  sex: string
  sexFlag?: boolean
  /** "1975-03-08" */
  birthday: string
  mobile: string
  address: string
  position: string
  /** Reason for applying; the backend spells it so. */
  applyReasion: string
}

export interface AdviserContract {
  id: string
  agreementType: 'promotion' | 'standard' | 'calstandard' | 'regimen' | 'multiple'
  /** File id of the signed contract; null until it is signed. */
  signFileId: string | null
  /** File id of the preview; empty until `previewContract` has created it. */
  contractOssId: string | null
}

export interface ApplicationWithContracts {
  id: string
  recruitContractSignDTOList: AdviserContract[]
}

/** The bank card to which an adviser is paid. The endpoint wants some fields of `BankCard` again under other names. */
export interface AdviserConfirmation extends BankCard {
  /** Id of the application. */
  id: string
  /** The last four characters of the card's number. */
  cardNum: string
  bankId: string
  bankNo: string
  email: string
}

const applications = 'bff-consultant/api/recruit/recruit-operator-apply/'
const contracts = 'bff-consultant/api/recruit/recruit-contract-sign/'

export const complaintAdviser = (complaint: AdviserComplaint) =>
  request.post('bff-consultant/api/badRecord/add', {
    ...complaint,
    badRecordImageList: complaint.badRecordImageList.map(numericIdIfSafe),
  })

export const addAdviser = (application: AdviserApplication) => request.post(`${applications}add-wechat`, application)

export const editAdviser = (application: AdviserApplication) => request.post(`${applications}update`, application)

/** `data` is null while the user has no application. */
export const getAdviser = () => request.read<AdviserApplication | null>(`${applications}detailByUserId`)

export const getSign = () => request.read<ApplicationWithContracts>(`${applications}applyWithContractList`)

export const previewContract = (contract: AdviserContract) =>
  request.post<{ contractOssId: string }>(`${contracts}previewContract`, contract)

/** Requests the signature. The user then signs through a link in a text message. */
export const signAdviserContract = (contract: AdviserContract) => request.post(`${contracts}signContract`, contract)

/** Refuses to sign all contracts of an application. */
export const visaRef = (application: { id: string }) => request.post(`${applications}apply_Wechat_refuse_sign`, application)

export const confirming = (confirmation: AdviserConfirmation) => request.post(`${applications}apply_Wechat_Update_confirming`, confirmation)

/** A farmer's adviser. Without a `phone`, the farmer has none. */
export interface Counselor {
  phone: string
  username: string
  headUrl: string
  email: string
  contactProvinceName: string
  contactCityName: string
  contactDistrictName: string
  contactStreetName: string
  contactVillageName: string
  contactAddress: string
  /** The adviser's service areas. */
  addressDetailInfoReqList: { address: string }[]
}

// Placeholder paths: the backend hasn't defined the endpoints for reading and binding a farmer's adviser yet. Only the sandbox
// serves them.

export const getCounselor = () => request.get<Counselor | null>('bff-farmer/app/counselor/current')

/** Returns the new adviser. */
export const bindCounselor = (consultantId: string) => request.post<Counselor | null>('bff-farmer/app/counselor/bind', { consultantId })

// ---- endpoints that no page uses yet ----

export const poolStatus = () => request.read<unknown>(`${applications}currentPoolStatus`)
