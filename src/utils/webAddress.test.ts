import { expect, test } from 'vitest'
import { webAddress } from './webAddress'

test.each([
  ['https://sign.example/a?b=1', 'https://sign.example/a?b=1'],
  ['/agreements/user.html', `${location.origin}/agreements/user.html`],
  ['javascript:alert(1)', undefined],
  // The app itself would open inside its frame.
  ['系统提示', undefined],
  ['', undefined],
])('the address in "%s" is %s', (text, address) => {
  expect(webAddress(text)?.href).toBe(address)
})
