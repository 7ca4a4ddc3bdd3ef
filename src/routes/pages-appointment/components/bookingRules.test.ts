import { expect, test } from 'vitest'
import type { DictEntry } from '@/api/farmerGoods'
import { buildCreatePayload, buildUpdatePayload, getIsHadrellValue } from './bookingPayload'
import { availableTonnageLimit, checkQuota, coverage, excessesOf, limitsOf } from './bookingLimits'
import { minimumTonnageValue, normalizeDecimalInput } from './bookingRules'
import type { Booking, Driver } from './bookingRules'
import { contractSeller } from './bookedSeller'
import { formatContractCard, modeOfCard } from './contentCards'
import type { ContractCard } from './contentCards'
import { formatSeason } from './seasons'
import { normalizeMode } from './sellerContext'
import { applyMinimumTonnage, isTonnageLimited, nextTonnage, phoneErrors, reasonForLock, removeTruck } from './truckTonnes'

const entries = (values: Record<string, string>): DictEntry[] => Object.entries(values).map(([key, value]) => ({ key, value, remark: '' }))

const trucks = (...tonnages: (number | string)[]): Driver[] =>
  tonnages.map((tonnage, index) => ({
    id: index + 1,
    phone: `1380000000${index}`,
    name: '孙立军',
    tonnage: String(tonnage),
    tonnageLimited: false,
  }))

const booking = (fields: Partial<Booking>): Booking => ({
  currentMode: 'normal',
  isUpdate: false,
  skipNormalQuotaCheck: false,
  seller: {},
  drivers: trucks(''),
  selectedGrainVariety: 'corn',
  defaultTonnageConfig: [],
  fennockCompanyConfig: [],
  greenChannelProportionConfig: [],
  returnUpperLimitConfig: [],
  ...fields,
})

test.each([
  ['0012.3456', '12.34'],
  ['007', '7'],
  ['00.5', '0.5'],
  ['.5', '0.5'],
  ['12.', '12.'],
  ['1.2.3吨', '1.23'],
  ['吨', ''],
])('%s typed as tonnes is %s', (typed, kept) => expect(normalizeDecimalInput(typed)).toBe(kept))

test.each([
  ['nothing set', {}, 40],
  ['a usual truck, cut to hundredths', { defaultTonnageConfig: entries({ x: '45.678' }) }, 45.67],
  [
    'a depot of its own, rounded',
    { defaultTonnageConfig: entries({ x: '45' }), fennockCompanyConfig: entries({ ' 双城 ': '35.555' }) },
    35.56,
  ],
  ['no usable value', { defaultTonnageConfig: entries({ x: '0' }), fennockCompanyConfig: entries({ 双城: '0' }) }, 40],
])('the least that a truck carries, with %s', (_, settings, minimum) => {
  expect(minimumTonnageValue(booking({ ...settings, seller: { companyName: '双城 ' } }))).toBe(minimum)
})

const trips = { greenLimitType: 2, available: '3', availableUnit: '次', quota: '3', quotaUnit: '次' }
test.each<[string, Partial<Booking>, number]>([
  ["a seller's own limit", { seller: { quota: '120.5' } }, 120.5],
  ['a limit that is overdrawn', { seller: { quota: '-3' } }, 0],
  ['an enterprise without a contract', { seller: { farmerType: 2, quota: '0' } }, Infinity],
  ['an enterprise under a contract', { seller: { farmerType: 2, quota: '60', contractNo: 'XQ1' } }, 60],
  ['a contract, whose seller has a limit', { currentMode: 'ordinaryContract', seller: { available: '200', returnRemainingTon: '90' } }, 90],
  ['a summer right below the limit', { currentMode: 'summerGreen', seller: { greenQuota: '50', returnRemainingTon: 90 } }, 50],
  ['a summer right above the limit', { currentMode: 'summerGreen', seller: { greenQuota: '50', returnRemainingTon: 30 } }, 30],
  [
    'farm inputs: 3 tonnes of right cover 60 of corn',
    { currentMode: 'agriGreen', seller: { greenQuota: '3', returnRemainingTon: 90 } },
    60,
  ],
  ['farm inputs of a seller without a limit', { currentMode: 'agriGreen', seller: { greenQuota: '3', available: '3' } }, 60],
  [
    'farm inputs for soy',
    { currentMode: 'agriGreen', selectedGrainVariety: 'soybean', seller: { greenQuota: '3', returnRemainingTon: 90 } },
    36,
  ],
  ['an autumn order without a limit of its own', { currentMode: 'autumnGreen', seller: { greenQuota: '♾️', available: '12' } }, Infinity],
  ['an autumn order of a seller with a limit', { currentMode: 'autumnGreen', seller: { greenQuota: '♾️', returnRemainingTon: 90 } }, 90],
  ['trips, which say nothing of tonnes', { currentMode: 'dopraGreen', seller: trips }, Infinity],
  ['trips of a seller with a limit', { currentMode: 'dopraGreen', seller: { ...trips, returnRemainingTon: '70' } }, 70],
  [
    'a special right, as it stands now',
    {
      currentMode: 'dopraGreen',
      seller: { greenQuota: '80', available: '90' },
      dopraLimitData: { greenLimitType: 1, remainingGreenTonnage: '44' },
    },
    44,
  ],
])('what may be booked on %s', (_, fields, limit) => expect(availableTonnageLimit(booking(fields))).toBe(limit))

