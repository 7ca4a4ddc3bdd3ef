// Trade contracts as the group's people enter them.
import { day, newId } from '../../core'
import { platformOf } from '../places'
import { nextNumber } from '../store'
import type { Deal } from './book'

export interface Owner {
  name: string
  idNumber: string
}

export function makeDeal(owner: Owner, platformId: string, fields: Partial<Deal> & Pick<Deal, 'tradeType' | 'variety' | 'amount'>): Deal {
  const { name = '', places = [] } = platformOf(platformId) ?? {}
  const { id: areaId = '', simpleName: area = '' } = places[0] ?? {}
  const tradeNo = nextNumber('MY')
  return {
    id: newId(),
    owner: owner.idNumber,
    ownerName: owner.name,
    platformId,
    tradeNo,
    contractNo: tradeNo,
    counterpartiesName: name,
    signDate: day(-60),
    area,
    areaId,
    status: 1,
    isCommunication: 1,
    paid: 0,
    chances: 10,
    ...fields,
  }
}
