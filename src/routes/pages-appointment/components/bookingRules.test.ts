/*
 * Tests the booking rules as plain functions of a booking object, without a page or a backend.
 * Most tests build a booking from defaults plus a few fields, and then compare the limits,
 * proposed trucks, verdicts or request data with worked figures. Some run the steps in the form's
 * order: `applyMinimumTonnage` writes tonnes into the booking's trucks, `getNextTonnage` proposes
 * another truck from what is left, and `checkQuota` judges the result. With empty settings, the
 * built-in values apply: 40 tonnes per truck, a warning threshold of 100, and 20 tonnes of corn or
 * 12 of soy per tonne of farm-input permit.
 */
import { expect, test } from 'vitest'
import type { DictEntry } from '@/api/farmerGoods'
import { buildCreatePayload, buildUpdatePayload, getIsHadrellValue } from './bookingPayload'
import { availableTonnageLimit, checkQuota, getCoverageText, getExcessMessages, getLimits } from './bookingLimits'
import { minimumTonnageValue, normalizeDecimalInput } from './bookingRules'
import type { Booking, Driver } from './bookingRules'
import { createContractSeller } from './bookedSeller'
import { formatContractCard, getCardMode } from './quotaCards'
import type { ContractCard } from './quotaCards'
import { formatSeason } from './seasons'
import { normalizeMode } from './sellerContext'
import { applyMinimumTonnage, isTonnageLimited, getNextTonnage, getPhoneErrors, getLockReason } from './truckTonnes'

/**
 * Turns a plain object into settings entries, so that a test can write `{ 常规: '19' }` for a
 * threshold of 19.
 */
const createDictEntries = (values: Record<string, string>): DictEntry[] =>
  Object.entries(values).map(([key, value]) => ({ key, value, remark: '' }))

/**
 * Creates one truck per argument, so `createTrucks('')` is a single truck whose tonnes aren't
 * filled in yet. The index completes an 11-digit phone number, which therefore stays valid for up
 * to ten trucks.
 */
const createTrucks = (...tonnages: (number | string)[]): Driver[] =>
  tonnages.map((tonnage, index) => ({
    id: index + 1,
    phone: `1380000000${index}`,
    name: '孙立军',
    tonnage: String(tonnage),
    tonnageLimited: false,
  }))

/**
 * The given fields replace the defaults as a whole, without a deep merge: a test that passes
 * `seller` must name every seller field it depends on.
 */
const createBooking = (fields: Partial<Booking>): Booking => ({
  currentMode: 'normal',
  isDriverChange: false,
  skipNormalQuotaCheck: false,
  seller: {},
  drivers: createTrucks(''),
  selectedGrainVariety: 'corn',
  defaultTonnageConfig: [],
  fennockCompanyConfig: [],
  greenChannelProportionConfig: [],
  returnUpperLimitConfig: [],
  ...fields,
})

// Extra decimals are cut off, not rounded, and a second point is dropped while its digits stay. A
// point at the end is kept, because the user may still be typing the decimals.
test.each([
  ['0012.3456', '12.34'],
  ['007', '7'],
  ['00.5', '0.5'],
  ['.5', '0.5'],
  ['12.', '12.'],
  ['1.2.3吨', '1.23'],
  ['吨', ''],
])('cleans the typed tonnes "%s" to "%s"', (input, cleaned) => expect(normalizeDecimalInput(input)).toBe(cleaned))

// A depot's own minimum takes precedence over the general one, and a setting of zero counts as not
// set. The two are rounded differently: 45.678 is cut to 45.67, but 35.555 becomes 35.56. The
// spaces around the depot's name, in the setting and in the seller's data, must not prevent a
// match.
test.each([
  ['no settings', {}, 40],
  ['a general minimum, rounded down to two decimals', { defaultTonnageConfig: createDictEntries({ x: '45.678' }) }, 45.67],
  [
    'a minimum of the depot, rounded to two decimals',
    { defaultTonnageConfig: createDictEntries({ x: '45' }), fennockCompanyConfig: createDictEntries({ ' 双城 ': '35.555' }) },
    35.56,
  ],
  ['settings of zero', { defaultTonnageConfig: createDictEntries({ x: '0' }), fennockCompanyConfig: createDictEntries({ 双城: '0' }) }, 40],
])('finds the minimum tonnes of a truck with %s', (_, settings, minimum) => {
  expect(minimumTonnageValue(createBooking({ ...settings, seller: { companyName: '双城 ' } }))).toBe(minimum)
})

