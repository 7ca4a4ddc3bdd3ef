import { NoAnswer } from '@/api/common/request'
import { applyFuturesPricing, getPriceDetailByContractNo, getPriceListByContractNo, updateFuturesPricing } from '@/api/futures'
import type { Pricing, PricingOrder } from '@/api/futures'
import { dataOf, listOf } from '@/utils/isOk'

type Placed = Pick<Pricing, 'pricingNumber'> & Partial<Pick<Pricing, 'pricingPrice' | 'pricingQuantity'>>

const anyStatus = [1, 2, 3, 4, 5, 6, 7]

/**
 * Orders to fix a price, and changes of them. After a lost answer nobody knows whether the market has the order: the next
 * try finds it and doesn't send it again.
 */
export function usePricingOrder(contractNumber: string) {
  const pricings = async () => listOf(await getPriceListByContractNo({ contractNumber, statusList: anyStatus }))
  let before: Pricing[] | undefined

  async function place(order: PricingOrder): Promise<Placed> {
    const now = await pricings()
    const found = before && now.find(({ pricingNumber }) => !before!.some((one) => one.pricingNumber === pricingNumber))
    before = undefined
    if (found) {
      const { pricingNumber, pricingPrice, pricingQuantity } = found
      return { pricingNumber, pricingPrice, pricingQuantity }
    }
    try {
      const [{ pricingNumber }] = dataOf(await applyFuturesPricing(order))
      return { pricingNumber }
    } catch (failure) {
      if (failure instanceof NoAnswer) before = now
      throw failure
    }
  }

  let changeLost = false

  async function change(pricingNumber: string, pricingPrice: string): Promise<void> {
    if (changeLost) {
      const [pricing] = listOf(await getPriceDetailByContractNo({ pricingNumber, contractNumber }))
      changeLost = false
      if (Number(pricing?.pricingPrice) === Number(pricingPrice)) return
    }
    try {
      dataOf(await updateFuturesPricing({ pricingPrice, pricingNumber }))
    } catch (failure) {
      changeLost = failure instanceof NoAnswer
      throw failure
    }
  }

  return { place, change }
}
