// @vitest-environment node
import { describe, expect, test } from 'vitest'
import { getWorld } from '../core'
import { disorder } from './check'
import { warehouseOf } from './index'
import { placeOf } from './places'
import { claim, examined, handOver, heldBy, isInForce, isTied, release, signConfirmation, split, takeIn, takeOut, weigh } from './store'
import type { Receipt, TieKind } from './store'

const warehouse = warehouseOf(getWorld('19920000001'))
const free = () => warehouse.receipts.filter(({ state, ties }) => state === 'stored' && !ties.length)

test('grain that something holds is refused to everything that excludes it, all receipts or none', () => {
  const [one, other] = free()
  expect(claim([one], 'subscription', 'SG1')).toBeUndefined()
  expect(claim([one], 'subscription', 'SG2')).toContain('已办理保价')
  expect(claim([one], 'pledge', 'JK1')).toBeUndefined()
  for (const kind of ['pledge', 'transfer', 'outbound'] as const) {
    expect(claim([other, one], kind, 'X')).toContain(one.number)
  }
  expect(other.ties).toEqual([])
  // What a paper holds can be sold by it, but not away from another one.
  expect(claim([one], 'transfer', 'SG1')).toContain('已质押')
  release([one], 'JK1')
  expect(claim([one], 'outbound', 'CK1')).toContain('已办理保价')
  expect(takeOut(warehouse, 'SG1', { plate: '', kilograms: 1000, leftAt: '' })).toBe(false)
  release([one], 'SG1')
})

describe('random steps', () => {
  // A generator of our own, so that a failure comes again.
  let state = 20_261
  const random = (below: number) => Math.floor(((state = (state * 48_271) % 2_147_483_647) / 2_147_483_647) * below)
  const any = <T>(list: T[]) => list[random(list.length)]
  const kinds: TieKind[] = ['pledge', 'subscription', 'transfer', 'outbound']
  const numbers = () => warehouse.receipts.flatMap(({ ties }) => ties)
  let paper = 0

  const steps: Record<string, () => void> = {
    claim() {
      const chosen = [any(warehouse.receipts), any(warehouse.receipts)].slice(random(2))
      const before = numbers().length
      const refused = claim(chosen, any(kinds), `P${(paper += 1)}`)
      expect(numbers().length).toBe(before + (refused ? 0 : chosen.length))
    },
    release() {
      const tie = any(numbers())
      if (tie) release(heldBy(warehouse, tie.by), tie.by)
    },
    split() {
      const receipt = any(warehouse.receipts)
      split(warehouse, receipt, random(receipt.kilograms + 2))
    },
    handOver() {
      const letter = any(numbers())
      if (letter) handOver(heldBy(warehouse, letter.by), letter.by, 'somebody')
    },
    takeOut() {
      const order = any(numbers())
      if (!order) return
      const held = heldBy(warehouse, order.by).filter((receipt) => isTied(receipt, 'outbound'))
      const kilograms = 1 + random(60_000)
      const enough = kilograms <= weigh(held)
      expect(takeOut(warehouse, order.by, { plate: '黑A00001', kilograms, leftAt: '' })).toBe(enough)
    },
    takeIn() {
      const protocol = any(warehouse.protocols.filter(isInForce))
      takeIn(warehouse, protocol, {
        place: placeOf(any(['北林库', '讷河库']))!,
        plate: '黑A00002',
        kilograms: 20_001 + random(20_000),
        arrivedAt: '',
      })
    },
    sign() {
      const coming = (receipt: Receipt) => receipt.state === 'storing'
      const receipt = any(warehouse.receipts.filter(coming))
      if (receipt) signConfirmation(warehouse, examined(warehouse, receipt, 'in'))
    },
  }

  test('leave nothing in two places, nothing tied twice, and every kilogram accounted for', () => {
    expect(disorder(warehouse)).toEqual([])
    for (let count = 0; count < 2000; count += 1) {
      const name = any(Object.keys(steps))
      steps[name]()
      const wrong = count % 20 ? [] : disorder(warehouse)
      if (wrong.length) throw new Error(`after "${name}", step ${count}: ${wrong.join('; ')}`)
    }
    expect(disorder(warehouse)).toEqual([])
  })
})