/**
 * This permit allows three trips. Its amounts must never be read as tonnes, so its limit in tonnes
 * is Infinity.
 */
const tripsPermit = { greenLimitType: 2, available: '3', availableUnit: '次', quota: '3', quotaUnit: '次' }
// The tightest limit wins, after each has been converted to tonnes of grain. A farm-input permit
// of 3 tonnes covers 3 × 20 = 60 tonnes of corn, which is below the season's 90, but only 3 × 12 =
// 36 tonnes of soy. An exceeded limit gives 0 and not a negative number. Autumn orders have no
// permit limit, so only the season can restrict them. For a special permit, the fetched 44 tonnes
// replace the 80 from the previous page.
test.each<[string, Partial<Booking>, number]>([
  ["a seller's own limit", { seller: { quota: '120.5' } }, 120.5],
  ['a limit that is already exceeded', { seller: { quota: '-3' } }, 0],
  ['an enterprise without a contract', { seller: { farmerType: 2, quota: '0' } }, Infinity],
  ['an enterprise under a contract', { seller: { farmerType: 2, quota: '60', contractNo: 'XQ1' } }, 60],
  [
    'a contract of a seller with a lower season limit',
    { currentMode: 'ordinaryContract', seller: { available: '200', returnRemainingTon: '90' } },
    90,
  ],
  [
    'a summer order’s permit below the season limit',
    { currentMode: 'summerGreen', seller: { greenQuota: '50', returnRemainingTon: 90 } },
    50,
  ],
  [
    'a summer order’s permit above the season limit',
    { currentMode: 'summerGreen', seller: { greenQuota: '50', returnRemainingTon: 30 } },
    30,
  ],
  [
    'a farm-input permit of 3 tonnes, which covers 60 tonnes of corn',
    { currentMode: 'agriGreen', seller: { greenQuota: '3', returnRemainingTon: 90 } },
    60,
  ],
  ['a farm-input permit of a seller without a season limit', { currentMode: 'agriGreen', seller: { greenQuota: '3', available: '3' } }, 60],
  [
    'a farm-input permit for soy',
    { currentMode: 'agriGreen', selectedGrainVariety: 'soybean', seller: { greenQuota: '3', returnRemainingTon: 90 } },
    36,
  ],
  [
    'an autumn order of a seller without a season limit',
    { currentMode: 'autumnGreen', seller: { greenQuota: '♾️', available: '12' } },
    Infinity,
  ],
  [
    'an autumn order of a seller with a season limit',
    { currentMode: 'autumnGreen', seller: { greenQuota: '♾️', returnRemainingTon: 90 } },
    90,
  ],
  ['a permit that counts trips instead of tonnes', { currentMode: 'dopraGreen', seller: tripsPermit }, Infinity],
  [
    'a permit that counts trips, of a seller with a season limit',
    { currentMode: 'dopraGreen', seller: { ...tripsPermit, returnRemainingTon: '70' } },
    70,
  ],
  [
    'a special permit whose latest limit was fetched',
    {
      currentMode: 'dopraGreen',
      seller: { greenQuota: '80', available: '90' },
      dopraLimitData: { greenLimitType: 1, remainingGreenTonnage: '44' },
    },
    44,
  ],
])('finds the tonnes that can be booked with %s', (_, fields, limit) => expect(availableTonnageLimit(createBooking(fields))).toBe(limit))

// Of the 100 tonnes, 40 + 45.5 are taken, so the next truck gets the remaining 14.5. That is below
// the minimum of 40, so the truck is marked as limited.
test('gives every truck the minimum tonnes, and the last or only truck the rest', () => {
  const severalTrucks = createBooking({ seller: { quota: '100' }, drivers: createTrucks('', 45.5) })
  applyMinimumTonnage(severalTrucks)
  expect(severalTrucks.drivers.map(({ tonnage }) => tonnage)).toEqual(['40', '45.5'])
  expect(getNextTonnage(severalTrucks)).toEqual({ tonnage: '14.5', tonnageLimited: true })
  // The truck is added just as it was proposed, with its mark. The second call must leave its 14.5
  // tonnes alone, because raising them to 40 would exceed the limit.
  severalTrucks.drivers.push({ ...createTrucks(14.5)[0], tonnageLimited: true })
  applyMinimumTonnage(severalTrucks)
  expect(severalTrucks.drivers[2].tonnage).toBe('14.5')
  expect(getNextTonnage(severalTrucks)).toBeUndefined()

  // A limit below one standard load goes entirely to the only truck.
  const smallQuota = createBooking({ seller: { quota: '25' } })
  applyMinimumTonnage(smallQuota)
  expect([isTonnageLimited(smallQuota), smallQuota.drivers[0].tonnage]).toEqual([true, '25'])
  // An enterprise without a contract has no limit, so the next truck is simply proposed with the
  // standard load.
  expect(getNextTonnage(createBooking({ seller: { farmerType: 2 }, drivers: createTrucks(40) }))).toEqual({
    tonnage: '40',
    tonnageLimited: false,
  })
})

