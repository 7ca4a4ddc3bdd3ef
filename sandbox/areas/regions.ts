import { ok } from '../core'
import type { Area } from '../core'
import { placesIn } from '../regions'

export default {
  'GET user-center/api/user/address': ({ query }) => ok(placesIn(query.code)),
} satisfies Area
