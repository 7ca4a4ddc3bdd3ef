/*
 * Checks how contracts and special permits become cards, how those cards are shown and sorted, and
 * what seller data a booking takes from them. Contracts pass through formatContractCard and
 * permits through formatGreenPermit; the card then goes to the functions for mode, display or
 * seller data, so a wrong figure in a card also shows in the later steps. The enterprise test adds
 * the choice of the season at the contract's depot.
 */
import { expect, test } from 'vitest'
import type { GreenLimit, DeliveryContract, DeliveryContractKind } from '@/api/grainControl'
import { createContractSeller, findSeasonAtDepot, createPermitSeller, removeSeasonData } from './bookedSeller'
import { getContractDisplay, formatContractCard, formatGreenPermit, isUsedUp, getCardMode, sortCards, getPermitDisplay } from './quotaCards'

const green = { fastTrack: 1 }
const undelivered = (undeliveredQuantity?: number | null) => ({ undeliveredQuantity })

// The grain type follows the kind alone, while fastTrack changes the mode of summer and autumn
// orders: 30 tonnes of a summer order are summerGreen with it and normal without. Green autumn
// orders have no upper bound, so 0 undelivered tonnes don't use them up.
test.each<[DeliveryContractKind, DeliveryContract, string, string, string]>([
  ['summerOrders', { ...green, ...undelivered(30) }, 'summerGreen', '4', '30'],
  ['summerOrders', undelivered(30), 'normal', '4', '30'],
  ['autumnOrders', { ...green, ...undelivered(0) }, 'autumnGreen', '5', '♾️'],
  ['autumnOrders', undelivered(30), 'normal', '5', '30'],
  ['loanProtocols', { ...green, ...undelivered(30) }, 'ordinaryContract', '6', '30'],
  ['cooperationProtocols', undelivered(30), 'ordinaryContract', '7', '30'],
  ['farmerOders', { cerealPointUnused: 3 }, 'agriGreen', '8', '3'],
  // The permit has its own field for the remaining tonnes; the backend may send null in the grain's field.
  ['farmerOders', { cerealPointUnused: 3, ...undelivered(null) }, 'agriGreen', '8', '3'],
])('%s with %j is booked in mode %s with grain type %s and quota %s', (kind, contract, mode, grainType, quota) => {
  const card = formatContractCard(contract, kind)
  expect(isUsedUp(card)).toBe(false)
  expect(getCardMode(card)).toBe(mode)
  expect(createContractSeller(card, { season: {}, seller: {} })).toMatchObject({ grainType, quota, greenQuota: quota })
})

// A contract without a remaining figure counts as having nothing left. Farm-input orders end with
// whichever runs out first: 0 permit tonnes with 30 of grain, or 3 with 0 of grain.
test.each<[DeliveryContractKind, DeliveryContract]>([
  ['summerOrders', { ...green, ...undelivered(0) }],
  ['summerOrders', { contractedQuantity: 20 }],
  ['autumnOrders', undelivered(-1)],
  ['farmerOders', { cerealPointUnused: 0 }],
  ['farmerOders', { cerealPointUnused: 0, ...undelivered(30) }],
  ['farmerOders', { cerealPointUnused: 3, ...undelivered(0) }],
])('%s with %j is used up', (kind, contract) => expect(isUsedUp(formatContractCard(contract, kind))).toBe(true))

test('sorts green contracts first, by kind, and a green cooperation agreement last', () => {
  // The farm-input order has no fastTrack but is green by its kind; the plain summer order must
  // land between it and the green cooperation agreement.
  const kinds: [DeliveryContractKind, object][] = [
    ['cooperationProtocols', green],
    ['summerOrders', {}],
    ['farmerOders', {}],
    ['autumnOrders', green],
    ['loanProtocols', green],
    ['summerOrders', green],
  ]
  const cards = sortCards(kinds.map(([kind, contract]) => formatContractCard(contract, kind)))
  expect(cards.map(({ typeKey, isGreen }) => (isGreen ? '绿' : '') + typeKey)).toEqual([
    '绿summerOrders',
    '绿loanProtocols',
    '绿autumnOrders',
    '绿farmerOders',
    'summerOrders',
    '绿cooperationProtocols',
  ])
})

