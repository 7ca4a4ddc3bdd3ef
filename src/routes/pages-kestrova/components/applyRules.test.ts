import { expect, test } from 'vitest'
import type { TradeContract } from '@/api/kestrova'
import { getSubscribeRefusal, isQuantityAllowed, getPriceError } from './applyRules'

test.each([
  [2, 5, 500, '50', '贸易合同已失效，无法申请Kestrova'],
  [1, 0, 500, '50', '合同内申请次数已达上限'],
  [1, undefined, 500, '50', '合同内申请次数已达上限'],
  [1, '0', 500, '50', '合同内申请次数已达上限'],
  [1, 5, 40, '50', '合同内可申购数量不足 50吨，无法继续操作'],
  [1, 5, 50, '50', undefined],
  [1, 5, 1, undefined, undefined],
])(
  'a contract with status %s, %s remaining subscriptions and %s remaining tonnes, and a minimum of %s tonnes: %s',
  (status, contractCount, remanderAmount, minTonnes, refusal) => {
    expect(getSubscribeRefusal({ status, kestrovaCommonDTO: { contractCount, remanderAmount } } as TradeContract, minTonnes)).toBe(refusal)
  },
)

test('quantities are multiples of ten tonnes, and prices are above 0', () => {
  expect(['', '10', '150', '20.0', '5', '15', '0', '-10', 'abc'].filter(isQuantityAllowed)).toEqual(['', '10', '150', '20.0'])
  expect(['', '2300.5', 'abc', '2300元', '0', '-5'].filter((price) => !getPriceError(price))).toEqual(['', '2300.5'])
})
