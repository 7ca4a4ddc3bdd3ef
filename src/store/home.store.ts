// The data of the home tab, which other pages use too: menus, the server's date, the nearest depot with its prices, articles.
import { defineStore } from 'pinia'
import {
  getCompanyNearestBylatlog,
  queryInfoByPage,
  getPriceFromDopra,
  getSummerOrderListByRegion,
  getSystemDate,
  postGrowerCategoryApi,
  postGrowerPriceListApi,
  postWarehouseNearestApi,
  queryHomepageBasis,
  queryMenuTree,
} from '@/api/home'
import type { Article, ArticleQuery, BasisPrice, Depot, GrainCategory, MenuItem, PlatformPrice, Position, PostedPrice } from '@/api/home'
import type { Reply } from '@/api/common/request'
import { system } from '@/device/platform'
import { getCurrentLocation, isPositionAllowed } from '@/device/position'
import { getStorage, setStorage } from '@/device/storage'
import { ColumnType, TerminalType } from '@/utils/enums'
import { formatDate } from '@/utils/format'
import { getGrainEnum, toPricePerJin } from '@/utils/grain'
import type { GrainKind } from '@/utils/grain'
import { listOrEmpty, recordOrNull } from '@/utils/replies'
import { isOk } from '@/utils/isOk'
import { NoResponse } from '@/utils/noResponse'
import { retryOnReconnect } from '@/utils/retryOnReconnect'
import { sameId } from '@/utils/sameId'
import { shareRunningRequest } from '@/api/common/shareRunningRequest'
import { useGlobalStore } from './global.store'

/** The current depot. An empty id means that none is known yet. */
export type ChosenDepot = Omit<Depot, 'id'> & { id: number | '' }

export interface PriceRow extends Partial<Omit<PostedPrice & PlatformPrice, 'publishTime'>> {
  /** In yuan per jin (500 g) with four decimals. Missing if the depot posted no price. */
  price?: string
  publishTime: string
}

export interface SummerRegion {
  regionId?: string
  regionName: string
}

/** The column label for moisture. */
const MOISTURE_LABEL = '水分'

/** The quality in percent for which a price is posted: moisture, and a second value for some grains. */
const qualityStandards: Record<GrainKind, { moisture: number; other?: { label: string; value: number } }> = {
  1: { moisture: 30 },
  2: { moisture: 13, other: { label: '蛋白', value: 39.5 } },
  3: { moisture: 15, other: { label: '出米率', value: 65 } },
}

const createColumns = (...labels: (string | undefined)[]) => labels.filter(Boolean).map((label) => ({ label: label!, span: 2 }))

/** Reads the menus of the last start. An older version of the app may have stored another type of value. */
function readStoredMenus(): MenuItem[] {
  const menus = getStorage<MenuItem[]>('menus')
  return Array.isArray(menus) ? menus.filter(Boolean) : []
}

/** On Android the app asks for the permission first and stores the answer. Other systems ask the user themselves. */
const canLocate = () => system !== 'android' || getStorage('location_permission') === 1

