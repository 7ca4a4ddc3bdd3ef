// The four lists of the grain bank's pages with their tabs, periods and filters: a list keeps them while its details are read.
import { defineStore } from 'pinia'
import { queryApplication, queryList, syntheticalEnterQuality, warehouseReceipt } from '@/api/grainBank'
import type { Cooperation } from '@/api/grainBank'
import { getThisMonth } from '@/utils/format'
import { createPageStore } from './createPageStore'
import { onResetAccount } from './resetAccount'

interface Search {
  /** Newest first. */
  timeSort: boolean
}
interface PeriodSearch extends Search {
  /** The first and the last day. */
  searchTime: string[]
}
interface PlatformSearch extends Search {
  platformId?: string
}

const thisMonth = () => {
  const [applyDateStart, applyDateEnd] = getThisMonth()
  return { applyDateStart, applyDateEnd }
}
const tested = ({ timeSort, searchTime }: PeriodSearch) => ({
  sortValue: { testDatetime: timeSort ? 1 : 0 },
  testDatetimeStartTime: searchTime[0],
  testDatetimeEndTime: searchTime[1],
})
const platformQuery = ({ timeSort, platformId = '' }: PlatformSearch) => ({ sortValue: { applyDate: timeSort ? 1 : 0 }, platformId })
const newest = (): PeriodSearch => ({ timeSort: true, searchTime: getThisMonth() })

/** Identifies a row in a list of protocols and changes: the two are numbered separately, so their ids can be equal. */
export const protocolKey = ({ protocolCode, id }: Cooperation): string => `${protocolCode}/${id}`

const applications = (id: string, contractStatus: number) =>
  createPageStore({ id, queryFunc: queryApplication, queryParam: { ...thisMonth(), sortValue: { applyDate: 1 }, contractStatus } })
const protocols = (id: string, contractStatus: number) =>
  createPageStore({ id, queryFunc: queryList, queryParam: { sortValue: { applyDate: 1 }, contractStatus }, idOf: protocolKey })
const receipts = (id: string, status: number) =>
  createPageStore({ id, queryFunc: warehouseReceipt, queryParam: { ...tested(newest()), status } })
const confirmations = (id: string, status?: string) =>
  createPageStore({ id, queryFunc: syntheticalEnterQuality, queryParam: { ...tested(newest()), ...(status && { status }) } })

export const CooperationListOpt = {
  all: applications('cooperationAll', 0),
  deal: applications('cooperationDeal', 1),
  finish: applications('cooperationFinish', 2),
}
export const ProtocolListOpt = {
  wait: protocols('protocolWait', 0),
  signature: protocols('protocolSignature', 1),
  effect: protocols('protocolEffect', 2),
}
export const WarehouseListOpt = {
  all: receipts('warehouseAll', 0),
  deal: receipts('warehouseDeal', 1),
  finish: receipts('warehouseFinish', 2),
}
export const WarehousingListOpt = {
  all: confirmations('warehousingAll'),
  deal: confirmations('warehousingDeal', '3'),
  finish: confirmations('warehousingFinish', '6'),
}

interface Filtered<Query> {
  mergeQueryParam: (query: Query) => void
  setQueryParam: (query: Query) => Promise<void>
}

/** Changes the question of all lists of a family, for a later load or at once. */
const commit = <Query>(family: Record<string, () => Filtered<Query>>, query: Query) =>
  Object.values(family).forEach((useList) => useList().mergeQueryParam(query))
const reload = <Query>(family: Record<string, () => Filtered<Query>>, query: Query) =>
  Promise.all(Object.values(family).map((useList) => useList().setQueryParam(query)))

export const useBankStore = defineStore('bankStore', {
  state: () => ({
    /** 0 "全部", 1 "进行中", 2 "已结束" */
    cooperationListTabState: 0,
    cooperationListSearch: getThisMonth() as string[],
    /** 0 "待签字", 1 "已签字", 2 "已生效" */
    protocolListTabState: 0,
    protocolListSearch: { platformId: '', platformName: '全部平台', timeSort: true },
    warehouseListTabState: 0,
    warehouseListSearch: newest(),
    warehousingListTabState: 0,
    warehousingListSearch: newest(),
  }),

  actions: {
    reloadCooperationList: (period: { applyDateStart: string; applyDateEnd: string }) => reload(CooperationListOpt, period),
    commitCooperationList: (period: { applyDateStart: string; applyDateEnd: string }) => commit(CooperationListOpt, period),
    reloadProtocolList: (search: PlatformSearch) => reload(ProtocolListOpt, platformQuery(search)),
    commitProtocolList: (search: PlatformSearch) => commit(ProtocolListOpt, platformQuery(search)),
    reloadWarehouseList: (search: PeriodSearch) => reload(WarehouseListOpt, tested(search)),
    /** Before the list is opened for one protocol. */
    commitWarehouseList: (query: { contractNum?: string }) => commit(WarehouseListOpt, query),
    reloadWarehousingList: (search: PeriodSearch) => reload(WarehousingListOpt, tested(search)),
    commitWarehousingList: (query: { protocolCode?: string }) => commit(WarehousingListOpt, query),
  },
})

onResetAccount(() => {
  useBankStore().$reset()
  // The lists go back to the month in which the app was opened; the periods on the screen are those of today.
  commit(CooperationListOpt, thisMonth())
  commit(WarehouseListOpt, tested(newest()))
  commit(WarehousingListOpt, tested(newest()))
})
