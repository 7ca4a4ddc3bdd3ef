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
  applyReasion: string
}

export interface AdviserContract {
  id: string
  agreementType: 'promotion' | 'standard' | 'calstandard' | 'regimen' | 'multiple'
  /** The signed file; null while the contract is unsigned. */
  signFileId: string | null
  /** The file for reading; empty until a preview was made. */
  contractOssId: string | null
}

export interface ApplicationWithContracts {
  id: string
  recruitContractSignDTOList: AdviserContract[]
}

/** The bank card into which an adviser is paid, with the fields that name it here. */
export interface AdviserConfirmation extends BankCard {
  /** The application. */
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

/** Only asks for the signature: the signing itself goes on by text message. */
export const signAdviserContract = (contract: AdviserContract) => request.post(`${contracts}signContract`, contract)

/** Refuses all contracts of an application. */
export const visaRef = (application: { id: string }) => request.post(`${applications}apply_Wechat_refuse_sign`, application)

export const confirming = (confirmation: AdviserConfirmation) => request.post(`${applications}apply_Wechat_Update_confirming`, confirmation)

/** The adviser who looks after a farmer. Without a `phone` none is bound. */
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

// The backend hasn't named its endpoints for reading and binding a farmer's adviser yet. These two paths stand in
// until it does; only the sandbox answers them.

export const getCounselor = () => request.get<Counselor | null>('bff-farmer/app/counselor/current')

/** Answers with the new adviser. */
export const bindCounselor = (consultantId: string) => request.post<Counselor | null>('bff-farmer/app/counselor/bind', { consultantId })

// ---- offered by the backend as well; no page asks for them yet ----

export const poolStatus = () => request.read<unknown>(`${applications}currentPoolStatus`)
