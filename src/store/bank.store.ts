// The four lists of the grain bank with their tabs, periods and filters. They are stored here so that they stay when the user opens a
// record and returns.
import { defineStore } from 'pinia'
import { queryApplication, queryList, syntheticalEnterQuality, warehouseReceipt } from '@/api/grainBank'
import type { CooperationAgreement } from '@/api/grainBank'
import { getThisMonth } from '@/utils/format'
import { createPageStore } from './createPageStore'
import { onResetAccount } from './resetAccount'

interface ListSearch {
  /** Newest first. */
  timeSort: boolean
}
interface PeriodSearch extends ListSearch {
  /** The first and the last day of the period. */
  searchTime: string[]
}
interface PlatformSearch extends ListSearch {
  platformId?: string
}

const createThisMonthQuery = () => {
  const [applyDateStart, applyDateEnd] = getThisMonth()
  return { applyDateStart, applyDateEnd }
}
const toQualityTestQuery = ({ timeSort, searchTime }: PeriodSearch) => ({
  sortValue: { testDatetime: timeSort ? 1 : 0 },
  testDatetimeStartTime: searchTime[0],
  testDatetimeEndTime: searchTime[1],
})
const toPlatformQuery = ({ timeSort, platformId = '' }: PlatformSearch) => ({ sortValue: { applyDate: timeSort ? 1 : 0 }, platformId })
const createThisMonthSearch = (): PeriodSearch => ({ timeSort: true, searchTime: getThisMonth() })

/** Returns a unique key for a cooperation agreement (protocol) or a change to it. Both may have the same id. */
export const getProtocolKey = ({ protocolCode, id }: CooperationAgreement): string => `${protocolCode}/${id}`

const createApplicationStore = (id: string, contractStatus: number) =>
  createPageStore({
    id,
    queryFunc: queryApplication,
    queryParam: { ...createThisMonthQuery(), sortValue: { applyDate: 1 }, contractStatus },
  })
const createProtocolStore = (id: string, contractStatus: number) =>
  createPageStore({ id, queryFunc: queryList, queryParam: { sortValue: { applyDate: 1 }, contractStatus }, getRowId: getProtocolKey })
const createReceiptStore = (id: string, status: number) =>
  createPageStore({ id, queryFunc: warehouseReceipt, queryParam: { ...toQualityTestQuery(createThisMonthSearch()), status } })
const createConfirmationStore = (id: string, status?: string) =>
  createPageStore({
    id,
    queryFunc: syntheticalEnterQuality,
    queryParam: { ...toQualityTestQuery(createThisMonthSearch()), ...(status && { status }) },
  })

export const CooperationListOpt = {
  all: createApplicationStore('cooperationAll', 0),
  deal: createApplicationStore('cooperationDeal', 1),
  finish: createApplicationStore('cooperationFinish', 2),
}
export const ProtocolListOpt = {
  wait: createProtocolStore('protocolWait', 0),
  signature: createProtocolStore('protocolSignature', 1),
  effect: createProtocolStore('protocolEffect', 2),
}
export const WarehouseListOpt = {
  all: createReceiptStore('warehouseAll', 0),
  deal: createReceiptStore('warehouseDeal', 1),
  finish: createReceiptStore('warehouseFinish', 2),
}
export const WarehousingListOpt = {
  all: createConfirmationStore('warehousingAll'),
  deal: createConfirmationStore('warehousingDeal', '3'),
  finish: createConfirmationStore('warehousingFinish', '6'),
}

interface FilteredList<Query> {
  mergeQueryParam: (query: Query) => void
  setQueryParam: (query: Query) => Promise<void>
}

/** Changes the filter of all tabs of a list, without loading them. */
const setFilterOfTabs = <Query>(tabs: Record<string, () => FilteredList<Query>>, query: Query) =>
  Object.values(tabs).forEach((useList) => useList().mergeQueryParam(query))
/** Changes the filter of all tabs of a list and reloads them. */
const reloadTabs = <Query>(tabs: Record<string, () => FilteredList<Query>>, query: Query) =>
  Promise.all(Object.values(tabs).map((useList) => useList().setQueryParam(query)))

export const useBankStore = defineStore('bankStore', {
  state: () => ({
    /** 0 "全部", 1 "进行中", 2 "已结束" */
    cooperationListTabState: 0,
    cooperationListSearch: getThisMonth() as string[],
    /** 0 "待签字", 1 "已签字", 2 "已生效" */
    protocolListTabState: 0,
    protocolListSearch: { platformId: '', platformName: '全部平台', timeSort: true },
    warehouseListTabState: 0,
    warehouseListSearch: createThisMonthSearch(),
    warehousingListTabState: 0,
    warehousingListSearch: createThisMonthSearch(),
  }),

  actions: {
    reloadCooperationList: (period: { applyDateStart: string; applyDateEnd: string }) => reloadTabs(CooperationListOpt, period),
    commitCooperationList: (period: { applyDateStart: string; applyDateEnd: string }) => setFilterOfTabs(CooperationListOpt, period),
    reloadProtocolList: (search: PlatformSearch) => reloadTabs(ProtocolListOpt, toPlatformQuery(search)),
    commitProtocolList: (search: PlatformSearch) => setFilterOfTabs(ProtocolListOpt, toPlatformQuery(search)),
    reloadWarehouseList: (search: PeriodSearch) => reloadTabs(WarehouseListOpt, toQualityTestQuery(search)),
    /** Call this before the list opens, to show only the receipts of one cooperation agreement. */
    commitWarehouseList: (query: { contractNum?: string }) => setFilterOfTabs(WarehouseListOpt, query),
    reloadWarehousingList: (search: PeriodSearch) => reloadTabs(WarehousingListOpt, toQualityTestQuery(search)),
    commitWarehousingList: (query: { protocolCode?: string }) => setFilterOfTabs(WarehousingListOpt, query),
  },
})

onResetAccount(() => {
  useBankStore().$reset()
  // `$reset` restores the month in which the app was started. The app may have been open since last month, so set the current one.
  setFilterOfTabs(CooperationListOpt, createThisMonthQuery())
  setFilterOfTabs(WarehouseListOpt, toQualityTestQuery(createThisMonthSearch()))
  setFilterOfTabs(WarehousingListOpt, toQualityTestQuery(createThisMonthSearch()))
})
