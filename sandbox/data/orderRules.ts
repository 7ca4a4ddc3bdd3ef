// The orders that sellers can sign in each region. The backend calls such an offer a signing rule.
import type { OfferedOrderDetail } from '@/api/summerOrder'
import { getDateFromToday } from '../core'
import { companies } from './depots'
import type { Company, Grain } from './depots'
import { grainSpecs, MOISTURE_RULE } from './prices'

/** The deposit for a summer order, as a share of the order's value. */
export const getDepositRate = (isFutures: boolean) => (isFutures ? 0.08 : 0.1)

type Offer = Pick<OfferedOrderDetail, 'orderMode' | 'orderType' | 'settlementMethodCode' | 'isSummerFuturePrice'> & {
  /** The last part of the order's id. It is different for each order that a company offers. */
  idSuffix: number
  grain: Grain
  deliveryDays: number
}

const offers: Offer[] = [
  { idSuffix: 1, grain: '玉米', orderMode: 1, orderType: '2', settlementMethodCode: '一口价', deliveryDays: 60 },
  { idSuffix: 2, grain: '黄大豆', orderMode: 1, orderType: '2', settlementMethodCode: '一口价', deliveryDays: 60 },
  { idSuffix: 3, grain: '玉米', orderMode: 1, orderType: '2', settlementMethodCode: '期货点价', isSummerFuturePrice: 1, deliveryDays: 75 },
  { idSuffix: 4, grain: '玉米', orderMode: 2, orderType: '1', settlementMethodCode: '回粮日挂牌价/挂牌点价/期货点价', deliveryDays: 95 },
  { idSuffix: 5, grain: '黄大豆', orderMode: 2, orderType: '2', settlementMethodCode: '回粮日挂牌价/期货点价', deliveryDays: 80 },
]

/** The orders on offer in one region. The regional company and the companies at its depots all offer the same orders. */
function createOfferedOrders({ id: returnCompanyId, name: returnCompanyName, regionId, depots }: Company): OfferedOrderDetail[] {
  // The summer home shows the first offers under the regional company's name, so that company comes first.
  const signers = [
    { name: returnCompanyName, grains: depots[0].grains },
    ...depots.map(({ simpleName, grains }) => ({ name: `Varrow${simpleName}公司`, grains })),
  ]
  return signers.flatMap(({ name, grains }, signerIndex) =>
    offers
      .filter(({ grain }) => grains.includes(grain))
      .map(({ idSuffix, grain, deliveryDays, ...offer }) => ({
        ...offer,
        id: `${regionId}${idSuffix}${signerIndex + 1}`,
        seasonId: getDateFromToday().slice(0, 4),
        companyName: name,
        returnCompanyId,
        returnCompanyName,
        grainCategoryName: grain,
        grainDeliverEndDate: getDateFromToday(deliveryDays),
        // Summer orders (`orderMode` 1) have an agreed price, which doesn't depend on moisture.
        lowerQualityRequire: `${offer.orderMode === 1 ? '' : MOISTURE_RULE}${grainSpecs[grain].standard}`,
        depositReceiverName: name,
        depositReceiverAccount: `2300 5018 ${regionId} 0600 00${signerIndex + 1}7`,
        depositReceiverBank: '中国农业银行哈尔滨道里支行',
      })),
  )
}

const offeredOrdersByRegion = companies.map((company) => ({ regionId: company.regionId, list: createOfferedOrders(company) }))

export const listOrderRules = (regionId: unknown) =>
  offeredOrdersByRegion.find((region) => region.regionId === String(regionId))?.list ?? []

export const findOrderRule = (id: unknown) => offeredOrdersByRegion.flatMap(({ list }) => list).find((rule) => rule.id === String(id))
