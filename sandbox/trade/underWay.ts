// What is under way when sellers sign in first goes on as everything else does, only later: they should see it first.
import { later } from '../core'
import type { World } from '../core'
import type { Trade } from './records'
import { hasItsPriceSoon, isToSign } from './find'
import { approve } from './making'
import { leaveToMarket, pay } from './progress'
import { awaitDriver, awaitPrice, setOut, tripsOf } from './appointments'

/** Seconds; the next thing follows some time after the one before. */
export const AT_FIRST = 180
const APART = 20

export function goOn(trade: Trade, world: World): void {
  let seconds = AT_FIRST
  const next = () => (seconds += APART)

  for (const load of trade.loads.filter(hasItsPriceSoon)) awaitPrice(trade, world, load, next())
  const settling = trade.loads.filter(({ state }) => state === 'settling')
  for (const fileId of new Set(settling.map((load) => load.fileId))) {
    later(world, next(), () =>
      pay(
        trade,
        settling.filter((load) => load.fileId === fileId),
      ),
    )
  }
  for (const pricing of trade.pricings) {
    if (pricing.status === 1 && !pricing.toConfirm) leaveToMarket(trade, world, pricing, next())
  }
  for (const contract of trade.contracts) {
    const isReviewed = () => !isToSign(contract) && Number(contract.status) < 8
    if (isReviewed()) later(world, next(), () => isReviewed() && approve(contract))
  }
  for (const advance of trade.advances) if (advance.status === 2) later(world, next(), () => (advance.status = 3))
  for (const trip of tripsOf(trade, '')) {
    if (trip.booking.status === '1') awaitDriver(trip, next())
    if (trip.booking.status === '3') setOut(trip, next())
  }
}
