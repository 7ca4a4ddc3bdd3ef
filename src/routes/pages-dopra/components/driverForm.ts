// A truck that is sent to fetch grain, as it is typed.
import type { Containers, DopraDictionaryEntry, OutboundDriver } from '@/api/dopraOutbound'
import { formatDate } from '@/utils/format'
import { isValidContainerNo, isVehicleNumber } from '@/utils/vehicle'

export interface DriverForm extends Required<Containers> {
  driver: string
  /** A key of the platform's list. */
  carType: string
  carNumber: string
  /** The first and the last day on which it may come. */
  days: string[]
}

/** What most of them are. */
export const defaultCarType = (types: DopraDictionaryEntry[] = []): string =>
  String(types.find(({ value }) => String(value).trim() === '板车')?.key ?? '')

export const carTypeName = (types: DopraDictionaryEntry[], type?: string | number): string =>
  String(types.find(({ key }) => String(key) === String(type))?.value ?? type ?? '')

/** When a truck is expected. Days that are over can't be booked again. */
function daysOf({ predictStartDate = '', predictEndDate = '' }: OutboundDriver): string[] {
  const days = [predictStartDate, predictEndDate].map((moment) => moment.slice(0, 10)).filter(Boolean)
  return days.some((day) => day < formatDate()) ? [] : days
}

/** Empty, or like a truck that is there already. */
export const driverForm = (types: DopraDictionaryEntry[] | undefined, like?: OutboundDriver): DriverForm => ({
  driver: like?.driver ?? '',
  carType: like ? String(like.carType ?? '') : defaultCarType(types),
  carNumber: like?.carNumber ?? '',
  days: like ? daysOf(like) : [],
  containerNo: like?.containerNo ?? '',
  sealNo: like?.sealNo ?? '',
  containerNo2: like?.containerNo2 ?? '',
  sealNo2: like?.sealNo2 ?? '',
})

/** What comes by rail or on water has another sign than a plate. */
const hasOwnSign = (carType: string) => ['4', '16'].includes(carType)

export function driverFaults({ driver, carType, carNumber, days, containerNo, containerNo2 }: DriverForm, inContainers: boolean) {
  const plate = carNumber.trim()
  const isWrong = (number: string) => inContainers && !!number.trim() && !isValidContainerNo(number)
  return {
    driver: !driver.trim() && '请填写司机姓名',
    carType: !carType && '请选择车型',
    carNumber: plate ? !hasOwnSign(carType) && !isVehicleNumber(plate) && '请输入正确的车牌号' : '请填写车牌号',
    days: days.length < 2 && '请选择预约到场时间',
    containerNo: isWrong(containerNo) && '箱号1格式不正确',
    containerNo2: isWrong(containerNo2) && '箱号2格式不正确',
  }
}
