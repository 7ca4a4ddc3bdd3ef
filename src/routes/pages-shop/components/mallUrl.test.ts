/*
 * Covers both directions of the exchange with the mall: the URL that `buildMallUrl` opens, and the
 * payment text that `parsePayment` receives. The URL rows share one visitor, whose values must
 * appear unchanged whatever the query contains. Their order matters too, since whole strings are
 * compared: page, visitor, link values, position.
 */
import { expect, it } from 'vitest'
import { buildMallUrl, parsePayment } from './mallUrl'

const visitor = { token: 't&1', isRealName: true, userType: 'personal', latitude: 46.6, longitude: 126.9 } as const
const visitorValues = '?slientToken=t%261&isRealName=true&isApp=1&userType=personal'
const position = '&lat=46.6&lng=126.9'
const shop = 'quarn/pages/shop.html?env=minapp'

// A poster alone opens the home page without its `posterId`, but with an `id` it opens the detail
// page and keeps both. In the row with `sku`, 'a%20b' is decoded to 'a b' when the values are
// parsed and encoded again for the result, so it isn't encoded twice.
it.each([
  ['without values', {}, `${shop}#/home${visitorValues}${position}`],
  ['a poster', { posterId: '7' }, `${shop}#/home${visitorValues}${position}`],
  ['a poster with an item', { posterId: '7', id: '9' }, `${shop}#/detail${visitorValues}&posterId=7&id=9${position}`],
  ['coupons, whatever the other values are', { pathType: 'couponList', id: '9' }, 'quarn/pages/shop_base.html#/couponList'],
  ['an item', { itemId: '123' }, `${shop}&data=5#/detail${visitorValues}&id=123${position}`],
  ['a shared item', { id: '9' }, `${shop}#/detail${visitorValues}&id=9${position}`],
  ['a page of the mall', { url: 'x/y' }, `${shop}#/x/y${visitorValues}${position}`],
  ['values that only the app sets', { slientToken: '9', userType: 'enterprise', lat: '1' }, `${shop}#/home${visitorValues}${position}`],
  ['a page of the mall with its own values', { url: 'detail?id=9&sku=a%20b' }, `${shop}#/detail${visitorValues}&id=9&sku=a%20b${position}`],
  ['a page whose values include a token', { url: 'x/y?slientToken=9&id=5' }, `${shop}#/x/y${visitorValues}&id=5${position}`],
  ['a page whose name includes a token', { url: 'x/y&slientToken=9' }, `${shop}#/x/y${visitorValues}${position}`],
  ['a coupon', { coupon: 'a b' }, `${shop}#/home${visitorValues}&coupon=a%20b${position}`],
])('opens the mall with %s', (_case, query, address) => {
  // Passing the time makes the `data` value predictable.
  expect(buildMallUrl('/gw/', query, visitor, 5)).toBe(`/gw/${address}`)
})

it('opens the mall for a guest without a position', () => {
  const guest = { ...visitor, token: '', isRealName: false, latitude: '', longitude: '' }
  expect(buildMallUrl('', {}, guest)).toBe(`${shop}#/home?slientToken=-1&isRealName=false&isApp=1&userType=personal&lat=&lng=`)
})

it('reads a payment, encoded or not, and rejects other texts', () => {
  // The signature contains a literal "%2B". Encoding turns it into "%252B", and a single decoding
  // restores it; decoding twice would change the signature.
  const payment = { timeStamp: '1', nonceStr: 'n', package: 'prepay_id=5', signType: 'RSA', paySign: 'a%2Bb' }
  const text = JSON.stringify(payment)
  expect(parsePayment(encodeURIComponent(text))).toEqual(payment)
  // '%' makes the decoding throw, so the text is parsed as it stands and fails there as well.
  expect([parsePayment('{"a":'), parsePayment('5'), parsePayment('%')]).toEqual([undefined, undefined, undefined])
})
