/*
 * Loads the bookings of one list page by page.
 */
import { getGrainList } from '@/api/saleBook'
import type { BookingListQuery } from '@/api/saleBook'
import { usePagedList } from '@/composables/usePagedList'

/** 1: in progress, 2: completed, 3: closed, 4: history. */
export type ListKind = 1 | 2 | 3 | 4

/**
 * Only the history list, kind 4, asks with `rangeType` 1; the other three send 0.
 */
export const useSaleBookings = (completeFlag: ListKind) =>
  usePagedList({
    queryFunc: getGrainList,
    queryParam: { completeFlag, rangeType: completeFlag === 4 ? 1 : 0, roleType: 1 } satisfies Omit<BookingListQuery, 'page'>,
    dataMap: ({ books }) => books,
  })
