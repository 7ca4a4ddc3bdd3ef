// Storage sites: each company of the group is a storage platform with its own depots and rented warehouses.
import { companies } from '../data/depots'
import type { Grain } from '../data/depots'

export interface StorageSite {
  id: string
  /** Full name, as in documents. */
  name: string
  simpleName: string
  detailAddress: string
  platformId: string
  companyName: string
  grains: Grain[]
}

export interface Platform {
  id: string
  name: string
  contactName: string
  contactPhone: string
  contactAddress: string
  sites: StorageSite[]
}

const contactNames = ['李海燕', '张国强', '赵立新', '孙海燕', '周立新', '吴国强', '徐海燕']

/** Rented warehouses, by the id of the company that rents them. */
const rentedWarehouses: Record<string, [name: string, address: string, grains: Grain[]][]> = {
  12: [
    ['庆安', '黑龙江省绥化市庆安县庆安镇铁北街9号', ['玉米', '水稻']],
    ['兰西', '黑龙江省绥化市兰西县榆林镇粮库路3号', ['玉米']],
    ['青冈', '黑龙江省绥化市青冈县祯祥镇青望路口', ['玉米', '黄大豆']],
    ['明水', '黑龙江省绥化市明水县永兴镇东街16号', ['玉米', '黄大豆']],
    ['绥棱', '黑龙江省绥化市绥棱县上集镇站前街2号', ['玉米', '黄大豆', '水稻']],
  ],
}

/**
 * A platform's position in `companies` picks its contact name, and the remainder starts the names
 * over after the seventh, so index 7 gets the first name again.
 */
export const platforms: Platform[] = companies.map(({ id, name, phone, depots }, index) => {
  const ownSites = depots.map(({ id: depot, name, simpleName, detailAddress = '', grains }) => ({
    id: String(depot),
    name,
    simpleName,
    detailAddress,
    grains,
  }))
  // The 9 sits between company id and position: company 12's first rented warehouse gets id
  // "1291", its fifth "1295". Reordering the table changes these ids.
  const rentedSites = (rentedWarehouses[id] ?? []).map(([site, detailAddress, grains], order) => ({
    id: `${id}9${order + 1}`,
    name: `${site}代储库`,
    simpleName: site,
    detailAddress,
    grains,
  }))
  // The contact address comes from the first depot, so a company needs at least one.
  return {
    id,
    name,
    contactName: contactNames[index % contactNames.length],
    contactPhone: phone,
    contactAddress: ownSites[0].detailAddress,
    sites: [...ownSites, ...rentedSites].map((site) => ({ ...site, platformId: id, companyName: name })),
  }
})

export const findPlatform = (id: unknown) => platforms.find((platform) => platform.id === String(id))
/**
 * Holds the same objects as `platforms`, not copies. `receiveTruck` compares sites by identity, so
 * sites passed to it should come from here.
 */
const allSites = platforms.flatMap((platform) => platform.sites)
/**
 * Accepts a site's id, also as a number, or its full name, but not `simpleName`.
 */
export const findSite = (key: unknown) => allSites.find(({ id, name }) => [id, name].includes(String(key)))
