// What the booking form holds: for whom it books, the settings it goes by, and the drivers.
import { reactive, watch } from 'vue'
import { queryCustomerByCrm } from '@/api/grainControl'
import { useLoad } from '@/composables/useLoad'
import { ignoreFailure } from '@/utils/cancelled'
import { add } from '@/utils/decimal'
import { queryDictList } from '@/api/common/dictionary'
import { toTwoDecimals, toDecimal } from '@/utils/quantity'
import { toTrimmedText } from '@/utils/toTrimmedText'
import { getGreenChannelType } from './bookingPayload'
import { askQuota } from './bookingQuota'
import { grainVarietyList, isGreenMode, minimumTonnageValue } from './bookingRules'
import type { Booking, BookingSettings, Driver } from './bookingRules'
import { askGreenLimit } from './contentCards'
import { rowsOf } from './replies'
import { normalizeMode, readSellerContext } from './sellerContext'
import type { Seller, SellerContext } from './sellerContext'
import {
  applyMinimumTonnage,
  effectiveTonnageMinimum,
  formatTonnageAtLeast,
  isDriverTonnageLimited,
  isPhone,
  isTonnageLimited,
  nextTonnage,
  removeTruck,
} from './truckTonnes'

/** Shown when nobody has said for whom to book; it can't be sent. */
const demonstrationSeller: Seller = {
  code: '482916',
  name: '示例售粮人',
  phone: '138****0000',
  platform: 'Lunmere平台 · 产季 2024',
  companyRole: '企业客户',
  quota: 140,
  quotaUnit: '吨',
  available: '140',
  greenQuota: '0',
}

/** Older records name the identity number and the purpose elsewhere. */
type GivenSeller = Seller & { idCardNum?: string; submitType?: string }

function readGivenSeller(given: GivenSeller): Seller {
  return {
    ...given,
    partnersLicenseNum: given.partnersLicenseNum || given.idCardNum,
    platform: given.companyName || given.platform,
    quotaUnit: given.quotaUnit || '吨',
  }
}

let lastId = 0
const newDriver = (fields: Partial<Driver> = {}): Driver => ({
  id: ++lastId,
  phone: '',
  name: '',
  tonnage: '',
  tonnageLimited: false,
  ...fields,
})

function driversOf({ drivers = [] }: Partial<SellerContext>, isUpdate: boolean): Driver[] {
  const given = drivers.map(({ id, phone, name, tonnage }) =>
    newDriver({ ...(id && { id }), phone: toTrimmedText(phone), name: toTrimmedText(name), tonnage }),
  )
  return isUpdate ? [given[0] ?? newDriver()] : given.length ? given : [newDriver()]
}

/** The registered user behind a phone. Without an answer there is no name yet: it is asked for again when the booking is sent. */
export async function getDriverNameByPhone(phone: string): Promise<string> {
  if (!phone) return '未注册'
  const known = queryCustomerByCrm({ page: { pageNo: 1, pageSize: 10 }, phone }).then(({ data }) => rowsOf(data)[0]?.username || '未注册')
  return (await known.catch(ignoreFailure)) ?? ''
}

