// Page visits and taps, reported by everybody.
import { newId, ok } from '../core'
import type { Area } from '../core'

export default {
  'POST report-center/api/dataTracking/pageTracking': () => ok(newId()),
} satisfies Area
