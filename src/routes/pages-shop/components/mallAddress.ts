// Where the mall opens, from what its page was opened with.
import { path } from '@/api/common/request'
import type { PaymentRequest } from '@/device/vendorPlugins'
import { parseJson } from '@/utils/parseJson'

export interface Visitor {
  /** Empty for guests. */
  token: string
  isRealName: boolean
  userType: 'personal' | 'enterprise'
  latitude: string | number
  longitude: string | number
}

type Query = Record<string, string | undefined>

const HOME = 'quarn/pages/shop.html?env=minapp#/home'
const DETAIL = 'quarn/pages/shop.html?env=minapp#/detail'

/** Who comes, and from where, is never a link's to say. */
const saidByApp = ['slientToken', 'isRealName', 'isApp', 'userType', 'lat', 'lng']

const ownValues = (values: Iterable<[key: string, value?: string]>): string =>
  [...values]
    .filter(([key, value]) => value !== undefined && !saidByApp.includes(key))
    .map(([key, value]) => path`&${key}=${value}`)
    .join('')

export function mallAddress(base: string, query: Query, visitor: Visitor, now = Date.now()): string {
  if (query.pathType === 'couponList') return `${base}quarn/pages/shop_base.html#/couponList`
  const who = path`?slientToken=${visitor.token || -1}&isRealName=${visitor.isRealName}&isApp=1&userType=${visitor.userType}`
  const where = path`&lat=${visitor.latitude}&lng=${visitor.longitude}`
  const own = ownValues(Object.entries(query))

  if (!own || (query.posterId && !query.id)) return base + HOME + who + where
  if (query.itemId) return `${base}quarn/pages/shop.html?env=minapp&data=${now}#/detail${who}${path`&id=${query.itemId}`}${where}`
  if (query.url) {
    const [page, values] = query.url.split(/[?&](.*)/s)
    return `${base}quarn/pages/shop.html?env=minapp#/${page}${who}${ownValues(new URLSearchParams(values))}${where}`
  }
  return base + (query.coupon ? HOME : DETAIL) + who + own + where
}

/** What the mall hands over to be paid; nothing when it can't be read. */
export function paymentIn(text: string): PaymentRequest | undefined {
  let plain = text
  try {
    plain = decodeURIComponent(text)
  } catch {
    // The text has come decoded, with a "%" of its own.
  }
  const payment = parseJson<Partial<PaymentRequest> | null>(plain, null)
  if (typeof payment !== 'object' || !payment?.package) return undefined
  const { timeStamp = '', nonceStr = '', package: order, signType = '', paySign = '' } = payment
  return { timeStamp, nonceStr, package: order, signType, paySign }
}
