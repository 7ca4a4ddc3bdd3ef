// What whoever is signed in has to do with Kestrova: the person, or one of their enterprises. How it works stands in ./book.
import type { ProtectedGrain } from '@/api/finance'
import { currentIdentity, isOldCustomer } from '../../account'
import { part } from '../../core'
import type { Call } from '../../core'
import { isSubscription } from './book'
import type { Book } from './book'
import { seed } from './seed'

const books = part(() => new Map<string, Book>())

export function bookOf(call: Pick<Call, 'world' | 'session'>): Book {
  const { customerId, ...owner } = currentIdentity(call)
  const own = books(call.world)
  let book = own.get(customerId)
  if (!book) {
    own.set(customerId, (book = { deals: [], chains: [], asked: new Map() }))
    if (isOldCustomer(call.world.phone)) seed(call.world, book, owner)
  }
  return book
}

/** Protections in force, for whoever lends on the grain. */
export function protectionsOf(call: Pick<Call, 'world' | 'session'>): Omit<ProtectedGrain, 'ableAmount'>[] {
  return bookOf(call).chains.flatMap(({ firstNo, deal, steps }) => {
    const inForce = steps.find((step) => isSubscription(step) && step.statusValue === '已生效')
    if (!inForce) return []
    const { subscribeNo = '', subscribePrice = 0, dueDate = '' } = inForce
    return [{ firstNo, subscribeNo, subscribePrice, dueDate, grainName: String(deal.variety) }]
  })
}
