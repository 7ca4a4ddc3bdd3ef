/*
 * Builds cards through the table of builders and checks their buttons, add-on cards and rows, and
 * what happens when a button is tapped. The API modules are mocked, but navigation and messages
 * are real: tests read the opened page from `topPage` and messages from the document's text. Both
 * outlive a test, so they are reset before each one, together with the mocks. `buildCard` and
 * `addOn` supply a contract and an add-on with defaults, and a test overrides just the fields that
 * matter to it.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import * as futures from '@/api/futures'
import * as optionQuote from '@/api/optionQuote'
import * as settlement from '@/api/settlement'
import { reLaunch, topPage } from '@/navigation'
import type { CardButton, CardActions, ContractListItem } from './contractCard'
import { contractCardBuilders } from './contractCardBuilders'

vi.mock('@/api/futures')
vi.mock('@/api/optionQuote')
vi.mock('@/api/settlement')

/**
 * `satisfies` checks that no action is missing, but keeps the type of the mocks for the
 * expectations below.
 */
const actions = {
  cancelOrder: vi.fn(),
  revokePricing: vi.fn(),
  delayDelivery: vi.fn(),
  askSubsidy: vi.fn(),
  askToSettleOrExtend: vi.fn(),
} satisfies CardActions
const reply = <T>(data: T) => ({ code: '10000', message: '', data })
const START_PAGE = '/pages-message/index'
const getOpenedPage = () => [topPage()!.route, topPage()!.query]

beforeEach(() => {
  vi.resetAllMocks()
  document.body.innerHTML = ''
  reLaunch(START_PAGE)
})

/**
 * The deadline is a day after the `systemTime` in `buildCard`, so a pricing with status 5 can be
 * revoked by default. A `modificationCount` of 1 leaves one more change.
 */
const addOn = (status: number, more: object = {}) => ({
  id: 'A',
  extendId: 'E',
  status,
  deadline: '2026-12-24 15:00:00',
  associatedContractNumber: 'N',
  contractNumber: 'N-1',
  modificationCount: 1,
  ...more,
})

/**
 * `fields` is spread last and can replace any default, including the add-ons. The default
 * `showStatus` 3 is the one in which a futures card offers its full set of buttons.
 */
function buildCard(type: number, fields: object, addOns: object[] = []) {
  const contract = {
    id: 'C',
    orderId: 'O',
    contractNumber: 'N',
    status: '8',
    showStatus: 3,
    systemTime: '2026-12-23 10:00:00',
    summerOrderIncreasesApiDTOList: addOns,
    type,
    ...fields,
  } as unknown as ContractListItem
  return contractCardBuilders[type]!(contract, actions)
}

/**
 * Joins names with a space, so the order of the buttons is checked too. One name contains a space
 * itself: "取消签署 签 署" means two buttons.
 */
const getButtonNames = (buttons: CardButton[] = []) => buttons.map(({ name }) => name).join(' ')

// Codes occur both as numbers and as texts, such as 1 and '1', because the cards must treat them
// alike.
it.each<[kind: number, fields: object, buttons: string]>([
  [1, { showStatus: 1 }, '取消签署 签 署'],
  [1, { showSettlementButton: 1 }, '结算 预付款'],
  [1, { showSettlementButton: '2' }, '结算进度 预付款'],
  [1, { showStatus: 5 }, '预付款'],
  [1, { showStatus: 9 }, ''],
  [1, { specialBusinessTypeRemark: '特殊' }, ''],
  [4, { showStatus: 1 }, '取消签署 签 署'],
  [4, {}, ''],
  [5, { showStatus: 1 }, '签署协议'],
  [5, { showSettlementButton: '1' }, '延期交货 预付款 Trovell 去点价 结算'],
  [5, { basisDelayApplyDTO: { status: 4 } }, '预付款 Trovell 去点价'],
  [5, { showStatus: 5 }, ''],
  [6, { showStatus: 1 }, '签署协议'],
  [6, { showPricingButton: 1, showSettlementButton: '0' }, '预付款 去点价'],
  [6, { showPricingButton: 1, showSettlementButton: '1' }, '预付款 结算'],
  [6, { status: 9, showPricingButton: 1, showSettlementButton: '2' }, '结算进度'],
  [7, { status: 0, chooseContract: false }, '去选择合约及基准价'],
  [7, { status: '0', chooseContract: true, showStatus: 1 }, '签署协议'],
  [7, { showSettlementButton: 1 }, '结算 预付款'],
  [9, { showSettlementButton: 2 }, '预付款 Trovell 去点价 结算进度'],
])('a contract of kind %i with %o offers "%s"', (kind, fields, buttons) => {
  expect(getButtonNames(buildCard(kind, fields).buttons)).toBe(buttons)
})

