import { expect, it } from 'vitest'
import { toggleGroup, keepSelectable, toggleLoad } from './loadChoice'

const load = (code: string, held = false) => ({ code, plate: code, pureWeight: 1, held })
const north = { title: '北库-玉米', loads: [load('A'), load('B'), load('C', true)] }
const south = { title: '南库-玉米', loads: [load('D'), load('E')] }
const groups = [north, south]

it.each([
  ['the first load opens its group', 'D', [], ['D']],
  ['a load of another group is left alone', 'A', ['D'], ['D']],
  ['a second tap releases it', 'D', ['E', 'D'], ['E']],
  ['a held load stays out', 'C', ['A'], ['A']],
])('%s', (_case, code, before, after) => {
  const tapped = groups.flatMap(({ loads }) => loads).find((one) => one.code === code)!
  expect(toggleLoad(groups, tapped, before)).toEqual(after)
})

it.each([
  ['takes all that can be chosen, in the order of the group', north, ['B'], false, ['A', 'B']],
  ['releases all when all are chosen', north, ['B', 'A'], false, []],
  ['is ignored while another group is chosen from', north, ['D'], false, ['D']],
  ['takes over where that is wanted', north, ['D', 'E'], true, ['A', 'B']],
])('"all" %s', (_case, group, before, takesOver, after) => {
  expect(toggleGroup(groups, group, before, takesOver)).toEqual(after)
})

it('drops what a new list lacks, and follows its depot to another place', () => {
  const next = [south, { ...north, loads: [load('B'), load('A', true)] }]
  expect(keepSelectable(next, ['A', 'B', 'X'])).toEqual(['B'])
})