export function useBooking() {
  const context = readSellerContext()
  const given: GivenSeller = context.seller ?? {}
  const isDemonstration = !Object.keys(given).length
  const isUpdate = String(context.submitType || given.submitType || '').trim() === 'update'
  const booking = reactive<Booking>({
    currentMode: normalizeMode(context.mode),
    isUpdate,
    skipNormalQuotaCheck: context.skipNormalQuotaCheck === true,
    seller: isDemonstration ? demonstrationSeller : readGivenSeller(given),
    drivers: isDemonstration ? [newDriver()] : driversOf(context, isUpdate),
    selectedGrainVariety: 'corn',
    defaultTonnageConfig: [],
    fennockCompanyConfig: [],
    greenChannelProportionConfig: [],
    returnUpperLimitConfig: [],
  })
  // The right of farm inputs is open to other grain than what the seller is registered for; a booking that exists has its own.
  const registered = grainVarietyList.find(({ text }) => text === given.variety)
  if (registered && (isUpdate || booking.currentMode !== 'agriGreen')) booking.selectedGrainVariety = registered.value

  async function fetchDopraLimitMount(): Promise<void> {
    const { partnersLicenseNum: idCard = '', companyId = '' } = booking.seller
    if (booking.currentMode === 'dopraGreen') booking.dopraLimitData = await askGreenLimit(idCard.trim(), companyId)
  }

  /** Somebody else has taken of it: the form shows what is left now. */
  async function renewQuota(): Promise<void> {
    const { seller, currentMode } = booking
    const drawsOn = (grainType?: string) =>
      askQuota({
        idCard: seller.partnersLicenseNum,
        companyId: seller.companyId,
        companyName: seller.companyName,
        seasonDeliveryCode: seller.seasonDeliveryCode,
        isGreen: isGreenMode(booking) && grainType !== '1' ? '1' : '0',
        greenChannelType: getGreenChannelType(currentMode),
        grainSaleBookDo: { grainType, contractNo: seller.contractNo ?? '' },
      })
    const [own, season] = await Promise.all([drawsOn(seller.grainType), drawsOn('1'), fetchDopraLimitMount()])
    if (own && currentMode !== 'autumnGreen') Object.assign(seller, { quota: own.value, available: own.value, greenQuota: own.value })
    if (season) seller.returnRemainingTon = season.value
  }

  const fetchSetting = async (name: keyof BookingSettings, key: string) => (booking[name] = await queryDictList(key))
  const fetchSettings = () =>
    Promise.all([
      fetchSetting('defaultTonnageConfig', 'DefaultTonnageForAppointment'),
      fetchSetting('fennockCompanyConfig', 'FennockCompany'),
      fetchSetting('greenChannelProportionConfig', 'GreenChannelProportion'),
      fetchSetting('returnUpperLimitConfig', 'ReturnUpperLimit'),
    ])

  /** A truck gets its minimum only when all that decides on it is known, and from then on whenever that changes. */
  const settings = useLoad(async () => {
    // The tonnes of a booking that exists stay as they are; only a right of farm inputs counts them in its own way.
    const needsSettings = !isUpdate || booking.currentMode === 'agriGreen'
    await Promise.all([needsSettings && fetchSettings(), fetchDopraLimitMount()])
    applyMinimumTonnage(booking)
    return true
  })
  watch(
    // Not with every new limit: somebody may be typing.
    () => effectiveTonnageMinimum(booking),
    () => settings.result.value && applyMinimumTonnage(booking),
  )

  // ---- the drivers ----

  /** False when nothing is left for another truck. */
  function addDriver(): boolean {
    const share = nextTonnage(booking)
    if (share) booking.drivers.push(newDriver(share))
    return !!share
  }

  const removeDriver = (driver: Driver) => removeTruck(booking, driver)

  /** The name belongs to the number: it goes with the first digit that changes, and comes with the last. */
  async function setPhone(driver: Driver, phone: string): Promise<void> {
    driver.phone = phone
    driver.name = ''
    if (!isPhone(phone)) return
    const name = await getDriverNameByPhone(phone.trim())
    if (driver.phone === phone) driver.name = name
  }

  function leavePhone(driver: Driver): void {
    driver.phone = driver.phone.trim()
    if (driver.phone && !isPhone(driver.phone)) driver.name = '未注册'
  }

  /** False when the truck would carry less than its minimum. */
  function changeDriverTon(driver: Driver, step: 1 | -1): boolean {
    const minimum = minimumTonnageValue(booking)
    const tonnage = toDecimal(driver.tonnage)
    if (step < 0 && tonnage <= minimum) return false
    driver.tonnage = formatTonnageAtLeast(add(Math.max(tonnage, minimum), step), minimum)
    return true
  }

  function leaveTonnage(driver: Driver): void {
    if (isTonnageLimited(booking)) driver.tonnage = String(toTwoDecimals(effectiveTonnageMinimum(booking)))
    else if (!isDriverTonnageLimited(booking, booking.drivers.indexOf(driver))) {
      driver.tonnage = formatTonnageAtLeast(driver.tonnage, minimumTonnageValue(booking))
    }
  }

  return {
    booking,
    isDemonstration,
    settings,
    fetchDopraLimitMount,
    renewQuota,
    addDriver,
    removeDriver,
    setPhone,
    leavePhone,
    changeDriverTon,
    leaveTonnage,
  }
}