// Each expected entry stands for one card, in order. An empty text is a card without buttons,
// while an empty list means no card at all. The deadline 09:59:59 is one second before the
// contract's `systemTime` of 10:00:00, so that pricing can no longer be revoked or changed. For
// kind 9, 100 tonnes bring no offer but 101 do.
it.each<[kind: number, fields: object, addOns: object[], buttonNames: string[]]>([
  [1, { notBuyIncreasesQuantity: 30 }, [addOn(1), addOn(3)], ['购买Plumyr', '签署协议', '去点价']],
  [1, { notBuyIncreasesQuantity: 30, showSettlementButton: 2 }, [], []],
  [1, { notBuyIncreasesQuantity: 30, specialBusinessTypeRemark: '特殊' }, [addOn(3)], []],
  // The seller can revoke a pricing until its deadline, and change it twice.
  [1, {}, [addOn(5)], ['撤销 修改']],
  [1, {}, [addOn(5, { modificationCount: 2 })], ['撤销']],
  [1, {}, [addOn(5, { deadline: '2026-12-23 09:59:59' })], ['']],
  [5, { notBuyIncreasesQuantity: 1, renewalIncreasesQuantity: 1 }, [addOn(5)], ['购买Trovell', '购买Trovell', '撤销 改价']],
  [7, { renewalIncreasesQuantity: 20 }, [addOn(1, { firstPurchaseFlag: 1 }), addOn(3)], ['延长点价期', '', '去点价']],
  [7, {}, [addOn(1, { firstPurchaseFlag: 0 })], ['签署协议']],
  [7, { renewalIncreasesQuantity: 20, canRenewal: true }, [addOn(6)], ['']],
  [9, { notBuyIncreasesQuantity: 100 }, [addOn(1)], ['签署协议']],
  [9, { notBuyIncreasesQuantity: 101 }, [], ['购买Trovell']],
])('a contract of kind %i with %o and %o has add-on cards with the buttons %o', (kind, fields, addOns, buttonNames) => {
  expect(buildCard(kind, fields, addOns).addOnCards?.map(({ buttons }) => getButtonNames(buttons)) ?? []).toEqual(buttonNames)
})

/**
 * Cuts each label at the full-width bracket, so "签订数量（吨）" is compared as "签订数量".
 */
const getRowLabels = (kind: number, fields: object) =>
  buildCard(kind, fields)
    .rows.map(({ label }) => label.split('（')[0])
    .join(' ')

it.each<[kind: number, fields: object, rows: string]>([
  [1, { status: '9' }, '品种 一口价价格 签订数量 库点'],
  [1, { status: '15' }, '品种 一口价价格 签订数量 扣除保证金 库点'],
  [1, { status: '1' }, '品种 一口价价格 签订数量 已缴纳保证金 待追缴保证金 送粮截止日期 库点'],
  [5, { showStatus: 5 }, '品种 期货合约 基差价格 签订数量 结算数量 结算金额 预付款 库点'],
  [
    9,
    { showStatus: 5 },
    '品种 期货合约 基差价格 签订数量 已交付数量 待交付数量 已缴纳保证金 待追缴保证金 点价截止日期 已点价数量 送粮截止日期 库点',
  ],
])('a contract of kind %i with %o shows %s', (kind, fields, rows) => {
  expect(getRowLabels(kind, fields)).toBe(rows)
})

/**
 * Throws if there is no button with this name, so a missing button fails the test.
 */
const tapButton = async (buttons: CardButton[] = [], name: string) => buttons.find((button) => button.name === name)!.onClick()

