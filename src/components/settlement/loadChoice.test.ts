/*
 * Checks how a choice of load codes changes when a load or a whole group is tapped, and when the
 * list is reloaded. The cases share two groups and pass the previous choice as plain codes.
 */
import { expect, it } from 'vitest'
import { toggleGroup, keepSelectable, toggleLoad } from './loadChoice'

const load = (code: string, isDisabled = false) => ({ code, plate: code, pureWeight: 1, isDisabled })
const north = { title: '北库-玉米', loads: [load('A'), load('B'), load('C', true)] }
const south = { title: '南库-玉米', loads: [load('D'), load('E')] }
/**
 * `toggleGroup` compares groups by identity, so the rows have to pass `north` itself, not a copy.
 */
const groups = [north, south]

it.each([
  ['the first load selects its group', 'D', [], ['D']],
  ['a load of another group is ignored', 'A', ['D'], ['D']],
  ['a second tap removes the load', 'D', ['E', 'D'], ['E']],
  ['the order of the taps doesn’t matter', 'A', ['B'], ['A', 'B']],
  ['a disabled load is ignored', 'C', ['A'], ['A']],
])('%s', (_case, code, before, after) => {
  const tapped = groups.flatMap(({ loads }) => loads).find((load) => load.code === code)!
  expect(toggleLoad(groups, tapped, before)).toEqual(after)
})

it.each([
  ['chooses all enabled loads', north, ['B'], false, ['A', 'B']],
  ['removes all loads if all are chosen', north, ['B', 'A'], false, []],
  ['is ignored if loads of another group are chosen', north, ['D'], false, ['D']],
  ['replaces the loads of another group if `replaceSelection` is set', north, ['D', 'E'], true, ['A', 'B']],
])('"all" %s', (_case, group, before, replaceSelection, after) => {
  expect(toggleGroup(groups, group, before, replaceSelection)).toEqual(after)
})

it('drops loads that a new list lacks, also if their group has moved', () => {
  // A is now disabled and X is in no group, so B alone remains of A, B and X.
  const next = [south, { ...north, loads: [load('B'), load('A', true)] }]
  expect(keepSelectable(next, ['A', 'B', 'X'])).toEqual(['B'])
})
