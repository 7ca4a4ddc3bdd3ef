import { expect, it } from 'vitest'
import { referencePath } from './taskForm'

it.each([
  ['https://gateway.example/gw/', 'task-center/api/land/{id}', 'task-center/api/land/17'],
  ['', 'task-center/api/land/{id}/view', 'task-center/api/land/17/view'],
  // The session goes along, so it stays with the gateway.
  ['https://elsewhere.example/', 'land/{id}', undefined],
])('finds the record behind %s%s on the gateway', (domainUrl, extraRefUrl, path) => {
  expect(referencePath({ domainUrl, extraRefUrl, refBizId: '17' })).toBe(path)
})

it('lets an id change nothing but its place in the path', () => {
  expect(referencePath({ extraRefUrl: 'land/{id}', refBizId: '../user?$&' })).toBe('land/..%2Fuser%3F%24%26')
})