test('every truck carries its minimum; the last one, or the only one, takes what is left', () => {
  const many = booking({ seller: { quota: '100' }, drivers: trucks('', 45.5) })
  applyMinimumTonnage(many)
  expect(many.drivers.map(({ tonnage }) => tonnage)).toEqual(['40', '45.5'])
  expect(nextTonnage(many)).toEqual({ tonnage: '14.5', tonnageLimited: true })
  many.drivers.push({ ...trucks(14.5)[0], tonnageLimited: true })
  applyMinimumTonnage(many)
  expect(many.drivers[2].tonnage).toBe('14.5')
  expect(nextTonnage(many)).toBeUndefined()

  const little = booking({ seller: { quota: '25' } })
  applyMinimumTonnage(little)
  expect([isTonnageLimited(little), little.drivers[0].tonnage]).toEqual([true, '25'])
  expect(nextTonnage(booking({ seller: { farmerType: 2 }, drivers: trucks(40) }))).toEqual({ tonnage: '40', tonnageLimited: false })
})

test('season, contract and right each have their own figure, and say themselves that they aren’t enough', () => {
  const contract = booking({ currentMode: 'ordinaryContract', seller: { available: '56', returnRemainingTon: '24' }, drivers: trucks(60) })
  expect(limitsOf(contract).map(({ name, left, unit }) => name + left + unit)).toEqual(['回粮上限24吨', '合同可回粮56吨'])
  expect(excessesOf(contract)).toEqual(['比回粮上限多36吨，请减少吨数或车辆', '比合同可回粮多4吨，请减少吨数或车辆'])
  expect(reasonForLock(contract, 0)).toBe('回粮上限只够再装24吨，不到一车的标吨40吨')

  const farmInput = booking({ currentMode: 'agriGreen', selectedGrainVariety: 'soybean', seller: { greenQuota: '3' }, drivers: trucks(40) })
  const [right] = limitsOf(farmInput)
  expect([right.left, coverage(farmInput, right)]).toEqual([3, '可回36吨大豆'])
  expect(excessesOf(farmInput)).toEqual(['比农资绿通权限多4吨，请减少吨数或车辆'])
})

const order = (undeliveredQuantity: number) => formatContractCard({ undeliveredQuantity, fastTrack: 1 }, 'summerOrders')
const right = (cerealPointUnused: number) => formatContractCard({ cerealPointUnused }, 'farmerOders')
const under = (card: ContractCard): Partial<Booking> => ({
  currentMode: modeOfCard(card),
  seller: contractSeller(card, { farmer: {}, seller: {} }),
})
test.each<[string, Partial<Booking>, string[]]>([
  ['a season', { seller: formatSeason({ recycleLimit: 200, recycledTonnage: 173.223 }, 0).seller }, ['26.77']],
  ['a season, in two trucks', { seller: formatSeason({ recycleLimit: 200, recycledTonnage: 133.334 }, 0).seller }, ['40', '26.66']],
  ['an order, in three trucks', under(order(93.779)), ['40', '40', '13.77']],
  ['a right of farm inputs, which is booked in hundredths too', under(right(1.236)), ['24.6']],
  [
    'a right of farm inputs whose proportion is no round one',
    { ...under(right(4.567)), greenChannelProportionConfig: entries({ 玉米: '12.345' }) },
    ['40', '16.29'],
  ],
  [
    'a special right, as it stands now',
    {
      currentMode: 'dopraGreen',
      seller: { greenLimitType: 1, quota: '60' },
      dopraLimitData: { greenLimitType: 1, remainingGreenTonnage: 45.678 },
    },
    ['40', '5.67'],
  ],
])('all that is left of %s is proposed, and may be sent', (_, fields, tonnages) => {
  const trip = booking(fields)
  applyMinimumTonnage(trip)
  for (let rest = nextTonnage(trip); rest; rest = nextTonnage(trip)) trip.drivers.push({ ...trucks('')[0], ...rest })
  expect(trip.drivers.map(({ tonnage }) => tonnage)).toEqual(tonnages)
  expect(excessesOf(trip)).toEqual([])
  expect(checkQuota(trip)).toEqual({ warning: expect.objectContaining({ remainingValue: '0' }) })
})

