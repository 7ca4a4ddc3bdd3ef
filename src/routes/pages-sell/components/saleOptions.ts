// The quotas and signed orders that a booking can use. A quota limits the tonnes of one variety in the season.
import type { ReturnableGrain } from '@/api/saleBook'
import { redirectTo, useQuery } from '@/navigation'
import { parseJson } from '@/utils/parseJson'
import { sameId } from '@/utils/sameId'
import { parseFlow, QUOTA_SALE } from './bookingFlows'
import type { Flow } from './bookingFlows'
import { readSavedInput } from './savedInput'

export type Quota = ReturnableGrain['quotaRatioDTOS'][number]
export type SignedOrder = ReturnableGrain['orderFarmerDTOS'][number]

/** A quota or a signed order. After the seller has chosen one, the pages add the input and pass the option on. */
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

export const createSaleOptions = (flow: Flow, { quotaRatioDTOS, orderFarmerDTOS }: Partial<ReturnableGrain>): SaleOption[] =>
  (flow === QUOTA_SALE ? (quotaRatioDTOS ?? []).map(createQuotaOption) : (orderFarmerDTOS ?? []).map(createOrderOption)).filter(isBookable)

/** Key under which the seller's input is saved. */
export const getInputKey = (flow: Flow, option: SaleOption): string => (flow === QUOTA_SALE ? option.grainCategoryDesc : String(option.id))

/** Tonnes that can still be booked; `Infinity` if unknown. */
export const getRemainingTonnes = (flow: Flow, { grainSurplus, grainRemaining }: SaleOption): number =>
  Number((flow === QUOTA_SALE ? grainSurplus : grainRemaining) ?? Infinity)

/** An order without remaining tonnes is shown, but can't be chosen. */
export const isSelectable = (flow: Flow, option: SaleOption): boolean => flow === QUOTA_SALE || getRemainingTonnes(flow, option) > 0

/** The option to preselect: the one with the latest input, else corn or the only order. */
export function findPreselection(flow: Flow, options: SaleOption[]): SaleOption | undefined {
  let latest = 0
  let chosen: SaleOption | undefined
  for (const option of options) {
    const { expires = 0, grainCategoryId, id } = readSavedInput(getInputKey(flow, option))
    const isSaved = flow === QUOTA_SALE ? sameId(grainCategoryId, option.grainCategoryId) : !!id && sameId(id, option.id)
    if (isSaved && expires > latest && isSelectable(flow, option)) [latest, chosen] = [expires, option]
  }
  if (chosen) return chosen
  if (flow === QUOTA_SALE) return options.find(({ grainCategoryId }) => Number(grainCategoryId) === CORN)
  return options.length === 1 && isSelectable(flow, options[0]) ? options[0] : undefined
}

/** The option that the seller chose on the first page. If there is none, for example after opening a link, opens that page. */
export function useChosenOption() {
  const { type, info } = useQuery()
  const flow = parseFlow(type)
  if (!info) redirectTo('/pages-sell/selectOrder', { type: flow })
  const chosenOption = parseJson<SaleOption>(info, { grainCategoryId: '', grainCategoryDesc: '' })
  return { flow, chosenOption, inputKey: getInputKey(flow, chosenOption), limit: getRemainingTonnes(flow, chosenOption) }
}
