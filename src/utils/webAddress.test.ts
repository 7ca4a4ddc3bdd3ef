import { expect, test, vi } from 'vitest'
import { parseContractAddress, parseWebAddress } from './webAddress'

vi.mock('./environment', () => ({ baseUrl: '/gw/', picUrl: 'https://pictures.example', contractHosts: 'other.example sign.example' }))

test.each([
  ['https://sign.example/a?b=1', 'https://sign.example/a?b=1'],
  ['/agreements/user.html', `${location.origin}/agreements/user.html`],
  ['javascript:alert(1)', undefined],
  // This text isn't a URL. Read as a relative URL, it would load the app itself into the frame that shows web pages.
  ['系统提示', undefined],
  ['', undefined],
])('parses "%s" as %s', (text, address) => {
  expect(parseWebAddress(text)?.href).toBe(address)
})

test.each([
  ['https://sign.example/a?b=%2F', true],
  ['/esign/sign?flow=1', true],
  ['http://sign.example/a', false],
  ['https://evil.example/?https://sign.example/', false],
  ['https://sign.example@evil.example/', false],
  ['//evil.example/', false],
  ['https://sign.example.evil.example/', false],
])('allows a contract at "%s": %s', (text, expected) => {
  vi.spyOn(console, 'error').mockReturnValue()
  expect(!!parseContractAddress(text)).toBe(expected)
})
