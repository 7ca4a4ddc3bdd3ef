// Schedules the next steps of the sample data. They start late enough for the user to see the initial states first.
import { schedule } from '../core'
import type { World } from '../core'
import type { Trade } from './records'
import { isAwaitingDepotPrice, isToSign } from './find'
import { approveContract } from './createRecords'
import { schedulePricing, payLoads } from './progress'
import { scheduleDriverConsent, scheduleDepotPrice, scheduleArrival, findTrips } from './appointments'

/** Seconds after the first sign-in. */
export const FIRST_STEP_DELAY = 180
/** Seconds between two steps. */
const STEP_INTERVAL = 20

export function scheduleSeededSteps(trade: Trade, world: World): void {
  let seconds = FIRST_STEP_DELAY
  const nextDelay = () => (seconds += STEP_INTERVAL)

  for (const load of trade.loads.filter(isAwaitingDepotPrice)) scheduleDepotPrice(trade, world, load, nextDelay())
  const settling = trade.loads.filter(({ state }) => state === 'settling')
  for (const fileId of new Set(settling.map((load) => load.fileId))) {
    schedule(world, nextDelay(), () =>
      payLoads(
        trade,
        settling.filter((load) => load.fileId === fileId),
      ),
    )
  }
  for (const pricing of trade.pricings) {
    if (pricing.status === 1 && !pricing.toConfirm) schedulePricing(trade, world, pricing, nextDelay())
  }
  for (const contract of trade.contracts) {
    const isUnderReview = () => !isToSign(contract) && Number(contract.status) < 8
    if (isUnderReview()) schedule(world, nextDelay(), () => isUnderReview() && approveContract(contract))
  }
  for (const advance of trade.advances) if (advance.status === 2) schedule(world, nextDelay(), () => (advance.status = 3))
  for (const trip of findTrips(trade, '')) {
    if (trip.booking.status === '1') scheduleDriverConsent(trip, nextDelay())
    if (trip.booking.status === '3') scheduleArrival(trip, nextDelay())
  }
}
