// What the home tab shows and many pages read: menus, the server's date, the nearest depot with its prices, articles.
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
import { NoAnswer } from '@/utils/noAnswer'
import { retryOnReconnect } from '@/utils/retryOnReconnect'
import { sameId } from '@/utils/sameId'
import { shareInFlight } from '@/api/common/shareInFlight'
import { useGlobalStore } from './global.store'

/** A depot as pages choose it; without an id none is known yet. */
export type ChosenDepot = Omit<Depot, 'id'> & { id: number | '' }

export interface PriceRow extends Partial<Omit<PostedPrice & PlatformPrice, 'publishTime'>> {
  /** Yuan per jin with four decimals; missing where none was posted. */
  price?: string
  publishTime: string
}

/** What one posted price hands to the page that shows its table. */
export interface PriceTableData {
  /** The depot that posted it, whatever becomes the current one. */
  warehouseName?: string
  qualityStandard?: string
  /** Rows of cell texts, for depots of the warehouse platform. */
  list?: string[][]
}

export interface SummerRegion {
  regionId?: string
  regionName: string
}

const WATER = '水分'

/** The qualities that a posted price stands for. */
const standards: Record<GrainKind, { first: number; second?: { label: string; value: number } }> = {
  1: { first: 30 },
  2: { first: 13, second: { label: '蛋白', value: 39.5 } },
  3: { first: 15, second: { label: '出米率', value: 65 } },
}

const columns = (...labels: (string | undefined)[]) => labels.filter(Boolean).map((label) => ({ label: label!, span: 2 }))

/** A former release, or somebody else on this address, may have stored anything. */
function storedMenus(): MenuItem[] {
  const menus = getStorage<MenuItem[]>('menus')
  return Array.isArray(menus) ? menus.filter(Boolean) : []
}

/** Android tells the app beforehand whether it may ask for the position; elsewhere the system asks by itself. */
const mayLocate = () => system !== 'android' || getStorage('location_permission') === 1

