import { expect, test } from 'vitest'
import type { GrainControlInit, SeasonEntry } from '@/api/grainControl'
import { farmersOfSeller, formatSeason, otherEntry, sellersInCare, sellerSeasons } from './seasons'

const init = (farmers: Partial<SeasonEntry>[], rest: GrainControlInit = {}, isConsultant?: number): GrainControlInit => ({
  plantingInfo: { isConsultant, farmerInfoList: farmers as SeasonEntry[] },
  ...rest,
})
const registered = { seasonDeliveryCode: '482916' }
const blank = { seasonDeliveryCode: ' ' }
const contract = { farmerOders: [{ id: '1' }] }

test.each([
  ['an intermediary, whatever the seasons', init([registered], {}, 1), '/pages-appointment/intermediary'],
  ['a seller with a season', init([blank, registered], contract, 0), undefined],
  ['a seller with only contracts', init([blank], contract, 0), '/pages-appointment/hasContract'],
  ['a seller with nothing', init([], { summerOrders: [] }, 0), '/pages-appointment/noContract'],
  ['an unknown kind of user', init([blank]), undefined],
])('%s finds the right entry', (_, data, route) => expect(otherEntry(data)).toBe(route))

test.each([
  [{ recycleLimit: 120, recycledTonnage: 40 }, 80, '33.3%'],
  [{ recycleLimit: 100, recycledTonnage: 130 }, 0, '100%'],
  [{ recycledTonnage: 10 }, 0, '0%'],
  [{ recycleLimit: '1,200.5' as never, recycledTonnage: 0.1 }, 1200.4, '0%'],
])('%j leaves %d tonnes and reads %s', (entry, remaining, progress) => {
  const season = formatSeason(entry, 0)
  expect(season).toMatchObject({ remaining, progress })
  expect(season.seller).toMatchObject({ quota: String(remaining), returnRemainingTon: String(remaining), seasonDeliveryCode: '' })
})

test.each<[string, Partial<SeasonEntry>, GrainControlInit, boolean, boolean]>([
  ['no contract', {}, {}, false, false],
  ['a special right', { hasGreenPassConfig: 1 }, { loanProtocols: [{ companyName: '北库' }] }, true, false],
  ['a green order with the company', {}, { autumnOrders: [{ companyName: ' 北库 ', fastTrack: 1 }] }, true, false],
  ['a green order with another company', {}, { autumnOrders: [{ companyName: '南库', fastTrack: '1' }] }, false, false],
  ['a plain order with the company', {}, { summerOrders: [{ companyName: '北库', fastTrack: '0' }] }, false, false],
  ['an agreement with the company', {}, { cooperationProtocols: [{ companyName: '北库', fastTrack: '1' }] }, false, true],
  [
    'an agreement, and farm inputs elsewhere',
    {},
    { loanProtocols: [{ companyName: '北库' }], farmerOders: [{ companyName: '南库' }] },
    true,
    true,
  ],
])('%s opens the right ways', (_, entry, contracts, green, byContract) => {
  const [season] = sellerSeasons(init([{ companyName: '北库', ...entry }], contracts))
  expect([season.showGreenAction, season.showContractAction]).toEqual([green, byContract])
})

test('a seller is found by season code or identity number, never by what both lack', () => {
  const data = init([{ seasonDeliveryCode: 'A', partnersLicenseNum: '1' }, { partnersLicenseNum: ' 1 ' }, {}])
  expect(farmersOfSeller(data, { seasonDeliveryCode: 'A', partnersLicenseNum: '' })).toHaveLength(1)
  expect(farmersOfSeller(data, { seasonDeliveryCode: '', partnersLicenseNum: '1' })).toHaveLength(2)
  expect(farmersOfSeller(data, {})).toEqual([])
})

test('an intermediary has no enterprises in their care, and books in their own name', () => {
  const own = { recycleLimit: 50, recycledTonnage: 20, greenLimitType: 2, remainingGreenLimit: 3 }
  const data = init([{ ...own, farmerType: 2 }, own, own])
  Object.assign(data.plantingInfo!, { consultantName: '赵强', consultantIdCardNum: '23' })
  const { sellers, ...sums } = sellersInCare(data)
  expect(sums).toEqual({ name: '赵强', totalDelivered: 40, totalAvailable: 60 })
  expect(sellers[0]).toMatchObject({ isGreen: true, seller: { consultantIdCardNum: '23', greenQuota: '3', greenQuotaUnit: '次' } })
})