// At 0 tonnes a green summer order reports a used-up right and hides the figure, while a green
// loan agreement keeps its notice and shows 0.
test.each<[DeliveryContractKind, DeliveryContract, object]>([
  ['summerOrders', { ...green, ...undelivered(0) }, { number: '--', notice: '您的绿通权限已使用完毕！', remaining: undefined }],
  ['loanProtocols', { ...green, ...undelivered(0) }, { number: undefined, notice: '还可享绿通吨数', remaining: '0' }],
  ['autumnOrders', { ...green, deliveredQuantity: 7 }, { remaining: '♾️', figures: [{ name: '绿通已回粮', value: '7吨' }] }],
  ['farmerOders', { cerealPointUnused: 2 }, { tag: '农资绿通', remaining: '2' }],
  ['cooperationProtocols', green, { figures: [] }],
  ['autumnOrders', { contractNumber: 'Q1', ...undelivered(5) }, { number: 'Q1', notice: '剩余回粮数量', remaining: '5' }],
])('displays %s with %j', (kind, contract, display) =>
  expect(getContractDisplay(formatContractCard(contract, kind))).toMatchObject(display),
)

const season = { seasonDeliveryCode: 'A', farmerName: '王德福', greenLimitType: 1, companyName: '北库' }

test('a special permit counts trips or tonnes, and the form gets the quota that the card shows', () => {
  // The permit's type 2 overrides the season's 1, so trips count and the 90 tonnes are ignored: 3
  // of 4 left means 1 used, or 25%.
  const tripsCard = formatGreenPermit(season, { greenLimitType: 2, remainingGreenTimes: 3, greenTimes: 4, remainingGreenTonnage: 90 }, 0)
  expect(getPermitDisplay(tripsCard)).toMatchObject({ notice: '还可享绿通次数', remaining: 3, unit: '次' })
  expect(tripsCard.percentText).toBe('25%')
  expect(createPermitSeller(tripsCard, { seller: {} })).toMatchObject({
    quota: '3',
    quotaUnit: '次',
    greenLimitType: 2,
    platform: '北库',
  })

  // Without a type of its own the permit takes the season's, so tonnes count. The text '0' is a
  // known value and must not be skipped in favour of the full 40 tonnes.
  const tonnesCard = formatGreenPermit(season, { remainingGreenTonnage: '0', greenTonnage: 40 } as GreenLimit, 0)
  expect(getPermitDisplay(tonnesCard)).toMatchObject({ notice: '您的绿通权限已使用完毕！', remaining: undefined, unit: '吨' })
  expect(getPermitDisplay(formatGreenPermit(season, undefined, 0)).notice).toBe('绿通数据加载失败')
})

test("an enterprise books in its own name, and its truck goes to the contract's depot", () => {
  // The contract belongs to depot 12 while the company's own data names 11, so the test can tell
  // which one supplies each value.
  const contract = { contractedQuantity: 90, deliveredQuantity: 30, companyId: '12', companyName: '南库', ...undelivered(60) }
  const card = formatContractCard(contract, 'summerOrders')
  const company = {
    name: '瑞禾粮贸',
    companyId: '11',
    companyName: '北库',
    seasonDeliveryCode: '111111',
    phone: '13800000000',
    grainCollectionTime: '2026',
  }
  const seasons = [
    {
      companyId: '11',
      companyName: '北库',
      seasonDeliveryCode: '111111',
      grainCollectionTime: '2026',
      recycleLimit: 500,
      recycledTonnage: 0,
    },
    {
      companyId: '12',
      companyName: '南库',
      seasonDeliveryCode: '222222',
      grainCollectionTime: '2026',
      recycleLimit: 80,
      recycledTonnage: 30,
    },
  ]
  // The code and the tonnes left come from the season at depot 12, where 80 - 30 = 50; the amounts
  // 90 and 30 come from the contract.
  const sellerAtDepot = {
    name: '瑞禾粮贸',
    companyId: '12',
    companyName: '南库',
    seasonDeliveryCode: '222222',
    platform: '南库 · 2026产季',
    returnRemainingTon: '50',
    farmerType: 2,
    companyRole: '企业客户',
    contractAmount: '90',
    deliveredAmount: '30',
  }
  expect(createContractSeller(card, { season: findSeasonAtDepot(seasons, card)!, seller: {}, company })).toMatchObject(sellerAtDepot)
  // If the seller has no season at that depot, the code and limit of another depot don't apply. The harvest year does.
  const northSeller = { companyId: '11', returnRemainingTon: '500', variety: '大豆', isHadrell: true }
  const sellerWithoutSeason = createContractSeller(card, { season: removeSeasonData(seasons[0]), seller: northSeller, company })
  // The earlier variety and isHadrell are cleared along with the 500 tonnes, since they belong to
  // the seller at depot 11.
  expect(sellerWithoutSeason).toMatchObject({
    companyId: '12',
    seasonDeliveryCode: '',
    grainCollectionTime: '2026',
    returnRemainingTon: undefined,
    variety: '',
    isHadrell: undefined,
  })
})
