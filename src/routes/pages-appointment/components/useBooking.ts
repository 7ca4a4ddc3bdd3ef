// The state of the booking form: the seller, the settings that apply, and the drivers.
import { reactive, watch, watchEffect } from 'vue'
import { queryCustomerByCrm } from '@/api/grainControl'
import { useLoad } from '@/composables/useLoad'
import { ignoreFailure } from '@/utils/cancelled'
import { add } from '@/utils/decimal'
import { queryDictList } from '@/api/common/dictionary'
import { toTwoDecimals, toDecimal } from '@/utils/quantity'
import { toTrimmedText } from '@/utils/toTrimmedText'
import { getGreenChannelType } from './bookingPayload'
import { tryFetchQuota } from './bookingQuota'
import { grainVarietyList, isGreenMode, minimumTonnageValue } from './bookingRules'
import type { Booking, BookingSettings, Driver } from './bookingRules'
import { fetchGreenLimit } from './quotaCards'
import { getRows } from './replies'
import { normalizeMode, readSellerContext } from './sellerContext'
import type { Seller, SellerContext } from './sellerContext'
import {
  applyMinimumTonnage,
  effectiveTonnageMinimum,
  formatTonnageAtLeast,
  isDriverTonnageLimited,
  isPhone,
  isTonnageLimited,
  fillLastTruck,
  getNextTonnage,
} from './truckTonnes'

/** Example data, shown if the form was opened without a seller. A booking with this data can't be submitted. */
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

/** Older stored records have the identity number in `idCardNum`, and contain `submitType`, which is now in `SellerContext`. */
type StoredSeller = Seller & { idCardNum?: string; submitType?: string }

function normalizeSeller(storedSeller: StoredSeller): Seller {
  return {
    ...storedSeller,
    partnersLicenseNum: storedSeller.partnersLicenseNum || storedSeller.idCardNum,
    platform: storedSeller.companyName || storedSeller.platform,
    quotaUnit: storedSeller.quotaUnit || '吨',
  }
}

let lastId = 0
const createDriver = (fields: Partial<Driver> = {}): Driver => ({
  id: ++lastId,
  phone: '',
  name: '',
  tonnage: '',
  tonnageLimited: false,
  ...fields,
})

function createDrivers({ drivers = [] }: Partial<SellerContext>, isDriverChange: boolean): Driver[] {
  const storedDrivers = drivers.map(({ id, phone, name, tonnage }) =>
    createDriver({ ...(id && { id }), phone: toTrimmedText(phone), name: toTrimmedText(name), tonnage }),
  )
  return isDriverChange ? [storedDrivers[0] ?? createDriver()] : storedDrivers.length ? storedDrivers : [createDriver()]
}

/** The name of the registered user with this phone number. Empty if the request fails; it is retried when the booking is sent. */
export async function getDriverNameByPhone(phone: string): Promise<string> {
  if (!phone) return '未注册'
  const usernameRequest = queryCustomerByCrm({ page: { pageNo: 1, pageSize: 10 }, phone }).then(
    ({ data }) => getRows(data)[0]?.username || '未注册',
  )
  return (await usernameRequest.catch(ignoreFailure)) ?? ''
}

