// @vitest-environment node
// Tests land records, and the documents that prove the farmer's land area. No area of a document can be used twice.
import { expect, test } from 'vitest'
import { callGateway, post, signIn, useFixedClock } from '../testClient'
import type { ApiResponse, TestUser } from '../testClient'
import { currentSeason, seasons } from './season'

useFixedClock()

const api = 'product-center/api'
const seasonId = currentSeason.id
const get = async (path: string, { token = '' }: TestUser): Promise<ApiResponse> =>
  (await callGateway(`${api}/${path}`, { headers: { 'x-access-token': token } })).json()
/**
 * The remaining area is computed from the land records at each request, so it has to be fetched
 * again after each change.
 */
const fetchRemainingArea = async (farmer: TestUser) =>
  (await get(`farmerLand/proofMaterials?seasonId=${seasonId}`, farmer)).data.subsidyDetail.remainArea

test('a land record uses area of a proof, and frees it when the record is changed or deleted', async () => {
  const farmer = await signIn('19900000051')
  // The sample subsidy covers 64.2 mu and no record of the current season uses it yet, so
  // remainArea starts at 64.2.
  const { id, remainArea } = (await get(`farmerLand/proofMaterials?seasonId=${seasonId}`, farmer)).data.subsidyDetail
  const reserveArea = (usageArea: number) => post(`${api}/proofMarterialUsage/info/add`, { proofMaterialId: id, usageArea }, farmer)
  // A request for 64.3 of 64.2 mu is already refused here, before a record refers to it.
  expect((await reserveArea(remainArea + 0.1)).message).toContain('一共只有')
  const usage = (await reserveArea(30)).data
  // No land record uses this reserved area yet, so the proof's remaining area stays the same.
  await reserveArea(remainArea)
  expect(await fetchRemainingArea(farmer)).toBe(remainArea)

  const record = { seasonId, contractType: '3', totalPlotCnt: 2, proofMaterialUsageIds: [usage] }
  const { farmerLandId, contractId } = (await post(`${api}/farmerLand/landInfo/add?verifyFlg=true`, record, farmer)).data
  // Plots are stored by contract and season. The update below keeps the contract, so the same
  // query shows its effect.
  const fetchPlots = () => get(`farmerPlot/plotInfos?seasonId=${seasonId}&contractId=${contractId}`, farmer)
  expect([await fetchRemainingArea(farmer), (await fetchPlots()).data.plotInfos.length]).toEqual([remainArea - 30, 2])
  // The area that a record already uses is free only for an update of the same record.
  const fullRecord = { ...record, totalPlotCnt: 1, proofMaterialUsageIds: [(await reserveArea(remainArea)).data] }
  // For a new record the first record's 30 mu stay occupied: it asks for 64.2 and only 34.2 are
  // left.
  expect((await post(`${api}/farmerLand/landInfo/add?verifyFlg=true`, fullRecord, farmer)).message).toContain(`只剩${remainArea - 30}亩`)
  // The previous version's 30 mu are added back, and 34.2 + 30 = 64.2 is just enough. The lower
  // plot count also cuts the list from two plots to one.
  await post(`${api}/farmerLand/landInfo/upd`, { ...fullRecord, farmerLandId }, farmer)
  expect([await fetchRemainingArea(farmer), (await fetchPlots()).data.plotInfos.length]).toEqual([0, 1])
  // The record now takes all 64.2 mu, so the subsidy can't shrink to 9.
  expect((await post(`${api}/subsidyDetail/upd`, { seasonId, subsidyDetailId: id, subsidyArea: 9 }, farmer)).message).toContain(
    `已有${remainArea}亩`,
  )
  await post(`${api}/farmerLand/landInfo/del?farmerLandId=${farmerLandId}`, {}, farmer)
  expect(await fetchRemainingArea(farmer)).toBe(remainArea)
})

test('land records can only be changed before they are submitted or after a rejection', async () => {
  const farmer = await signIn('19900000052')
  // Promise.all keeps the order of the seasons, newest first, whichever request ends first. The
  // expected list relies on that.
  const changes = await Promise.all(
    seasons.map(async ({ id }) => {
      const { landInfoStatusMsg } = (await get(`farmerSeasonStatus/info?seasonId=${id}`, farmer)).data
      // The record names no proofs, so no area can run short and the season's review state
      // decides.
      const { code } = await post(`${api}/farmerLand/landInfo/add`, { seasonId: id, totalPlotCnt: 1 }, farmer)
      return [landInfoStatusMsg, code === '10000']
    }),
  )
  expect(changes).toEqual([
    ['未提交', true],
    ['审核通过', false],
    ['审核中', false],
    ['已提交', false],
    ['已驳回', true],
  ])
})
