import { expect, test } from 'vitest'
import { refetchRows } from './refetchRows'

const numbers = (from: number, to: number) => Array.from({ length: to - from }, (_, index) => String(from + index))

/** A backend that gives at most so many rows at once. */
function listOf(rows: string[], most: number) {
  const asked: number[] = []
  const ask = async ({ pageNo, pageSize }: { pageNo: number; pageSize: number }) => {
    asked.push(pageNo)
    const size = Math.min(pageSize, most)
    return rows.slice((pageNo - 1) * size, pageNo * size)
  }
  return { asked, ask }
}

test.each([
  ['together', ['3', '40'], 100, 1],
  ['one after the other, where it gives fewer', ['3', '40'], 10, 5],
  ['to the end, for one that is gone', ['3', 'gone'], 100, 3],
])('rows are found %s', async (_, ids, most, questions) => {
  const { asked, ask } = listOf(numbers(0, 70), most)
  const rows = await refetchRows({ ids, idOf: (row) => row, fetchPage: ask })
  expect([ids.filter((id) => rows!.has(id)), asked.length]).toEqual([ids.filter((id) => id !== 'gone'), questions])
})

test('a refusal says nothing of them', async () => {
  expect(await refetchRows({ ids: ['1'], idOf: String, fetchPage: async () => null })).toBeUndefined()
})