it('an advance needs delivered grain, unless the contract already has one', async () => {
  const tapAdvance = (kind: number, fields: object) =>
    tapButton(buildCard(kind, { showSettlementButton: '2', ...fields }).buttons, '预付款')
  // The empty texts are the button's defaults for missing fields. `storageLocation` is undefined
  // in the real query, which `toEqual` ignores.
  const query = { contractNumber: 'N', templatecode: '', grainAttribute: '' }

  vi.mocked(settlement.getAdvanceList).mockResolvedValue(reply({ list: [] }))
  // `showAdvanceButton` would permit an advance, but a card of kind 7 refuses it once
  // `showSettlementButton` is 2. Without a delivered quantity, the message about missing grain
  // comes first.
  await tapAdvance(7, { showAdvanceButton: 1 })
  expect(document.body.textContent).toContain('您还没有回粮，请回粮后再申请预付款')
  // A contract that is being settled gets neither an advance nor a second settlement.
  await tapAdvance(7, { deliveredQuantity: 30 })
  expect(document.body.textContent).toContain('已提交结算')
  expect(topPage()!.route).toBe(START_PAGE)
  // The card of kind 5 doesn't pass `onlyBeforeSettlement`, so the same settlement code doesn't
  // block the application here.
  await tapAdvance(5, { showAdvanceButton: 1 })
  expect(getOpenedPage()).toEqual(['/pages-settlement/settle-3/advance/apply', query])

  reLaunch(START_PAGE)
  // One entry is enough, as only the length of the list is read. An existing advance opens the
  // list before any other condition is checked.
  vi.mocked(settlement.getAdvanceList).mockResolvedValue(reply({ list: [{}] }) as never)
  await tapAdvance(7, {})
  expect(getOpenedPage()).toEqual(['/pages-settlement/settle-3/advance/list', query])
})

it('opens no purchase page if the list of purchases is refused', async () => {
  // The data is an empty list, just as if nothing had been bought. Only the code tells the
  // difference, and the button must reject instead of opening the page for a first purchase.
  const refusal = { code: '10001', message: '系统维护中' }
  vi.mocked(settlement.getAdvanceList).mockResolvedValue({ ...refusal, data: { list: [] } })
  vi.mocked(optionQuote.getOrderFuturesTrovellContract).mockResolvedValue({ ...refusal, data: [] })
  for (const name of ['预付款', 'Trovell']) {
    await expect(tapButton(buildCard(5, { showAdvanceButton: 1 }).buttons, name)).rejects.toMatchObject(refusal)
  }
  expect(topPage()!.route).toBe(START_PAGE)
})

it('a summer contract can be priced only during futures trading, but its pricings can always be opened', async () => {
  const tapPricing = () => tapButton(buildCard(9, {}).buttons, '去点价')
  vi.mocked(futures.getPriceListByContractNo).mockResolvedValue(reply([]))
  vi.mocked(optionQuote.checkTradeTime).mockResolvedValue(reply(false))
  // With no pricings yet, the button has to ask for the trading time. The button on the add-on
  // card asks as well, and neither may leave the start page.
  await tapPricing()
  await tapButton(buildCard(9, {}, [addOn(3)]).addOnCards![0].buttons, '去点价')
  expect(document.body.textContent).toContain('非交易时间不可点价')
  expect(topPage()!.route).toBe(START_PAGE)

  // Trading is still closed, but now a pricing exists, so its list opens.
  vi.mocked(futures.getPriceListByContractNo).mockResolvedValue(reply([{}]) as never)
  await tapPricing()
  expect(getOpenedPage()).toEqual(['/pages-settlement/settle-3/offer/list', { contractNumber: 'N', settlementType: '5' }])
})

it('signing first offers the subsidy, and settling first offers an extension', async () => {
  await tapButton(buildCard(7, { showStatus: 1 }).buttons, '签署协议')
  expect(actions.askSubsidy).toHaveBeenLastCalledWith({
    type: 7,
    scoreParams: { id: 'C', type: 1 },
    row: expect.objectContaining({ id: 'C', firstPurchaseFlag: 1 }),
  })
  // With 20 tonnes left to extend, settling asks the seller first and opens no page by itself.
  // Once the settlement is in progress, the same 20 tonnes no longer lead to the question.
  await tapButton(buildCard(7, { showSettlementButton: 1, renewalIncreasesQuantity: 20 }).buttons, '结算')
  expect(actions.askToSettleOrExtend).toHaveBeenCalledOnce()
  expect(topPage()!.route).toBe(START_PAGE)
  await tapButton(buildCard(7, { showSettlementButton: 2, renewalIncreasesQuantity: 20 }).buttons, '结算进度')
  expect(getOpenedPage()).toEqual(['/pages-autumn-order/futures-second/settlement-confirm', { id: 'C' }])
})
