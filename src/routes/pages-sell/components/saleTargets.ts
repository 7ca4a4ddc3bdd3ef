// What a booking counts against: the season's quota of a variety, or a signed order.
import type { ReturnableGrain } from '@/api/saleBook'
import { redirectTo, useQuery } from '@/navigation'
import { parseJson } from '@/utils/parseJson'
import { sameId } from '@/utils/sameId'
import { parseFlow } from './bookingFlows'
import type { Flow } from './bookingFlows'
import { readSavedInput } from './savedInput'

export type Quota = ReturnableGrain['quotaRatioDTOS'][number]
export type SignedOrder = ReturnableGrain['orderFarmerDTOS'][number]

/** The chosen quota or order together with the seller's input. Each page passes it on to the next. */
export type SaleTarget = Partial<Quota & SignedOrder> & {
  grainCategoryId: number | string
  grainCategoryDesc: string
  grainWeight?: string
  pickupDate?: string
}

const CORN = 5
const SOYBEAN = 9

/** Bookings use the name 黄大豆 for soybeans (大豆). Only corn and soybeans can be booked here. */
const getVarietyName = (name: string) => (name === '大豆' ? '黄大豆' : name)
const isBookable = ({ grainCategoryDesc }: SaleTarget) => ['玉米', '黄大豆'].includes(grainCategoryDesc)

function createQuotaTarget(quota: Quota): SaleTarget {
  const name = getVarietyName(quota.grainVarietyName)
  const id = quota.grainVarietyName === '大豆' ? SOYBEAN : quota.grainVarietyId
  return { ...quota, grainVarietyId: id, grainVarietyName: name, grainCategoryId: id, grainCategoryDesc: name }
}

function createOrderTarget(order: SignedOrder): SaleTarget {
  const name = getVarietyName(order.grainCategoryName)
  return { ...order, grainCategoryName: name, grainCategoryId: 0, grainCategoryDesc: name }
}

export const createTargets = (flow: Flow, { quotaRatioDTOS, orderFarmerDTOS }: Partial<ReturnableGrain>): SaleTarget[] =>
  (flow === 1 ? (quotaRatioDTOS ?? []).map(createQuotaTarget) : (orderFarmerDTOS ?? []).map(createOrderTarget)).filter(isBookable)

/** Key under which the seller's input is saved. */
export const getInputKey = (flow: Flow, target: SaleTarget): string => (flow === 1 ? target.grainCategoryDesc : String(target.id))

/** Tonnes that can still be booked; `Infinity` if unknown. */
export const getRemainingTonnes = (flow: Flow, { grainSurplus, grainRemaining }: SaleTarget): number =>
  Number((flow === 1 ? grainSurplus : grainRemaining) ?? Infinity)

/** An order without remaining tonnes is shown, but can't be chosen. */
export const isSelectable = (flow: Flow, target: SaleTarget): boolean => flow === 1 || getRemainingTonnes(flow, target) > 0

/** The target to preselect: the one with the latest input, else corn or the only order. */
export function findPreselection(flow: Flow, targets: SaleTarget[]): SaleTarget | undefined {
  let latest = 0
  let chosen: SaleTarget | undefined
  for (const target of targets) {
    const { expires = 0, grainCategoryId, id } = readSavedInput(getInputKey(flow, target))
    const isSaved = flow === 1 ? sameId(grainCategoryId, target.grainCategoryId) : !!id && sameId(id, target.id)
    if (isSaved && expires > latest && isSelectable(flow, target)) [latest, chosen] = [expires, target]
  }
  if (chosen) return chosen
  if (flow === 1) return targets.find(({ grainCategoryId }) => Number(grainCategoryId) === CORN)
  return targets.length === 1 && isSelectable(flow, targets[0]) ? targets[0] : undefined
}

/** The booking that the previous page passed on. If there is none, for example after opening a link, opens the first page. */
export function useSaleTarget() {
  const { type, info } = useQuery()
  const flow = parseFlow(type)
  if (!info) redirectTo('/pages-sell/selectOrder', { type: flow })
  const target = parseJson<SaleTarget>(info, { grainCategoryId: '', grainCategoryDesc: '' })
  return { flow, target, key: getInputKey(flow, target), limit: getRemainingTonnes(flow, target) }
}
