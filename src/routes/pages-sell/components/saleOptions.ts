// The quotas and signed orders that a booking can use. A quota limits the tonnes of one variety in the season.
import type { DeliverableGrain } from '@/api/saleBook'
import { redirectTo, useQuery } from '@/navigation'
import { parseJson } from '@/utils/parseJson'
import { sameId } from '@/utils/sameId'
import { parseSaleKind, QUOTA_SALE } from './saleKinds'
import type { SaleKind } from './saleKinds'
import { readSavedInput } from './savedInput'

export type Quota = DeliverableGrain['quotaRatioDTOS'][number]
export type SignedOrder = DeliverableGrain['orderFarmerDTOS'][number]

/** A quota or a signed order that the seller can choose. The next page adds `grainWeight` and `pickupDate` to the chosen one. */
export type SaleOption = Partial<Quota & SignedOrder> & {
  grainCategoryId: number | string
  grainCategoryDesc: string
  grainWeight?: string
  pickupDate?: string
}

const CORN = 5
const SOYBEAN = 9

/** Bookings use the name 黄大豆 for soybeans (大豆). Only corn and soybeans can be booked here. */
const getVarietyName = (name: string) => (name === '大豆' ? '黄大豆' : name)
const isBookable = ({ grainCategoryDesc }: SaleOption) => ['玉米', '黄大豆'].includes(grainCategoryDesc)

function createQuotaOption(quota: Quota): SaleOption {
  const name = getVarietyName(quota.grainVarietyName)
  const id = quota.grainVarietyName === '大豆' ? SOYBEAN : quota.grainVarietyId
  return { ...quota, grainVarietyId: id, grainVarietyName: name, grainCategoryId: id, grainCategoryDesc: name }
}

function createOrderOption(order: SignedOrder): SaleOption {
  const name = getVarietyName(order.grainCategoryName)
  return { ...order, grainCategoryName: name, grainCategoryId: 0, grainCategoryDesc: name }
}

export const createSaleOptions = (kind: SaleKind, { quotaRatioDTOS, orderFarmerDTOS }: Partial<DeliverableGrain>): SaleOption[] =>
  (kind === QUOTA_SALE ? (quotaRatioDTOS ?? []).map(createQuotaOption) : (orderFarmerDTOS ?? []).map(createOrderOption)).filter(isBookable)

/** Key under which the seller's input is saved. */
export const getInputKey = (kind: SaleKind, option: SaleOption): string =>
  kind === QUOTA_SALE ? option.grainCategoryDesc : String(option.id)

/** Tonnes that can still be booked; `Infinity` if unknown. */
export const getRemainingTonnes = (kind: SaleKind, { grainSurplus, grainRemaining }: SaleOption): number =>
  Number((kind === QUOTA_SALE ? grainSurplus : grainRemaining) ?? Infinity)

/** An order without remaining tonnes is shown, but can't be chosen. */
export const isSelectable = (kind: SaleKind, option: SaleOption): boolean => kind === QUOTA_SALE || getRemainingTonnes(kind, option) > 0

/** The option to preselect: the one with the latest saved input. Without input: corn, or the signed order if there is only one. */
export function findPreselection(kind: SaleKind, options: SaleOption[]): SaleOption | undefined {
  let latestExpiry = 0
  let latestOption: SaleOption | undefined
  for (const option of options) {
    const { expires = 0, grainCategoryId, id } = readSavedInput(getInputKey(kind, option))
    const isSaved = kind === QUOTA_SALE ? sameId(grainCategoryId, option.grainCategoryId) : !!id && sameId(id, option.id)
    if (isSaved && expires > latestExpiry && isSelectable(kind, option)) [latestExpiry, latestOption] = [expires, option]
  }
  if (latestOption) return latestOption
  if (kind === QUOTA_SALE) return options.find(({ grainCategoryId }) => Number(grainCategoryId) === CORN)
  return options.length === 1 && isSelectable(kind, options[0]) ? options[0] : undefined
}

/** The option that the seller chose on the first page. If a link opened the page, there is none, and the first page opens instead. */
export function useChosenOption() {
  const { type, info } = useQuery()
  const saleKind = parseSaleKind(type)
  if (!info) redirectTo('/pages-sell/selectOrder', { type: saleKind })
  const chosenOption = parseJson<SaleOption>(info, { grainCategoryId: '', grainCategoryDesc: '' })
  return { saleKind, chosenOption, inputKey: getInputKey(saleKind, chosenOption), limit: getRemainingTonnes(saleKind, chosenOption) }
}
