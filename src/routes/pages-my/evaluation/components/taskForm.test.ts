import { expect, it } from 'vitest'
import { getReferencedFormPath } from './taskForm'

it.each([
  ['https://gateway.example/gw/', 'task-center/api/land/{id}', 'task-center/api/land/17'],
  ['', 'task-center/api/land/{id}/view', 'task-center/api/land/17/view'],
  // The request contains the session token, so it must not go to another server.
  ['https://elsewhere.example/', 'land/{id}', undefined],
])('maps %s%s to a path on the gateway', (domainUrl, extraRefUrl, path) => {
  expect(getReferencedFormPath({ domainUrl, extraRefUrl, refBizId: '17' })).toBe(path)
})

it('encodes the id, so that it can only change its own part of the path', () => {
  expect(getReferencedFormPath({ extraRefUrl: 'land/{id}', refBizId: '../user?$&' })).toBe('land/..%2Fuser%3F%24%26')
})
