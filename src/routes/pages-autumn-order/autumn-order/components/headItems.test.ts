/*
 * Checks both halves of the to-do header: how a delivery summary is split into items, and which
 * page an item opens for the listed contracts. The second test runs the returned action against
 * the real navigation and compares the resulting top page, so a wrong query fails as well as a
 * wrong route.
 */
import { expect, it, vi } from 'vitest'
import { getPriceListByContractNo } from '@/api/futures'
import type { DeliverySummary } from '@/api/summerOrder'
import type { CardActions, ContractListItem } from '@/components/contract/card/contractCard'
import { reLaunch, topPage } from '@/navigation'
import { headItems, findItemAction } from './headItems'

vi.mock('@/api/futures')

it('groups the loads of a grain by what they wait for, with the choice of a settlement first', () => {
  const summary = {
    grainAttribute: '玉米',
    totalCarNum: 11,
    totalGoodsWeight: 360.5,
    waitChooseCarNum: 2,
    waiChooseWeight: 60,
    summerDetail: { grainDayCount: 3, grainDayWeight: 90, grainDayPricingCount: 0, grainDaySettlementCount: 1 },
    futuresPricingDetail: { grainDayCount: 4, grainDayWeight: 120, grainDayPricingCount: 2, grainDaySettlementCount: 1 },
    listRepricingDetail: { grainDayWeight: 30 },
    returnDayListDetail: {},
  } as DeliverySummary
  // The last item holds what the others leave over: 11 - (2 + 3 + 0 + 4) = 2 loads and 360.5 - (60
  // + 90 + 30 + 120) = 60.5 tonnes. Listed repricing stays with 0 loads because it has tonnes,
  // while the empty returnDayListDetail is dropped.
  expect(headItems(summary)).toEqual([
    { method: '待选择结算方式', loadCount: 2, tonnes: 60 },
    { method: '夏季一口价', loadCount: 3, tonnes: 90, waitingLoadCount: 1, todoType: 0, contractType: 1, grain: '玉米' },
    { method: '基础价挂牌再点价', loadCount: 0, tonnes: 30, waitingLoadCount: 0, todoType: 0, contractType: 6, grain: '玉米' },
    { method: '期货点价', loadCount: 4, tonnes: 120, waitingLoadCount: 2, todoType: 1, contractType: 5, grain: '玉米' },
    { method: '其他结算方式', loadCount: 2, tonnes: 60.5 },
  ])
  // With 9 loads in total none are left over, so the last item disappears although 60.5 tonnes
  // remain.
  expect(headItems({ ...summary, totalCarNum: 9 })).toHaveLength(4)
  expect(headItems(undefined)).toEqual([])
})

/**
 * By default a contract is active (showStatus 3) and ready for pricing (status 8), so a row names
 * only the fields in which it differs.
 */
const createContract = (type: number, id: string, fields: object = {}) =>
  ({ type, id, contractNumber: `N${id}`, grainAttribute: '玉米', status: 8, showStatus: 3, ...fields }) as ContractListItem
/**
 * The extendId counts positions, so withProtections(6, 3) gives E0 with status 6 and E1 with
 * status 3.
 */
const withProtections = (...statuses: number[]) => ({
  summerOrderIncreasesApiDTOList: statuses.map((status, index) => ({ status, extendId: `E${index}` })) as never,
})

// In the first row, contract a has two protections with status 3 and is skipped as ambiguous; b
// has just one, E1, so c is never reached. The row with '1' and 1 expects no page, because text
// and number count alike and two contracts match.
it.each<[kind: number, todoType: 0 | 1, contracts: ContractListItem[], page: string | undefined]>([
  // One tap opens one page, even if several contracts match.
  [
    7,
    1,
    [
      createContract(7, 'a', withProtections(3, 3)),
      createContract(7, 'b', withProtections(6, 3)),
      createContract(7, 'c', withProtections(3)),
    ],
    'price-info {"id":"E1"}',
  ],
  [7, 0, [createContract(7, 'a', { showSettlementButton: '1' }), createContract(6, 'b')], 'settlement-confirm {"id":"a"}'],
  [7, 0, [createContract(7, 'a', { showSettlementButton: '1' }), createContract(7, 'b', { showSettlementButton: 1 })], undefined],
  [6, 1, [createContract(6, 'a'), createContract(6, 'b', { status: 9 })], 'price-apply {"contractNumber":"Na"}'],
  [6, 1, [createContract(6, 'a'), createContract(6, 'b')], undefined],
  // Contracts for other grain don't match, so that their price isn't fixed by mistake.
  [6, 1, [createContract(6, 'a', { grainAttribute: '黄大豆' })], undefined],
  // Summer futures contracts have their own page. The backend would refuse them on the page for listed prices.
  [9, 1, [createContract(9, 'a')], 'list {"contractNumber":"Na","settlementType":"5"}'],
  [5, 1, [createContract(5, 'a')], undefined],
])('for contract kind %i and todo type %i, the contracts %o open %s', async (contractType, todoType, contracts, page) => {
  vi.mocked(getPriceListByContractNo).mockResolvedValue({ code: '10000', message: '', data: [{}] } as never)
  // Starts each row from the same page, so a page opened by the previous row can't pass for a
  // result.
  reLaunch('/pages-message/index')
  const action = findItemAction(
    { method: '', loadCount: 1, tonnes: 1, waitingLoadCount: 1, todoType, contractType, grain: '玉米' },
    contracts,
    {} as CardActions,
  )
  await action?.()
  const { route, query } = topPage()!
  // Without an action this is undefined, whatever page is on top. Otherwise it joins the last
  // route segment and the query, as in price-info {"id":"E1"}.
  expect(action && `${route.split('/').at(-1)} ${JSON.stringify(query)}`).toBe(page)
})