export const useHomeStore = defineStore('homeStore', {
  state: () => ({
    systemDate: '',
    /** The last ones at once; the backend's follow. */
    menus: storedMenus(),
    location: { longitude: '', latitude: '' } as Position,
    warehouseData: { name: '定位中...', id: '', detailAddress: '' } as ChosenDepot,
    /** The phone couldn't be located, so the backend has named just any depot. */
    isFallbackDepot: false,
    /** How often a depot was chosen by hand. */
    depotChoiceCount: 0,
    categoryList: [] as GrainCategory[],
    /** The place of the chosen category in its list. */
    current: 0,
    /** The latest prices that came, and the choice of depot and grain that they belong to. */
    prices: { of: '', rows: [] as PriceRow[], header: [] as { label: string; span: number }[] },
    basisPrices: { of: '', rows: [] as BasisPrice[] },
    /** What is under way and leads to prices. */
    pendingPriceLoads: 0,
    priceData: {} as PriceTableData,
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
    /** How often a region was chosen, or looked for round the phone. */
    regionChoiceCount: 0,
    summerOrderLoading: false,
    summerOrderList: [] as Depot[],
  }),

  getters: {
    currentItem: ({ categoryList, current }): GrainCategory | undefined => categoryList[current],
    categoryName(): string {
      return this.currentItem?.categoryName ?? ''
    },
    priceSelection(): string {
      return `${this.warehouseData.id} ${this.currentItem?.categoryId ?? ''}`
    },
    /** Newest first. Never those of another depot or grain: until the new ones come, there are none. */
    postedPriceList(): PriceRow[] {
      return this.prices.of === this.priceSelection ? this.prices.rows : []
    },
    postPriceHeader(): { label: string; span: number }[] {
      return this.prices.of === this.priceSelection ? this.prices.header : []
    },
    basisPriceList(): BasisPrice[] {
      return this.basisPrices.of === this.priceSelection ? this.basisPrices.rows : []
    },
    /** What an empty price list means: none posted, still on their way, or not to be had. */
    priceState(): 'known' | 'loading' | 'failed' {
      if (this.prices.of === this.priceSelection) return 'known'
      return this.pendingPriceLoads ? 'loading' : 'failed'
    },
    homeArticles: ({ homeInfo }) => homeInfo.articles.slice(0, 3),
  },

  actions: {
    async init() {
      await Promise.all([this.queryMenus(), this.getHomeInfo()])
    },

    async querySystemDate() {
      const { data } = await loads.date()
      this.systemDate = data?.newDate || formatDate(undefined, true)
    },

    /** An answer without menus leaves them as they were. */
    async queryMenus() {
      const menus = listOrEmpty(await loads.menus())
      if (!menus.length) return
      this.menus = menus.sort((one, other) => one.menuSort - other.menuSort)
      setStorage('menus', this.menus)
    },

    /** Where the phone is, as far as the user lets us know. */
    async findPosition(): Promise<Position> {
      if (mayLocate()) this.location = await getCurrentLocation().catch(() => this.location)
      return this.location
    },

    /** Where the phone is, and with it the nearest depot. */
    async getLocation(): Promise<Position> {
      const { depotChoiceCount } = this
      await this.trackPriceLoad(async () => {
        await this.findPosition()
        // Without a position the backend names just any depot, which must not replace the one that is known.
        const wanted = this.location.latitude || !this.warehouseData.id
        if (wanted && depotChoiceCount === this.depotChoiceCount) await this.getWarehouseNearest()
      })
      return this.location
    },

    /** Takes the depot given, or the nearest one, unless the user has moved or chosen another by the time it is found. */
    async getWarehouseNearest(chosen?: ChosenDepot) {
      if (chosen) this.depotChoiceCount += 1
      const { depotChoiceCount, location } = this
      await this.trackPriceLoad(async () => {
        const depot = chosen ?? listOrEmpty(await loads.nearest(location))[0]
        if (!depot || depotChoiceCount !== this.depotChoiceCount || location !== this.location) return
        const isOther = !sameId(depot.id, this.warehouseData.id)
        if (isOther) this.categoryList = []
        if (isOther || chosen) this.current = 0
        this.warehouseData = depot
        this.isFallbackDepot = !chosen && !location.latitude
        await this.getGrowerCategory()
      })
    },

    async getGrowerCategory() {
      const { id } = this.warehouseData
      if (!id) return
      await this.trackPriceLoad(async () => {
        const categories = listUnlessRefused(await loads.categories({ warehouseId: id }))
        if (id !== this.warehouseData.id) return
        if (categories) this.categoryList = categories
        // A price says nothing to those who don't know of which grain it is.
        else if (!this.categoryList.length) return
        await Promise.all([this.getGrowerPriceList(), this.getBasisPrice()])
      })
    },

    async changeCurrent(index: number) {
      this.current = index
      await Promise.all([this.getGrowerPriceList(), this.getBasisPrice()])
    },

    /** Another try, from wherever the last one ended. */
    async reloadPrices() {
      await (this.warehouseData.id ? this.getGrowerCategory() : this.getLocation())
    },

    async trackPriceLoad(load: () => Promise<void>) {
      this.pendingPriceLoads += 1
      try {
        await load()
      } catch (error) {
        if (error instanceof NoAnswer) retryOnReconnect(reloadPrices)
        throw error
      } finally {
        this.pendingPriceLoads -= 1
      }
    },

    async getGrowerPriceList() {
      const { id, dopraFlag } = this.warehouseData
      if (!id) return
      if (!this.currentItem) this.current = 0
      const { priceSelection, categoryName, currentItem } = this
      const query = { warehouseId: id, grainCategoryId: currentItem?.categoryId ?? '' }
      await this.trackPriceLoad(async () => {
        const prices = await (dopraFlag === 1 ? platformPrices(query) : depotPrices(query, categoryName))
        // Meanwhile another depot or grain may have been chosen.
        if (prices && priceSelection === this.priceSelection) this.prices = { of: priceSelection, ...prices }
      })
    },

    async getBasisPrice() {
      const { priceSelection, categoryName: variety } = this
      const { id, name: warehouseName } = this.warehouseData
      if (!id || !variety) return
      const rows = listUnlessRefused(await loads.basis({ warehouseName, variety }))
      if (rows && priceSelection === this.priceSelection) this.basisPrices = { of: priceSelection, rows }
    },

    /** Everything on the home tab that changes in the course of a day. */
    async getHomeInfo() {
      await Promise.all([
        // Left open overnight, the app must know that it is tomorrow.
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

    async getPageBk() {
      const page = { pageNo: 1, pageSize: 1 }
      const { data } = await loads.content({ page, terNum: TerminalType.app, colCode: ColumnType.pageBk })
      this.pageBk = data?.list?.[0]?.conPicture ?? this.pageBk
    },

    async getHomeArticle() {
      const page = { pageNo: 1, pageSize: 10 }
      const articles = recordOrNull(await loads.content({ page, terNum: TerminalType.miniApp, colCode: ColumnType.appArticle }))?.list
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
      const pictures = recordOrNull(await loads.content(query))?.list
      if (pictures) this.homeInfo[list] = pictures.filter(({ conPicture }) => conPicture)
    },

    /** Without a position the region round the group's home, as long as there is no better one. */
    async getNearestRegion(position?: Partial<Position>) {
      if (position) this.regionChoiceCount += 1
      const { regionChoiceCount } = this
      const { latitude = 45.5, longitude = 126.5 } = position ?? {}
      const region = recordOrNull(await loads.region({ latitude, longitude }))
      const wanted = regionChoiceCount === this.regionChoiceCount && (position || !this.sunmmerRegion.regionId)
      if (region && wanted) await this.getSummerOrderList({ sunmmerRegion: { regionId: region.regionId, regionName: region.regionName } })
    },

    async getSummerOrderList(choice: { summerGrainVariety?: number | string; sunmmerRegion?: SummerRegion } = {}) {
      if (choice.sunmmerRegion) this.regionChoiceCount += 1
      const variety = choice.summerGrainVariety ?? this.summerGrainVariety
      const region = choice.sunmmerRegion ?? this.sunmmerRegion
      this.summerGrainVariety = variety
      this.sunmmerRegion = region
      this.summerOrderList = []
      if (!region.regionId) return
      const latest = () => variety === this.summerGrainVariety && region.regionId === this.sunmmerRegion.regionId
      this.summerOrderLoading = true
      try {
        const offers = listOrEmpty(await loads.summer({ regionId: region.regionId, grainVariety: variety }))
        if (latest()) this.summerOrderList = offers
      } finally {
        if (latest()) this.summerOrderLoading = false
      }
    },
  },
})

const reloadPrices = async () => useHomeStore().priceState === 'failed' && useHomeStore().reloadPrices()

/**
 * Whoever has allowed it, here or in the phone's settings, sees the prices nearby at once, the others when they ask for
 * them.
 */
export const locateIfPermitted = shareInFlight(async () => {
  if (!(await isPositionAllowed())) return
  useGlobalStore().setPermission('location', 1)
  await useHomeStore().getLocation()
})

// The start, every user record and every visit of the home tab ask for much the same: once at a time is enough.
const loads = {
  date: shareInFlight(getSystemDate),
  menus: shareInFlight(queryMenuTree),
  nearest: shareInFlight(postWarehouseNearestApi),
  categories: shareInFlight(postGrowerCategoryApi),
  prices: shareInFlight(postGrowerPriceListApi),
  platformPrices: shareInFlight(getPriceFromDopra),
  basis: shareInFlight(queryHomepageBasis),
  content: shareInFlight(queryInfoByPage),
  region: shareInFlight(getCompanyNearestBylatlog),
  summer: shareInFlight(getSummerOrderListByRegion),
}

/** Nothing where a list is refused: what was known before stays. */
function listUnlessRefused<Row>(reply: Reply<Row[]>): Row[] | undefined {
  const rows = listOrEmpty(reply)
  return rows.length || isOk(reply) ? rows : undefined
}

type PriceQuery = Parameters<typeof postGrowerPriceListApi>[0]

const platformPrice = ({ thirtyPrice, grainPrice }: PlatformPrice) => {
  const price = Number(thirtyPrice || grainPrice)
  return price ? toPricePerJin(price) : undefined
}

async function platformPrices(query: PriceQuery) {
  const rows = (await loads.platformPrices(query)) ?? []
  return {
    rows: rows.map((row): PriceRow => ({ ...row, publishTime: row.publishTime ?? '', price: platformPrice(row) })),
    header: columns(rows[0]?.firstInspectionProp || WATER, rows[0]?.secondInspectionProp),
  }
}

async function depotPrices(query: PriceQuery, category: string) {
  const posted = listUnlessRefused(await loads.prices(query))
  if (!posted) return undefined
  const kind = getGrainEnum(category)
  const standard = kind ? standards[kind] : undefined
  const rows = posted.filter(({ thirtyPrice }) => thirtyPrice)
  return {
    rows: rows.map((row): PriceRow => ({
      ...row,
      price: Number(row.thirtyPrice).toFixed(4),
      publishTime: row.activeTime ?? '',
      firstInspectionProp: WATER,
      firstInitValue: standard?.first ?? '',
      secondInitValue: standard?.second?.value ?? '',
    })),
    header: standard ? columns(WATER, standard.second?.label) : [],
  }
}
