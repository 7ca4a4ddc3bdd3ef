// Texts and figures for outbound orders and their trucks. The platform uses kilograms, the pages show tonnes.
import type { OutboundDriver, OutboundOrder } from '@/api/dopraOutbound'
import { sub } from '@/utils/decimal'
import { unitConversion } from '@/utils/format'

interface OrderState {
  text: string
  icon: string
  badgeClass: string
}

const orderStates: Record<number, OrderState> = {
  0: { text: '待执行', icon: 'arrow', badgeClass: 'badge--red' },
  1: { text: '出仓中', icon: 'play', badgeClass: 'badge--blue' },
  2: { text: '已完成', icon: 'success', badgeClass: 'badge--green' },
  6: { text: '已暂停', icon: 'minus', badgeClass: '' },
}

/** Returns text, icon and colour for the order's status. An unknown status counts as `defaultStatus`: 0 waiting, 1 in progress. */
export function getOrderState({ status, statusText }: OutboundOrder, defaultStatus: 0 | 1 = 0): OrderState {
  const state = orderStates[Number(status ?? NaN)] ?? orderStates[defaultStatus]
  return { ...state, text: statusText || state.text }
}

/** Returns tonnes without trailing zeros. */
export const formatKgToTon = (kilograms: string | number | null | undefined, decimals = 3): string =>
  String(unitConversion(Number(kilograms), decimals))

/** Returns the tonnes that are still to be fetched. Negative if the trucks fetched more than was planned. */
export const waitQuantity = ({ shouldQuantity, realQuantity }: OutboundOrder): string =>
  formatKgToTon(sub(shouldQuantity ?? 0, realQuantity ?? 0))

// ---- the drivers and their trucks ----

interface DriverState {
  status: number
  /** Name of the status in the platform's requests. */
  statusClass: string
  text: string
  badgeClass: string
}

const driverStates: Record<number, DriverState> = {
  1: { status: 1, statusClass: 'entered', text: '已入场', badgeClass: 'badge--green' },
  2: { status: 2, statusClass: 'left', text: '已离场', badgeClass: '' },
  3: { status: 3, statusClass: 'not-entered', text: '未入场', badgeClass: 'badge--red' },
  4: { status: 4, statusClass: 'invalid', text: '已作废', badgeClass: '' },
}
export const ENTERED_TEXT = driverStates[1].text

/** Returns the status of a driver's truck. The platform sends it as text or as a number. An unknown status counts as entered (已入场). */
export function getDriverState({ inHouseStatus, status, entranceStatus, consigneeStatus }: OutboundDriver): DriverState {
  const statusFromPlatform = String(inHouseStatus ?? status ?? entranceStatus ?? consigneeStatus ?? '').trim()
  const state =
    Object.values(driverStates).find(({ text }) => text === statusFromPlatform) ??
    driverStates[Number(statusFromPlatform)] ??
    driverStates[1]
  return { ...state, text: String(inHouseStatus || state.text) }
}

/** Returns the id with which the platform deletes or changes a driver. */
export const getDriverId = ({ id, consigneeInfoId, entryRegistrationId }: OutboundDriver): string =>
  id || consigneeInfoId || entryRegistrationId || ''

/** Returns the days on which the truck is expected, such as "2026-05-01至2026-05-03". */
export const formatPeriod = ({ predictStartDate = '', predictEndDate = '' }: OutboundDriver, separator = '至'): string =>
  [predictStartDate, predictEndDate]
    .map((moment) => moment.slice(0, 10))
    .filter(Boolean)
    .join(separator)

/** Returns the whole record of a driver. The platform needs all of these fields to change one of them. */
export function toDriverRequest(driver: OutboundDriver) {
  const { status, statusClass, text: statusText } = getDriverState(driver)
  return {
    id: getDriverId(driver),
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
    arriveTime: formatPeriod(driver),
    highlight: !!driver.highlight,
    showSignList: statusText === ENTERED_TEXT,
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

/** Returns the reason why the signing method can't be switched, or an empty text if it can. */
export function getConfirmMethodError({ outboundConfirmOrderList: loads }: OutboundDriver, canSwitchConfirmMethod: boolean): string {
  if (!canSwitchConfirmMethod) return '当前不允许切换签字方式'
  if (!loads?.length) return '签字列表暂无数据，不能切换签字方式'
  return loads.some(({ signStatus }) => Number(signStatus) === 2) ? '已确认的数据不能切换线上签字' : ''
}

/** Returns a file name for a weighing sheet, with only letters, digits, "_" and "-", which every phone can save. */
export const createSheetName = (checkWeighingCode = ''): string =>
  `${(String(checkWeighingCode).trim() || 'weighing').replace(/[^\w-]/g, '_')}_${Date.now()}.pdf`
