// The form for a pickup of farm inputs: its options and initial values, its validation, and the request.
import type { AddressEntry, PickupDetail, PickupForm, PickupOrder } from '@/api/farmerGoods'
import { getProducts } from './pickups'
import { sameId } from '@/utils/sameId'

export interface Choice {
  /** Id of an address or of a product in the order. Empty if the backend sent none. */
  id: string
  label: string
  /** Code of the packaging, as an order can contain the same product in two packagings. */
  packagingSpec?: string
}

export interface PickupFields {
  site?: Choice
  product?: Choice
  pickupNum: string
  latestPickupDate?: string
}

const findPresent = <Value>(...values: (Value | null | undefined)[]) =>
  values.find((value) => value !== undefined && value !== null && String(value))

function toSite({ id, userAddressBookId, addressNo, ...entry }: AddressEntry): Choice {
  const place = [entry.provinceName, entry.cityName, entry.districtName].filter(Boolean).join('')
  return { id: String(findPresent(id, userAddressBookId, addressNo) ?? ''), label: place + (entry.detailAddress || entry.address || '') }
}

/** Selects the choice saved in the pickup, and adds it to `choices` if it is missing. For a new pickup, selects the first choice. */
function selectCurrent(choices: Choice[], id?: string | null, label?: string | null): { choices: Choice[]; selected?: Choice } {
  const current = { id: String(id ?? ''), label: (label ?? '').trim() }
  const selected =
    choices.find((choice) => current.id && sameId(choice.id, current.id)) ??
    choices.find((choice) => current.label && choice.label.trim() === current.label)
  if (selected || !current.label) return { choices, selected: selected ?? choices[0] }
  return { choices: [current, ...choices], selected: current }
}

/** Returns the choices and initial values of the form. Without `pickup`, the form creates a new pickup. */
export function createPickupForm(order: PickupOrder, addressBook: AddressEntry[], pickup?: PickupDetail) {
  const addresses = addressBook.map(toSite).filter(({ label }) => label)
  const goods = getProducts(order)
    .filter(({ productName }) => productName)
    .map(({ farmerGoodsOrderDetailId, productName, packagingSpec }) => ({
      id: String(farmerGoodsOrderDetailId ?? ''),
      label: productName,
      packagingSpec,
    }))
    .filter((choice, index, all) => all.findIndex(({ id, label }) => id === choice.id && label === choice.label) === index)
  const sites = selectCurrent(addresses, pickup?.userAddressBookId, pickup?.userAddressBook)
  const products = selectCurrent(goods, pickup?.farmerGoodsOrderDetailId, pickup?.productName)
  const fields: PickupFields = {
    site: sites.selected,
    product: products.selected,
    pickupNum: String(pickup?.pickupNum ?? ''),
    latestPickupDate: pickup?.latestPickupDate?.slice(0, 10) || undefined,
  }
  return { sites: sites.choices, products: products.choices, fields }
}

/** Returns the text of the first error, or undefined if the form is valid. */
export function getPickupError({ site, product, pickupNum, latestPickupDate }: PickupFields): string | undefined {
  if (!site?.id && !site?.label) return '请选择提货地点'
  if (!product?.label) return '请选择提货产品'
  if (!product.id) return '提货产品缺少明细ID，请重新选择'
  if (!pickupNum.trim() || Number.isNaN(Number(pickupNum))) return '请输入提货数量'
  if (Number(pickupNum) <= 0) return '提货数量必须大于0'
  return latestPickupDate ? undefined : '请选择最晚提货时间'
}

export const toPickupRequest = ({ site, product, pickupNum, latestPickupDate = '' }: PickupFields, id: string | null): PickupForm => ({
  id,
  userAddressBookId: site?.id || null,
  farmerGoodsOrderDetailId: product?.id ?? '',
  pickupNum: Number(pickupNum),
  latestPickupDate,
})
