import { expect, it } from 'vitest'
import { fitsFilter, ledgerOrder, orderStatus, orderTotal, paymentOf, percentOf } from './orders'

it('counts every state after the payment as paid', () => {
  const states = [1, 12, '30', 4, 6].map((status) => [orderStatus({ status }).text, fitsFilter({ status }, '3')])
  expect(states).toEqual([
    ['未预付', false],
    ['已结清', true],
    ['已结清', true],
    ['待补缴', false],
    ['订单状态', false],
  ])
})

it('takes the total under the first name that it has', () => {
  const orderDetails = [{ salesPrice: 0.1, reserveNum: 3 }]
  expect(orderTotal({ totalAmount: 0, orderAmount: 5 })).toBe(0)
  expect(orderTotal({ orderAmount: 5, advanceAmount: 1 })).toBe(5)
  expect(orderTotal({ advanceAmount: 0.1, finalPayment: 0.2, orderDetails })).toBe(0.3)
  expect([orderTotal({ orderDetails }), orderTotal({})]).toEqual([0.3, 0])
})

it('shows how much is paid between nothing and all', () => {
  expect([percentOf(5, 0), percentOf(5, undefined), percentOf(9, 8), percentOf(1, 200)]).toEqual([0, 0, 100, 1])
  expect(paymentOf({ advanceAmount: 100, finalPayment: 200.5, paidAdvanceAmount: 100 })).toEqual({
    total: 300.5,
    paid: 100,
    left: 200.5,
    percent: 33,
  })
})

it("shows the ledger's order where it knows the number", () => {
  const known = { orderNo: ' NZ1 ', id: '1' } as never
  expect(ledgerOrder({ orderNo: 'NZ1' }, [known])).toBe(known)
  const other = { orderNo: '' }
  expect(ledgerOrder(other, [{ orderNo: '' } as never])).toBe(other)
})
