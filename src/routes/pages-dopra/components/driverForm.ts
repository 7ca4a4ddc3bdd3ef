// The form for a truck that is to fetch grain, and its checks.
import type { Containers, DopraDictionaryEntry, OutboundDriver } from '@/api/dopraOutbound'
import { formatDate } from '@/utils/format'
import { isValidContainerNo, isVehicleNumber } from '@/utils/vehicle'

export interface DriverForm extends Required<Containers> {
  driver: string
  /** Key of a vehicle type of the platform. */
  carType: string
  carNumber: string
  /** The first and the last day on which the truck may arrive. */
  days: string[]
}

/** Most trucks are flatbeds (板车). */
export const defaultCarType = (types: DopraDictionaryEntry[] = []): string =>
  String(types.find(({ value }) => String(value).trim() === '板车')?.key ?? '')

export const carTypeName = (types: DopraDictionaryEntry[], type?: string | number): string =>
  String(types.find(({ key }) => String(key) === String(type))?.value ?? type ?? '')

/** The arrival days for the copy of a truck: none if they are past, because past days can't be booked. */
function copyableDays({ predictStartDate = '', predictEndDate = '' }: OutboundDriver): string[] {
  const days = [predictStartDate, predictEndDate].map((moment) => moment.slice(0, 10)).filter(Boolean)
  return days.some((day) => day < formatDate()) ? [] : days
}

/** An empty form, or a copy of an existing truck. */
export const createDriverForm = (types: DopraDictionaryEntry[] | undefined, driverToCopy?: OutboundDriver): DriverForm => ({
  driver: driverToCopy?.driver ?? '',
  carType: driverToCopy ? String(driverToCopy.carType ?? '') : defaultCarType(types),
  carNumber: driverToCopy?.carNumber ?? '',
  days: driverToCopy ? copyableDays(driverToCopy) : [],
  containerNo: driverToCopy?.containerNo ?? '',
  sealNo: driverToCopy?.sealNo ?? '',
  containerNo2: driverToCopy?.containerNo2 ?? '',
  sealNo2: driverToCopy?.sealNo2 ?? '',
})

/** Vehicles of these types, such as ships, have no number plate, so any text is accepted. */
const acceptsAnyPlate = (carType: string) => ['4', '16'].includes(carType)

export function driverErrors({ driver, carType, carNumber, days, containerNo, containerNo2 }: DriverForm, hasContainers: boolean) {
  const plate = carNumber.trim()
  const isInvalid = (number: string) => hasContainers && !!number.trim() && !isValidContainerNo(number)
  return {
    driver: !driver.trim() && '请填写司机姓名',
    carType: !carType && '请选择车型',
    carNumber: plate ? !acceptsAnyPlate(carType) && !isVehicleNumber(plate) && '请输入正确的车牌号' : '请填写车牌号',
    days: days.length < 2 && '请选择预约到场时间',
    containerNo: isInvalid(containerNo) && '箱号1格式不正确',
    containerNo2: isInvalid(containerNo2) && '箱号2格式不正确',
  }
}
