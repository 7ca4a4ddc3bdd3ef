// The depots' listed prices. No sign-in is needed.
import { emptyRecord, ok } from '../core'
import { depots } from '../data/depots'
import type { DepotRecord, Grain } from '../data/depots'
import { listBasisPrices, findGrain, grainSpecs, listPlatformPrices, findPostedPriceDetail, listPostedPrices } from '../data/prices'
import type { RouteTable, ApiRequest, Handler } from '../core'

/** Creates a handler that lists a depot's prices for a grain. Without a grain in the request, it uses the depot's main grain. */
const createPriceHandler =
  (listPrices: (depot: DepotRecord, grain: Grain) => unknown[]): Handler =>
  ({ body }: ApiRequest<{ warehouseId: number | string; grainCategoryId: number | string }>) => {
    // The id may arrive as text or as a number. `Number` makes "3" and 3 find the same depot.
    const depot = depots.find((candidate) => candidate.id === Number(body.warehouseId))
    if (!depot) return ok([])
    // The main grain is simply the first in the depot's list, so the order of `grains` in the
    // depot data matters.
    const grain = body.grainCategoryId ? findGrain(body.grainCategoryId) : depot.grains[0]
    // A grain that is unknown, or that this depot doesn't take, gives an empty list and not a
    // refusal.
    return ok(grain && depot.grains.includes(grain) ? listPrices(depot, grain) : [])
  }

export default {
  'POST product-center/api/grain/grain-wechat/queryCategory': ({ body }) => {
    // An unknown depot has no grains to offer, so the reply is an empty list.
    const grains = depots.find((depot) => depot.id === Number(body.warehouseId))?.grains ?? []
    return ok(grains.map((grain) => ({ categoryId: grainSpecs[grain].categoryId, categoryName: grain })))
  },
  'POST product-center/api/grain/grain-wechat/queryPriceRrcord': createPriceHandler(listPostedPrices),
  'POST product-center/api/grain/grain-wechat/queryDopraPrice': createPriceHandler(listPlatformPrices),
  'POST product-center/api/grain/grain-wechat/queryPriceDetail': ({ body }) => {
    const detail = findPostedPriceDetail(body.priceRecordId)
    // `emptyRecord` is already a complete reply and must not be wrapped in `ok`.
    return detail ? ok(detail) : emptyRecord
  },
  'POST order-center/api/grain/personalSale/queryHomepageBasis': ({ body }) => {
    const depot = depots.find((candidate) => candidate.name === body.warehouseName)
    // This request names the depot and the grain by text instead of ids. Searching the depot's own
    // grains checks the variety and gives it the type `Grain`.
    const grain = depot?.grains.find((candidate) => candidate === body.variety)
    return ok(depot && grain ? listBasisPrices(depot, grain) : [])
  },
} satisfies RouteTable
