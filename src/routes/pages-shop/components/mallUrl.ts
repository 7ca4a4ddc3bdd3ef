// Builds the URL that the mall's frame loads, and reads the payment that the mall passes to the app.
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

/** Only the app sets these values, never a link. `slientToken` is the session token. */
const appValues = ['slientToken', 'isRealName', 'isApp', 'userType', 'lat', 'lng']

const toQueryString = (values: Iterable<[key: string, value?: string]>): string =>
  [...values]
    .filter(([key, value]) => value !== undefined && !appValues.includes(key))
    .map(([key, value]) => path`&${key}=${value}`)
    .join('')

export function buildMallUrl(base: string, query: Query, visitor: Visitor, time = Date.now()): string {
  if (query.pathType === 'couponList') return `${base}quarn/pages/shop_base.html#/couponList`
  const visitorValues = path`?slientToken=${visitor.token || -1}&isRealName=${visitor.isRealName}&isApp=1&userType=${visitor.userType}`
  const position = path`&lat=${visitor.latitude}&lng=${visitor.longitude}`
  const linkValues = toQueryString(Object.entries(query))

  if (!linkValues || (query.posterId && !query.id)) return base + HOME + visitorValues + position
  if (query.itemId)
    return `${base}quarn/pages/shop.html?env=minapp&data=${time}#/detail${visitorValues}${path`&id=${query.itemId}`}${position}`
  if (query.url) {
    const [page, values] = query.url.split(/[?&](.*)/s)
    return `${base}quarn/pages/shop.html?env=minapp#/${page}${visitorValues}${toQueryString(new URLSearchParams(values))}${position}`
  }
  return base + (query.coupon ? HOME : DETAIL) + visitorValues + linkValues + position
}

/** Reads the payment that the mall passes to the app. Returns undefined if the text isn't a payment. */
export function parsePayment(text: string): PaymentRequest | undefined {
  let plain = text
  try {
    plain = decodeURIComponent(text)
  } catch {
    // The text is already decoded and contains a "%".
  }
  const payment = parseJson<Partial<PaymentRequest> | null>(plain, null)
  if (typeof payment !== 'object' || !payment?.package) return undefined
  const { timeStamp = '', nonceStr = '', package: order, signType = '', paySign = '' } = payment
  return { timeStamp, nonceStr, package: order, signType, paySign }
}
