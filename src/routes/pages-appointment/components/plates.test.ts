/*
 * Checks how plates are normalised, shown, edited cell by cell and collected from earlier
 * bookings, with literal plates as input.
 */
import { expect, it } from 'vitest'
import { cellsOf, commonCars, erased, normalizePlate, plateOf, showPlate, typed } from './plates'
import type { PlateCells } from './plates'

it('keeps a plate plain and shows it with its dot', () => {
  expect(normalizePlate('黑 a·1b 345')).toBe('黑A1B345')
  expect(['黑', '黑A', '黑 A·12345', undefined, null].map(showPlate)).toEqual(['黑', '黑A', '黑A·12345', '', ''])
})

/**
 * Plays a series of key presses, where `<` erases and any other sign is typed; each step gets the
 * cells and the chosen place left by the one before.
 */
const type = (plate: PlateCells, signs: string) => [...signs].reduce((cells, sign) => (sign === '<' ? erased(cells) : typed(cells, sign)), plate)

it.each([
  ['goes on where the plate ends', '黑A1', undefined, '2345', '黑A12345'],
  ['overwrites the last sign of a full plate', '黑A12345', undefined, '67', '黑A12347'],
  ['writes from the chosen cell on', '黑A12345', 1, 'B9', '黑B92345'],
  ['erases from the end', '黑A12345', undefined, '<<', '黑A123'],
  ['closes a gap', '黑A12345', 3, '<', '黑A1345'],
  ['stays on the first cell', '黑', undefined, '<<<吉', '吉'],
])('%s', (_case, plate, chosen, signs, expected) => {
  expect(plateOf(type({ ...cellsOf(plate), chosen }, signs))).toBe(expected)
})

it('offers every car of earlier bookings once', () => {
  // The empty booking has no plate and is skipped; the lower-case plate without a dot gives the
  // same key as the first one.
  const cars = commonCars([{ cardNo: '黑A·12345', name: '李强', mobile: '139' }, {}, { cardNo: '黑a12345' }, { cardNo: '吉B1' }])
  expect(cars).toEqual([
    { key: '黑A·12345', name: '🚚 黑A·12345', note: '司机：李强 139' },
    { key: '吉B·1', name: '🚚 吉B·1', note: '司机：未注册 --' },
  ])
})
