// @vitest-environment node
// What a proof still covers follows from the records, whatever is added, changed or deleted.
import { expect, test } from 'vitest'
import { callGateway, post, signIn, useFixedClock } from '../testClient'
import type { ApiResponse, TestUser } from '../testClient'
import { currentSeason, seasons } from './season'

useFixedClock()

const center = 'product-center/api'
const seasonId = currentSeason.id
const get = async (path: string, { token = '' }: TestUser): Promise<ApiResponse> =>
  (await callGateway(`${center}/${path}`, { headers: { 'x-access-token': token } })).json()
const left = async (who: TestUser) => (await get(`farmerLand/proofMaterials?seasonId=${seasonId}`, who)).data.subsidyDetail.remainArea

test('a proof is used by a record, and free again when the record does without it or goes', async () => {
  const who = await signIn('19900000051')
  const { id, remainArea } = (await get(`farmerLand/proofMaterials?seasonId=${seasonId}`, who)).data.subsidyDetail
  const use = (usageArea: number) => post(`${center}/proofMarterialUsage/info/add`, { proofMaterialId: id, usageArea }, who)
  expect((await use(remainArea + 0.1)).message).toContain('一共只有')
  const usage = (await use(30)).data
  // Nobody heard of this one. It is set aside, which takes nothing from the proof.
  await use(remainArea)
  expect(await left(who)).toBe(remainArea)

  const record = { seasonId, contractType: '3', totalPlotCnt: 2, proofMaterialUsageIds: [usage] }
  const { farmerLandId, contractId } = (await post(`${center}/farmerLand/landInfo/add?verifyFlg=true`, record, who)).data
  const plots = () => get(`farmerPlot/plotInfos?seasonId=${seasonId}&contractId=${contractId}`, who)
  expect([await left(who), (await plots()).data.plotInfos.length]).toEqual([remainArea - 30, 2])
  // What the record has of the proof makes room for what it takes instead, and for nobody else.
  const all = { ...record, totalPlotCnt: 1, proofMaterialUsageIds: [(await use(remainArea)).data] }
  expect((await post(`${center}/farmerLand/landInfo/add?verifyFlg=true`, all, who)).message).toContain(`只剩${remainArea - 30}亩`)
  await post(`${center}/farmerLand/landInfo/upd`, { ...all, farmerLandId }, who)
  expect([await left(who), (await plots()).data.plotInfos.length]).toEqual([0, 1])
  expect((await post(`${center}/subsidyDetail/upd`, { seasonId, subsidyDetailId: id, subsidyArea: 9 }, who)).message).toContain(
    `已有${remainArea}亩`,
  )
  await post(`${center}/farmerLand/landInfo/del?farmerLandId=${farmerLandId}`, {}, who)
  expect(await left(who)).toBe(remainArea)
})

test('what has been handed in can only be read', async () => {
  const who = await signIn('19900000052')
  const changes = await Promise.all(
    seasons.map(async ({ id }) => {
      const { landInfoStatusMsg } = (await get(`farmerSeasonStatus/info?seasonId=${id}`, who)).data
      const { code } = await post(`${center}/farmerLand/landInfo/add`, { seasonId: id, totalPlotCnt: 1 }, who)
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
