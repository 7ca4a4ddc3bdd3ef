import {
  applyFuturesPricing,
  getPriceDetailByContractNo,
  getPriceListByContractNo,
  queryPricingParameter,
  updateFuturesPricing,
} from '@/api/futures'
import type { Pricing, PricingRequest } from '@/api/futures'
import { useCommitment } from '@/composables/useCommitment'
import { optionalRecord, okList } from '@/utils/replies'
import { endOf } from './pricingRules'

const anyStatus = [1, 2, 3, 4, 5, 6, 7]
/** Neither revoked nor failed. */
const standing = [1, 2, 3, 4]

/** All quantities of one order have the same price. */
const priceOf = ({ pricingPrice, summerFutureReq }: PricingRequest) => Number(pricingPrice ?? summerFutureReq?.[0].pricingPrice)

/** What a contract still has to price, and until when. The order can be given without it. */
export async function pricingParameters(contractNumber: string) {
  const parameters = (await optionalRecord(queryPricingParameter(contractNumber))) ?? {}
  return { ...parameters, until: endOf(parameters) }
}

interface Options {
  /** Shows the order that was placed or changed. */
  next: (pricingNumber?: string) => unknown
  refresh: () => unknown
}

/** Orders to fix a price, and changes of them. */
export function usePricingOrder(contractNumber: string, { next, refresh }: Options) {
  const place = '期货点价列表'
  const pricings = async (statusList: number[]) => okList(await getPriceListByContractNo({ contractNumber, statusList }))

  return {
    place: useCommitment({
      key: 'placePricing',
      action: '提交点价',
      resultPage: place,
      subjectId: () => contractNumber,
      send: (order: PricingRequest) => applyFuturesPricing(order),
      existing: async () => (await pricings(anyStatus)).map(({ pricingNumber }) => pricingNumber),
      findResult: async (order, before) => {
        const isPlaced = ({ pricingNumber, pricingPrice }: Pricing) =>
          !before.includes(pricingNumber) && Number(pricingPrice) === priceOf(order)
        const placed = (await pricings(standing)).filter(isPlaced)
        return placed.length > 0 && placed
      },
      onSuccess: (placed) => next(placed?.[0]?.pricingNumber),
      refresh,
    }),

    change: useCommitment({
      key: 'changePricing',
      action: '修改点价',
      resultPage: place,
      subjectId: ({ pricingNumber }) => pricingNumber,
      send: (change: { pricingNumber: string; pricingPrice: string }) => updateFuturesPricing(change),
      findResult: async ({ pricingNumber, pricingPrice }) => {
        const [pricing] = okList(await getPriceDetailByContractNo({ pricingNumber, contractNumber }))
        return Number(pricing?.pricingPrice) === Number(pricingPrice)
      },
      onSuccess: (_, { pricingNumber }) => next(pricingNumber),
      refresh,
    }),
  }
}
