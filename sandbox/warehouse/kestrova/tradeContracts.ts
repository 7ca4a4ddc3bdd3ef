// Creates trade contracts (贸易合同). The group's staff enter them for a customer, who can then buy price protections under them.
import { getDateFromToday, createId } from '../../core'
import { findPlatform } from '../sites'
import { createDocumentNumber } from '../store'
import type { StoredTradeContract } from './records'

/**
 * Builds a trade contract for an owner from a platform's details, generated numbers and default
 * values. `createTradeContract` returns the record without storing it, so the caller has to add it
 * to the records.
 */
export interface ContractOwner {
  name: string
  idNumber: string
}

export function createTradeContract(
  owner: ContractOwner,
  platformId: string,
  fields: Partial<StoredTradeContract> & Pick<StoredTradeContract, 'tradeType' | 'variety' | 'amount'>,
): StoredTradeContract {
  // An unknown platform, or one without sites, gives empty names and ids instead of an error.
  // Otherwise the first site becomes the contract's area.
  const { name = '', sites = [] } = findPlatform(platformId) ?? {}
  const { id: areaId = '', simpleName: area = '' } = sites[0] ?? {}
  const tradeNo = createDocumentNumber('MY')
  // `fields` comes last, so a caller can replace any default, such as `paidMargin`.
  return {
    id: createId(),
    ownerId: owner.idNumber,
    ownerName: owner.name,
    platformId,
    tradeNo,
    contractNo: tradeNo,
    counterpartiesName: name,
    signDate: getDateFromToday(-60),
    area,
    areaId,
    status: 1,
    isCommunication: 1,
    paidMargin: 0,
    remainingSubscriptions: 10,
    ...fields,
  }
}