test('without one of the trucks, the one that took the rest is loaded as any other', () => {
  const trip = booking({ seller: { quota: '100' }, drivers: trucks(40, 40, 20) })
  trip.drivers[2].tonnageLimited = true
  removeTruck(trip, trip.drivers[0])
  expect(trip.drivers.map(({ tonnage, tonnageLimited }) => [tonnage, tonnageLimited])).toEqual([
    ['40', false],
    ['40', false],
  ])
})

test('each phone says what is wrong with it', () => {
  const phones = ['', '138000', '23800000000', ' 13800000000 ']
  const drivers = phones.map((phone) => ({ ...trucks(40)[0], phone }))
  expect(phoneErrors({ drivers })).toEqual(['请填写第1个司机电话', '第2个司机电话格式不正确', '第3个司机电话格式不正确', ''])
})

const agri = { quota: '100', greenQuota: '100', greenLimitType: 1, returnRemainingTon: '200' }
const normalLow = { type: 'normal', remainingValue: '20', thresholdValue: '100' }
test.each<[string, Partial<Booking>, object]>([
  [
    'more than the limit',
    { seller: { quota: '100' }, drivers: trucks(60, 60) },
    { refusal: expect.stringContaining('您的可回粮数量不足') },
  ],
  ['nearly all of the limit', { seller: { quota: '100' }, drivers: trucks(80) }, { warning: normalLow }],
  ['far from the limit', { seller: { quota: '300' }, drivers: trucks(80) }, {}],
  [
    'just above a threshold of the group',
    { seller: { quota: '100' }, drivers: trucks(80), returnUpperLimitConfig: entries({ 常规: '19' }) },
    {},
  ],
  ['an enterprise', { seller: { farmerType: 2, quota: '0' }, drivers: trucks(80) }, {}],
  [
    'more than a contract takes',
    { seller: { quota: '60', contractNo: 'XQ1' }, drivers: trucks(80) },
    { refusal: expect.stringContaining('该合同') },
  ],
  ['an enterprise, more than its contract takes', { seller: { farmerType: 2, quota: '60', contractNo: 'XQ1' }, drivers: trucks(80) }, {}],
  [
    'nearly all of a contract that isn’t green',
    { seller: { quota: '90', contractNo: 'XQ1' }, drivers: trucks(80) },
    { warning: { ...normalLow, remainingValue: '10' } },
  ],
  [
    'nearly all of a contract, far from the season’s limit',
    { currentMode: 'ordinaryContract', seller: { available: '90', returnRemainingTon: '300' }, drivers: trucks(80) },
    {},
  ],
  ['a seller whose limit is not asked for', { skipNormalQuotaCheck: true, seller: { quota: '10' }, drivers: trucks(80) }, {}],
  ['a change of the driver', { isUpdate: true, seller: { quota: '--' }, drivers: trucks(0) }, {}],
  ['nothing at all', { seller: { quota: '0' }, drivers: trucks(0) }, { refusal: expect.stringContaining('您的可回粮') }],
  [
    'nothing of a green right',
    { currentMode: 'summerGreen', seller: { quota: '0', returnRemainingTon: 300 }, drivers: trucks(0) },
    { refusal: expect.stringContaining('您的绿通') },
  ],
  [
    'farm inputs',
    { currentMode: 'agriGreen', seller: agri, drivers: trucks(80) },
    { warning: { type: 'green', remainingValue: '96', thresholdValue: '100' } },
  ],
  [
    'more than a green right',
    { currentMode: 'summerGreen', seller: { ...agri, quota: '50', greenQuota: '50' }, drivers: trucks(80) },
    { refusal: expect.stringContaining('您的绿通可回粮数量不足') },
  ],
  [
    'green and limit both low',
    { currentMode: 'summerGreen', seller: { ...agri, returnRemainingTon: '100' }, drivers: trucks(80) },
    { warning: { type: 'green', remainingValue: '20', thresholdValue: '100' } },
  ],
  [
    'an autumn order: only the limit counts',
    { currentMode: 'autumnGreen', seller: { quota: '♾️', returnRemainingTon: '100' }, drivers: trucks(80) },
    { warning: normalLow },
  ],
  [
    'more trucks than trips',
    {
      currentMode: 'dopraGreen',
      seller: trips,
      dopraLimitData: { greenLimitType: 2, remainingGreenTimes: 2 },
      drivers: trucks(40, 40, 40),
    },
    { refusal: '您可享绿通的次数不足，请减少车辆后重新提交。' },
  ],
  [
    'as many trucks as trips',
    { currentMode: 'dopraGreen', seller: trips, dopraLimitData: { greenLimitType: 2, remainingGreenTimes: 2 }, drivers: trucks(400, 40) },
    {},
  ],
])('booking %s', (_, fields, verdict) => expect(checkQuota(booking(fields))).toEqual(verdict))

