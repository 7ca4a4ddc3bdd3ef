// What is under way when sellers sign in first goes on as everything else does, only later: they should see it first.
import { schedule } from '../core'
import type { World } from '../core'
import type { Trade } from './records'
import { isAwaitingDepotPrice, isToSign } from './find'
import { approveContract } from './createRecords'
import { schedulePricing, payLoads } from './progress'
import { scheduleDriverConsent, scheduleDepotPrice, scheduleArrival, findTrips } from './appointments'

/** Seconds; the next thing follows some time after the one before. */
export const FIRST_STEP_DELAY = 180
const APART = 20

export function scheduleSeededSteps(trade: Trade, world: World): void {
  let seconds = FIRST_STEP_DELAY
  const next = () => (seconds += APART)

  for (const load of trade.loads.filter(isAwaitingDepotPrice)) scheduleDepotPrice(trade, world, load, next())
  const settling = trade.loads.filter(({ state }) => state === 'settling')
  for (const fileId of new Set(settling.map((load) => load.fileId))) {
    schedule(world, next(), () =>
      payLoads(
        trade,
        settling.filter((load) => load.fileId === fileId),
      ),
    )
  }
  for (const pricing of trade.pricings) {
    if (pricing.status === 1 && !pricing.toConfirm) schedulePricing(trade, world, pricing, next())
  }
  for (const contract of trade.contracts) {
    const isReviewed = () => !isToSign(contract) && Number(contract.status) < 8
    if (isReviewed()) schedule(world, next(), () => isReviewed() && approveContract(contract))
  }
  for (const advance of trade.advances) if (advance.status === 2) schedule(world, next(), () => (advance.status = 3))
  for (const trip of findTrips(trade, '')) {
    if (trip.booking.status === '1') scheduleDriverConsent(trip, next())
    if (trip.booking.status === '3') scheduleArrival(trip, next())
  }
}
