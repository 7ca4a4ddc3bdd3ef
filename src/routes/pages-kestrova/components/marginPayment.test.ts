import { expect, test } from 'vitest'
import { calculateMarginPayment } from './marginPayment'

test.each([
  // margin, gains from price locks, balance, minimum percentage, maximum to pay later: [covered by gains, paid from the balance, still to pay, applyTipType]
  [5000, 1200, 10_000, 20, 3000, [1200, 3800, 0, 0]],
  [5000, 0, 800, 20, 3000, [0, 800, 4200, 1]],
  [5000, 0, 1500, 20, 3000, [0, 1500, 3500, 1]],
  [5000, 0, 1500, 20, 4000, [0, 1500, 3500, 2]],
  [5000, 6000, 100, 20, 3000, [5000, 0, 0, 0]],
  [800, 1000, 0, 20, 0, [800, 0, 0, 0]],
  [1000, undefined, 300, 20, 1000, [0, 300, 700, 2]],
  [0.3, 0.1, 0.1, 20, 1, [0.1, 0.1, 0.1, 2]],
])(
  'a margin of %d yuan, with gains of %s and a balance of %d',
  (marginTotalAmount, availableSpreads, marginAvailableAmount, depositPercent, depositMax, expected) => {
    const marginPayment = calculateMarginPayment(
      { marginTotalAmount, availableSpreads, marginAvailableAmount },
      { depositPercent, depositMax, breachTime: 24 },
    )
    expect([marginPayment.deductionAmount, marginPayment.useAmount, marginPayment.supplePayment, marginPayment.applyTipType]).toEqual(
      expected,
    )
  },
)
