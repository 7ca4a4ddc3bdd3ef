// @vitest-environment node
import { describe, expect, test } from 'vitest'
import { getUser } from '../core'
import { findBrokenRules } from './invariants'
import { getWarehouse } from './index'
import { findSite } from './sites'
import {
  holdReceipts,
  createConfirmation,
  transferOwnership,
  receiptsHeldBy,
  isInForce,
  hasHold,
  releaseReceipts,
  signConfirmation,
  splitReceipt,
  receiveTruck,
  dispatchTruck,
  sumKilograms,
} from './store'
import type { Receipt, HoldKind } from './store'

const warehouse = getWarehouse(getUser('19920000001'))
const findUnheldReceipts = () => warehouse.receipts.filter(({ state, holds }) => state === 'stored' && !holds.length)

test('refuses holds that exclude each other, for all receipts or none', () => {
  const [first, second] = findUnheldReceipts()
  expect(holdReceipts([first], 'subscription', 'SG1')).toBeUndefined()
  expect(holdReceipts([first], 'subscription', 'SG2')).toContain('已办理保价')
  expect(holdReceipts([first], 'pledge', 'JK1')).toBeUndefined()
  for (const kind of ['pledge', 'transfer', 'outbound'] as const) {
    expect(holdReceipts([second, first], kind, 'X')).toContain(first.number)
  }
  expect(second.holds).toEqual([])
  // A price protection can sell the grain that it holds, but not while the grain is also pledged.
  expect(holdReceipts([first], 'transfer', 'SG1')).toContain('已质押')
  releaseReceipts([first], 'JK1')
  expect(holdReceipts([first], 'outbound', 'CK1')).toContain('已办理保价')
  expect(dispatchTruck(warehouse, 'SG1', { plate: '', kilograms: 1000, leftAt: '' })).toBe(false)
  releaseReceipts([first], 'SG1')
})

describe('random steps', () => {
  // A fixed sequence of random numbers, so that a failure can be reproduced.
  let state = 20_261
  const random = (limit: number) => Math.floor(((state = (state * 48_271) % 2_147_483_647) / 2_147_483_647) * limit)
  const pick = <T>(list: T[]) => list[random(list.length)]
  const kinds: HoldKind[] = ['pledge', 'subscription', 'transfer', 'outbound']
  const listHolds = () => warehouse.receipts.flatMap(({ holds }) => holds)
  let documentCount = 0

  const steps: Record<string, () => void> = {
    hold() {
      const chosen = [pick(warehouse.receipts), pick(warehouse.receipts)].slice(random(2))
      const countBefore = listHolds().length
      const refusal = holdReceipts(chosen, pick(kinds), `P${(documentCount += 1)}`)
      expect(listHolds().length).toBe(countBefore + (refusal ? 0 : chosen.length))
    },
    release() {
      const hold = pick(listHolds())
      if (hold) releaseReceipts(receiptsHeldBy(warehouse, hold.documentNumber), hold.documentNumber)
    },
    split() {
      const receipt = pick(warehouse.receipts)
      splitReceipt(warehouse, receipt, random(receipt.kilograms + 2))
    },
    transfer() {
      const letter = pick(listHolds())
      if (letter) transferOwnership(receiptsHeldBy(warehouse, letter.documentNumber), letter.documentNumber, 'somebody')
    },
    dispatch() {
      const order = pick(listHolds())
      if (!order) return
      const heldReceipts = receiptsHeldBy(warehouse, order.documentNumber).filter((receipt) => hasHold(receipt, 'outbound'))
      const kilograms = 1 + random(60_000)
      const isEnough = kilograms <= sumKilograms(heldReceipts)
      expect(dispatchTruck(warehouse, order.documentNumber, { plate: '黑A00001', kilograms, leftAt: '' })).toBe(isEnough)
    },
    receive() {
      const agreement = pick(warehouse.agreements.filter(isInForce))
      receiveTruck(warehouse, agreement, {
        site: findSite(pick(['北林库', '讷河库']))!,
        plate: '黑A00002',
        kilograms: 20_001 + random(20_000),
        arrivedAt: '',
      })
    },
    sign() {
      const isOpen = (receipt: Receipt) => receipt.state === 'storing'
      const receipt = pick(warehouse.receipts.filter(isOpen))
      if (receipt) signConfirmation(warehouse, createConfirmation(warehouse, receipt, 'in'))
    },
  }

  test('keep every kilogram accounted for, and never hold a receipt twice', () => {
    expect(findBrokenRules(warehouse)).toEqual([])
    for (let count = 0; count < 2000; count += 1) {
      const name = pick(Object.keys(steps))
      steps[name]()
      const errors = count % 20 ? [] : findBrokenRules(warehouse)
      if (errors.length) throw new Error(`after "${name}", step ${count}: ${errors.join('; ')}`)
    }
    expect(findBrokenRules(warehouse)).toEqual([])
  })
})
