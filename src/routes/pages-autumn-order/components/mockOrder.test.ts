import { expect, it } from 'vitest'
import { checkSignCount, endDays, estimate } from './mockOrder'

const order = { basePrice: 2200, marginPerTon: 2, settlementPrice: 2, quantity: 10 }

it.each([
  ['above the base price', {}, '2250', ['+48.00', '2.0480', '+20,480.00', 'gain']],
  ['at the base price', {}, '2200', ['-2.00', '1.9980', '+19,980.00', 'loss']],
  ['below it, where only the cost is lost', {}, '2100', ['-2.00', '1.9980', '+19,980.00', 'loss']],
  ['where the cost is just earned', {}, '2202', ['+0.00', '2.0000', '+20,000.00', 'gain']],
  ['with a cost in tenths', { marginPerTon: 36.6, quantity: 30 }, '2337', ['+100.40', '2.1004', '+63,012.00', 'gain']],
  ['with no cost', { marginPerTon: undefined }, '2250', ['+50.00', '2.0500', '+20,500.00', 'gain']],
  ['before a price is typed', {}, '', ['--', '--', '--', '']],
  ['at nothing', {}, '0', ['--', '--', '--', '']],
  ['without a base price', { basePrice: undefined }, '2250', ['--', '--', '--', '']],
  ['without a settlement price', { settlementPrice: undefined }, '2250', ['+48.00', '--', '--', 'gain']],
  ['without a quantity', { quantity: undefined }, '2250', ['+48.00', '2.0480', '--', 'gain']],
])('estimates a price %s', (_case, change, price, figures) => {
  expect(Object.values(estimate({ ...order, ...change }, price))).toEqual(figures)
})

it.each([
  ['15', false],
  ['12.5', false],
  ['.', false],
  ['20', true],
  ['0', true],
  ['', true],
])('judges a quantity of "%s"', (typed, isRight) => {
  expect(checkSignCount(typed)).toBe(isRight ? '' : '签约数量需为10的整数倍')
})

it.each([
  ['2031-03-02 12:00:00', 2],
  ['2031-03-01 00:00:01', 1],
  ['2031-02-20', 0],
  ['soon', 0],
  [undefined, 0],
])('counts the days until %s', (endDate, days) => {
  expect(endDays(endDate, new Date(2031, 2, 1).getTime())).toBe(days)
})
