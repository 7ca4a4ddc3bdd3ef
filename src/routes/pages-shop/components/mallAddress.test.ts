/*
 * Compares complete addresses from `mallAddress`, and the payments that `paymentIn` reads from
 * text. The expected addresses are assembled from shared pieces for the page, the visitor and the
 * position, so a row shows what its query adds or fails to add.
 */
import { expect, it } from 'vitest'
import { mallAddress, paymentIn } from './mallAddress'

/**
 * The "&" in the token would start a new value if it weren't encoded, hence `t%261` below.
 */
const visitor = { token: 't&1', isRealName: true, userType: 'personal', latitude: 46.6, longitude: 126.9 } as const
const who = '?slientToken=t%261&isRealName=true&isApp=1&userType=personal'
const where = '&lat=46.6&lng=126.9'
const shop = 'quarn/pages/shop.html?env=minapp'

// A `url` is split at its first "?" or "&". In 'x/y&slientToken=9' the page is therefore 'x/y',
// and the token is filtered out like any other value.
it.each([
  ['without values', {}, `${shop}#/home${who}${where}`],
  ['a poster', { posterId: '7' }, `${shop}#/home${who}${where}`],
  ['a poster with an item', { posterId: '7', id: '9' }, `${shop}#/detail${who}&posterId=7&id=9${where}`],
  ['coupons, whatever else', { pathType: 'couponList', id: '9' }, 'quarn/pages/shop_base.html#/couponList'],
  ['an item', { itemId: '123' }, `${shop}&data=5#/detail${who}&id=123${where}`],
  ['a shared item', { id: '9' }, `${shop}#/detail${who}&id=9${where}`],
  ['a page of the mall', { url: 'x/y' }, `${shop}#/x/y${who}${where}`],
  ['another visitor', { slientToken: '9', userType: 'enterprise', lat: '1' }, `${shop}#/home${who}${where}`],
  ['an item of that page', { url: 'detail?id=9&sku=a%20b' }, `${shop}#/detail${who}&id=9&sku=a%20b${where}`],
  ['a page with another visitor', { url: 'x/y?slientToken=9&id=5' }, `${shop}#/x/y${who}&id=5${where}`],
  ['another visitor in the name of a page', { url: 'x/y&slientToken=9' }, `${shop}#/x/y${who}${where}`],
  ['a coupon', { coupon: 'a b' }, `${shop}#/home${who}&coupon=a%20b${where}`],
])('opens the mall with %s', (_case, query, address) => {
  // The fixed time 5 replaces the clock and appears as `data=5` in the row with `itemId`.
  expect(mallAddress('/gw/', query, visitor, 5)).toBe(`/gw/${address}`)
})

it('tells the mall that a guest comes, from nowhere', () => {
  // An empty token is sent as -1, while empty coordinates remain as empty values.
  const guest = { ...visitor, token: '', isRealName: false, latitude: '', longitude: '' }
  expect(mallAddress('', {}, guest)).toBe(`${shop}#/home?slientToken=-1&isRealName=false&isApp=1&userType=personal&lat=&lng=`)
})

it('reads a payment, encoded or not, and nothing else', () => {
  const payment = { timeStamp: '1', nonceStr: 'n', package: 'prepay_id=5', signType: 'RSA', paySign: 'a%2Bb' }
  const text = JSON.stringify(payment)
  expect(paymentIn(encodeURIComponent(text))).toEqual(payment)
  // The first text is broken JSON, the second parses to a number, and the third can't even be
  // decoded.
  expect([paymentIn('{"a":'), paymentIn('5'), paymentIn('%')]).toEqual([undefined, undefined, undefined])
})
