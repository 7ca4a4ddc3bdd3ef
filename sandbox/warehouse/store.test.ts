// @vitest-environment node
import { describe, expect, test } from 'vitest'
import { getUser } from '../core'
import { findBrokenRules } from './invariants'
import { getWarehouse } from './index'
import { findSite } from './sites'
import {
  reserveReceipts,
  createConfirmation,
  transferOwnership,
  listReservedReceipts,
  isInForce,
  isReservedFor,
  releaseReceipts,
  signConfirmation,
  splitReceipt,
  receiveTruck,
  dispatchTruck,
  sumKilograms,
} from './store'
import type { Receipt, ReservationKind } from './store'

/**
 * Both tests below change this one warehouse, so the random steps start from what the first test
 * leaves behind.
 */
const warehouse = getWarehouse(getUser('19920000001'))
const findFreeReceipts = () => warehouse.receipts.filter(({ state, reservations }) => state === 'stored' && !reservations.length)

test('refuses reservations that exclude each other, for all receipts or none', () => {
  const [first, second] = findFreeReceipts()
  expect(reserveReceipts([first], 'subscription', 'SG1')).toBeUndefined()
  expect(reserveReceipts([first], 'subscription', 'SG2')).toContain('已办理保价')
  // A pledge is the one kind that ignores an existing price protection, so `first` now holds SG1
  // and JK1 together.
  expect(reserveReceipts([first], 'pledge', 'JK1')).toBeUndefined()
  // JK1 blocks all three kinds. `second` is free and comes first in the list, so a reservation
  // made before every receipt was checked would show up on it.
  for (const kind of ['pledge', 'transfer', 'outbound'] as const) {
    expect(reserveReceipts([second, first], kind, 'X')).toContain(first.number)
  }
  expect(second.reservations).toEqual([])
  // Grain can be sold through its price protection, but not while it is also pledged.
  expect(reserveReceipts([first], 'transfer', 'SG1')).toContain('已质押')
  // With the pledge gone, only SG1 is left to cause the next refusal.
  releaseReceipts([first], 'JK1')
  expect(reserveReceipts([first], 'outbound', 'CK1')).toContain('已办理保价')
  // SG1 reserves the receipt as a price protection, not for outbound, so the order has 0 kilograms
  // to load.
  expect(dispatchTruck(warehouse, 'SG1', { plate: '', kilograms: 1000, leftAt: '' })).toBe(false)
  releaseReceipts([first], 'SG1')
})

describe('random steps', () => {
  // A fixed sequence of random numbers, so that a failure can be reproduced.
  let state = 20_261
  // Returns a whole number from 0 to `limit` - 1. The first state is 978018731, a fraction of
  // about 0.455, which picks index 3 of the seven steps: "transfer". Adding or reordering steps
  // changes the whole sequence.
  const getRandom = (limit: number) => Math.floor(((state = (state * 48_271) % 2_147_483_647) / 2_147_483_647) * limit)
  // Returns undefined for an empty list, despite its type, so steps whose list can run empty check
  // the result.
  const pick = <T>(list: T[]) => list[getRandom(list.length)]
  const kinds: ReservationKind[] = ['pledge', 'subscription', 'transfer', 'outbound']
  const listReservations = () => warehouse.receipts.flatMap(({ reservations }) => reservations)
  let documentCount = 0

  const steps: Record<string, () => void> = {
    reserve() {
      // Tries one or two receipts. Both picks can be the same receipt, which `reserveReceipts`
      // must refuse.
      const selectedReceipts = [pick(warehouse.receipts), pick(warehouse.receipts)].slice(getRandom(2))
      const countBefore = listReservations().length
      const refusal = reserveReceipts(selectedReceipts, pick(kinds), `P${(documentCount += 1)}`)
      expect(listReservations().length).toBe(countBefore + (refusal ? 0 : selectedReceipts.length))
    },
    release() {
      const reservation = pick(listReservations())
      if (reservation) releaseReceipts(listReservedReceipts(warehouse, reservation.documentNumber), reservation.documentNumber)
    },
    split() {
      const receipt = pick(warehouse.receipts)
      // Ranges from 0 to one more than the weight, so parts that must be refused are tried too:
      // for 5 kilograms, 0, 5 and 6.
      splitReceipt(warehouse, receipt, getRandom(receipt.kilograms + 2))
    },
    transfer() {
      const letter = pick(listReservations())
      if (letter) transferOwnership(listReservedReceipts(warehouse, letter.documentNumber), letter.documentNumber, 'somebody')
    },
    dispatch() {
      const order = pick(listReservations())
      if (!order) return
      const reservedReceipts = listReservedReceipts(warehouse, order.documentNumber).filter((receipt) => isReservedFor(receipt, 'outbound'))
      const kilograms = 1 + getRandom(60_000)
      // Worked out before the call, because `dispatchTruck` lowers these weights. If the picked
      // document isn't an outbound order, the sum is 0 and the truck must be refused.
      const isEnough = kilograms <= sumKilograms(reservedReceipts)
      expect(dispatchTruck(warehouse, order.documentNumber, { plate: '黑A00001', kilograms, leftAt: '' })).toBe(isEnough)
    },
    receive() {
      const agreement = pick(warehouse.agreements.filter(isInForce))
      receiveTruck(warehouse, agreement, {
        site: findSite(pick(['北林库', '讷河库']))!,
        plate: '黑A00002',
        kilograms: 20_001 + getRandom(20_000),
        arrivedAt: '',
      })
    },
    sign() {
      const isOpen = (receipt: Receipt) => receipt.state === 'storing'
      const receipt = pick(warehouse.receipts.filter(isOpen))
      if (receipt) signConfirmation(warehouse, createConfirmation(warehouse, receipt, 'in'))
    },
  }

  test('keep every kilogram accounted for, and never reserve a receipt twice', () => {
    expect(findBrokenRules(warehouse)).toEqual([])
    for (let count = 0; count < 2000; count += 1) {
      const name = pick(Object.keys(steps))
      steps[name]()
      // The rules are checked after steps 0, 20, 40 and so on, so the step named in an error may
      // come up to 19 steps after the one that broke a rule.
      const errors = count % 20 ? [] : findBrokenRules(warehouse)
      if (errors.length) throw new Error(`after "${name}", step ${count}: ${errors.join('; ')}`)
    }
    // Covers the last 19 steps, which follow the check at 1980.
    expect(findBrokenRules(warehouse)).toEqual([])
  })
})
