// The group's companies and their depots.
import type { Depot } from '@/api/home'

/**
 * Each grain needs an entry in `grainSpecs` in `prices.ts`, because that record is keyed by this
 * type.
 */
export type Grain = '玉米' | '黄大豆' | '水稻'

export interface DepotRecord extends Depot {
  simpleName: string
  companyName: string
  latitude: number
  longitude: number
  grains: Grain[]
}

export interface Company {
  id: string
  name: string
  regionId: string
  regionName: string
  phone: string
  depots: DepotRecord[]
}

/**
 * Latitude comes before longitude. Both are plain numbers, so the compiler doesn't notice if they
 * are swapped. A row without the last element gets `dopraFlag` 0.
 */
type DepotRow = [id: number, name: string, address: string, latitude: number, longitude: number, grains: Grain[], onPlatform?: 'platform']

/**
 * Builds the company's name from the region, so '绥化' gives 'Varrow绥化公司', and copies it into each
 * depot. The dictionary's `FennockCompany` list repeats that name as text, so both must change
 * together. `sites` needs at least one row, because `orderRules.ts` reads the grains of the first
 * depot.
 */
function createCompany(id: string, regionId: string, regionName: string, phone: string, sites: DepotRow[]): Company {
  const name = `Varrow${regionName}公司`
  // Inside this callback `id` is the depot's number and hides the company's `id`.
  const depots = sites.map(([id, site, detailAddress, latitude, longitude, grains, onPlatform]) => ({
    id,
    name: `${site}库`,
    simpleName: site,
    companyName: name,
    detailAddress,
    status: '1',
    dopraFlag: onPlatform ? 1 : 0,
    latitude,
    longitude,
    grains,
  }))
  return { id, name, regionId, regionName, phone, depots }
}

/**
 * Depot ids must be unique, because the ids of listed prices begin with them. They also feed the
 * price formula and the posting minute: depot 101 posts at minute 10 + 101 % 40 = 31. Region ids
 * must be unique too, because order rules are looked up by the first match.
 */
export const companies = [
  createCompany('11', '2301', '哈尔滨', '0451-53110022', [
    [101, '双城', '黑龙江省哈尔滨市双城区周家街道粮贸路18号', 45.38, 126.31, ['玉米', '黄大豆']],
    [102, '巴彦', '黑龙江省哈尔滨市巴彦县兴隆镇铁西街6号', 46.24, 127.07, ['玉米', '黄大豆', '水稻']],
    [103, '五常', '黑龙江省哈尔滨市五常市山河镇站前路27号', 44.71, 127.63, ['水稻', '玉米'], 'platform'],
  ]),
  createCompany('12', '2312', '绥化', '0455-8214134', [
    [111, '北林', '黑龙江省绥化市北林区西长发镇绥望路5公里处', 46.63, 126.9, ['玉米', '黄大豆', '水稻']],
    [112, '望奎', '黑龙江省绥化市望奎县通江镇工业街9号', 46.84, 126.49, ['玉米', '黄大豆']],
    [113, '海伦', '黑龙江省绥化市海伦市海北镇粮库路1号', 47.72, 126.8, ['黄大豆', '玉米'], 'platform'],
  ]),
  createCompany('13', '2302', '齐齐哈尔', '0452-2718245', [
    [121, '讷河', '黑龙江省齐齐哈尔市讷河市拉哈镇建设路33号', 48.24, 124.56, ['黄大豆', '玉米']],
    [122, '依安', '黑龙江省齐齐哈尔市依安县依安镇铁东街12号', 47.89, 125.31, ['玉米', '黄大豆']],
    [123, '龙江', '黑龙江省齐齐哈尔市龙江县龙江镇通齐路80号', 47.34, 123.2, ['玉米'], 'platform'],
  ]),
  createCompany('14', '2308', '佳木斯', '0454-8222356', [
    [131, '富锦', '黑龙江省佳木斯市富锦市锦山镇港口路2号', 47.1, 131.9, ['玉米', '黄大豆', '水稻']],
    [132, '桦川', '黑龙江省佳木斯市桦川县横头山镇佳桦路41号', 46.91, 130.66, ['水稻', '玉米'], 'platform'],
  ]),
  createCompany('15', '2311', '黑河', '0456-8226467', [
    [141, '嫩江', '黑龙江省黑河市嫩江市双山镇铁路街15号', 48.98, 125.43, ['黄大豆', '玉米']],
    [142, '北安', '黑龙江省黑河市北安市赵光镇站前街3号', 48.03, 126.73, ['黄大豆']],
  ]),
  createCompany('16', '2201', '长春', '0431-82230578', [
    [151, '榆树', '吉林省长春市榆树市五棵树镇工业路60号', 44.83, 126.14, ['玉米', '水稻']],
    [152, '农安', '吉林省长春市农安县哈拉海镇京哈路旁', 44.66, 125.03, ['玉米'], 'platform'],
  ]),
  createCompany('17', '1505', '通辽', '0475-8234689', [
    [161, '开鲁', '内蒙古自治区通辽市开鲁县开鲁镇西环路22号', 43.6, 121.32, ['玉米']],
    [162, '扎鲁特', '内蒙古自治区通辽市扎鲁特旗鲁北镇工业街7号', 44.55, 120.91, ['玉米', '黄大豆']],
  ]),
]

/**
 * Holds the same objects as the companies, not copies, which `findCompanyOfDepot` relies on.
 */
export const depots = companies.flatMap((company) => company.depots)

const HARBIN = { latitude: 45.8, longitude: 126.53 }

/** Returns the depots by distance from the position, nearest first. Without a position, the distance from Harbin counts. */
export function sortDepotsByDistance(position: { latitude?: number | string; longitude?: number | string } = {}): DepotRecord[] {
  // Missing, empty, unreadable and zero values all fall back to Harbin, separately for each
  // coordinate.
  const latitude = Number(position.latitude) || HARBIN.latitude
  const longitude = Number(position.longitude) || HARBIN.longitude
  // At these latitudes a degree of longitude is about 0.7 of a degree of latitude.
  const calculateDistance = (depot: DepotRecord) => Math.hypot(depot.latitude - latitude, (depot.longitude - longitude) * 0.7)
  // Sorts a copy, because `sort` works in place and `depots` is shared. From Harbin, 双城 is at
  // hypot(0.42, 0.154) ≈ 0.45 and 巴彦 at hypot(0.44, 0.378) ≈ 0.58, so 双城 comes first.
  return [...depots].sort((first, second) => calculateDistance(first) - calculateDistance(second))
}

/**
 * Compares by identity, so the argument must be an object from `depots`; an equal copy finds no
 * company.
 */
export const findCompanyOfDepot = (depot: DepotRecord) => companies.find((candidate) => candidate.depots.includes(depot))!
