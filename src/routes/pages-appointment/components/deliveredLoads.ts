// Delivered loads of appointments: how they stand, what they bring, and what is sent to settle them.
import type { AppointmentLoad } from '@/api/settlement'
import { add, fixed } from '@/utils/decimal'
import { amount, groupDigits } from '@/utils/format'
import { toDecimal } from '@/utils/quantity'
import { toTrimmedText } from '@/utils/toTrimmedText'

/** Under which chosen loads wait for the page that settles them. */
export const CHOSEN = 'appointmentSettlementSelectedList'

export const loadStates = {
  pendingConfirm: { name: '待库点确认', tone: 'waits', count: 'unsettledCount', code: 0 },
  pendingSettlement: { name: '待结算', tone: 'red', count: 'pendingConfirmCount', code: 2 },
  settled: { name: '已结算', tone: 'good', count: 'settledCount', code: 1 },
} as const
export type LoadState = keyof typeof loadStates

/** Whatever neither waits for the depot nor is settled is up to the seller. */
export function stateOfLoad({ state }: AppointmentLoad): LoadState {
  const code = toTrimmedText(state)
  return code === '1' ? 'settled' : code === '0' ? 'pendingConfirm' : 'pendingSettlement'
}

/** The first that says something. */
const firstOf = (...values: unknown[]): string => values.map(toTrimmedText).find(Boolean) ?? ''

export const idOfLoad = ({ id, entryRegistrationNo, code, settlementCode }: AppointmentLoad): string =>
  firstOf(id, entryRegistrationNo, code, settlementCode)
export const dayOf = ({ settlementDate, tareTime }: AppointmentLoad): string => firstOf(settlementDate, tareTime).slice(0, 10) || '未分组'

/** Newest day first; before them the loads without one. */
export function byDay(loads: AppointmentLoad[]): { day: string; loads: AppointmentLoad[] }[] {
  const days = [...new Set(loads.map(dayOf))].sort((one, other) => other.localeCompare(one, 'zh-CN'))
  return days.map((day) => ({ day, loads: loads.filter((load) => dayOf(load) === day) }))
}

export function isFound(load: AppointmentLoad, keyword: string): boolean {
  const text = [dayOf(load), load.grainSeller, load.licensePlateNumber].map(toTrimmedText).join('|')
  return text.toLowerCase().includes(keyword.trim().toLowerCase())
}

const UNIT = /(元\/kg|元\/吨|元\/斤|元|kg|吨)$/i

/** Some values come with their unit. */
export function withUnit(value: unknown, usual: string): { value: string; unit: string } {
  const text = toTrimmedText(value)
  if (!text) return { value: '--', unit: '' }
  const unit = UNIT.exec(text)?.[0]
  return unit ? { value: text.slice(0, -unit.length).trim() || '--', unit } : { value: text, unit: usual }
}

const paid = (load: AppointmentLoad) => withUnit(load.amountActuallyPaid, '元')

export const measures = (load: AppointmentLoad) => ({
  weight: withUnit(load.pureWeight, 'kg'),
  price: withUnit(load.settlementUnitPrice, '元/kg'),
  amount: { ...paid(load), value: amount(paid(load).value) },
})

/** Yuan, to the cent. Nobody knows it while one of the amounts is missing. */
export function totalOf(loads: AppointmentLoad[]): string {
  const amounts = loads.map((load) => paid(load).value)
  return amounts.includes('--') ? '--' : groupDigits(fixed(add(0, ...amounts.map(toDecimal)), 2))
}

export interface LoadConfirmation {
  settlementCode: string
  identityCardNo: string
  grainCollectionTime: string
  settlementType: '1'
  settlementNum: '1'
}

export const confirmationOf = (load: AppointmentLoad): LoadConfirmation => ({
  settlementCode: firstOf(load.settlementCode, load.code),
  identityCardNo: firstOf(load.identityCardNo, load.salePersonnelSfzh),
  grainCollectionTime: firstOf(load.grainHarvestTime, load.acquisitionInfo?.grainHarvestTime, load.grainCollectionTime)
    .replace('产季', '')
    .trim(),
  settlementType: '1',
  settlementNum: '1',
})

/** What the first incomplete one lacks. */
export function lackIn(confirmations: LoadConfirmation[]): string | undefined {
  const lacks = confirmations.map(({ settlementCode, identityCardNo, grainCollectionTime }) => {
    if (!settlementCode) return '结算单号不能为空'
    if (!identityCardNo) return '身份证号不能为空'
    return grainCollectionTime ? undefined : '收粮时间不能为空'
  })
  return lacks.find(Boolean)
}
