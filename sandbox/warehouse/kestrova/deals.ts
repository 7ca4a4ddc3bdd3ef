// Creates trade contracts (贸易合同). The group's staff enter them for a customer, who can then buy price protections under them.
import { getDateFromToday, createId } from '../../core'
import { findPlatform } from '../sites'
import { createDocumentNumber } from '../store'
import type { Deal } from './records'

export interface DealOwner {
  name: string
  idNumber: string
}

export function createDeal(
  owner: DealOwner,
  platformId: string,
  fields: Partial<Deal> & Pick<Deal, 'tradeType' | 'variety' | 'amount'>,
): Deal {
  const { name = '', sites = [] } = findPlatform(platformId) ?? {}
  const { id: areaId = '', simpleName: area = '' } = sites[0] ?? {}
  const tradeNo = createDocumentNumber('MY')
  return {
    id: createId(),
    owner: owner.idNumber,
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
    remainingApplications: 10,
    ...fields,
  }
}
