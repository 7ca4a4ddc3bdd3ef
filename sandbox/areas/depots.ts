// The group's regions and depots, and the orders that its companies offer.
import { ok, okPage } from '../core'
import { companies, findCompanyOfDepot, depots, sortDepotsByDistance } from '../data/depots'
import { listOrderRules } from '../data/orderRules'
import { findGrain, grainSpecs } from '../data/prices'
import type { RouteTable, ApiRequest } from '../core'
import type { Position } from '@/api/home'
import type { OfferedOrderDetail } from '@/api/summerOrder'

/**
 * Serves regions, depots, grain categories and offered orders from the shared data modules.
 * Regions and categories are derived once at module load, the other selections per request. Depots
 * hang under companies and each company names its region, so the way from a region to its depots
 * leads through the company. An unknown company or region gives an empty list, not a refusal.
 */
const regions = companies.map(({ regionId, regionName }) => ({ id: regionId, regionName }))

const categories = Object.entries(grainSpecs).map(([name, { categoryId }]) => ({ id: categoryId, name }))

/** Enterprises can't choose a settlement method for autumn orders (`orderMode` 2). They get the listed price of the delivery day. */
const toEnterpriseOffer = (offer: OfferedOrderDetail) =>
  offer.orderMode === 2 ? { ...offer, settlementMethodCode: '回粮日挂牌价' } : offer

export default {
  'POST product-center/api/grain/vq-warehouse/getRegionList': ok(regions),
  'POST product-center/api/grain/vq-warehouse/recentCompany': ({ body }: ApiRequest<Position>) => {
    // The nearest depot decides the region, by way of its company. This needs a list that is not
    // empty and has the nearest depot first.
    const { regionId, regionName } = findCompanyOfDepot(sortDepotsByDistance(body)[0])
    return ok({ regionId, regionName })
  },
  'POST product-center/api/grain/vq-warehouse/recentWarehouse': ({ body }: ApiRequest<Position>) => ok(sortDepotsByDistance(body)),
  'POST product-center/api/grain/vq-warehouse/all': ok(companies.map(({ id, name, depots }) => ({ id, name, warehouseDTOList: depots }))),
  'POST product-center/api/grain/vq-warehouse/list': ok(depots),
  'POST product-center/api/grain/vq-warehouse/pageList': ({ body }) =>
    okPage(companies.find((company) => company.id === String(body.companyId))?.depots ?? [], body),
  'POST product-center/api/grain/vq-warehouse/pageWarehouse': ({ body, session }) => {
    const orderRules = listOrderRules(body.regionId)
    // Without a session, `session?.type` is undefined and the rules go out unchanged.
    // `toEnterpriseOffer` copies an offer before changing it, so the shared rules keep their own
    // settlement method.
    return okPage(session?.type === 2 ? orderRules.map(toEnterpriseOffer) : orderRules, body)
  },
  'POST order-center/api/order/summerStock/getWarehouse/:regionId/:variety': ({ params }) => {
    const grain = findGrain(params.variety)
    const regionDepots = companies.find((company) => company.regionId === params.regionId)?.depots ?? []
    // If the variety is unknown, `grain` is missing and the filter rejects every depot.
    return ok(regionDepots.filter((depot) => grain && depot.grains.includes(grain)))
  },
  'POST product-center/api/grain/grain-category/listCategoryByWarehouse': ({ body }) => {
    // Number() lets an id sent as text match, so '12' finds depot 12. An unknown depot accepts no
    // grain and therefore yields no categories.
    const acceptedGrains: string[] = depots.find((depot) => depot.id === Number(body.id))?.grains ?? []
    return ok(categories.filter(({ name }) => acceptedGrains.includes(name)))
  },
  'POST user-center/admin/address/queryCityName': ok([]),
} satisfies RouteTable
