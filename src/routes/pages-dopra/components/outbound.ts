// Outbound orders and their trucks as they are shown. The platform weighs in kilograms, people read tonnes.
import type { OutboundDriver, OutboundOrder } from '@/api/dopraOutbound'
import { sub } from '@/utils/decimal'
import { unitConversion } from '@/utils/format'

interface State {
  text: string
  icon: string
  tone: string
}

const states: Record<number, State> = {
  0: { text: '待执行', icon: 'arrow', tone: 'mark--red' },
  1: { text: '出仓中', icon: 'play', tone: 'mark--now' },
  2: { text: '已完成', icon: 'success', tone: 'mark--good' },
  6: { text: '已暂停', icon: 'minus', tone: '' },
}

/** The list takes a state that it doesn't know for one that waits (0), the order's own page for one under way (1). */
export function orderState({ status, statusText }: OutboundOrder, unknown: 0 | 1 = 0): State {
  const state = states[Number(status ?? NaN)] ?? states[unknown]
  return { ...state, text: statusText || state.text }
}

/** At most three decimals, none of them a trailing zero. */
export const formatKgToTon = (kilograms: string | number | null | undefined, decimals = 3): string =>
  String(unitConversion(Number(kilograms), decimals))

/** Still to be fetched; below zero when more has left than was due. */
export const waitQuantity = ({ shouldQuantity, realQuantity }: OutboundOrder): string =>
  formatKgToTon(sub(shouldQuantity ?? 0, realQuantity ?? 0))

// ---- the trucks ----

interface DriverState {
  status: number
  /** The platform's own name for it. */
  statusClass: string
  text: string
  tone: string
}

const driverStates: Record<number, DriverState> = {
  1: { status: 1, statusClass: 'entered', text: '已入场', tone: 'mark--good' },
  2: { status: 2, statusClass: 'left', text: '已离场', tone: '' },
  3: { status: 3, statusClass: 'not-entered', text: '未入场', tone: 'mark--red' },
  4: { status: 4, statusClass: 'invalid', text: '已作废', tone: '' },
}
export const ENTERED = driverStates[1].text

/** How far a truck has come: the word that came with it, else that of its number. Without either it is there. */
export function driverState({ inHouseStatus, status, entranceStatus, consigneeStatus }: OutboundDriver): DriverState {
  const raw = String(inHouseStatus ?? status ?? entranceStatus ?? consigneeStatus ?? '').trim()
  const known = Object.values(driverStates).find(({ text }) => text === raw) ?? driverStates[Number(raw)] ?? driverStates[1]
  return { ...known, text: String(inHouseStatus || known.text) }
}

/** By what a truck is deleted or switched. */
export const driverId = ({ id, consigneeInfoId, entryRegistrationId }: OutboundDriver): string =>
  id || consigneeInfoId || entryRegistrationId || ''

/** The days on which it is expected. */
export const period = ({ predictStartDate = '', predictEndDate = '' }: OutboundDriver, between = '至'): string =>
  [predictStartDate, predictEndDate]
    .map((moment) => moment.slice(0, 10))
    .filter(Boolean)
    .join(between)

/** The platform takes a driver back as its own pages keep one, with all that they show of it. */
export function driverRecord(driver: OutboundDriver) {
  const { status, statusClass, text: statusText } = driverState(driver)
  return {
    id: driverId(driver),
    warehouseOrderConsigneeId: driver.warehouseOrderConsigneeId ?? '',
    commandId: driver.commandId ?? '',
    outboundConfirmMethod: driver.outboundConfirmMethod ?? 1,
    outboundContainer: driver.outboundContainer,
    containerNo: driver.containerNo ?? '',
    containerNo2: driver.containerNo2 ?? '',
    sealNo: driver.sealNo ?? '',
    sealNo2: driver.sealNo2 ?? '',
    entryRegistrationId: driver.entryRegistrationId ?? '',
    status,
    statusClass,
    statusText,
    driver: driver.driver ?? '',
    carType: driver.carType ?? '',
    carNumber: driver.carNumber ?? '',
    predictStartDate: driver.predictStartDate ?? '',
    predictEndDate: driver.predictEndDate ?? '',
    arriveTime: period(driver),
    highlight: !!driver.highlight,
    showSignList: statusText === ENTERED,
    outboundConfirmOrderList: (driver.outboundConfirmOrderList ?? []).map((load) => ({
      tare: load.tare ?? 0,
      grossWeight: load.grossWeight ?? 0,
      netWeight: load.netWeight ?? 0,
      signStatus: load.signStatus,
      checkWeighingCode: load.checkWeighingCode,
      weighingPdfOssId: load.weighingPdfOssId ?? '',
    })),
  }
}

export const signsOnline = ({ outboundConfirmMethod }: OutboundDriver): boolean => Number(outboundConfirmMethod ?? 1) !== 0

/** Why the way of signing can't be changed; nothing when it can. */
export function switchHindrance({ outboundConfirmOrderList: loads }: OutboundDriver, mayBeChosen: boolean): string {
  if (!mayBeChosen) return '当前不允许切换签字方式'
  if (!loads?.length) return '签字列表暂无数据，不能切换签字方式'
  return loads.some(({ signStatus }) => Number(signStatus) === 2) ? '已确认的数据不能切换线上签字' : ''
}

/** A name that every store takes. */
export const sheetName = (checkWeighingCode = ''): string =>
  `${(String(checkWeighingCode).trim() || 'weighing').replace(/[^\w-]/g, '_')}_${Date.now()}.pdf`