export const useHomeStore = defineStore('homeStore', {
  state: () => ({
    systemDate: '',
    /** The menus of the home tab. Until the backend has sent them, the menus stored at the last start are shown. */
    menus: readStoredMenus(),
    location: { longitude: '', latitude: '' } as Position,
    warehouseData: { name: '定位中...', id: '', detailAddress: '' } as ChosenDepot,
    /** Whether the current depot isn't the nearest one: without a position the backend returns an arbitrary depot. */
    isFallbackDepot: false,
    /** How often the user has chosen a depot. If this has changed since a request was sent, the response is outdated. */
    depotChoiceCount: 0,
    categoryList: [] as GrainCategory[],
    /** Index of the chosen grain in `categoryList`. */
    current: 0,
    /** The latest prices. They belong to the depot and grain that `selectionKey` identifies. */
    prices: { selectionKey: '', rows: [] as PriceRow[], header: [] as { label: string; span: number }[] },
    basisPrices: { selectionKey: '', rows: [] as BasisPrice[] },
    /** The number of running requests for prices, or for the depot and grain on which they depend. */
    pendingPriceRequests: 0,
    homeInfo: {
      articles: [] as Article[],
      curArticle: {} as Partial<Article>,
      dopraBanner: [] as Article[],
      dopraGrain: [] as Article[],
      dopraGuide: [] as Article[],
    },
    pageBk: '',
    summerGrainVariety: 5 as number | string,
    sunmmerRegion: { regionName: '定位中' } as SummerRegion,
    /** How often the user has chosen a region or searched for the nearest one. Used like `depotChoiceCount`. */
    regionChoiceCount: 0,
    summerOrderLoading: false,
    summerOrderList: [] as Depot[],
  }),

  getters: {
    currentItem: ({ categoryList, current }): GrainCategory | undefined => categoryList[current],
    categoryName(): string {
      return this.currentItem?.categoryName ?? ''
    },
    /** Identifies the chosen depot and grain. */
    selectionKey(): string {
      return `${this.warehouseData.id} ${this.currentItem?.categoryId ?? ''}`
    },
    /** The prices of the chosen depot and grain, newest first. Empty until they are loaded. */
    postedPriceList(): PriceRow[] {
      return this.prices.selectionKey === this.selectionKey ? this.prices.rows : []
    },
    postPriceHeader(): { label: string; span: number }[] {
      return this.prices.selectionKey === this.selectionKey ? this.prices.header : []
    },
    basisPriceList(): BasisPrice[] {
      return this.basisPrices.selectionKey === this.selectionKey ? this.basisPrices.rows : []
    },
    /** Explains an empty price list: "loaded" means that the depot posted no prices. */
    priceState(): 'loaded' | 'loading' | 'failed' {
      if (this.prices.selectionKey === this.selectionKey) return 'loaded'
      return this.pendingPriceRequests ? 'loading' : 'failed'
    },
    homeArticles: ({ homeInfo }) => homeInfo.articles.slice(0, 3),
  },

  actions: {
    async init() {
      await Promise.all([this.queryMenus(), this.getHomeInfo()])
    },

    async querySystemDate() {
      const { data } = await sharedRequests.date()
      this.systemDate = data?.newDate || formatDate(undefined, true)
    },

    /** Loads the menus. A response without menus doesn't change them. */
    async queryMenus() {
      const menus = listOrEmpty(await sharedRequests.menus())
      if (!menus.length) return
      this.menus = menus.sort((a, b) => a.menuSort - b.menuSort)
      setStorage('menus', this.menus)
    },

    /** Updates the phone's position, if the user allows it, and returns the last known one. */
    async findPosition(): Promise<Position> {
      if (canLocate()) this.location = await getCurrentLocation().catch(() => this.location)
      return this.location
    },

    /** Updates the phone's position and chooses the nearest depot. */
    async getLocation(): Promise<Position> {
      const { depotChoiceCount } = this
      await this.trackPriceRequest(async () => {
        await this.findPosition()
        // Without a position the backend returns an arbitrary depot, which must not replace the current one.
        const shouldSearch = this.location.latitude || !this.warehouseData.id
        if (shouldSearch && depotChoiceCount === this.depotChoiceCount) await this.getWarehouseNearest()
      })
      return this.location
    },

    /** Changes to the given depot, or to the nearest one. If the user chooses another depot during the search, that one stays. */
    async getWarehouseNearest(chosen?: ChosenDepot) {
      if (chosen) this.depotChoiceCount += 1
      const { depotChoiceCount, location } = this
      await this.trackPriceRequest(async () => {
        const depot = chosen ?? listOrEmpty(await sharedRequests.nearest(location))[0]
        if (!depot || depotChoiceCount !== this.depotChoiceCount || location !== this.location) return
        const isNewDepot = !sameId(depot.id, this.warehouseData.id)
        if (isNewDepot) this.categoryList = []
        if (isNewDepot || chosen) this.current = 0
        this.warehouseData = depot
        this.isFallbackDepot = !chosen && !location.latitude
        await this.getGrowerCategory()
      })
    },

    async getGrowerCategory() {
      const { id } = this.warehouseData
      if (!id) return
      await this.trackPriceRequest(async () => {
        const categories = listUnlessRefused(await sharedRequests.categories({ warehouseId: id }))
        if (id !== this.warehouseData.id) return
        if (categories) this.categoryList = categories
        // Without the categories the app couldn't say which grain a price is for.
        else if (!this.categoryList.length) return
        await Promise.all([this.getGrowerPriceList(), this.getBasisPrice()])
      })
    },

    async changeCurrent(index: number) {
      this.current = index
      await Promise.all([this.getGrowerPriceList(), this.getBasisPrice()])
    },

    /** Retries the step that failed: searching for the depot, or loading its prices. */
    async reloadPrices() {
      await (this.warehouseData.id ? this.getGrowerCategory() : this.getLocation())
    },

    /** Runs a request for prices, or for data on which they depend. `priceState` is "loading" until it ends. */
    async trackPriceRequest(request: () => Promise<void>) {
      this.pendingPriceRequests += 1
      try {
        await request()
      } catch (error) {
        if (error instanceof NoResponse) retryOnReconnect(retryFailedPrices)
        throw error
      } finally {
        this.pendingPriceRequests -= 1
      }
    },

    async getGrowerPriceList() {
      const { id, dopraFlag } = this.warehouseData
      if (!id) return
      if (!this.currentItem) this.current = 0
      const { selectionKey, categoryName, currentItem } = this
      const query = { warehouseId: id, grainCategoryId: currentItem?.categoryId ?? '' }
      await this.trackPriceRequest(async () => {
        const prices = await (dopraFlag === 1 ? loadPlatformPrices(query) : loadDepotPrices(query, categoryName))
        // The user may have chosen another depot or grain since the request.
        if (prices && selectionKey === this.selectionKey) this.prices = { selectionKey, ...prices }
      })
    },

    async getBasisPrice() {
      const { selectionKey, categoryName: variety } = this
      const { id, name: warehouseName } = this.warehouseData
      if (!id || !variety) return
      const rows = listUnlessRefused(await sharedRequests.basis({ warehouseName, variety }))
      if (rows && selectionKey === this.selectionKey) this.basisPrices = { selectionKey, rows }
    },

    /** Loads everything on the home tab that may change during a day. */
    async getHomeInfo() {
      await Promise.all([
        // Refetch the date, because the app may have been open since yesterday.
        this.querySystemDate(),
        this.getPageBk(),
        this.warehouseData.id ? this.getGrowerCategory() : locateIfPermitted(),
        this.getHomeArticle(),
        this.getDopraBanner(),
        this.getDopraGrain(),
        this.getDopraGuide(),
        !this.sunmmerRegion.regionId && this.getNearestRegion(),
      ])
    },

    /** Loads the background picture of the home tab. */
    async getPageBk() {
      const page = { pageNo: 1, pageSize: 1 }
      const { data } = await sharedRequests.content({ page, terNum: TerminalType.app, colCode: ColumnType.pageBk })
      this.pageBk = data?.list?.[0]?.conPicture ?? this.pageBk
    },

    async getHomeArticle() {
      const page = { pageNo: 1, pageSize: 10 }
      const articles = recordOrNull(
        await sharedRequests.content({ page, terNum: TerminalType.miniApp, colCode: ColumnType.appArticle }),
      )?.list
      if (articles) this.homeInfo.articles = articles.map((item) => ({ ...item, publishTime: item.publishTime?.slice(0, 10) ?? '' }))
    },

    getDopraBanner(query: Partial<ArticleQuery> = {}) {
      return this.getPictures('dopraBanner', { ...query, colCode: ColumnType.appDopraBanner })
    },
    getDopraGrain(query: Partial<ArticleQuery> = {}) {
      return this.getPictures('dopraGrain', { ...query, colCode: ColumnType.appDopraGrain })
    },
    getDopraGuide(query: Partial<ArticleQuery> = {}) {
      return this.getPictures('dopraGuide', { ...query, colCode: ColumnType.appDopraGuide })
    },
    async getPictures(list: 'dopraBanner' | 'dopraGrain' | 'dopraGuide', query: ArticleQuery) {
      const pictures = recordOrNull(await sharedRequests.content(query))?.list
      if (pictures) this.homeInfo[list] = pictures.filter(({ conPicture }) => conPicture)
    },

    /** Chooses the region nearest to the position. Without a position, keeps the chosen region, or chooses the headquarters' region. */
    async getNearestRegion(position?: Partial<Position>) {
      if (position) this.regionChoiceCount += 1
      const { regionChoiceCount } = this
      const { latitude = 45.5, longitude = 126.5 } = position ?? {}
      const region = recordOrNull(await sharedRequests.region({ latitude, longitude }))
      const isUpToDate = regionChoiceCount === this.regionChoiceCount && (position || !this.sunmmerRegion.regionId)
      if (region && isUpToDate)
        await this.getSummerOrderList({ sunmmerRegion: { regionId: region.regionId, regionName: region.regionName } })
    },

    async getSummerOrderList(filter: { summerGrainVariety?: number | string; sunmmerRegion?: SummerRegion } = {}) {
      if (filter.sunmmerRegion) this.regionChoiceCount += 1
      const variety = filter.summerGrainVariety ?? this.summerGrainVariety
      const region = filter.sunmmerRegion ?? this.sunmmerRegion
      this.summerGrainVariety = variety
      this.sunmmerRegion = region
      this.summerOrderList = []
      if (!region.regionId) return
      const isLatest = () => variety === this.summerGrainVariety && region.regionId === this.sunmmerRegion.regionId
      this.summerOrderLoading = true
      try {
        const offers = listOrEmpty(await sharedRequests.summer({ regionId: region.regionId, grainVariety: variety }))
        if (isLatest()) this.summerOrderList = offers
      } finally {
        if (isLatest()) this.summerOrderLoading = false
      }
    },
  },
})

