// If a truck delivers under a cooperation agreement, its load is stored here instead of being sold.
import { mul } from '@/utils/decimal'
import { getDateFromToday, createId } from '../core'
import { registerBeforeSaleHandler } from '../trade/appointments'
import type { Arrival } from '../trade/appointments'
import { getPureWeight } from '../trade/find'
import { getWarehouse } from './index'
import { findSite } from './sites'
import { createConfirmation, findAgreement, findReceipt, receiveTruck } from './store'
import type { StorageAgreement } from './store'

/** Finds the cooperation agreement under which the load is stored. Copies it from the sales data when the first load arrives. */
function findOrAddAgreement({ salesData, user, booking, load }: Arrival): StorageAgreement | undefined {
  const code = booking.grainSaleBookDo.contractNo
  // Other kinds of agreement don't count, even with the same number. Without a match the handler
  // below returns false and stores nothing.
  const deliveryAgreement = salesData.deliveries.agreements.find(({ kind, number }) => kind === 'cooperationProtocols' && number === code)
  if (!deliveryAgreement) return undefined
  const warehouse = getWarehouse(user)
  const existingAgreement = findAgreement(warehouse, deliveryAgreement.number)
  if (existingAgreement) return existingAgreement
  const { companyId: platformId, quantity: plannedTonnes, number } = deliveryAgreement
  // Status 10 makes the agreement count as in force at once. It runs 365 days from signing: 58
  // days ago to 307 days ahead. Its grain is that of the first load, and `receiveTruck` gives this
  // grain to every receipt it opens under the agreement.
  const agreement = {
    id: createId(),
    code: number,
    ownerId: salesData.idNumber,
    platformId,
    grain: load.grain,
    plannedTonnes,
    status: 10,
    appliedAt: `${getDateFromToday(-60)} 09:00:00`,
    signedOn: getDateFromToday(-58),
    endsOn: getDateFromToday(307),
  }
  warehouse.agreements.push(agreement)
  return agreement
}

registerBeforeSaleHandler((arrival) => {
  const { user, load } = arrival
  const agreement = findOrAddAgreement(arrival)
  const site = findSite(load.depot)
  if (!agreement || !site) return false
  const warehouse = getWarehouse(user)
  // The weight is multiplied by 1000 and rounded because receipts hold whole kilograms: 32.46
  // becomes 32460.
  const { receiptId } = receiveTruck(warehouse, agreement, {
    code: load.code,
    plate: load.plate,
    kilograms: Math.round(mul(getPureWeight(load), 1000)),
    arrivedAt: load.deliveredAt,
    site,
  })
  // Must follow `receiveTruck`, because the confirmation copies the receipt's weight. From then on
  // the receipt takes no more trucks, so the next load opens a new one. It stays "storing" until
  // the owner signs.
  createConfirmation(warehouse, findReceipt(warehouse, receiptId)!, 'in')
  return true
})
