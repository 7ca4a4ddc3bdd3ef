// Creates the lines of the detail page, for reservations and for sale bookings.
import type { BookingDetail } from '@/api/reservation'
import type { CardLine } from '@/components/CardItems.vue'
import { parseJson } from '@/utils/parseJson'
import { getDateLabel, helpTypes, payTypes, timeSlots, saleModes } from './reservation'

/** Reads the requested kinds of help. The backend sends `helpCategory` as a list or as JSON text. */
function getHelpCodes({ helpCategory }: BookingDetail): string[] {
  // The result is typed as unknown because the backend's text may hold something other than a
  // list.
  const codes = parseJson<unknown>(helpCategory, [])
  // Codes become strings because `getDateLabel` compares them with the text '4': a numeric 4 from
  // `[4]` would not match, and the date would get the pickup label.
  return Array.isArray(codes) ? codes.map(String) : []
}

/** `deliveryTimeRange` is an index in `timeSlots`. */
const getTimeSlot = ({ deliveryTimeRange }: BookingDetail) => timeSlots[parseInt(String(deliveryTimeRange), 10)]

/**
 * Fixed lines stay even when their value is missing, while optional ones are spread in as a list
 * of one or none.
 */
export function createDetailLines(booking: BookingDetail, showsCard: boolean): CardLine[] {
  const helpCodes = getHelpCodes(booking)
  const { proviceName = '', cityName = '', areaName = '', streetName = '', detailAddress = '', greenChannel } = booking
  // Falsy values, including 0 and '', give no line. An unknown pay type looks up undefined and so
  // drops out, whereas `deliveryTimeRange` 0 still shows, because the value passed here is the
  // slot's text `0:00~2:00`, not the index.
  const lineIfPresent = (name: string, value?: string | number | null) => (value ? [{ name, value }] : [])
  return [
    { name: '收粮库点', value: booking.warehouseName },
    { name: '粮食品种', value: booking.grainCategoryDesc || booking.grainCategoryName },
    { name: '本次送粮数量(吨)', value: booking.grainWeight },
    {
      name: '需要服务顾问协助',
      value: helpCodes
        .map((code) => helpTypes[code])
        .filter(Boolean)
        .join(','),
    },
    { name: getDateLabel(helpCodes), value: booking.pickupStartDate?.slice(0, 10) },
    { name: '提货地址', value: [proviceName, cityName, areaName, streetName, detailAddress].join('') },
    ...(showsCard ? [{ name: '银行卡', value: booking.bankCardNo || '尚未选择银行卡' }] : []),
    ...lineIfPresent('售粮模式', booking.grainType && saleModes[booking.grainType]),
    ...lineIfPresent('种子品种', booking.seedType),
    ...lineIfPresent('业务单号', booking.bookNum ?? booking.booknum),
    ...lineIfPresent('结算方式', payTypes[String(booking.payType)]),
    { name: '手机号', value: booking.phone ?? booking.mobile },
    { name: '绿色通道服务', value: String(greenChannel) === 'true' ? '是' : '否' },
    ...lineIfPresent('预计排队时间', getTimeSlot(booking)),
  ]
}