export function useBooking() {
  const context = readSellerContext()
  const storedSeller: StoredSeller = context.seller ?? {}
  const isDemonstration = !Object.keys(storedSeller).length
  const isDriverChange = String(context.submitType || storedSeller.submitType || '').trim() === 'update'
  const booking = reactive<Booking>({
    currentMode: normalizeMode(context.mode),
    isDriverChange,
    skipNormalQuotaCheck: context.skipNormalQuotaCheck === true,
    seller: isDemonstration ? demonstrationSeller : normalizeSeller(storedSeller),
    drivers: isDemonstration ? [createDriver()] : createDrivers(context, isDriverChange),
    selectedGrainVariety: 'corn',
    defaultTonnageConfig: [],
    fennockCompanyConfig: [],
    greenChannelProportionConfig: [],
    returnUpperLimitConfig: [],
  })
  // Preselect the registered variety. Only a new booking with a farm-input permit can be for any variety.
  const registeredVariety = grainVarietyList.find(({ text }) => text === storedSeller.variety)
  if (registeredVariety && (isDriverChange || booking.currentMode !== 'agriGreen')) booking.selectedGrainVariety = registeredVariety.value

  async function fetchDopraLimitMount(): Promise<void> {
    const { partnersLicenseNum: idCard = '', companyId = '' } = booking.seller
    if (booking.currentMode === 'dopraGreen') booking.dopraLimitData = await fetchGreenLimit(idCard.trim(), companyId)
  }

  /** Updates the remaining quota in the form, after other bookings have used some of it. */
  async function refetchQuota(): Promise<void> {
    const { seller, currentMode } = booking
    const fetchQuotaForGrainType = (grainType?: string) =>
      tryFetchQuota({
        idCard: seller.partnersLicenseNum,
        companyId: seller.companyId,
        companyName: seller.companyName,
        seasonDeliveryCode: seller.seasonDeliveryCode,
        isGreen: isGreenMode(booking) && grainType !== '1' ? '1' : '0',
        greenChannelType: getGreenChannelType(currentMode),
        grainSaleBookDo: { grainType, contractNo: seller.contractNo ?? '' },
      })
    const [contractQuota, seasonQuota] = await Promise.all([
      fetchQuotaForGrainType(seller.grainType),
      fetchQuotaForGrainType('1'),
      fetchDopraLimitMount(),
    ])
    if (contractQuota && currentMode !== 'autumnGreen')
      Object.assign(seller, { quota: contractQuota.value, available: contractQuota.value, greenQuota: contractQuota.value })
    if (seasonQuota) seller.returnRemainingTon = seasonQuota.value
  }

  const fetchSetting = async (name: keyof BookingSettings, key: string) => (booking[name] = await queryDictList(key))
  const fetchSettings = () =>
    Promise.all([
      fetchSetting('defaultTonnageConfig', 'DefaultTonnageForAppointment'),
      fetchSetting('fennockCompanyConfig', 'FennockCompany'),
      fetchSetting('greenChannelProportionConfig', 'GreenChannelProportion'),
      fetchSetting('returnUpperLimitConfig', 'ReturnUpperLimit'),
    ])

  /** Loads the settings, then raises each truck's tonnes to the minimum. The watcher below handles later changes of the minimum. */
  const settingsLoad = useLoad(async () => {
    // An existing booking keeps its tonnes. It needs the settings only to convert them to tonnes of a farm-input permit.
    const needsSettings = !isDriverChange || booking.currentMode === 'agriGreen'
    await Promise.all([needsSettings && fetchSettings(), fetchDopraLimitMount()])
    applyMinimumTonnage(booking)
    return true
  })
  watch(
    // Watch the minimum, not the remaining tonnes: a change of those must not replace the number that the user is typing.
    () => effectiveTonnageMinimum(booking),
    () => settingsLoad.result.value && applyMinimumTonnage(booking),
  )
  // `sync`, because the tonnes are sent right after `applyMinimumTonnage` has changed them.
  watchEffect(() => fillLastTruck(booking), { flush: 'sync' })

  // ---- the drivers ----

  /** Returns false if no tonnes remain for another truck. */
  function addDriver(): boolean {
    const nextTonnage = getNextTonnage(booking)
    if (nextTonnage) booking.drivers.push(createDriver(nextTonnage))
    return !!nextTonnage
  }

  function removeDriver({ id }: Driver): void {
    booking.drivers = booking.drivers.filter((driver) => driver.id !== id)
  }

  /** Stores tonnes that the user has entered. From then on, the truck no longer carries what the others leave. */
  function setTonnage(driver: Driver, tonnage: string): void {
    Object.assign(driver, { tonnage, enteredTonnage: tonnage, tonnageLimited: false })
  }

  /** Clears the name as soon as the phone number changes, and looks it up when the number is complete. */
  async function setPhone(driver: Driver, phone: string): Promise<void> {
    driver.phone = phone
    driver.name = ''
    if (!isPhone(phone)) return
    const name = await getDriverNameByPhone(phone.trim())
    if (driver.phone === phone) driver.name = name
  }

  function handlePhoneBlur(driver: Driver): void {
    driver.phone = driver.phone.trim()
    if (driver.phone && !isPhone(driver.phone)) driver.name = '未注册'
  }

  /** Returns false if the truck would carry less than its minimum. */
  function changeDriverTon(driver: Driver, step: 1 | -1): boolean {
    const minimum = minimumTonnageValue(booking)
    const tonnage = toDecimal(driver.tonnage)
    if (step < 0 && tonnage <= minimum) return false
    setTonnage(driver, formatTonnageAtLeast(add(Math.max(tonnage, minimum), step), minimum))
    return true
  }

  function handleTonnageBlur(driver: Driver): void {
    if (isTonnageLimited(booking)) driver.tonnage = String(toTwoDecimals(effectiveTonnageMinimum(booking)))
    else if (!isDriverTonnageLimited(booking, booking.drivers.indexOf(driver))) {
      driver.tonnage = formatTonnageAtLeast(driver.tonnage, minimumTonnageValue(booking))
    }
  }

  return {
    booking,
    isDemonstration,
    settingsLoad,
    fetchDopraLimitMount,
    refetchQuota,
    addDriver,
    removeDriver,
    setPhone,
    handlePhoneBlur,
    setTonnage,
    changeDriverTon,
    handleTonnageBlur,
  }
}
