import { expect, it } from 'vitest'
import { toPlateCells, eraseCharacter, isWholePlate, normalizePlate, toPlateText, cleanPlate, formatPlate, typeCharacter } from './plates'
import type { PlateCells } from './plates'

it('keeps a plate plain and shows it with its dot', () => {
  expect(normalizePlate('黑 a·1b 345')).toBe('黑A1B345')
  expect(['黑', '黑A', '黑 A·12345', undefined, null].map(formatPlate)).toEqual(['黑', '黑A', '黑A·12345', '', ''])
  expect(['黑黑b55555', '黑吉A·12345', '黑AD123456'].map(cleanPlate)).toEqual(['黑B55555', '吉A12345', '黑AD12345'])
  expect(['', '黑', '黑A1234', '黑A·12345', '黑AD12345'].map(isWholePlate)).toEqual([false, false, false, true, true])
})

const type = (plate: PlateCells, signs: string) =>
  [...signs].reduce((cells, sign) => (sign === '<' ? eraseCharacter(cells) : typeCharacter(cells, sign)), plate)

it.each([
  ['goes on where the plate ends', '黑A1', undefined, '2345', '黑A12345'],
  ['overwrites the last sign of a full plate', '黑A12345', undefined, '67', '黑A12347'],
  ['gives the eighth sign of a new plate a cell of its own', '黑A1', undefined, '2345D', '黑A12345D'],
  ['overwrites that one too', '黑A12345D', undefined, 'F', '黑A12345F'],
  ['overwrites the last cell where that was tapped', '黑A12345', 6, 'D', '黑A1234D'],
  ['keeps the eighth sign while another one is changed', '黑AD12345', 1, 'B', '黑BD12345'],
  ['erases the eighth sign with its cell', '黑A12345D', undefined, '<6', '黑A12346'],
  ['puts right the eighth sign alone', '黑A12345D', undefined, '<F', '黑A12345F'],
  ['erases on from the eighth sign', '黑A12345D', undefined, '<<', '黑A1234'],
  ['writes from the chosen cell on', '黑A12345', 1, 'B9', '黑B92345'],
  ['puts right the last sign', '黑A12346', undefined, '<5', '黑A12345'],
  ['puts right one in the middle', '黑A12345', 3, '<9', '黑A19345'],
  ['erases what was typed last', '黑A1', undefined, '23<4', '黑A124'],
  ['erases from the end', '黑A12345', undefined, '<<', '黑A123'],
  ['closes a gap', '黑A12345', 3, '<', '黑A1345'],
  ['stays on the first cell', '黑', undefined, '<<<吉', '吉'],
])('%s', (_case, plate, chosen, signs, expected) => {
  expect(toPlateText(type({ ...toPlateCells(plate), chosen }, signs))).toBe(expected)
})
