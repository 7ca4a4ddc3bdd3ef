/*
 * Runs `bankCardDisplay` on one bank code from its table and two missing there, which get the
 * fallback icon and colour.
 */
import { expect, it } from 'vitest'
import { bankCardDisplay } from './bankCard'

it.each([
  ['a card', { bankType: '308', bankName: '招商银行' }, '招商银行', 'zhaoshang', '#DA222F'],
  ['a passbook with a typed bank name', { bankType: '9999', bankName: '', bankDesc: '村镇银行' }, '村镇银行', 'huifeng', '#FF6B13'],
  ['a card of a bank without its own icon', { bankType: '100', bankName: '某某银行' }, '某某银行', 'huifeng', '#FF6B13'],
])('returns the bank name, icon, colour and last four digits of %s', (_case, card, bankName, icon, colour) => {
  const display = bankCardDisplay({ id: '1', cardNo: '6228480171234565678', ...card })
  // `toEqual` compares the whole object, so a result that also carried the full `cardNo` would
  // fail.
  expect(display).toEqual({ bankName, colour, lastFour: '5678', icon: expect.stringContaining(`_${icon}.svg`) })
})