test('what is booked adds up, in grain and in farm-input right', () => {
  const seller = {
    realName: '王秀兰',
    phone: '19912345678',
    companyId: '11',
    companyName: '双城',
    grainType: '8',
    contractNo: 'NZ1',
    isHadrell: true,
  }
  const { grainSaleBook, grainSaleBookDetailList } = buildCreatePayload(
    booking({ currentMode: 'agriGreen', seller, drivers: trucks(40, '40.5') }),
    '',
  )
  expect(grainSaleBook).toMatchObject({
    farmerType: 1,
    grainType: '8',
    contractNo: 'NZ1',
    mobile: '19912345678',
    greenChannel: true,
    grainWeight: 80.5,
    grainWeightForNf: 4.03,
  })
  expect(grainSaleBookDetailList).toMatchObject([
    { mount: 40, grainWeightForNf: 2, isGreen: '1', greenChannelType: '农资订单绿通', status: '1', isHadrell: 1, variety: '玉米' },
    { mount: 40.5, grainWeightForNf: 2.03, mobile: '13800000001' },
  ])
})

test('an enterprise books under the phone of its account, a special right under its own contract', () => {
  const { grainSaleBook } = buildCreatePayload(
    booking({
      currentMode: 'dopraGreen',
      seller: { farmerType: 2, phone: '1', contractNo: '--' },
      dopraLimitData: { greenLimitType: 1, contractNo: 'LT7' },
    }),
    ' 19900000000 ',
  )
  expect(grainSaleBook).toMatchObject({ mobile: '19900000000', contractNo: 'LT7', farmerType: 2 })
  // The newest answer got lost: the page before knew the contract.
  const lost = buildCreatePayload(booking({ currentMode: 'dopraGreen', seller: { contractNo: 'LT7' } }), '')
  expect(lost.grainSaleBook.contractNo).toBe('LT7')
})

test('a change of the driver changes the driver and nothing else', () => {
  const seller = {
    id: '7',
    bookId: '6',
    userId: '5',
    cardNo: '黑A1',
    status: '2',
    sendDate: '2026-10-02',
    name: '--',
    variety: '大豆',
    hadrellNumber: ' H1 ',
  }
  const drivers = [{ ...trucks('12.5')[0], phone: '13911112222', name: '' }]
  const change = booking({ currentMode: 'agriGreen', isUpdate: true, seller, drivers, selectedGrainVariety: 'soybean' })
  applyMinimumTonnage(change)
  expect(buildUpdatePayload(change)).toMatchObject({
    id: '7',
    bookId: '6',
    userId: '5',
    mobile: '13911112222',
    name: '未注册',
    mount: 12.5,
    grainWeightForNf: 1.04,
    cardNo: '黑A1',
    status: '2',
    sendDate: '2026-10-02',
    farmerName: '',
    hadrellNumber: 'H1',
  })
})

test('flags and modes are read in all their spellings', () => {
  expect([1, '1', true, 0, '0', false, '', null, undefined].map((isHadrell) => getIsHadrellValue({ isHadrell }))).toEqual([
    1,
    1,
    1,
    0,
    0,
    0,
    null,
    null,
    null,
  ])
  expect(['1', ' agri ', 'dopra_green', '3', 'ordinaryContract', '', undefined].map(normalizeMode)).toEqual([
    'normal',
    'agriGreen',
    'dopraGreen',
    'agriGreen',
    'ordinaryContract',
    'summerGreen',
    'summerGreen',
  ])
})
