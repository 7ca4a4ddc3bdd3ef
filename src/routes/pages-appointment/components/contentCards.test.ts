/*
 * Checks the way from a contract or special permit to a card, and from the card to the seller data
 * with which a booking starts. The formatted card is the input for everything else: whether it is
 * used up, its mode, its place in the list, the texts on its face and the seller handed over. The
 * last test adds the seasons of two depots, where the contract's depot has to win over the
 * company's own.
 */
import { expect, test } from 'vitest'
import type { GreenLimit, ReturnContract, ReturnContractKind } from '@/api/grainControl'
import { contractSeller, seasonAt, specialGreenSeller, withoutSeason } from './bookedSeller'
import { contractFace, formatContractCard, formatSpecialGreen, isUsedUp, modeOfCard, sortCards, specialGreenFace } from './contentCards'

const green = { fastTrack: 1 }
const left = (undeliveredQuantity?: number | null) => ({ undeliveredQuantity })

// The fast track decides the mode only for summer and autumn orders. Agreements are
// ordinaryContract with or without it, and farm-input orders are agriGreen without having the
// flag. A green autumn order has no upper limit, so 0 tonnes left shows as ♾️ and doesn't use it
// up.
test.each<[ReturnContractKind, ReturnContract, string, string, string]>([
  ['summerOrders', { ...green, ...left(30) }, 'summerGreen', '4', '30'],
  ['summerOrders', left(30), 'normal', '4', '30'],
  ['autumnOrders', { ...green, ...left(0) }, 'autumnGreen', '5', '♾️'],
  ['autumnOrders', left(30), 'normal', '5', '30'],
  ['loanProtocols', { ...green, ...left(30) }, 'ordinaryContract', '6', '30'],
  ['cooperationProtocols', left(30), 'ordinaryContract', '7', '30'],
  ['farmerOders', { cerealPointUnused: 3 }, 'agriGreen', '8', '3'],
  // Its right is counted by itself; the backend fills the other field with nothing.
  ['farmerOders', { cerealPointUnused: 3, ...left(null) }, 'agriGreen', '8', '3'],
])('%s with %j is booked as %s, %s, for %s tonnes', (kind, contract, mode, grainType, quota) => {
  const card = formatContractCard(contract, kind)
  expect(isUsedUp(card)).toBe(false)
  expect(modeOfCard(card)).toBe(mode)
  // Farmer and seller are empty, so the quota can only come from the card.
  expect(contractSeller(card, { farmer: {}, seller: {} })).toMatchObject({ grainType, quota, greenQuota: quota })
})

// A missing rest counts as nothing left, even with 20 tonnes contracted. An autumn order without
// the fast track has no exemption, so -1 ends it. A farm-input order ends as soon as either its
// permit or its grain is at 0; only a null grain amount, as in the table above, is ignored.
test.each<[ReturnContractKind, ReturnContract]>([
  ['summerOrders', { ...green, ...left(0) }],
  ['summerOrders', { contractedQuantity: 20 }],
  ['autumnOrders', left(-1)],
  ['farmerOders', { cerealPointUnused: 0 }],
  ['farmerOders', { cerealPointUnused: 0, ...left(30) }],
  ['farmerOders', { cerealPointUnused: 3, ...left(0) }],
])('%s with %j takes nothing more', (kind, contract) => expect(isUsedUp(formatContractCard(contract, kind))).toBe(true))

