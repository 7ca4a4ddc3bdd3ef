/*
 * Checks what a seller's or intermediary's data leads to: the start page, the amounts and buttons
 * of each season, the lookup of seasons and an intermediary's totals. The cases build the
 * backend's data with `createSellerData` and vary just the fields that matter.
 */
import { expect, test } from 'vitest'
import type { SellerQuotas, SeasonQuota } from '@/api/grainControl'
import { findSeasonQuotas, formatSeason, findSpecialStartPage, getManagedSellers, getSellerSeasons } from './seasons'

/**
 * `rest` holds the contract lists. Leaving out `isConsultant` stands for a user whose kind is
 * unknown.
 */
const createSellerData = (seasons: Partial<SeasonQuota>[], rest: SellerQuotas = {}, isConsultant?: number): SellerQuotas => ({
  plantingInfo: { isConsultant, farmerInfoList: seasons as SeasonQuota[] },
  ...rest,
})
const registeredEntry = { seasonDeliveryCode: '482916' }
/**
 * A blank code doesn't count as a season.
 */
const entryWithoutCode = { seasonDeliveryCode: ' ' }
const withContract = { farmerOders: [{ id: '1' }] }

// The rows show the precedence: being an intermediary outweighs a season, and a season outweighs
// contracts. Undefined means that there is no special start page.
test.each([
  ['an intermediary, whatever the seasons', createSellerData([registeredEntry], {}, 1), '/pages-appointment/intermediary'],
  ['a seller with a season', createSellerData([entryWithoutCode, registeredEntry], withContract, 0), undefined],
  ['a seller with only contracts', createSellerData([entryWithoutCode], withContract, 0), '/pages-appointment/hasContract'],
  ['a seller with nothing', createSellerData([], { summerOrders: [] }, 0), '/pages-appointment/noContract'],
  ['an unknown kind of user', createSellerData([entryWithoutCode]), undefined],
])('finds the start page for %s', (_, data, route) => expect(findSpecialStartPage(data)).toBe(route))

test.each([
  [{ recycleLimit: 120, recycledTonnage: 40 }, 80, '33.3%'],
  [{ recycleLimit: 100, recycledTonnage: 130 }, 0, '100%'],
  [{ recycledTonnage: 10 }, 0, '0%'],
  [{ recycleLimit: '1,200.5' as never, recycledTonnage: 0.1 }, 1200.4, '0%'],
])('the season %j has %d remaining tonnes and shows %s', (entry, remaining, percentText) => {
  const season = formatSeason(entry, 0)
  expect(season).toMatchObject({ remaining, percentText })
  expect(season.seller).toMatchObject({ quota: String(remaining), returnRemainingTon: String(remaining), seasonDeliveryCode: '' })
})

// The two booleans are the expected green button and contract button. A green order counts for a
// season of the same company, with spaces around the name ignored, whereas farm inputs count even
// from another company. With a special permit, the agreement with the same company brings no
// contract button.
test.each<[string, Partial<SeasonQuota>, SellerQuotas, boolean, boolean]>([
  ['no contract', {}, {}, false, false],
  ['a special permit', { hasGreenPassConfig: 1 }, { loanProtocols: [{ companyName: '北库' }] }, true, false],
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
])('shows the right buttons for %s', (_, entry, contracts, green, byContract) => {
  const [season] = getSellerSeasons(createSellerData([{ companyName: '北库', ...entry }], contracts))
  expect([season.showGreenAction, season.showContractAction]).toEqual([green, byContract])
})

test('finds a seller by season code or identity number, but never by an empty value', () => {
  // The third entry has neither value, so an empty search that compared blanks would find it. The
  // identity number matches despite the spaces in the second entry.
  const data = createSellerData([{ seasonDeliveryCode: 'A', partnersLicenseNum: '1' }, { partnersLicenseNum: ' 1 ' }, {}])
  expect(findSeasonQuotas(data, { seasonDeliveryCode: 'A', partnersLicenseNum: '' })).toHaveLength(1)
  expect(findSeasonQuotas(data, { seasonDeliveryCode: '', partnersLicenseNum: '1' })).toHaveLength(2)
  expect(findSeasonQuotas(data, {})).toEqual([])
})

test('an intermediary manages no enterprises, and books in their own name', () => {
  // The entry with `farmerType` 2 is left out of the totals: the other two give 2 × 20 = 40
  // delivered and 2 × (50 − 20) = 60 available. Counting it would give 60 and 90.
  const ownEntry = { recycleLimit: 50, recycledTonnage: 20, greenLimitType: 2, remainingGreenLimit: 3 }
  const data = createSellerData([{ ...ownEntry, farmerType: 2 }, ownEntry, ownEntry])
  Object.assign(data.plantingInfo!, { consultantName: '赵强', consultantIdCardNum: '23' })
  const { sellers, ...totals } = getManagedSellers(data)
  expect(totals).toEqual({ name: '赵强', totalDelivered: 40, totalAvailable: 60 })
  // The intermediary's own identity number is put into the seller, and limit type 2 makes the
  // remaining 3 a number of trips.
  expect(sellers[0]).toMatchObject({ isGreen: true, seller: { consultantIdCardNum: '23', greenQuota: '3', greenQuotaUnit: '次' } })
})
