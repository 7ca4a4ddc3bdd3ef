/*
 * Pins down the exact address and body that the API functions hand to `fetch`. Each row of the
 * table makes one call, and the shared test body then compares the end of the address and the
 * parsed body with the row. The request code between the API functions and `fetch` isn't mocked,
 * so a change there can fail rows here too.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { complaintAdviser } from './adviser'
import { getGrainControlDetailListByMobile, getGrainControlInit } from './grainControl'
import {
  addLandInfoBySeason,
  addProofMarterialUsage,
  addSubsidyData,
  getContractData,
  getFarmerInfoExtend,
  updateLandInfoBySeason,
  type LandRecord,
} from './land'
import { getProcessNode } from './plantingLoan'

/**
 * Builds a new `Response` for each call, because the body of a response can be read only once.
 */
const fetch = vi.fn<(url: string, init: RequestInit) => Promise<Response>>(async () => new Response('{"code":"10000"}'))

beforeEach(() => {
  // Stores used outside a component need an active Pinia.
  setActivePinia(createPinia())
  vi.stubGlobal('fetch', fetch)
})

const record = { contractor: '张三' } as LandRecord
/**
 * Too long for a JavaScript number: `Number(longId)` would give 1700000000000000000 and lose the 7
 * at the end.
 */
const longId = '1700000000000000007'
const proof = { proofMaterialType: '1', usageArea: 12, contractName: '…' }
const subsidy = { cornSubsidyArea: 12, soyaSubsidyArea: 0, paddySubsideArea: 0, imageIds: ['7'] }
const complaint = { violationDesc: '…', reportName: '张三', reportPhone: '13900000001', status: 'New' } as const

// Columns: case, call, end of the address, parsed body. `undefined` stands for a request without a
// body, which differs from the empty object `{}`.
it.each([
  ['the "&" before the flag', () => addLandInfoBySeason(record, false), '/landInfo/add?&verifyFlg=false', record],
  ['the slash before the query', () => getContractData('7', '2'), '/circulationContract/list/?farmerId=7&seasonId=2', undefined],
  ['the season before the user', () => getFarmerInfoExtend('user', 'season'), '/info?seasonId=season&userId=user', undefined],
  [
    'all digits of a long id',
    () => updateLandInfoBySeason({ ...record, farmerLandId: longId }),
    '/upd',
    { ...record, farmerLandId: longId },
  ],
  ['a short id as a number', () => updateLandInfoBySeason({ ...record, farmerLandId: '81' }), '/upd', { ...record, farmerLandId: 81 }],
  [
    'the proof id as a number',
    () => addProofMarterialUsage({ ...proof, proofMaterialId: '81' }),
    '/info/add',
    { ...proof, proofMaterialId: 81 },
  ],
  ['0 for a subsidy without a record', () => addSubsidyData(subsidy), '/subsidyDetail/add', { ...subsidy, subsidyDetailId: 0 }],
  [
    'picture ids in their order',
    () => complaintAdviser({ ...complaint, badRecordImageList: ['12', longId] }),
    '/badRecord/add',
    { ...complaint, badRecordImageList: [12, longId] },
  ],
  ['an empty body', () => getGrainControlInit(), '/control/init', {}],
  ['no phone number', () => getGrainControlDetailListByMobile(), '/detail/listByMobile?mobile=', undefined],
  ['codes joined by commas', () => getProcessNode(['A', 'B']), '/gw/finance-platform/api/finCredit/getProcessNode/A,B', undefined],
])('sends %s', async (_case, call, address, body) => {
  await call()
  // `fetch` isn't cleared between the rows, so only its last call belongs to this one.
  const [url, init] = fetch.mock.lastCall!
  // The second argument of `expect` shows the whole address if the comparison fails.
  expect(url.endsWith(address), url).toBe(true)
  // `toEqual` tells 81 from '81', so this also checks which ids are sent in quotes.
  expect(init.body && JSON.parse(init.body as string)).toEqual(body)
})