test('green contracts stand first, by kind, and a green agreement last', () => {
  // The input is out of order on purpose, so a sort that did nothing would fail. The farm-input
  // order carries no flag but still has to come out as green.
  const kinds: [ReturnContractKind, object][] = [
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

// With nothing left, a green summer order drops the amount and changes its notice, while an
// agreement goes on showing 0. A missing contract number gives '--' on the order but no number at
// all on the agreement.
test.each<[ReturnContractKind, ReturnContract, object]>([
  ['summerOrders', { ...green, ...left(0) }, { number: '--', notice: '您的绿通权限已使用完毕！', left: undefined }],
  ['loanProtocols', { ...green, ...left(0) }, { number: undefined, notice: '还可享绿通吨数', left: '0' }],
  ['autumnOrders', { ...green, deliveredQuantity: 7 }, { left: '♾️', figures: [{ name: '绿通已回粮', value: '7吨' }] }],
  ['farmerOders', { cerealPointUnused: 2 }, { tag: '农资绿通', left: '2' }],
  ['cooperationProtocols', green, { figures: [] }],
  ['autumnOrders', { contractNumber: 'Q1', ...left(5) }, { number: 'Q1', notice: '剩余回粮数量', left: '5' }],
])('%s with %j reads as it should', (kind, contract, face) => expect(contractFace(formatContractCard(contract, kind))).toMatchObject(face))

const farmer = { seasonDeliveryCode: 'A', farmerName: '王德福', greenLimitType: 1, companyName: '北库' }

test('a special right counts trips or tonnes, and hands over what it shows', () => {
  // The permit's own type 2 wins over the farmer's 1, so the 90 tonnes are ignored. With 3 of 4
  // trips left, the progress is the used share, 1 / 4 = 25%.
  const trips = formatSpecialGreen(farmer, { greenLimitType: 2, remainingGreenTimes: 3, greenTimes: 4, remainingGreenTonnage: 90 }, 0)
  expect(specialGreenFace(trips)).toMatchObject({ notice: '还可享绿通次数', left: 3, unit: '次' })
  expect(trips.progress).toBe('25%')
  expect(specialGreenSeller(trips, { seller: {} })).toMatchObject({ quota: '3', quotaUnit: '次', greenLimitType: 2, platform: '北库' })

  // This permit has no type, and the result is in tonnes, in line with the farmer's type 1. The
  // rest arrives as the text '0' and must still count as used up.
  const tonnes = formatSpecialGreen(farmer, { remainingGreenTonnage: '0', greenTonnage: 40 } as GreenLimit, 0)
  expect(specialGreenFace(tonnes)).toMatchObject({ notice: '您的绿通权限已使用完毕！', left: undefined, unit: '吨' })
  // Without permit data the card reports a loading failure, so that it isn't mistaken for a
  // used-up permit.
  expect(specialGreenFace(formatSpecialGreen(farmer, undefined, 0)).notice).toBe('绿通数据加载失败')
})

test("an enterprise books in its own name, and its truck goes to the contract's depot", () => {
  const contract = { contractedQuantity: 90, deliveredQuantity: 30, companyId: '12', companyName: '南库', ...left(60) }
  const card = formatContractCard(contract, 'summerOrders')
  const company = {
    name: '瑞禾粮贸',
    companyId: '11',
    companyName: '北库',
    seasonDeliveryCode: '111111',
    phone: '13800000000',
    grainCollectionTime: '2026',
  }
  // The company's own depot stands first, so simply taking the first season would give 500 tonnes
  // instead of 80 - 30 = 50.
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
  // The remaining tonnes are those of the season at depot 12, not the contract's 60. Name and role
  // come from the enterprise, the depot from the contract.
  const atDepot = {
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
  expect(contractSeller(card, { farmer: seasonAt(seasons, card)!, seller: {}, company })).toMatchObject(atDepot)
  // Where that depot knows no season, the code and the limit of another depot's don't count. The year is the same.
  const north = { companyId: '11', returnRemainingTon: '500', variety: '大豆', isHadrell: true }
  const unknown = contractSeller(card, { farmer: withoutSeason(seasons[0]), seller: north, company })
  // Variety and certification were registered at depot 11 as well, so they are cleared together
  // with the limit when the truck goes to depot 12.
  expect(unknown).toMatchObject({
    companyId: '12',
    seasonDeliveryCode: '',
    grainCollectionTime: '2026',
    returnRemainingTon: undefined,
    variety: '',
    isHadrell: undefined,
  })
})
