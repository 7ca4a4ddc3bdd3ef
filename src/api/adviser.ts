// Advisers of farmers: a farmer's own adviser, complaints about advisers, and applications to become an adviser, with their contracts.
import { createClient } from './common/createClient'
import type { BankCard } from './user'
import { numericIdIfSafe } from '@/utils/numericIdIfSafe'

const request = createClient({
  flags: ['sexFlag'],
  lists: ['recruitContractSignDTOList', 'addressDetailInfoReqList'],
})

export interface AdviserComplaint {
  violationDesc: string
  /** File ids of the pictures that prove the complaint. */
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
  /** For example "1975-03-08". */
  birthday: string
  mobile: string
  address: string
  position: string
  /** Reason for the application. The misspelling is the backend's. */
  applyReasion: string
}

export interface AdviserContract {
  id: string
  agreementType: 'promotion' | 'standard' | 'calstandard' | 'regimen' | 'multiple'
  /** File id of the signed contract; null until it is signed. */
  signFileId: string | null
  /** File id of the contract's preview; empty until `previewContract` has created it. */
  contractOssId: string | null
}

export interface ApplicationWithContracts {
  id: string
  recruitContractSignDTOList: AdviserContract[]
}

/** The bank card to which an adviser is paid. The endpoint expects some fields of `BankCard` a second time, under other names. */
export interface AdviserBankCard extends BankCard {
  /** Id of the adviser's application. */
  id: string
  /** Last four characters of the card number; `bankNo` has the whole number. */
  cardNum: string
  bankId: string
  bankNo: string
  email: string
}

const applicationPath = 'bff-consultant/api/recruit/recruit-operator-apply/'
const contractPath = 'bff-consultant/api/recruit/recruit-contract-sign/'

export const complaintAdviser = (complaint: AdviserComplaint) =>
  request.post('bff-consultant/api/badRecord/add', {
    ...complaint,
    badRecordImageList: complaint.badRecordImageList.map(numericIdIfSafe),
  })

export const addAdviser = (application: AdviserApplication) => request.post(`${applicationPath}add-wechat`, application)

export const editAdviser = (application: AdviserApplication) => request.post(`${applicationPath}update`, application)

/** Returns the user's own application to become an adviser, or null in `data`. */
export const getAdviser = () => request.read<AdviserApplication | null>(`${applicationPath}detailByUserId`)

/** Returns the id of the user's application, with the contracts to sign. */
export const getSign = () => request.read<ApplicationWithContracts>(`${applicationPath}applyWithContractList`)

export const previewContract = (contract: AdviserContract) =>
  request.post<{ contractOssId: string }>(`${contractPath}previewContract`, contract)

/** Sends the user a text message with a link for signing the contract. */
export const signAdviserContract = (contract: AdviserContract) => request.post(`${contractPath}signContract`, contract)

/** The applicant refuses to sign the contracts. */
export const visaRef = (application: { id: string }) => request.post(`${applicationPath}apply_Wechat_refuse_sign`, application)

/** The last step of the application: saves the adviser's bank card and email address. */
export const confirming = (card: AdviserBankCard) => request.post(`${applicationPath}apply_Wechat_Update_confirming`, card)

/** A farmer's adviser. A record without `phone` means that the farmer has no adviser. */
export interface Adviser {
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
  /** Areas whose farmers the adviser looks after. */
  addressDetailInfoReqList: { address: string }[]
}

// The next two paths are placeholders that only the sandbox knows: the backend hasn't defined these endpoints yet.
export const getFarmerAdviser = () => request.get<Adviser | null>('bff-farmer/app/counselor/current')

/** Makes this adviser (`consultantId`) the farmer's own, and returns the adviser's data. */
export const bindFarmerAdviser = (consultantId: string) => request.post<Adviser | null>('bff-farmer/app/counselor/bind', { consultantId })

// ---- endpoints that no page uses yet ----

export const poolStatus = () => request.read<unknown>(`${applicationPath}currentPoolStatus`)
