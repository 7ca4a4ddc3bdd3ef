// Schedules the next steps of the sample data. They start late enough for the user to see the initial states first.
import { schedule } from '../core'
import type { User } from '../core'
import type { SalesData } from './records'
import { isAwaitingDepotPrice, awaitsSignature } from './find'
import { approveContract } from './createRecords'
import { schedulePricing, payLoads } from './progress'
import { scheduleDriverConsent, scheduleDepotPrice, scheduleArrival, findTrips } from './appointments'

/** Seconds from the user's first sign-in until the simulated staff process the first sample record. */
export const FIRST_STEP_DELAY = 180
/** Seconds between two sample records. */
const STEP_INTERVAL = 20

export function scheduleSeededSteps(salesData: SalesData, user: User): void {
  let seconds = FIRST_STEP_DELAY
  const getNextDelay = () => (seconds += STEP_INTERVAL)

  for (const load of salesData.loads.filter(isAwaitingDepotPrice)) scheduleDepotPrice(salesData, user, load, getNextDelay())
  const settling = salesData.loads.filter(({ state }) => state === 'settling')
  for (const fileId of new Set(settling.map((load) => load.fileId))) {
    schedule(user, getNextDelay(), () =>
      payLoads(
        salesData,
        settling.filter((load) => load.fileId === fileId),
      ),
    )
  }
  for (const pricing of salesData.pricings) {
    if (pricing.status === 1 && !pricing.needsConfirmation) schedulePricing(salesData, user, pricing, getNextDelay())
  }
  for (const contract of salesData.contracts) {
    const isUnderReview = () => !awaitsSignature(contract) && Number(contract.status) < 8
    if (isUnderReview()) schedule(user, getNextDelay(), () => isUnderReview() && approveContract(contract))
  }
  for (const advance of salesData.advances) if (advance.status === 2) schedule(user, getNextDelay(), () => (advance.status = 3))
  for (const trip of findTrips(salesData, '')) {
    if (trip.booking.status === '1') scheduleDriverConsent(trip, getNextDelay())
    if (trip.booking.status === '3') scheduleArrival(trip, getNextDelay())
  }
}