test('season, contract and permit each have their own figure and their own message', () => {
  const contractBooking = createBooking({
    currentMode: 'ordinaryContract',
    seller: { available: '56', returnRemainingTon: '24' },
    drivers: createTrucks(60),
  })
  // The order is fixed as season, contract, permit. `checkQuota` relies on it when it searches
  // from the end for the permit's warning.
  expect(getLimits(contractBooking).map(({ name, remaining, unit }) => name + remaining + unit)).toEqual(['回粮上限24吨', '合同可回粮56吨'])
  // The 60 tonnes are compared with each limit separately: 60 − 24 = 36 and 60 − 56 = 4.
  expect(getExcessMessages(contractBooking)).toEqual(['比回粮上限多36吨，请减少吨数或车辆', '比合同可回粮多4吨，请减少吨数或车辆'])
  expect(getLockReason(contractBooking, 0)).toBe('回粮上限只够再装24吨，不到一车的标吨40吨')

  const farmInputBooking = createBooking({
    currentMode: 'agriGreen',
    selectedGrainVariety: 'soybean',
    seller: { greenQuota: '3' },
    drivers: createTrucks(40),
  })
  // The seller has no season limit here, so the permit is the only entry. Its remainder stays in
  // permit tonnes (3), while the excess is counted in grain: 40 − 36 = 4.
  const [permit] = getLimits(farmInputBooking)
  expect([permit.remaining, getCoverageText(farmInputBooking, permit)]).toEqual([3, '可回36吨大豆'])
  expect(getExcessMessages(farmInputBooking)).toEqual(['比农资绿通权限多4吨，请减少吨数或车辆'])
})

const summerOrder = (undeliveredQuantity: number) => formatContractCard({ undeliveredQuantity, fastTrack: 1 }, 'summerOrders')
const farmInputPermit = (cerealPointUnused: number) => formatContractCard({ cerealPointUnused }, 'farmerOders')
/**
 * Takes the mode and the seller from a contract card, with the functions that the app uses. Season
 * and seller are empty, so that the card's own amount decides.
 */
const bookingUnder = (card: ContractCard): Partial<Booking> => ({
  currentMode: getCardMode(card),
  seller: createContractSeller(card, { season: {}, seller: {} }),
})
// Remainders are cut to two decimals before they are shared out: 200 − 173.223 = 26.777 gives
// 26.77. Rounding up would propose a truck that the same rules then reject. Permits are cut before
// and after the conversion: 4.567 becomes 4.56, and 4.56 × 12.345 = 56.2932 becomes 56.29, which
// makes 40 + 16.29.
test.each<[string, Partial<Booking>, string[]]>([
  ['a season', { seller: formatSeason({ recycleLimit: 200, recycledTonnage: 173.223 }, 0).seller }, ['26.77']],
  ['a season, in two trucks', { seller: formatSeason({ recycleLimit: 200, recycledTonnage: 133.334 }, 0).seller }, ['40', '26.66']],
  ['an order, in three trucks', bookingUnder(summerOrder(93.779)), ['40', '40', '13.77']],
  ['a farm-input permit with three decimals', bookingUnder(farmInputPermit(1.236)), ['24.6']],
  [
    'a farm-input permit with an uneven proportion',
    { ...bookingUnder(farmInputPermit(4.567)), greenChannelProportionConfig: createDictEntries({ 玉米: '12.345' }) },
    ['40', '16.29'],
  ],
  [
    'a special permit whose latest limit was fetched',
    {
      currentMode: 'dopraGreen',
      seller: { greenLimitType: 1, quota: '60' },
      dopraLimitData: { greenLimitType: 1, remainingGreenTonnage: 45.678 },
    },
    ['40', '5.67'],
  ],
])('proposes trucks for the whole remaining limit of %s, and accepts them', (_, fields, tonnages) => {
  const newBooking = createBooking(fields)
  applyMinimumTonnage(newBooking)
  // The loop ends once nothing is left to propose, so each row needs a finite limit.
  for (let nextTonnage = getNextTonnage(newBooking); nextTonnage; nextTonnage = getNextTonnage(newBooking))
    newBooking.drivers.push({ ...createTrucks('')[0], ...nextTonnage })
  expect(newBooking.drivers.map(({ tonnage }) => tonnage)).toEqual(tonnages)
  expect(getExcessMessages(newBooking)).toEqual([])
  // Using up a limit exactly is allowed and causes only a warning. Its type and threshold are left
  // open, because the rows cover both season limits and permits.
  expect(checkQuota(newBooking)).toEqual({ warning: expect.objectContaining({ remainingValue: '0' }) })
})

