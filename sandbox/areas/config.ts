// The app's settings that the operator can change without releasing a new version.
import type { ConfigEntry } from '@/api/basics'
import { ok } from '../core'
import type { RouteTable } from '../core'
import { getDepositRate } from '../data/orderRules'
import { getAdviserApplicationStatus } from './adviser'

/**
 * Answers the app's requests for settings from two fixed lists. The start list is returned whole,
 * and both lists are joined for the lookup by key, so an entry of either can be fetched singly.
 * Settings per grain are kept as JSON text in `remark`. The lists are built once, when the module
 * loads, whereas the status of an adviser application is worked out for the requesting user.
 */
const APP_VERSION = '1.0.0'

/** Settings that the app reads at its start. */
const startSettings: ConfigEntry[] = [
  { configKey: 'appUpdate', configValue: '0', configDes: APP_VERSION, remark: 'https://download.tillmora.example/tillmora.apk' },
  // The full-screen picture of a campaign; '0' means that there is none.
  { configKey: 'launcherFlag', configValue: '0', configDes: '启动页开关' },
  { configKey: 'isGrey', configValue: '0', configDes: '灰色主题' },
  { configKey: 'openDopra', configValue: '1', configDes: '仓储服务开关' },
  { configKey: 'openDopraContract', configValue: '1', configDes: '仓储服务合同开关' },
  { configKey: 'openAppFinance', configValue: '1', configDes: '金融服务开关' },
  { configKey: 'shop', configValue: '1', configDes: '商城开关' },
]

/**
 * Turns settings by grain name into the JSON text of an array. For example, { 玉米: { penaltyAmount:
 * 100 } } becomes [{"grainCategoryName":"玉米","penaltyAmount":100}].
 */
const toGrainSettings = (values: Record<string, object>) =>
  JSON.stringify(Object.entries(values).map(([grainCategoryName, value]) => ({ grainCategoryName, ...value })))

/**
 * Corn and beans get the same rate, and only the futures flag makes a difference. The text is
 * created at module load, so it doesn't follow a rate that changes afterwards.
 */
const toDepositRates = (isFutures: boolean) => JSON.stringify({ corn: getDepositRate(isFutures), bean: getDepositRate(isFutures) })

/** Settings that only certain pages read. */
const pageSettings: ConfigEntry[] = [
  { configKey: 'dryafterPercent', configDes: '0.81' },
  {
    configKey: 'selectSettlementMethodTimeLimit',
    remark: toGrainSettings({
      玉米: { daysLimit: 3, hoursLimit: 72 },
      水稻: { daysLimit: 2, hoursLimit: 48 },
      // The app shows `hoursLimit` instead of `daysLimit` if the limit is below one day.
      黄大豆: { daysLimit: 0.5, hoursLimit: 12 },
    }),
  },
  {
    configKey: 'penaltyAmountConfiguration',
    remark: toGrainSettings({ 玉米: { penaltyAmount: 100 }, 水稻: { penaltyAmount: 120 }, 黄大豆: { penaltyAmount: 200 } }),
  },
  {
    configKey: 'FuturesTrovellApplyQuantity',
    remark: toGrainSettings({ 玉米: { subscribeNumber: 10 }, 水稻: { subscribeNumber: 20 }, 黄大豆: { subscribeNumber: 10 } }),
  },
  { configKey: 'depositAmountRate', remark: toDepositRates(false) },
  { configKey: 'depositAmountRateSummerFutures', remark: toDepositRates(true) },
  { configKey: 'plumyrQueryPriceTimer', configDes: '2' },
  { configKey: 'KESTROVA_DEPOSIT', configDes: '10' },
  { configKey: 'KESTROVA_DEPOSIT_MAX', configDes: '5000' },
  { configKey: 'KESTROVA_BREACH_TIME', configDes: '24' },
  { configKey: 'KESTROVA_MINE_COUNT_MIN', configDes: '20' },
  { configKey: 'KESTROVA_QH_INFO', configDes: '期货模式：价格随期货合约变动，您可在交易时间内随时点价。' },
  { configKey: 'KESTROVA_XH_INFO', configDes: '现货模式：按申购当日的现货价格结算，价格确定后不再变动。' },
  { configKey: 'KESTROVA_INTRODUCE', configDes: '粮食入库后先存后卖：保留粮权，行情合适时再定价，到期前可随时结算。' },
]

/**
 * The lookup takes the first match, so a start setting would hide a page setting with the same
 * key. Keep the keys unique across both lists.
 */
const allSettings = [...startSettings, ...pageSettings]

/**
 * An entry is either a finished response, built once at module load, or a function of the request.
 * Anything that depends on the body or the user needs the function form.
 */
export default {
  'GET user-center/api/sys/config/list': ok(startSettings),
  'POST user-center/api/sys/config/getConfigByKey': ({ body }) => ok(allSettings.find(({ configKey }) => configKey === body.configKey)),
  'POST user-center/api/sys/version/itunes': () => APP_VERSION,

  // These two requests are also sent without a session.
  'POST bff-consultant/api/recruit/recruit-operator-config/detailByType': ok({ configFlag: true }),
  'POST bff-consultant/api/recruit/recruit-operator-apply/currentApplyStatus': ({ user }) => ok(getAdviserApplicationStatus(user)),
} satisfies RouteTable
