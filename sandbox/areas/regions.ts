/*
 * Answers address lookups with the places listed for the requested `code`.
 */
import { ok } from '../core'
import type { RouteTable } from '../core'
import { listPlaces } from '../regions'

export default {
  'GET user-center/api/user/address': ({ query }) => ok(listPlaces(query.code)),
} satisfies RouteTable
