/*
 * Checks the stored and displayed forms of a plate, then types and erases characters as on the
 * plate keyboard. The typing cases turn a plate into cells, pass the keys through one by one and
 * compare the joined text.
 */
import { expect, it } from 'vitest'
import {
  toPlateCells,
  eraseCharacter,
  isCompletePlate,
  normalizePlate,
  toPlateText,
  cleanPlate,
  formatPlate,
  typeCharacter,
} from './plates'
import type { PlateCells } from './plates'

it('stores a plate without its dot and shows it with the dot', () => {
  expect(normalizePlate('黑 a·1b 345')).toBe('黑A1B345')
  // The dot appears from the third character on, so a plate that is just begun doesn't end with
  // one.
  expect(['黑', '黑A', '黑 A·12345', undefined, null].map(formatPlate)).toEqual(['黑', '黑A', '黑A·12345', '', ''])
  // Of two leading provinces the second stays, and nine characters are cut to eight.
  expect(['黑黑b55555', '黑吉A·12345', '黑AD123456'].map(cleanPlate)).toEqual(['黑B55555', '吉A12345', '黑AD12345'])
  expect(['', '黑', '黑A1234', '黑A·12345', '黑AD12345'].map(isCompletePlate)).toEqual([false, false, false, true, true])
})

/**
 * '<' stands for the erase key. Each key works on the cells and the chosen index that the previous
 * one left.
 */
const typeAll = (plate: PlateCells, characters: string) =>
  [...characters].reduce((cells, character) => (character === '<' ? eraseCharacter(cells) : typeCharacter(cells, character)), plate)

// An undefined index means the first empty cell, or the end of a full plate. In the second case, 6
// replaces the final 5, and 7 then replaces the 6, because neither makes a valid longer plate.
it.each([
  ['continues at the end of the plate', '黑A1', undefined, '2345', '黑A12345'],
  ['overwrites the last character of a full plate', '黑A12345', undefined, '67', '黑A12347'],
  ['adds a cell for the eighth character of a newer plate', '黑A1', undefined, '2345D', '黑A12345D'],
  ['overwrites the eighth character', '黑A12345D', undefined, 'F', '黑A12345F'],
  ['overwrites the last cell if it was tapped', '黑A12345', 6, 'D', '黑A1234D'],
  ['keeps the eighth character while another one is changed', '黑AD12345', 1, 'B', '黑BD12345'],
  ['erases the eighth character with its cell', '黑A12345D', undefined, '<6', '黑A12346'],
  ['corrects the eighth character', '黑A12345D', undefined, '<F', '黑A12345F'],
  ['erases backwards from the eighth character', '黑A12345D', undefined, '<<', '黑A1234'],
  ['types from the chosen cell on', '黑A12345', 1, 'B9', '黑B92345'],
  ['corrects the last character', '黑A12346', undefined, '<5', '黑A12345'],
  ['corrects a character in the middle', '黑A12345', 3, '<9', '黑A19345'],
  ['erases the last typed character', '黑A1', undefined, '23<4', '黑A124'],
  ['erases from the end', '黑A12345', undefined, '<<', '黑A123'],
  ['closes a gap', '黑A12345', 3, '<', '黑A1345'],
  ['stays on the first cell', '黑', undefined, '<<<吉', '吉'],
])('%s', (_case, plate, chosenIndex, characters, expected) => {
  expect(toPlateText(typeAll({ ...toPlateCells(plate), chosenIndex }, characters))).toBe(expected)
})
