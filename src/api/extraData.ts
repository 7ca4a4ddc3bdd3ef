// Documents that a seller must upload before grain stored with the warehouse service can be settled online.
import type { RegionCodes } from './basics'
import { createClient } from './common/createClient'

const request = createClient({
  numbers: ['idCardStatus', 'bankCardStatus', 'selfProduceStatus'],
  lists: ['imageIdList'],
})

/** Status of a document: 0 missing, 1 uploaded, 2 refused. */
export type DocumentStatus = 0 | 1 | 2

export interface DocumentStatuses {
  idCardStatus: DocumentStatus
  bankCardStatus: DocumentStatus
  selfProduceStatus: DocumentStatus
}

export const getDopraInfoReplenishStatus = () =>
  request.get<DocumentStatuses | null>('user-center/api/dopraInfoReplenish/getDopraInfoReplenishStatus')

/** File ids of the two sides of the identity card. */
export interface IdCardPhotos {
  idCardFront: string
  idCardBack: string
}

export const getIdCardInfo = () =>
  request.get<(IdCardPhotos & { idCardStatus: DocumentStatus }) | null>('user-center/api/dopraInfoReplenish/getInfoReplenishIdCard')

export const uploadIdCardPhoto = (body: IdCardPhotos) => request.post('user-center/api/customer/updateCustomerIdCardImg', body)

export const uploadBankCardPhoto = (body: { id: string; cardNo: string; bankCardFront: string }) =>
  request.post('user-center/api/bank/updateBankCardFront', body)

/** Pictures that prove that the seller grew the grain. There is one record for each region. */
export interface SelfProduceProof extends RegionCodes {
  id?: string
  imageIdList: string[]
}

export const getProveList = () => request.get<SelfProduceProof[] | null>('user-center/api/dopra/selfProduce/getList')

/** Saves all proofs. `deleteIdList` has the ids of the deleted ones, or null for a deleted proof that was never saved. */
export const updateProve = (body: { deleteIdList: (string | null)[]; selfProduceList: SelfProduceProof[] }) =>
  request.post('user-center/api/dopra/selfProduce/updateBatch', body)
