// What whoever is signed in has to do with Kestrova: the person, or one of their enterprises. How it works stands in ./book.
import type { ProtectedGrain } from '@/api/finance'
import { isExistingCustomer, perIdentity } from '../../account'
import type { Caller } from '../../account'
import { isSubscription } from './records'
import type { KestrovaRecords } from './records'
import { seed } from './seed'

export const getKestrovaRecords = perIdentity((owner, world) => {
  const book: KestrovaRecords = { deals: [], chains: [], inquiries: new Map() }
  if (isExistingCustomer(world.phone)) seed(world, book, owner)
  return book
})

/** Protections in force, for whoever lends on the grain. */
export function listActiveProtections(call: Caller): Omit<ProtectedGrain, 'ableAmount'>[] {
  return getKestrovaRecords(call).chains.flatMap(({ firstNo, deal, steps }) => {
    const inForce = steps.find((step) => isSubscription(step) && step.statusValue === '已生效')
    if (!inForce) return []
    const { subscribeNo = '', subscribePrice = 0, dueDate = '' } = inForce
    return [{ firstNo, subscribeNo, subscribePrice, dueDate, grainName: String(deal.variety) }]
  })
}
