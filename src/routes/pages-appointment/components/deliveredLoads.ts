// The delivered loads of appointments: their states and figures, and the request data for settling them.
import type { AppointmentLoad } from '@/api/settlement'
import { add, roundToText } from '@/utils/decimal'
import { amount, groupDigits } from '@/utils/format'
import { toDecimal } from '@/utils/quantity'
import { toTrimmedText } from '@/utils/toTrimmedText'

/** Storage key of the selected loads, which the settlement page reads. */
export const SELECTED_LOADS_KEY = 'appointmentSettlementSelectedList'

export const settlementStates = {
  pendingConfirm: { name: '待库点确认', tone: 'gold', countField: 'unsettledCount', code: 0 },
  pendingSettlement: { name: '待结算', tone: 'red', countField: 'pendingConfirmCount', code: 2 },
  settled: { name: '已结算', tone: 'green', countField: 'settledCount', code: 1 },
} as const
export type SettlementStateName = keyof typeof settlementStates

/** All codes except 0 and 1 mean that the seller can settle the load. */
export function getSettlementState({ state }: AppointmentLoad): SettlementStateName {
  const code = toTrimmedText(state)
  return code === '1' ? 'settled' : code === '0' ? 'pendingConfirm' : 'pendingSettlement'
}

const findNonEmpty = (...values: unknown[]): string => values.map(toTrimmedText).find(Boolean) ?? ''

export const getLoadId = ({ id, entryRegistrationNo, code, settlementCode }: AppointmentLoad): string =>
  findNonEmpty(id, entryRegistrationNo, code, settlementCode)

/** Whether the seller can select the load and settle it. */
export const canBeSettled = (load: AppointmentLoad): boolean => getSettlementState(load) === 'pendingSettlement' && !!getLoadId(load)

export const getDay = ({ settlementDate, tareTime }: AppointmentLoad): string =>
  findNonEmpty(settlementDate, tareTime).slice(0, 10) || '未分组'

/** Groups loads by day, newest first. The group of loads without a date comes before all days. */
export function groupByDay(loads: AppointmentLoad[]): { day: string; loads: AppointmentLoad[] }[] {
  const days = [...new Set(loads.map(getDay))].sort((day, otherDay) => otherDay.localeCompare(day, 'zh-CN'))
  return days.map((day) => ({ day, loads: loads.filter((load) => getDay(load) === day) }))
}

export function matchesKeyword(load: AppointmentLoad, keyword: string): boolean {
  const text = [getDay(load), load.grainSeller, load.licensePlateNumber].map(toTrimmedText).join('|')
  return text.toLowerCase().includes(keyword.trim().toLowerCase())
}

const UNIT_PATTERN = /(元\/kg|元\/吨|元\/斤|元|kg|吨)$/i

/** Some values of the backend already contain their unit. */
export function splitUnit(value: unknown, defaultUnit: string): { value: string; unit: string } {
  const text = toTrimmedText(value)
  if (!text) return { value: '--', unit: '' }
  const unit = UNIT_PATTERN.exec(text)?.[0]
  return unit ? { value: text.slice(0, -unit.length).trim() || '--', unit } : { value: text, unit: defaultUnit }
}

const getPaidAmount = (load: AppointmentLoad) => splitUnit(load.amountActuallyPaid, '元')

export const getMeasures = (load: AppointmentLoad) => ({
  weight: splitUnit(load.pureWeight, 'kg'),
  price: splitUnit(load.settlementUnitPrice, '元/kg'),
  amount: { ...getPaidAmount(load), value: amount(getPaidAmount(load).value) },
})

/** The total paid for the loads, in yuan with two decimals; "--" if an amount is missing. */
export function getTotalAmount(loads: AppointmentLoad[]): string {
  const amounts = loads.map((load) => getPaidAmount(load).value)
  return amounts.includes('--') ? '--' : groupDigits(roundToText(add(0, ...amounts.map(toDecimal)), 2))
}

export interface LoadConfirmation {
  settlementCode: string
  identityCardNo: string
  grainCollectionTime: string
  settlementType: '1'
  settlementNum: '1'
}

export const createConfirmation = (load: AppointmentLoad): LoadConfirmation => ({
  settlementCode: findNonEmpty(load.settlementCode, load.code),
  identityCardNo: findNonEmpty(load.identityCardNo, load.salePersonnelSfzh),
  grainCollectionTime: findNonEmpty(load.grainHarvestTime, load.acquisitionInfo?.grainHarvestTime, load.grainCollectionTime)
    .replace('产季', '')
    .trim(),
  settlementType: '1',
  settlementNum: '1',
})

/** The message about the first missing field; undefined if the confirmations are complete. */
export function findMissingFieldMessage(confirmations: LoadConfirmation[]): string | undefined {
  const messages = confirmations.map(({ settlementCode, identityCardNo, grainCollectionTime }) => {
    if (!settlementCode) return '结算单号不能为空'
    if (!identityCardNo) return '身份证号不能为空'
    return grainCollectionTime ? undefined : '收粮时间不能为空'
  })
  return messages.find(Boolean)
}
