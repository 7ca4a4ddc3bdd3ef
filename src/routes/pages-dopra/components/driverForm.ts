// The fields and checks of the form for a truck that is to fetch grain.
import type { ContainerNumbers, DopraDictionaryEntry, OutboundDriver } from '@/api/dopraOutbound'
import { formatDate } from '@/utils/format'
import { isValidContainerNo, isVehicleNumber } from '@/utils/vehicle'

export interface DriverForm extends Required<ContainerNumbers> {
  driver: string
  /** Key of the vehicle type in the platform's dictionary. */
  carType: string
  carNumber: string
  /** The first and the last day on which the truck may arrive. */
  arrivalPeriod: string[]
}

/** Preselects flatbed (板车), as most trucks are flatbeds. */
export const getDefaultCarType = (types: DopraDictionaryEntry[] = []): string =>
  String(types.find(({ value }) => String(value).trim() === '板车')?.key ?? '')

export const carTypeName = (types: DopraDictionaryEntry[], type?: string | number): string =>
  String(types.find(({ key }) => String(key) === String(type))?.value ?? type ?? '')

/** Returns the arrival period for a copied form. Empty if the original period has begun, because past days can't be booked. */
function getCopyablePeriod({ predictStartDate = '', predictEndDate = '' }: OutboundDriver): string[] {
  const days = [predictStartDate, predictEndDate].map((moment) => moment.slice(0, 10)).filter(Boolean)
  return days.some((day) => day < formatDate()) ? [] : days
}

/** Returns an empty form, or one with the data of `driverToCopy`. */
export const createDriverForm = (types: DopraDictionaryEntry[] | undefined, driverToCopy?: OutboundDriver): DriverForm => ({
  driver: driverToCopy?.driver ?? '',
  carType: driverToCopy ? String(driverToCopy.carType ?? '') : getDefaultCarType(types),
  carNumber: driverToCopy?.carNumber ?? '',
  arrivalPeriod: driverToCopy ? getCopyablePeriod(driverToCopy) : [],
  containerNo: driverToCopy?.containerNo ?? '',
  sealNo: driverToCopy?.sealNo ?? '',
  containerNo2: driverToCopy?.containerNo2 ?? '',
  sealNo2: driverToCopy?.sealNo2 ?? '',
})

/** Vehicles of these types, such as ships, have no number plate, so any text is accepted. */
const acceptsAnyPlate = (carType: string) => ['4', '16'].includes(carType)

export function getDriverErrors(
  { driver, carType, carNumber, arrivalPeriod, containerNo, containerNo2 }: DriverForm,
  hasContainers: boolean,
) {
  const plate = carNumber.trim()
  const isInvalid = (number: string) => hasContainers && !!number.trim() && !isValidContainerNo(number)
  return {
    driver: !driver.trim() && '请填写司机姓名',
    carType: !carType && '请选择车型',
    carNumber: plate ? !acceptsAnyPlate(carType) && !isVehicleNumber(plate) && '请输入正确的车牌号' : '请填写车牌号',
    arrivalPeriod: arrivalPeriod.length < 2 && '请选择预约到场时间',
    containerNo: isInvalid(containerNo) && '箱号1格式不正确',
    containerNo2: isInvalid(containerNo2) && '箱号2格式不正确',
  }
}
