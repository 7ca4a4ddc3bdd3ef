// @vitest-environment node
import { describe, expect, test } from 'vitest'
import { getWorld } from '../core'
import { findDisorder } from './invariants'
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

const warehouse = getWarehouse(getWorld('19920000001'))
const free = () => warehouse.receipts.filter(({ state, holds }) => state === 'stored' && !holds.length)

test('grain that something holds is refused to everything that excludes it, all receipts or none', () => {
  const [one, other] = free()
  expect(holdReceipts([one], 'subscription', 'SG1')).toBeUndefined()
  expect(holdReceipts([one], 'subscription', 'SG2')).toContain('已办理保价')
  expect(holdReceipts([one], 'pledge', 'JK1')).toBeUndefined()
  for (const kind of ['pledge', 'transfer', 'outbound'] as const) {
    expect(holdReceipts([other, one], kind, 'X')).toContain(one.number)
  }
  expect(other.holds).toEqual([])
  // What a paper holds can be sold by it, but not away from another one.
  expect(holdReceipts([one], 'transfer', 'SG1')).toContain('已质押')
  releaseReceipts([one], 'JK1')
  expect(holdReceipts([one], 'outbound', 'CK1')).toContain('已办理保价')
  expect(dispatchTruck(warehouse, 'SG1', { plate: '', kilograms: 1000, leftAt: '' })).toBe(false)
  releaseReceipts([one], 'SG1')
})

describe('random steps', () => {
  // A generator of our own, so that a failure comes again.
  let state = 20_261
  const random = (below: number) => Math.floor(((state = (state * 48_271) % 2_147_483_647) / 2_147_483_647) * below)
  const any = <T>(list: T[]) => list[random(list.length)]
  const kinds: HoldKind[] = ['pledge', 'subscription', 'transfer', 'outbound']
  const numbers = () => warehouse.receipts.flatMap(({ holds }) => holds)
  let paper = 0

  const steps: Record<string, () => void> = {
    claim() {
      const chosen = [any(warehouse.receipts), any(warehouse.receipts)].slice(random(2))
      const before = numbers().length
      const refused = holdReceipts(chosen, any(kinds), `P${(paper += 1)}`)
      expect(numbers().length).toBe(before + (refused ? 0 : chosen.length))
    },
    release() {
      const tie = any(numbers())
      if (tie) releaseReceipts(receiptsHeldBy(warehouse, tie.documentNumber), tie.documentNumber)
    },
    split() {
      const receipt = any(warehouse.receipts)
      splitReceipt(warehouse, receipt, random(receipt.kilograms + 2))
    },
    handOver() {
      const letter = any(numbers())
      if (letter) transferOwnership(receiptsHeldBy(warehouse, letter.documentNumber), letter.documentNumber, 'somebody')
    },
    takeOut() {
      const order = any(numbers())
      if (!order) return
      const held = receiptsHeldBy(warehouse, order.documentNumber).filter((receipt) => hasHold(receipt, 'outbound'))
      const kilograms = 1 + random(60_000)
      const enough = kilograms <= sumKilograms(held)
      expect(dispatchTruck(warehouse, order.documentNumber, { plate: '黑A00001', kilograms, leftAt: '' })).toBe(enough)
    },
    takeIn() {
      const protocol = any(warehouse.protocols.filter(isInForce))
      receiveTruck(warehouse, protocol, {
        site: findSite(any(['北林库', '讷河库']))!,
        plate: '黑A00002',
        kilograms: 20_001 + random(20_000),
        arrivedAt: '',
      })
    },
    sign() {
      const coming = (receipt: Receipt) => receipt.state === 'storing'
      const receipt = any(warehouse.receipts.filter(coming))
      if (receipt) signConfirmation(warehouse, createConfirmation(warehouse, receipt, 'in'))
    },
  }

  test('leave nothing in two places, nothing tied twice, and every kilogram accounted for', () => {
    expect(findDisorder(warehouse)).toEqual([])
    for (let count = 0; count < 2000; count += 1) {
      const name = any(Object.keys(steps))
      steps[name]()
      const wrong = count % 20 ? [] : findDisorder(warehouse)
      if (wrong.length) throw new Error(`after "${name}", step ${count}: ${wrong.join('; ')}`)
    }
    expect(findDisorder(warehouse)).toEqual([])
  })
})
