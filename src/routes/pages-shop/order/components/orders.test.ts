/*
 * Checks how orders are displayed and filtered, how their amounts are derived, and how an order is
 * matched with its full version.
 */
import { expect, it } from 'vitest'
import { matchesFilter, findFullOrder, orderStatus, getOrderTotal, getPayment, getPercent } from './orders'

it('shows every status after the full payment as paid', () => {
  // The status may be a number or a string, and the text and the filter have to agree on it.
  const states = [1, 12, '30', 4, 6].map((status) => [orderStatus({ status }).text, matchesFilter({ status }, '3')])
  expect(states).toEqual([
    ['未预付', false],
    ['已结清', true],
    ['已结清', true],
    ['待补缴', false],
    ['订单状态', false],
  ])
})

it('reads the total from the first field that is present, or adds up the goods', () => {
  const orderDetails = [{ salesPrice: 0.1, reserveNum: 3 }]
  // Zero counts as present, so it wins over the 5.
  expect(getOrderTotal({ totalAmount: 0, orderAmount: 5 })).toBe(0)
  expect(getOrderTotal({ orderAmount: 5, advanceAmount: 1 })).toBe(5)
  // Plain floating-point addition of 0.1 and 0.2 wouldn't give exactly 0.3.
  expect(getOrderTotal({ advanceAmount: 0.1, finalPayment: 0.2, orderDetails })).toBe(0.3)
  expect([getOrderTotal({ orderDetails }), getOrderTotal({})]).toEqual([0.3, 0])
})

it('computes what is paid and unpaid, with a percentage between 0 and 100', () => {
  // A missing or zero total gives 0, 9 of 8 is capped at 100, and 0.5 percent shows as 1.
  expect([getPercent(5, 0), getPercent(5, undefined), getPercent(9, 8), getPercent(1, 200)]).toEqual([0, 0, 100, 1])
  expect(getPayment({ advanceAmount: 100, finalPayment: 200.5, paidAdvanceAmount: 100 })).toEqual({
    total: 300.5,
    paid: 100,
    unpaid: 200.5,
    percent: 33,
  })
})

it('finds an order in the list of all orders by its number', () => {
  const fullOrder = { orderNo: ' NZ1 ', id: '1' } as never
  expect(findFullOrder({ orderNo: 'NZ1' }, [fullOrder])).toBe(fullOrder)
  // Empty numbers never match each other; the given order itself comes back.
  const other = { orderNo: '' }
  expect(findFullOrder(other, [{ orderNo: '' } as never])).toBe(other)
})
