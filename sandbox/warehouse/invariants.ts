// Consistency rules for stored grain. Tests check them after each movement of grain.
import { listReceiptDepartures, listReceiptLoads, sumKilograms } from './store'
import type { Warehouse } from './store'

/**
 * Returns each repeat after the first occurrence, so a value found three times comes back twice.
 * Empty values are skipped, because receipts still in "storing" all lack a number.
 */
const findDuplicates = (values: string[]) => values.filter((value, index) => value && values.indexOf(value) !== index)

/** Returns a message for each broken rule. */
export function findBrokenRules(warehouse: Warehouse): string[] {
  const { receipts, loads, departures } = warehouse
  // Ids and numbers go into one pool, so an id that equals another receipt's number is reported
  // too.
  const errors = [
    ...findDuplicates(receipts.flatMap(({ id, number }) => [id, number])).map((key) => `two receipts are called ${key}`),
    ...findDuplicates(loads.map(({ code }) => code)).map((code) => `truck ${code} was stored twice`),
  ]
  for (const receipt of receipts) {
    const { id, kilograms, state, reservations, number } = receipt
    // Sorting makes the order of reservations irrelevant. Two pledges become "pledge,pledge",
    // which isn't in the list below and is reported.
    const reservationKinds = reservations
      .map(({ kind }) => kind)
      .sort()
      .join()
    if (!Number.isInteger(kilograms) || kilograms < 0) errors.push(`${id} weighs ${kilograms}`)
    if ((state === 'gone') !== (kilograms === 0)) errors.push(`${id} is ${state} with ${kilograms} kg`)
    if (!['', 'pledge', 'subscription', 'pledge,subscription', 'transfer', 'outbound'].includes(reservationKinds))
      errors.push(`${id} is reserved for ${reservationKinds}`)
    if (reservations.length && state !== 'stored') errors.push(`${id} is reserved and ${state}`)
    // The number must be empty exactly while the state is "storing": a missing number later is as
    // wrong as an early one.
    if (!number !== (state === 'storing')) errors.push(`${id} is ${state} with the number "${number}"`)
    if (
      state === 'storing' &&
      (sumKilograms(listReceiptLoads(warehouse, receipt)) !== kilograms || listReceiptDepartures(warehouse, receipt).length)
    ) {
      errors.push(`${id} isn't what its trucks brought`)
    }
  }
  // Weights are balanced per grain, not per receipt, so a split or a change of owner doesn't
  // disturb the sum: 80,000 kg came, 30,000 left, 50,000 must remain.
  for (const grain of new Set(receipts.map((receipt) => receipt.grain))) {
    const receiptIds = new Set(receipts.filter((receipt) => receipt.grain === grain).map(({ id }) => id))
    const [arrived, departed] = [loads, departures].map((rows) => sumKilograms(rows.filter(({ receiptId }) => receiptIds.has(receiptId))))
    const stored = sumKilograms(receipts.filter(({ id }) => receiptIds.has(id)))
    if (arrived !== stored + departed) errors.push(`${grain}: ${arrived} kg came, ${departed} left, ${stored} are in store`)
  }
  return errors
}
