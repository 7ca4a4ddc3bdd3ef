/*
 * Checks when a booking counts as changed since the page loaded it. The request is mocked, so real
 * response parsing and field comparison run on each prepared row.
 */
import { expect, test, vi } from 'vitest'
import type { DriverAppointment } from '@/api/grainControl'
import { NoResponse } from '@/utils/noResponse'
import { fetchBookingIfChanged } from './saveBooking'

/**
 * `vi.mock` is moved above the imports, so the mock function has to be created by `vi.hoisted` to
 * exist by then.
 */
const fetchBookings = vi.hoisted(() => vi.fn())
vi.mock('@/api/grainControl', () => ({ getGrainControlDetailListByMobile: fetchBookings }))

const shownBooking = { id: '7', status: '2', mobile: '13800000001', cardNo: '黑A12345' }

// Number or text, a dot in the plate and missing fields are no changes. A differing value is.
test.each<[string, DriverAppointment, boolean]>([
  ['the same', shownBooking, false],
  ['the same with other field names', { id: '7', status: 2, driverMobile: '13800000001', plateNo: '黑A·12345' }, false],
  ['fewer fields', { id: '7' }, false],
  ['a later status', { ...shownBooking, status: '3' }, true],
  ['another truck', { id: '7', plateNo: '黑A99999' }, true],
])('detects whether the booking has changed if the backend returns %s: %s', async (_, row, hasChanged) => {
  fetchBookings.mockResolvedValue({ code: '10000', data: [row] })
  expect(!!(await fetchBookingIfChanged(shownBooking))).toBe(hasChanged)
})

test('a refused check doesn’t prevent a change of the booking, a lost response does', async () => {
  fetchBookings.mockResolvedValue({ code: '10001', message: '暂无数据' })
  expect(await fetchBookingIfChanged(shownBooking)).toBeUndefined()
  // A refusal gives undefined, but `NoResponse` must reach the caller.
  fetchBookings.mockRejectedValue(new NoResponse('offline'))
  await expect(fetchBookingIfChanged(shownBooking)).rejects.toThrow(NoResponse)
})
