import {
  applyFuturesPricing,
  getPriceDetailByContractNo,
  getPriceListByContractNo,
  queryPricingParameter,
  updateFuturesPricing,
} from '@/api/futures'
import type { PricingOrder, PricingRequest } from '@/api/futures'
import { useCommitment } from '@/composables/useCommitment'
import { optionalRecord, okList } from '@/utils/replies'
import { pricingDeadline } from './pricingRules'

const allStatuses = [1, 2, 3, 4, 5, 6, 7]
/** Placed orders that were neither revoked nor failed. */
const activeStatuses = [1, 2, 3, 4]

/** Returns the target price of a request. All quantities of an order have the same price, so this function reads the first price. */
const getRequestedPrice = ({ pricingPrice, summerFutureReq }: PricingRequest) => Number(pricingPrice ?? summerFutureReq?.[0].pricingPrice)

/** Fetches the tonnes that can still be priced, and the deadline. An order can be placed even if this request fails. */
export async function fetchPricingParameters(contractNumber: string) {
  const parameters = (await optionalRecord(queryPricingParameter(contractNumber))) ?? {}
  return { ...parameters, deadline: pricingDeadline(parameters) }
}

interface Options {
  /** Opens the result page of the placed or changed order. */
  onSuccess: (pricingNumber?: string) => unknown
  refresh: () => unknown
}

/** Places and changes orders to fix a price (点价). */
export function usePricingOrder(contractNumber: string, { onSuccess, refresh }: Options) {
  const resultPageTitle = '期货点价列表'
  const fetchPricings = async (statusList: number[]) => okList(await getPriceListByContractNo({ contractNumber, statusList }))

  return {
    placeOrder: useCommitment({
      key: 'placePricing',
      action: '提交点价',
      resultPageTitle,
      subjectId: () => contractNumber,
      send: (order: PricingRequest) => applyFuturesPricing(order),
      fetchExisting: async () => (await fetchPricings(allStatuses)).map(({ pricingNumber }) => pricingNumber),
      findResult: async (order, existingNumbers) => {
        const isPlaced = ({ pricingNumber, pricingPrice }: PricingOrder) =>
          !existingNumbers.includes(pricingNumber) && Number(pricingPrice) === getRequestedPrice(order)
        const placed = (await fetchPricings(activeStatuses)).filter(isPlaced)
        return placed.length > 0 && placed
      },
      onSuccess: (placed) => onSuccess(placed?.[0]?.pricingNumber),
      refresh,
    }),

    changeOrder: useCommitment({
      key: 'changePricing',
      action: '修改点价',
      resultPageTitle,
      subjectId: ({ pricingNumber }) => pricingNumber,
      send: (change: { pricingNumber: string; pricingPrice: string }) => updateFuturesPricing(change),
      findResult: async ({ pricingNumber, pricingPrice }) => {
        const [pricing] = okList(await getPriceDetailByContractNo({ pricingNumber, contractNumber }))
        return Number(pricing?.pricingPrice) === Number(pricingPrice)
      },
      onSuccess: (_, { pricingNumber }) => onSuccess(pricingNumber),
      refresh,
    }),
  }
}
