/*
 * Checks how quotas and signed orders become options, which option is preselected, and how saved
 * input is merged and deleted. The preselection tests build options, write input through
 * `saveInput` and then look at the choice again, so storage is the state that links the calls.
 * Input carries over within a test, but not from one test to the next.
 */
import { beforeEach, expect, test } from 'vitest'
import { setItem } from '@/device/storage'
import { ORDER_SALE, QUOTA_SALE } from './saleKinds'
import { findPreselection, createSaleOptions } from './saleOptions'
import { deleteSavedInputs, readSavedInput, saveInput } from './savedInput'

const quota = (grainVarietyId: number, grainVarietyName: string) => ({
  grainVarietyId,
  grainVarietyName,
  grainTotal: 100,
  grainCompleted: 0,
  grainBooking: 0,
  grainSurplus: 100,
})
const order = (id: string, grainRemaining = 20, grainCategoryName = '玉米') => ({
  id,
  orderNo: `QD${id}`,
  grainCategoryName,
  grainRemaining,
})
/**
 * Absolute time in milliseconds, the form in which `saveInput` also passes an expiry to `setItem`.
 */
const minutesFromNow = (minutes: number) => Date.now() + minutes * 60_000

beforeEach(() => localStorage.clear())

test('soybeans get their full name and id, and only corn and soybeans are offered', () => {
  // Id 3 of 大豆 must be replaced by 9, and 水稻 must drop out: `toMatchObject` also compares the
  // array's length.
  const quotas = createSaleOptions(QUOTA_SALE, { quotaRatioDTOS: [quota(3, '大豆'), quota(12, '水稻'), quota(5, '玉米')] })
  expect(quotas).toMatchObject([
    { grainCategoryId: 9, grainCategoryDesc: '黄大豆' },
    { grainCategoryId: 5, grainCategoryDesc: '玉米' },
  ])
  const orders = createSaleOptions(ORDER_SALE, { orderFarmerDTOS: [order('1', 20, '水稻'), order('2', 20, '大豆')] })
  expect(orders).toMatchObject([{ id: '2', grainCategoryId: 0, grainCategoryDesc: '黄大豆' }])
})

test('preselects the variety with the latest input, the first of equal ones, and corn if there is none', () => {
  const options = createSaleOptions(QUOTA_SALE, { quotaRatioDTOS: [quota(9, '黄大豆'), quota(5, '玉米')] })
  expect(findPreselection(QUOTA_SALE, options)).toBe(options[1])
  saveInput(1, '玉米', { grainCategoryId: 5 })
  // Both inputs come from step 1 and so expire at the same millisecond, because the base time is
  // fixed when the module loads. Only a strictly later expiry wins, so the order of the options
  // decides here, not the order of saving.
  saveInput(1, '黄大豆', { grainCategoryId: 9 })
  expect(findPreselection(QUOTA_SALE, options)).toBe(options[0])
  // The corn booking has got further, because the seller has also entered tonnes.
  saveInput(2, '玉米', { planSell: '12' })
  expect(findPreselection(QUOTA_SALE, options)).toBe(options[1])
  setItem('sellIptBack-玉米', { grainCategoryId: 5 }, minutesFromNow(60 * 49))
  expect(findPreselection(QUOTA_SALE, options)).toBe(options[1])
})

test('preselects an order only if it is the only one and still takes grain', () => {
  const preselect = (...orders: ReturnType<typeof order>[]) =>
    findPreselection(ORDER_SALE, createSaleOptions(ORDER_SALE, { orderFarmerDTOS: orders }))?.id
  expect([preselect(order('1')), preselect(order('1', 0)), preselect(order('1'), order('2'))]).toEqual(['1', undefined, undefined])
  // An order whose remaining quantity is unknown can be preselected too.
  expect(preselect({ ...order('1'), grainRemaining: undefined as never })).toBe('1')
  saveInput(1, '2', { id: '2' })
  // Saved input doesn't make order 2 selectable once it has 0 tonnes left, and with two orders the
  // fallback to a single one doesn't apply either.
  expect([preselect(order('1'), order('2')), preselect(order('1'), order('2', 0))]).toEqual(['2', undefined])
})

test('input is merged into the saved input, and a booking deletes all of it', () => {
  saveInput(1, '玉米', { grainCategoryId: 5 })
  saveInput(1, '玉米', { planSell: '12.5' })
  saveInput(1, '7', { id: '7' })
  localStorage.setItem('loginMobile', '"1"')
  expect(readSavedInput('玉米')).toMatchObject({ grainCategoryId: 5, planSell: '12.5' })
  deleteSavedInputs()
  expect(Object.keys(localStorage)).toEqual(['loginMobile'])
})