// The result has one entry per truck, in order, and an empty text for a valid number. Spaces
// around a number are ignored.
test('shows an error for each invalid phone number', () => {
  const phones = ['', '138000', '23800000000', ' 13800000000 ']
  const drivers = phones.map((phone) => ({ ...createTrucks(40)[0], phone }))
  expect(getPhoneErrors({ drivers })).toEqual(['请填写第1个司机电话', '第2个司机电话格式不正确', '第3个司机电话格式不正确', ''])
})

/**
 * In the farm-input row, 80 tonnes of corn use up 80 ÷ 20 = 4 of the permit's 100 tonnes, so 96
 * remain and cause a warning. The season keeps 200 − 80 = 120, which is above the threshold.
 */
const agriSeller = { quota: '100', greenQuota: '100', greenLimitType: 1, returnRemainingTon: '200' }
const lowLimitWarning = { type: 'normal', remainingValue: '20', thresholdValue: '100' }
// An expected `{}` also matches a result whose `warning` is undefined, because `toEqual` ignores
// undefined fields. The threshold itself still warns, so with 20 tonnes left a setting of 19 is
// needed for silence. An enterprise may exceed its contract. If a season limit exists, a nearly
// used-up contract causes no warning. If permit and season are both low, the permit's warning
// wins. Trips are compared with the number of trucks, so 440 tonnes in two trucks pass with two
// trips.
test.each<[string, Partial<Booking>, object]>([
  [
    'more tonnes than the limit',
    { seller: { quota: '100' }, drivers: createTrucks(60, 60) },
    { refusal: expect.stringContaining('您的可回粮数量不足') },
  ],
  ['nearly all of the limit', { seller: { quota: '100' }, drivers: createTrucks(80) }, { warning: lowLimitWarning }],
  ['far from the limit', { seller: { quota: '300' }, drivers: createTrucks(80) }, {}],
  [
    'tonnes that leave slightly more than the threshold of the settings',
    { seller: { quota: '100' }, drivers: createTrucks(80), returnUpperLimitConfig: createDictEntries({ 常规: '19' }) },
    {},
  ],
  ['an enterprise', { seller: { farmerType: 2, quota: '0' }, drivers: createTrucks(80) }, {}],
  [
    'more tonnes than the contract takes',
    { seller: { quota: '60', contractNo: 'XQ1' }, drivers: createTrucks(80) },
    { refusal: expect.stringContaining('该合同') },
  ],
  [
    'an enterprise, with more tonnes than its contract takes',
    { seller: { farmerType: 2, quota: '60', contractNo: 'XQ1' }, drivers: createTrucks(80) },
    {},
  ],
  [
    'nearly all of a contract that isn’t green',
    { seller: { quota: '90', contractNo: 'XQ1' }, drivers: createTrucks(80) },
    { warning: { ...lowLimitWarning, remainingValue: '10' } },
  ],
  [
    'nearly all of a contract, far from the season’s limit',
    { currentMode: 'ordinaryContract', seller: { available: '90', returnRemainingTon: '300' }, drivers: createTrucks(80) },
    {},
  ],
  ['a seller whose limit isn’t checked', { skipNormalQuotaCheck: true, seller: { quota: '10' }, drivers: createTrucks(80) }, {}],
  ['a change of the driver', { isDriverChange: true, seller: { quota: '--' }, drivers: createTrucks(0) }, {}],
  ['no tonnes', { seller: { quota: '0' }, drivers: createTrucks(0) }, { refusal: expect.stringContaining('您的可回粮') }],
  [
    'no tonnes with a green permit',
    { currentMode: 'summerGreen', seller: { quota: '0', returnRemainingTon: 300 }, drivers: createTrucks(0) },
    { refusal: expect.stringContaining('您的绿通') },
  ],
  [
    'farm inputs',
    { currentMode: 'agriGreen', seller: agriSeller, drivers: createTrucks(80) },
    { warning: { type: 'green', remainingValue: '96', thresholdValue: '100' } },
  ],
  [
    'more tonnes than the green permit',
    { currentMode: 'summerGreen', seller: { ...agriSeller, quota: '50', greenQuota: '50' }, drivers: createTrucks(80) },
    { refusal: expect.stringContaining('您的绿通可回粮数量不足') },
  ],
  [
    'a green permit and a season limit that are both nearly used up',
    { currentMode: 'summerGreen', seller: { ...agriSeller, returnRemainingTon: '100' }, drivers: createTrucks(80) },
    { warning: { type: 'green', remainingValue: '20', thresholdValue: '100' } },
  ],
  [
    'an autumn order: only the limit counts',
    { currentMode: 'autumnGreen', seller: { quota: '♾️', returnRemainingTon: '100' }, drivers: createTrucks(80) },
    { warning: lowLimitWarning },
  ],
  [
    'more trucks than trips',
    {
      currentMode: 'dopraGreen',
      seller: tripsPermit,
      dopraLimitData: { greenLimitType: 2, remainingGreenTimes: 2 },
      drivers: createTrucks(40, 40, 40),
    },
    { refusal: '您可享绿通的次数不足，请减少车辆后重新提交。' },
  ],
  [
    'as many trucks as trips',
    {
      currentMode: 'dopraGreen',
      seller: tripsPermit,
      dopraLimitData: { greenLimitType: 2, remainingGreenTimes: 2 },
      drivers: createTrucks(400, 40),
    },
    {},
  ],
])('checks a booking: %s', (_, fields, verdict) => expect(checkQuota(createBooking(fields))).toEqual(verdict))

