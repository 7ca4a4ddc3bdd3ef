// What a seller must hand in before grain stored with the warehouse service can be settled online.
import type { RegionCodes } from './basics'
import { createClient } from './common/createClient'

const request = createClient({
  numbers: ['idCardStatus', 'bankCardStatus', 'selfProduceStatus'],
  lists: ['imageIdList'],
})

/** 0 not handed in, 1 there, 2 refused. */
export type MaterialStatus = 0 | 1 | 2

export interface MaterialStatuses {
  idCardStatus: MaterialStatus
  bankCardStatus: MaterialStatus
  selfProduceStatus: MaterialStatus
}

export const getDopraInfoReplenishStatus = () =>
  request.get<MaterialStatuses | null>('user-center/api/dopraInfoReplenish/getDopraInfoReplenishStatus')

/** File ids of the two sides of the identity card. */
export interface IdCardPhotos {
  idCardFront: string
  idCardBack: string
}

export const getIdCardInfo = () =>
  request.get<(IdCardPhotos & { idCardStatus: MaterialStatus }) | null>('user-center/api/dopraInfoReplenish/getInfoReplenishIdCard')

export const uploadIdCardPhoto = (body: IdCardPhotos) => request.post('user-center/api/customer/updateCustomerIdCardImg', body)

export const uploadBankCardPhoto = (body: { id: string; cardNo: string; bankCardFront: string }) =>
  request.post('user-center/api/bank/updateBankCardFront', body)

/** Shows that the seller grew the grain; one for each place. */
export interface SelfProduceProof extends RegionCodes {
  id?: string
  imageIdList: string[]
}

export const getProveList = () => request.get<SelfProduceProof[] | null>('user-center/api/dopra/selfProduce/getList')

/** A proof that was never saved has no id to delete. */
export const updateProve = (body: { deleteIdList: (string | null)[]; selfProduceList: SelfProduceProof[] }) =>
  request.post('user-center/api/dopra/selfProduce/updateBatch', body)
