// Usage statistics that the app reports.
import { newId, ok } from '../core'
import type { RouteTable } from '../core'

export default {
  'POST report-center/api/dataTracking/pageTracking': () => ok(newId()),
} satisfies RouteTable