const retryFailedPrices = async () => useHomeStore().priceState === 'failed' && useHomeStore().reloadPrices()

/**
 * Chooses the nearest depot if the user has already allowed the app to read the position. Otherwise the home tab shows prices only
 * after the user asks for them, so that the app doesn't open with a permission dialog.
 */
export const locateIfPermitted = shareRunningRequest(async () => {
  if (!(await isPositionAllowed())) return
  useGlobalStore().setPermission('location', 1)
  await useHomeStore().getLocation()
})

// The start of the app, sign-ins and the home tab send the same requests. Equal requests share one response.
const sharedRequests = {
  date: shareRunningRequest(getSystemDate),
  menus: shareRunningRequest(queryMenuTree),
  nearest: shareRunningRequest(postWarehouseNearestApi),
  categories: shareRunningRequest(postGrowerCategoryApi),
  prices: shareRunningRequest(postGrowerPriceListApi),
  platformPrices: shareRunningRequest(getPriceFromDopra),
  basis: shareRunningRequest(queryHomepageBasis),
  content: shareRunningRequest(queryInfoByPage),
  region: shareRunningRequest(getCompanyNearestBylatlog),
  summer: shareRunningRequest(getSummerOrderListByRegion),
}

/** Returns undefined if the backend refused the request; the caller then keeps the previous list. */
function listUnlessRefused<Row>(reply: Reply<Row[]>): Row[] | undefined {
  const rows = listOrEmpty(reply)
  return rows.length || isOk(reply) ? rows : undefined
}

