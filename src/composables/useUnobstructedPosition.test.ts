/*
 * Checks the search for a floating button's nearest free shift with plain rectangles instead of a
 * rendered page. A row gives the obstacles, the expected shift and, if needed, another button
 * area.
 */
import { expect, it } from 'vitest'
import { findFreeShift } from './useUnobstructedPosition'

const box = (left: number, top: number, width: number, height: number) =>
  ({ left, top, right: left + width, bottom: top + height, width, height }) as DOMRect
const buttonArea = box(306, 520, 76, 80)
/** The page below its title bar. */
const space = box(0, 50, 390, 794)

// In the second row the button ends at 600 and the lower obstacle starts at 590. A shift of -8
// ends at 592 and still overlaps, so -16, which ends at 584, is the nearest.
it.each<[string, DOMRect[], object | undefined, DOMRect?]>([
  ['stays if it covers nothing', [box(20, 520, 100, 44)], { x: 0, y: 0 }],
  ['moves to the nearest gap between buttons', [box(258, 380, 104, 44), box(258, 590, 104, 44)], { x: 0, y: -16 }],
  [
    'moves beside the arrows of rows if there is no gap',
    Array.from({ length: 14 }, (_, row) => box(355, row * 60, 16, 16)),
    { x: -32, y: 0 },
  ],
  ['moves between names and values', [box(20, 0, 100, 844), box(250, 0, 120, 844)], { x: -136, y: 0 }],
  [
    'at the left edge moves to the right',
    Array.from({ length: 14 }, (_, row) => box(20, row * 60, 16, 16)),
    { x: 32, y: 0 },
    box(8, 520, 60, 60),
  ],
  ['doesn’t move onto the title bar', [box(0, 130, 390, 714)], undefined],
])('a floating button %s', (_, targets, shift, area = buttonArea) => expect(findFreeShift(area, targets, space)).toEqual(shift))
