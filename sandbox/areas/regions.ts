import { ok } from '../core'
import type { RouteTable } from '../core'
import { placesIn } from '../regions'

export default {
  'GET user-center/api/user/address': ({ query }) => ok(placesIn(query.code)),
} satisfies RouteTable
