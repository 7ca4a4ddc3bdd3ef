import { expect, it } from 'vitest'
import { bankCardDisplay } from './bankCard'

it.each([
  ['a card', { bankType: '308', bankName: '招商银行' }, '招商银行', 'zhaoshang', '#DA222F'],
  ['a passbook whose bank was typed', { bankType: '9999', bankName: '', bankDesc: '村镇银行' }, '村镇银行', 'huifeng', '#FF6B13'],
  ['a bank without a sign of its own', { bankType: '100', bankName: '某某银行' }, '某某银行', 'huifeng', '#FF6B13'],
])('shows %s by name, icon, colour and last digits', (_case, card, bankName, icon, colour) => {
  const face = bankCardDisplay({ id: '1', cardNo: '6228480171234565678', ...card })
  expect(face).toEqual({ bankName, colour, lastFour: '5678', icon: expect.stringContaining(`_${icon}.svg`) })
})
