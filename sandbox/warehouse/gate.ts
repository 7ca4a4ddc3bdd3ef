// Where the trade ends and storage begins: a truck that comes to a depot under a storage protocol isn't sold but kept.
import { mul } from '@/utils/decimal'
import { day, newId } from '../core'
import { registerStorageHandler } from '../trade/appointments'
import type { Arrival } from '../trade/appointments'
import { pureWeight } from '../trade/find'
import { warehouseOf } from './index'
import { placeOf } from './places'
import { examined, protocolOf, receiptOf, takeIn } from './store'
import type { Protocol } from './store'

/** The trade has protocols of its own season, which the warehouse gets to know with their first truck. */
function protocolFor({ trade, world, booking, load }: Arrival): Protocol | undefined {
  const code = booking.grainSaleBookDo.contractNo
  const agreed = trade.returns.protocols.find(({ kind, number }) => kind === 'cooperationProtocols' && number === code)
  if (!agreed) return undefined
  const warehouse = warehouseOf(world)
  const known = protocolOf(warehouse, agreed.number)
  if (known) return known
  const { companyId: platformId, quantity: planned, number } = agreed
  const protocol = {
    id: newId(),
    code: number,
    owner: trade.idNumber,
    platformId,
    grain: load.grain,
    planned,
    status: 10,
    appliedAt: `${day(-60)} 09:00:00`,
    signedOn: day(-58),
    endsOn: day(307),
  }
  warehouse.protocols.push(protocol)
  return protocol
}

registerStorageHandler((arrival) => {
  const { world, load } = arrival
  const protocol = protocolFor(arrival)
  const place = placeOf(load.depot)
  if (!protocol || !place) return false
  const warehouse = warehouseOf(world)
  const { receiptId } = takeIn(warehouse, protocol, {
    code: load.code,
    plate: load.plate,
    kilograms: Math.round(mul(pureWeight(load), 1000)),
    arrivedAt: load.arrivedAt,
    place,
  })
  examined(warehouse, receiptOf(warehouse, receiptId)!, 'in')
  return true
})
