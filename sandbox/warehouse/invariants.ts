// What must hold after every step; tests that move stored grain ask for it.
import { receiptDepartures, receiptLoads, sumKilograms } from './store'
import type { Warehouse } from './store'

const repeated = (values: string[]) => values.filter((value, index) => value && values.indexOf(value) !== index)

/** What is out of order, in words; nothing when all is well. */
export function findDisorder(warehouse: Warehouse): string[] {
  const { receipts, loads, departures } = warehouse
  const wrong = [
    ...repeated(receipts.flatMap(({ id, number }) => [id, number])).map((key) => `two receipts are called ${key}`),
    ...repeated(loads.map(({ code }) => code)).map((code) => `truck ${code} was stored twice`),
  ]
  for (const receipt of receipts) {
    const { id, kilograms, state, holds, number } = receipt
    const kinds = holds
      .map(({ kind }) => kind)
      .sort()
      .join()
    if (!Number.isInteger(kilograms) || kilograms < 0) wrong.push(`${id} weighs ${kilograms}`)
    if ((state === 'gone') !== (kilograms === 0)) wrong.push(`${id} is ${state} with ${kilograms} kg`)
    if (!['', 'pledge', 'subscription', 'pledge,subscription', 'transfer', 'outbound'].includes(kinds))
      wrong.push(`${id} is tied by ${kinds}`)
    if (holds.length && state !== 'stored') wrong.push(`${id} is tied and ${state}`)
    if (!number !== (state === 'storing')) wrong.push(`${id} is ${state} with the number "${number}"`)
    if (
      state === 'storing' &&
      (sumKilograms(receiptLoads(warehouse, receipt)) !== kilograms || receiptDepartures(warehouse, receipt).length)
    ) {
      wrong.push(`${id} isn't what its trucks brought`)
    }
  }
  for (const grain of new Set(receipts.map((receipt) => receipt.grain))) {
    const own = new Set(receipts.filter((receipt) => receipt.grain === grain).map(({ id }) => id))
    const [came, left] = [loads, departures].map((rows) => sumKilograms(rows.filter(({ receiptId }) => own.has(receiptId))))
    const here = sumKilograms(receipts.filter(({ id }) => own.has(id)))
    if (came !== here + left) wrong.push(`${grain}: ${came} kg came, ${left} left, ${here} are here`)
  }
  return wrong
}
