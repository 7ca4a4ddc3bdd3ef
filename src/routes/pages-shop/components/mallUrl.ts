// Builds the URL of the farm-input mall, which the app shows in a frame. Also reads the payment that the mall passes to the app.
import { path } from '@/api/common/request'
import type { PaymentRequest } from '@/device/vendorPlugins'
import { parseJson } from '@/utils/parseJson'

export interface Visitor {
  /** The session token. Empty for users who aren't signed in. */
  token: string
  isRealName: boolean
  userType: 'personal' | 'enterprise'
  latitude: string | number
  longitude: string | number
}

type Query = Record<string, string | undefined>

const HOME_PATH = 'quarn/pages/shop.html?env=minapp#/home'
const DETAIL_PATH = 'quarn/pages/shop.html?env=minapp#/detail'

/** Names of the query values that only the app may set. They are removed from links. `slientToken` is the session token. */
const appValueNames = ['slientToken', 'isRealName', 'isApp', 'userType', 'lat', 'lng']

const toQueryString = (values: Iterable<[key: string, value?: string]>): string =>
  [...values]
    .filter(([key, value]) => value !== undefined && !appValueNames.includes(key))
    .map(([key, value]) => path`&${key}=${value}`)
    .join('')

export function buildMallUrl(base: string, query: Query, visitor: Visitor, time = Date.now()): string {
  if (query.pathType === 'couponList') return `${base}quarn/pages/shop_base.html#/couponList`
  const visitorValues = path`?slientToken=${visitor.token || -1}&isRealName=${visitor.isRealName}&isApp=1&userType=${visitor.userType}`
  const position = path`&lat=${visitor.latitude}&lng=${visitor.longitude}`
  const linkValues = toQueryString(Object.entries(query))

  if (!linkValues || (query.posterId && !query.id)) return base + HOME_PATH + visitorValues + position
  if (query.itemId)
    return `${base}quarn/pages/shop.html?env=minapp&data=${time}#/detail${visitorValues}${path`&id=${query.itemId}`}${position}`
  if (query.url) {
    const [page, values] = query.url.split(/[?&](.*)/s)
    return `${base}quarn/pages/shop.html?env=minapp#/${page}${visitorValues}${toQueryString(new URLSearchParams(values))}${position}`
  }
  return base + (query.coupon ? HOME_PATH : DETAIL_PATH) + visitorValues + linkValues + position
}

/** Parses the payment that the mall passes to the app. Returns undefined if the text isn't a payment. */
export function parsePayment(text: string): PaymentRequest | undefined {
  let decodedText = text
  try {
    decodedText = decodeURIComponent(text)
  } catch {
    // The text is already decoded and contains a "%".
  }
  const payment = parseJson<Partial<PaymentRequest> | null>(decodedText, null)
  if (typeof payment !== 'object' || !payment?.package) return undefined
  const { timeStamp = '', nonceStr = '', package: order, signType = '', paySign = '' } = payment
  return { timeStamp, nonceStr, package: order, signType, paySign }
}
