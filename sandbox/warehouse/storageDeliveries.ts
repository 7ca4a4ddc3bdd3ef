// Stores the load of a truck that delivers under a storage protocol, instead of selling it.
import { mul } from '@/utils/decimal'
import { dateFromToday, newId } from '../core'
import { registerStorageHandler } from '../trade/appointments'
import type { Arrival } from '../trade/appointments'
import { pureWeight } from '../trade/find'
import { getWarehouse } from './index'
import { findSite } from './sites'
import { createConfirmation, findProtocol, findReceipt, receiveTruck } from './store'
import type { Protocol } from './store'

/** Finds the load's storage protocol. Protocols of the sales data are copied to the warehouse with their first load. */
function findOrAddProtocol({ salesData, user, booking, load }: Arrival): Protocol | undefined {
  const code = booking.grainSaleBookDo.contractNo
  const tradeProtocol = salesData.returns.protocols.find(({ kind, number }) => kind === 'cooperationProtocols' && number === code)
  if (!tradeProtocol) return undefined
  const warehouse = getWarehouse(user)
  const existing = findProtocol(warehouse, tradeProtocol.number)
  if (existing) return existing
  const { companyId: platformId, quantity: plannedTonnes, number } = tradeProtocol
  const protocol = {
    id: newId(),
    code: number,
    owner: salesData.idNumber,
    platformId,
    grain: load.grain,
    plannedTonnes,
    status: 10,
    appliedAt: `${dateFromToday(-60)} 09:00:00`,
    signedOn: dateFromToday(-58),
    endsOn: dateFromToday(307),
  }
  warehouse.protocols.push(protocol)
  return protocol
}

registerStorageHandler((arrival) => {
  const { user, load } = arrival
  const protocol = findOrAddProtocol(arrival)
  const site = findSite(load.depot)
  if (!protocol || !site) return false
  const warehouse = getWarehouse(user)
  const { receiptId } = receiveTruck(warehouse, protocol, {
    code: load.code,
    plate: load.plate,
    kilograms: Math.round(mul(pureWeight(load), 1000)),
    arrivedAt: load.arrivedAt,
    site,
  })
  createConfirmation(warehouse, findReceipt(warehouse, receiptId)!, 'in')
  return true
})
