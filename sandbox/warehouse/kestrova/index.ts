// What whoever is signed in has to do with Kestrova: the person, or one of their enterprises. How it works stands in ./book.
import type { ProtectedGrain } from '@/api/finance'
import { isExistingCustomer, perIdentity } from '../../account'
import type { Caller } from '../../account'
import { isSubscription } from './book'
import type { Book } from './book'
import { seed } from './seed'

export const bookOf = perIdentity((owner, world) => {
  const book: Book = { deals: [], chains: [], asked: new Map() }
  if (isExistingCustomer(world.phone)) seed(world, book, owner)
  return book
})

/** Protections in force, for whoever lends on the grain. */
export function protectionsOf(call: Caller): Omit<ProtectedGrain, 'ableAmount'>[] {
  return bookOf(call).chains.flatMap(({ firstNo, deal, steps }) => {
    const inForce = steps.find((step) => isSubscription(step) && step.statusValue === '已生效')
    if (!inForce) return []
    const { subscribeNo = '', subscribePrice = 0, dueDate = '' } = inForce
    return [{ firstNo, subscribeNo, subscribePrice, dueDate, grainName: String(deal.variety) }]
  })
}
