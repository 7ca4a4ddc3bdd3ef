// Price protections (Kestrova) of the signed-in person or company. ./records.ts explains the data.
import type { GrainProtection } from '@/api/finance'
import { isExistingCustomer, createOncePerIdentity } from '../../account'
import type { Caller } from '../../core'
import { isSubscription } from './records'
import type { KestrovaRecords } from './records'
import { seed } from './seed'

export const getKestrovaRecords = createOncePerIdentity((owner, user) => {
  const records: KestrovaRecords = { tradeContracts: [], protections: [], quoteRequests: new Map() }
  if (isExistingCustomer(user)) seed(user, records, owner)
  return records
})

/** Price protections in force, in the format that lenders read. */
export function listActiveProtections(caller: Caller): Omit<GrainProtection, 'ableAmount'>[] {
  return getKestrovaRecords(caller).protections.flatMap(({ firstNo, tradeContract, operations }) => {
    const inForce = operations.find((operation) => isSubscription(operation) && operation.statusValue === '已生效')
    if (!inForce) return []
    const { subscribeNo = '', subscribePrice = 0, dueDate = '' } = inForce
    return [{ firstNo, subscribeNo, subscribePrice, dueDate, grainName: String(tradeContract.variety) }]
  })
}
