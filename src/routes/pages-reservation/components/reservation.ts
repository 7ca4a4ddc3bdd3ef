// Texts and codes of a reservation, shared by its form and its detail page.
import type { BookingForm, BookingKind } from '@/api/reservation'

export const saleModes: Record<BookingKind, string> = { 1: '普通售粮', 2: '订单农业', 3: 'Corvyn' }

export const payTypes: Record<string, string> = { 1: '当日粮价结算', 2: '点价结算' }

export const helpTypes: Record<string, string> = { 1: '车辆', 2: '农机', 3: '现场协助', 4: '不需要协助', 5: '其他' }
export const NO_HELP = '4'
export const OTHER_HELP = '5'

/** Label of the date field. Without help, the farmer delivers the grain; with help, the depot collects it. */
export const getDateLabel = (helpCodes: string[]): string => (helpCodes.includes(NO_HELP) ? '预约送货日期' : '预约提货日期')

/** The twelve two-hour slots of a day. */
export const timeSlots = Array.from({ length: 12 }, (_, slot) => `${slot * 2}:00~${slot * 2 + 2}:00`)

export const emptyForm = (): BookingForm => ({
  graintype: 1,
  name: '',
  warehouseId: '',
  warehouseName: '',
  grainCategoryId: '',
  grainCategoryName: '',
  grainCategoryDesc: '',
  booknum: '',
  companyId: '',
  payType: '',
  prepay: false,
  grainWeight: '',
  helpCategory: [],
  pickupStartDate: '',
  pickupEndDate: '',
  detailAddress: '',
  detail_address_longitude: '',
  detail_address_latitude: '',
  bankCardFront: '',
  idCardFront: '',
  idCardBack: '',
  mobile: '',
  verify: '',
  greenChannel: '',
  deliveryTimeRange: '',
  grainSaleImageList: [],
})