test('sends the total in tonnes of grain and in tonnes of the farm-input permit', () => {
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
    createBooking({ currentMode: 'agriGreen', seller, drivers: createTrucks(40, '40.5') }),
    '',
  )
  // The permit's share is calculated from the total and rounded: 80.5 ÷ 20 = 4.025 becomes 4.03.
  expect(grainSaleBook).toMatchObject({
    farmerType: 1,
    grainType: '8',
    contractNo: 'NZ1',
    mobile: '19912345678',
    greenChannel: true,
    grainWeight: 80.5,
    grainWeightForNf: 4.03,
  })
  // Each truck's share is rounded on its own, so with other loads the shares may not add up
  // exactly to the total.
  expect(grainSaleBookDetailList).toMatchObject([
    { mount: 40, grainWeightForNf: 2, isGreen: '1', greenChannelType: '农资订单绿通', status: '1', isHadrell: 1, variety: '玉米' },
    { mount: 40.5, grainWeightForNf: 2.03, mobile: '13800000001' },
  ])
})

// The seller's own phone number is ignored for an enterprise, and the "--" that pages show for a
// missing contract number must not reach the backend.
test('an enterprise books with its account’s phone number, and a special permit with its own contract', () => {
  const { grainSaleBook } = buildCreatePayload(
    createBooking({
      currentMode: 'dopraGreen',
      seller: { farmerType: 2, phone: '1', contractNo: '--' },
      dopraLimitData: { greenLimitType: 1, contractNo: 'LT7' },
    }),
    ' 19900000000 ',
  )
  expect(grainSaleBook).toMatchObject({ mobile: '19900000000', contractNo: 'LT7', farmerType: 2 })
  // If the permit wasn't loaded, the contract number from the previous page is used.
  const withoutLimit = buildCreatePayload(createBooking({ currentMode: 'dopraGreen', seller: { contractNo: 'LT7' } }), '')
  expect(withoutLimit.grainSaleBook.contractNo).toBe('LT7')
})

test('changes only the driver of an existing booking', () => {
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
  // The 12.5 tonnes are below the minimum load, but they are already booked, so
  // `applyMinimumTonnage` must not raise them when only the driver changes. For soy they use up
  // 12.5 ÷ 12 ≈ 1.04 tonnes of the permit.
  const drivers = [{ ...createTrucks('12.5')[0], phone: '13911112222', name: '' }]
  const change = createBooking({ currentMode: 'agriGreen', isDriverChange: true, seller, drivers, selectedGrainVariety: 'soybean' })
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

test('reads flags and modes in all spellings', () => {
  // An unknown certification must stay null, because 0 would tell the backend that the seller
  // isn't certified.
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
  // Number codes, short names and snake case all lead to the same set of modes, and a missing mode
  // counts as `summerGreen`.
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
