// What grain is booked against: the season's quota of a variety, or a signed order.
import type { ReturnableGrain } from '@/api/saleBook'
import { redirectTo, useQuery } from '@/navigation'
import { parseJson } from '@/utils/parseJson'
import { sameId } from '@/utils/sameId'
import { flowOf } from './bookingFlows'
import type { Flow } from './bookingFlows'
import { savedInput } from './savedInput'

export type Quota = ReturnableGrain['quotaRatioDTOS'][number]
export type SignedOrder = ReturnableGrain['orderFarmerDTOS'][number]

/** What grain is sold for. It travels from page to page, and what is entered goes along. */
export type SaleTarget = Partial<Quota & SignedOrder> & {
  grainCategoryId: number | string
  grainCategoryDesc: string
  grainWeight?: string
  pickupDate?: string
}

const CORN = 5
const SOYBEAN = 9

/** Soybeans go by their full name, and nothing but corn and soybeans is booked this way. */
const fullName = (name: string) => (name === '大豆' ? '黄大豆' : name)
const isBookable = ({ grainCategoryDesc }: SaleTarget) => ['玉米', '黄大豆'].includes(grainCategoryDesc)

function ofQuota(quota: Quota): SaleTarget {
  const name = fullName(quota.grainVarietyName)
  const id = quota.grainVarietyName === '大豆' ? SOYBEAN : quota.grainVarietyId
  return { ...quota, grainVarietyId: id, grainVarietyName: name, grainCategoryId: id, grainCategoryDesc: name }
}

function ofOrder(order: SignedOrder): SaleTarget {
  const name = fullName(order.grainCategoryName)
  return { ...order, grainCategoryName: name, grainCategoryId: 0, grainCategoryDesc: name }
}

export const targetsOf = (flow: Flow, { quotaRatioDTOS, orderFarmerDTOS }: Partial<ReturnableGrain>): SaleTarget[] =>
  (flow === 1 ? (quotaRatioDTOS ?? []).map(ofQuota) : (orderFarmerDTOS ?? []).map(ofOrder)).filter(isBookable)

/** Under which its input is saved. */
export const keyOf = (flow: Flow, target: SaleTarget): string => (flow === 1 ? target.grainCategoryDesc : String(target.id))

/** Tonnes that can still be booked; no end of them where nobody tells. */
export const limitOf = (flow: Flow, { grainSurplus, grainRemaining }: SaleTarget): number =>
  Number((flow === 1 ? grainSurplus : grainRemaining) ?? Infinity)

/** An order that has all its grain is only shown. */
export const isOpen = (flow: Flow, target: SaleTarget): boolean => flow === 1 || limitOf(flow, target) > 0

/** The one that was worked on last; else corn, or the only order. */
export function firstChoice(flow: Flow, targets: SaleTarget[]): SaleTarget | undefined {
  let latest = 0
  let chosen: SaleTarget | undefined
  for (const target of targets) {
    const { expires = 0, grainCategoryId, id } = savedInput(keyOf(flow, target))
    const isSaved = flow === 1 ? sameId(grainCategoryId, target.grainCategoryId) : !!id && sameId(id, target.id)
    if (isSaved && expires > latest && isOpen(flow, target)) [latest, chosen] = [expires, target]
  }
  if (chosen) return chosen
  if (flow === 1) return targets.find(({ grainCategoryId }) => Number(grainCategoryId) === CORN)
  return targets.length === 1 && isOpen(flow, targets[0]) ? targets[0] : undefined
}

/** The booking under way, as the page before has handed it on. A link brings none, and leads to where it begins. */
export function useSaleTarget() {
  const { type, info } = useQuery()
  const flow = flowOf(type)
  if (!info) redirectTo('/pages-sell/selectOrder', { type: flow })
  const target = parseJson<SaleTarget>(info, { grainCategoryId: '', grainCategoryDesc: '' })
  return { flow, target, key: keyOf(flow, target), limit: limitOf(flow, target) }
}
