// Usage statistics that the app reports.
import { createId, ok } from '../core'
import type { RouteTable } from '../core'

export default {
  'POST report-center/api/dataTracking/pageTracking': () => ok(createId()),
} satisfies RouteTable