type PriceQuery = Parameters<typeof postGrowerPriceListApi>[0]

/** Returns the price in yuan per jin. The platform's own prices are per kilogram. */
const getPricePerJin = ({ thirtyPrice, grainPrice }: PlatformPrice) => {
  const price = Number(thirtyPrice || grainPrice)
  return price ? toPricePerJin(price) : undefined
}

async function loadPlatformPrices(query: PriceQuery) {
  const rows = (await sharedRequests.platformPrices(query)) ?? []
  return {
    rows: rows.map((row): PriceRow => ({ ...row, publishTime: row.publishTime ?? '', price: getPricePerJin(row) })),
    header: createColumns(rows[0]?.firstInspectionProp || MOISTURE_LABEL, rows[0]?.secondInspectionProp),
  }
}

async function loadDepotPrices(query: PriceQuery, category: string) {
  const postedPrices = listUnlessRefused(await sharedRequests.prices(query))
  if (!postedPrices) return undefined
  const kind = getGrainEnum(category)
  const standard = kind ? qualityStandards[kind] : undefined
  const rows = postedPrices.filter(({ thirtyPrice }) => thirtyPrice)
  return {
    rows: rows.map((row): PriceRow => ({
      ...row,
      price: Number(row.thirtyPrice).toFixed(4),
      publishTime: row.activeTime ?? '',
      firstInspectionProp: MOISTURE_LABEL,
      firstInitValue: standard?.moisture ?? '',
      secondInitValue: standard?.other?.value ?? '',
    })),
    header: standard ? createColumns(MOISTURE_LABEL, standard.other?.label) : [],
  }
}
