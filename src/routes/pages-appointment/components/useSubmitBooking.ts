// Submits a new booking or a change of the driver. First it tells the user about exceeded limits and low quotas.
import type { Ref } from 'vue'
import { saveGrainControl } from '@/api/grainControl'
import type { AppointmentChange, NewBooking } from '@/api/grainControl'
import { add } from '@/utils/decimal'
import { toDecimal } from '@/utils/quantity'
import type AppointmentConfirmDialog from './AppointmentConfirmDialog.vue'
import { useCommitment } from '@/composables/useCommitment'
import { getStorage, removeStorage, setStorage } from '@/device/storage'
import { navigateTo, onShow, previousPage, redirectTo } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { clickOnce } from '@/utils/clickOnce'
import { prepareSubmission } from '@/utils/prepareSubmission'
import { sameAmount } from '@/utils/sameAmount'
import { toTrimmedText } from '@/utils/toTrimmedText'
import { UserError } from '@/utils/userError'
import { buildCreatePayload, buildUpdatePayload, createShareContext } from './bookingPayload'
import { checkQuota } from './bookingLimits'
import { hasNoDestination, totalTon } from './bookingRules'
import type { Booking } from './bookingRules'
import { fetchPastBookings, requireSuccess } from './replies'
import { BookingChangedError, createChangeOptions, CANCELLED_STATUS, leaveOutdatedForm } from './saveBooking'
import type { BookingPage } from './saveBooking'
import { applyMinimumTonnage, getPhoneErrors } from './truckTonnes'
import { getDriverNameByPhone } from './useBooking'

const WARNING_KEY = 'appointment_not_enough_warning_context'
const CONFIRMATION_KEY = 'appointment_not_enough_warning_confirm'

interface Options {
  dialog: Ref<InstanceType<typeof AppointmentConfirmDialog> | undefined>
  /** Resolves when all data that determine the tonnes have loaded. */
  settingsRequest: Promise<void>
  /** Loads the special permit again if the first request failed, because the booking needs it. */
  fetchDopraLimitMount: () => Promise<void>
  refetchQuota: () => Promise<void>
}

