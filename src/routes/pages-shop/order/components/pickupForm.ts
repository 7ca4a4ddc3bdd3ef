// A pickup as it is filled in: where, what, how much, and until when.
import type { AddressEntry, PickupDetail, PickupForm, PickupOrder } from '@/api/farmerGoods'
import { productsOf } from './pickups'
import { sameId } from '@/utils/sameId'

/** The id is empty where the record has none. */
export interface Choice {
  id: string
  label: string
  /** How a product is packed: the same one may have been ordered in two ways. */
  packagingSpec?: string
}

export interface PickupAnswers {
  site?: Choice
  product?: Choice
  pickupNum: string
  latestPickupDate?: string
}

const filled = <Value>(...values: (Value | null | undefined)[]) =>
  values.find((value) => value !== undefined && value !== null && String(value))

function siteOf({ id, userAddressBookId, addressNo, ...entry }: AddressEntry): Choice {
  const place = [entry.provinceName, entry.cityName, entry.districtName].filter(Boolean).join('')
  return { id: String(filled(id, userAddressBookId, addressNo) ?? ''), label: place + (entry.detailAddress || entry.address || '') }
}

/** What has left the list since stays chosen until another is. */
function withOwn(choices: Choice[], id?: string | null, label?: string | null): { choices: Choice[]; chosen?: Choice } {
  const own = { id: String(id ?? ''), label: (label ?? '').trim() }
  const chosen =
    choices.find((choice) => own.id && sameId(choice.id, own.id)) ??
    choices.find((choice) => own.label && choice.label.trim() === own.label)
  if (chosen || !own.label) return { choices, chosen: chosen ?? choices[0] }
  return { choices: [own, ...choices], chosen: own }
}

/** What there is to choose from, and what the form begins with. */
export function beginPickup(order: PickupOrder, book: AddressEntry[], pickup?: PickupDetail) {
  const addresses = book.map(siteOf).filter(({ label }) => label)
  const goods = productsOf(order)
    .filter(({ productName }) => productName)
    .map(({ farmerGoodsOrderDetailId, productName, packagingSpec }) => ({
      id: String(farmerGoodsOrderDetailId ?? ''),
      label: productName,
      packagingSpec,
    }))
    .filter((one, index, all) => all.findIndex(({ id, label }) => id === one.id && label === one.label) === index)
  const sites = withOwn(addresses, pickup?.userAddressBookId, pickup?.userAddressBook)
  const products = withOwn(goods, pickup?.farmerGoodsOrderDetailId, pickup?.productName)
  const answers: PickupAnswers = {
    site: sites.chosen,
    product: products.chosen,
    pickupNum: String(pickup?.pickupNum ?? ''),
    latestPickupDate: pickup?.latestPickupDate?.slice(0, 10) || undefined,
  }
  return { sites: sites.choices, products: products.choices, answers }
}

/** The first thing that is wrong, in words. */
export function pickupTrouble({ site, product, pickupNum, latestPickupDate }: PickupAnswers): string | undefined {
  if (!site?.id && !site?.label) return '请选择提货地点'
  if (!product?.label) return '请选择提货产品'
  if (!product.id) return '提货产品缺少明细ID，请重新选择'
  // Letters are no quantity.
  if (!pickupNum.trim() || Number.isNaN(Number(pickupNum))) return '请输入提货数量'
  if (Number(pickupNum) <= 0) return '提货数量必须大于0'
  return latestPickupDate ? undefined : '请选择最晚提货时间'
}

export const pickupToSend = ({ site, product, pickupNum, latestPickupDate = '' }: PickupAnswers, id: string | null): PickupForm => ({
  id,
  userAddressBookId: site?.id || null,
  farmerGoodsOrderDetailId: product?.id ?? '',
  pickupNum: Number(pickupNum),
  latestPickupDate,
})
