// Sends a booking, or the change of its driver, once everything that stands against it has been said.
import type { Ref } from 'vue'
import { saveGrainControl } from '@/api/grainControl'
import type { AppointmentChange, NewBooking } from '@/api/grainControl'
import { toDecimal } from '@/utils/quantity'
import type AppointmentConfirmDialog from './AppointmentConfirmDialog.vue'
import { useCommitment } from '@/composables/useCommitment'
import { getStorage, removeStorage, setStorage } from '@/device/storage'
import { navigateTo, onShow, previousPage, redirectTo } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { clickOnce } from '@/utils/clickOnce'
import { withSpinner } from '@/utils/feedback'
import { sameAmount } from '@/utils/sameAmount'
import { toTrimmedText } from '@/utils/toTrimmedText'
import { UserError } from '@/utils/userError'
import { buildCreatePayload, buildUpdatePayload, shareContextOf } from './bookingPayload'
import { checkQuota } from './bookingLimits'
import { isForNowhere, totalTon } from './bookingRules'
import type { Booking } from './bookingRules'
import { pastBookings, strictly } from './replies'
import { changeOfBooking, CLOSED, leaveIfGoneOn } from './saveBooking'
import type { ShowsBooking } from './saveBooking'
import { applyMinimumTonnage, phoneErrors } from './truckTonnes'
import { getDriverNameByPhone } from './useBooking'

const WARNING = 'appointment_not_enough_warning_context'
const CONFIRMED = 'appointment_not_enough_warning_confirm'

interface Options {
  dialog: Ref<InstanceType<typeof AppointmentConfirmDialog> | undefined>
  /** All that decides on the tonnes has come. */
  ready: Promise<void>
  /** The special right may have got lost on its way; nothing can be booked on it unseen. */
  fetchDopraLimitMount: () => Promise<void>
  renewQuota: () => Promise<void>
}

export function useSubmitBooking(booking: Booking, { dialog, ready, fetchDopraLimitMount, renewQuota }: Options) {
  /** This form has opened the page with the warning. */
  let hasWarned = false

  const showConfirmModal = (content: string, confirmText = '我知道了') => dialog.value!.open({ content, confirmText })

  async function lead(trucks: AppointmentChange[]): Promise<void> {
    setStorage('appointment_share_context', shareContextOf(trucks))
    if (booking.isUpdate) previousPage<ShowsBooking>()?.takeChange?.(trucks[0])
    await redirectTo('/pages-appointment/appointmentSuccess')
  }

  const changeDriver = useCommitment({
    ...changeOfBooking('变更司机', ['mobile']),
    spinnerText: '提交中...',
    onSuccess: (_, change) => lead([change]),
  })

  const bookingsFor = ({ grainSaleBook: { mobile }, grainSaleBookDetailList: [first] }: NewBooking) =>
    pastBookings(mobile || toTrimmedText(first.mobile), '预约记录加载失败')
  const book = useCommitment({
    key: 'bookTrucks',
    action: '预约',
    resultPage: '预约列表',
    subjectId: ({ grainSaleBook: { warehouseId, mobile } }) => [warehouseId, mobile],
    // The names of drivers and seller are looked up, and may be missing.
    compareBy: ({ grainSaleBook: { grainType, contractNo, grainCategoryDesc, greenChannel }, grainSaleBookDetailList: trucks }) => [
      grainType,
      contractNo,
      grainCategoryDesc,
      greenChannel,
      trucks.map(({ mobile, mount }) => [mobile, mount]),
    ],
    spinnerText: '提交中...',
    send: (payload: NewBooking) => strictly(saveGrainControl(payload), '提交失败'),
    existing: async (payload) => (await bookingsFor(payload)).map(({ id }) => id),
    findResult: async (payload, before) => {
      const fresh = (await bookingsFor(payload)).filter(({ id, status }) => !before.includes(id) && toTrimmedText(status) !== CLOSED)
      return payload.grainSaleBookDetailList.every((truck) =>
        fresh.some(({ mobile, mount }) => mobile === truck.mobile && sameAmount(toDecimal(mount), truck.mount)),
      )
    },
    onSuccess: (_, { grainSaleBookDetailList: trucks }) => lead(trucks),
    refresh: (failure) => failure instanceof UserError && renewQuota(),
  })

  async function nameDrivers(): Promise<void> {
    const nameless = booking.drivers.filter(({ name }) => !name.trim())
    await Promise.all(nameless.map(async (driver) => (driver.name = await getDriverNameByPhone(driver.phone.trim()))))
  }

  async function submitAppointment(): Promise<void> {
    await withSpinner(nameDrivers, '提交中...')
    if (booking.isUpdate) await changeDriver(buildUpdatePayload(booking))
    else await book(buildCreatePayload(booking, useUserStore().authorizedInfo.phone ?? ''))
  }

  // ---- only what the seller has seen is sent ----

  const tonnes = () => booking.drivers.map(({ tonnage }) => toDecimal(tonnage)).join()
  /** When the finger came down: a field that is left for the button may still be raised to a truck's minimum. */
  let aimedAt: string | undefined
  const takeAim = () => void (aimedAt = tonnes())

  /** Its old driver may have set out by now. */
  function hasGoneOn(): Promise<boolean> {
    const { id, status, cardNo, phone: custPhone } = booking.seller
    return leaveIfGoneOn({ id, status, cardNo, grainSaleBookDo: { custPhone } }, dialog.value!)
  }

  /** Whether the tonnes may be booked now. */
  async function passes(seen: string): Promise<boolean> {
    if (!booking.isUpdate && isForNowhere(booking)) {
      await showConfirmModal('没有查到您登记的库点和产季，还不能预约。请返回上一页重新进入，或联系平台库点登记。')
      return false
    }
    await withSpinner(async () => {
      await ready
      if (booking.currentMode === 'dopraGreen' && !booking.dopraLimitData) await fetchDopraLimitMount()
    })
    applyMinimumTonnage(booking)
    if (tonnes() !== seen) {
      const content = `预估送粮吨数已按标吨和可回粮数量调整，总计${totalTon(booking)}吨，请核对后重新提交。`
      await dialog.value!.open({ content, confirmText: '我知道了', showCancel: false })
      return false
    }
    const { refusal, warning } = checkQuota(booking)
    if (refusal) {
      await showConfirmModal(refusal)
      return false
    }
    if (warning) {
      setStorage(WARNING, warning)
      hasWarned = true
      await navigateTo('/pages-appointment/notEnoughAppointment')
      return false
    }
    return !booking.isUpdate || (!(await hasGoneOn()) && showConfirmModal('是否确认变更司机？', '确认提交'))
  }

  /** Without `seen` the seller has been warned, and goes on. */
  const submit = clickOnce(async (seen?: string) => {
    if (seen === undefined || (await passes(seen))) await submitAppointment()
  })
  function handleSubmit(): void {
    const seen = aimedAt ?? tonnes()
    aimedAt = undefined
    submit(seen)
  }

  // Only the form that has warned goes on, and only as it was filled in then.
  onShow(() => {
    const { shouldSubmit } = Object(getStorage(CONFIRMED)) as { shouldSubmit?: boolean }
    removeStorage(CONFIRMED)
    const goesOn = hasWarned && shouldSubmit === true && !phoneErrors(booking).some(Boolean)
    hasWarned = false
    if (goesOn) submit()
  })

  return { showConfirmModal, takeAim, handleSubmit }
}