export function useSubmitBooking(booking: Booking, { dialog, settingsRequest, fetchDopraLimitMount, refetchQuota }: Options) {
  /** The tonnes for which the warning page was opened. */
  let warnedTonnes: string | undefined

  const showConfirmModal = (content: string, confirmText = '我知道了') => dialog.value!.open({ content, confirmText })

  async function openResultPage(trucks: AppointmentChange[]): Promise<void> {
    setStorage('appointment_share_context', createShareContext(trucks))
    if (booking.isDriverChange) previousPage<BookingPage>()?.applyChange?.(trucks[0])
    await redirectTo('/pages-appointment/appointmentSuccess')
  }

  /** Looks up the names of drivers whose phone numbers the user has just typed, and adds them to the form. */
  async function fetchMissingDriverNames(): Promise<void> {
    const driversWithoutName = booking.drivers.filter(({ name }) => !name.trim())
    await Promise.all(driversWithoutName.map(async (driver) => (driver.name = await getDriverNameByPhone(driver.phone.trim()))))
  }
  /** Fills in the driver's name, which may have been looked up after the input was created. */
  const withDriverName = <Truck extends AppointmentChange>(truck: Truck): Truck => {
    const driver = booking.drivers.find(({ phone }) => phone.trim() === truck.mobile)
    return { ...truck, name: driver?.name.trim() || truck.name }
  }

  const changeOptions = createChangeOptions('变更司机', ['mobile'])
  const changeDriver = useCommitment({
    ...changeOptions,
    prepare: async (input) => {
      await fetchMissingDriverNames()
      await changeOptions.prepare(input)
    },
    send: ({ booking, change }) => changeOptions.send({ booking, change: withDriverName(change) }),
    spinnerText: '提交中...',
    onSuccess: (_, { change }) => openResultPage([withDriverName(change)]),
  })

  const fetchBookingsOf = ({ grainSaleBook: { mobile }, grainSaleBookDetailList: [firstTruck] }: NewBooking) =>
    fetchPastBookings(mobile || toTrimmedText(firstTruck.mobile), '预约记录加载失败')
  const sendBooking = useCommitment({
    key: 'bookTrucks',
    action: '预约',
    resultPageTitle: '预约列表',
    subjectId: ({ grainSaleBook: { warehouseId, mobile } }) => [warehouseId, mobile],
    subjectName: ({ grainSaleBookDetailList: trucks }) => `${add(0, ...trucks.map(({ mount }) => toDecimal(mount)))}吨`,
    // A repeated booking may lack the names of drivers and seller, because they are looked up. So compare only the other fields.
    getInputToCompare: ({ grainSaleBook: { grainType, contractNo, grainCategoryDesc, greenChannel }, grainSaleBookDetailList: trucks }) => [
      grainType,
      contractNo,
      grainCategoryDesc,
      greenChannel,
      trucks.map(({ mobile, mount }) => [mobile, mount]),
    ],
    spinnerText: '提交中...',
    prepare: fetchMissingDriverNames,
    send: ({ grainSaleBook, grainSaleBookDetailList: trucks }: NewBooking) =>
      requireSuccess(saveGrainControl({ grainSaleBook, grainSaleBookDetailList: trucks.map(withDriverName) }), '提交失败'),
    fetchExisting: async (payload) => (await fetchBookingsOf(payload)).map(({ id }) => id),
    findResult: async (payload, previousIds) => {
      const newBookings = (await fetchBookingsOf(payload)).filter(
        ({ id, status }) => !previousIds.includes(id) && toTrimmedText(status) !== CANCELLED_STATUS,
      )
      return payload.grainSaleBookDetailList.every((truck) =>
        newBookings.some(({ mobile, mount }) => mobile === truck.mobile && sameAmount(toDecimal(mount), truck.mount)),
      )
    },
    onSuccess: (_, { grainSaleBookDetailList: trucks }) => openResultPage(trucks),
    refresh: (failure) => failure instanceof UserError && refetchQuota(),
  })

  async function submitDriverChange(): Promise<void> {
    const { id, status, cardNo, phone: custPhone } = booking.seller
    try {
      await changeDriver({ booking: { id, status, cardNo, grainSaleBookDo: { custPhone } }, change: buildUpdatePayload(booking) })
    } catch (error) {
      if (!(error instanceof BookingChangedError)) throw error
      // The booking has changed, for example because the previous driver has departed.
      await leaveOutdatedForm(error, dialog.value!)
    }
  }

  const submitAppointment = () =>
    booking.isDriverChange ? submitDriverChange() : sendBooking(buildCreatePayload(booking, useUserStore().authorizedInfo.phone ?? ''))

  // ---- checks before the booking is sent ----

  const getTonnesText = () => booking.drivers.map(({ tonnage }) => toDecimal(tonnage)).join()
  /** The tonnes when the user pressed the submit button. A tonnes field then loses the focus, and may raise its value. */
  let tonnesAtPointerDown: string | undefined
  const rememberTonnes = () => void (tonnesAtPointerDown = getTonnesText())

  /** Tells the user if the tonnes differ from those that they have submitted. */
  async function areTonnesUnchanged(shownTonnes: string): Promise<boolean> {
    if (getTonnesText() === shownTonnes) return true
    const content = `预估送粮吨数已按标吨和可回粮数量调整，总计${totalTon(booking)}吨，请核对后重新提交。`
    await dialog.value!.open({ content, confirmText: '我知道了', showCancel: false })
    return false
  }

  /** Checks whether the shown tonnes can be booked, and tells the user if not. */
  async function canSubmit(shownTonnes: string): Promise<boolean> {
    if (!booking.isDriverChange && hasNoDestination(booking)) {
      await showConfirmModal('没有查到您登记的库点和产季，还不能预约。请返回上一页重新进入，或联系平台库点登记。')
      return false
    }
    await prepareSubmission(async () => {
      await settingsRequest
      if (booking.currentMode === 'dopraGreen' && !booking.dopraLimitData) await fetchDopraLimitMount()
    })
    applyMinimumTonnage(booking)
    if (!(await areTonnesUnchanged(shownTonnes))) return false
    const { refusal, warning } = checkQuota(booking)
    if (refusal) {
      await showConfirmModal(refusal)
      return false
    }
    if (warning) {
      setStorage(WARNING_KEY, warning)
      warnedTonnes = shownTonnes
      await navigateTo('/pages-appointment/notEnoughAppointment')
      return false
    }
    return !booking.isDriverChange || showConfirmModal('是否确认变更司机？', '确认提交')
  }

  /** Checks and submits the booking. Once the user has confirmed the quota warning, omit `shownTonnes` to skip the checks. */
  const submit = clickOnce(async (shownTonnes?: string) => {
    if (shownTonnes === undefined || (await canSubmit(shownTonnes))) await submitAppointment()
  })
  function handleSubmit(): void {
    const shownTonnes = tonnesAtPointerDown ?? getTonnesText()
    tonnesAtPointerDown = undefined
    submit(shownTonnes)
  }

  // When the user returns from the warning page, submit only if this form opened that page and the user has confirmed there.
  onShow(async () => {
    const { shouldSubmit } = Object(getStorage(CONFIRMATION_KEY)) as { shouldSubmit?: boolean }
    removeStorage(CONFIRMATION_KEY)
    const confirmedTonnes = shouldSubmit === true && !getPhoneErrors(booking).some(Boolean) ? warnedTonnes : undefined
    warnedTonnes = undefined
    if (confirmedTonnes !== undefined && (await areTonnesUnchanged(confirmedTonnes))) submit()
  })

  return { showConfirmModal, rememberTonnes, handleSubmit }
}
