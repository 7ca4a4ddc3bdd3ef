// Sends a booking, or the change of its driver, once everything that stands against it has been said.
import type { Ref } from 'vue'
import { NoAnswer } from '@/api/common/request'
import type { Reply } from '@/api/common/request'
import { getGrainControlDetailListByMobile, saveGrainControl, updateGrainControlDetail } from '@/api/grainControl'
import type { AppointmentChange, NewBooking } from '@/api/grainControl'
import type AppointmentConfirmDialog from './AppointmentConfirmDialog.vue'
import { getStorage, removeStorage, setStorage } from '@/device/storage'
import { navigateTo, onShow, pageBelow, redirectTo, useIsOnTop } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { clickOnce } from '@/utils/clickOnce'
import { ReturnCode } from '@/utils/enums'
import { toast, underLoading } from '@/utils/feedback'
import { toDecimal } from './returnContracts'
import { buildCreatePayload, buildUpdatePayload, shareContextOf } from './bookingPayload'
import { checkQuota } from './bookingLimits'
import { totalTon } from './bookingRules'
import type { Booking } from './bookingRules'
import { rowsOf } from './replies'
import type { ShowsBooking } from './saveBooking'
import { applyMinimumTonnage, firstPhoneError } from './truckTonnes'
import { getDriverNameByPhone } from './useBooking'

const WARNING = 'appointment_not_enough_warning_context'
const CONFIRMED = 'appointment_not_enough_warning_confirm'

interface Options {
  dialog: Ref<InstanceType<typeof AppointmentConfirmDialog> | undefined>
  /** All that decides on the tonnes has come. */
  ready: Promise<void>
  /** The special right may have got lost on its way; nothing can be booked on it unseen. */
  fetchDopraLimitMount: () => Promise<void>
}

export function useSubmitBooking(booking: Booking, { dialog, ready, fetchDopraLimitMount }: Options) {
  const isOnTop = useIsOnTop()
  /** This form has opened the page with the warning. */
  let hasWarned = false
  let isAnswerLost = false

  const showConfirmModal = (content: string, confirmText = '我知道了') => dialog.value!.open({ content, confirmText })

  /** Nobody knows whether a booking whose answer was lost was made: the same trucks are looked for before they are sent again. */
  async function isBookedAlready({ grainSaleBook, grainSaleBookDetailList: trucks }: NewBooking): Promise<boolean> {
    const { data } = await getGrainControlDetailListByMobile(grainSaleBook.mobile)
    const open = rowsOf(data).filter(({ status }) => ['1', '2'].includes(String(status)))
    return trucks.every((truck) => open.some(({ mobile, mount }) => mobile === truck.mobile && toDecimal(mount) === truck.mount))
  }

  async function create(payload: NewBooking): Promise<Reply> {
    try {
      const reply = await saveGrainControl(payload)
      isAnswerLost = false
      return reply
    } catch (error) {
      isAnswerLost = error instanceof NoAnswer
      throw error
    }
  }

  async function nameDrivers(): Promise<void> {
    const nameless = booking.drivers.filter(({ name }) => !name.trim())
    await Promise.all(nameless.map(async (driver) => (driver.name = await getDriverNameByPhone(driver.phone.trim()))))
  }

  async function submitAppointment(): Promise<void> {
    let trucks: AppointmentChange[] = []
    const reply = await underLoading(async () => {
      await nameDrivers()
      if (booking.isUpdate) return updateGrainControlDetail((trucks = [buildUpdatePayload(booking)])[0])
      const payload = buildCreatePayload(booking, useUserStore().authorizedInfo.phone ?? '')
      trucks = payload.grainSaleBookDetailList
      return isAnswerLost && (await isBookedAlready(payload)) ? undefined : create(payload)
    }, '提交中...')
    if (!reply) {
      const again = await showConfirmModal('刚才的预约可能已经提交成功，请先到预约列表核对，以免重复预约。', '仍要提交')
      isAnswerLost = !again
      return again ? submitAppointment() : undefined
    }
    if (reply.code !== ReturnCode.OK) return toast(reply.message || '提交失败')
    setStorage('appointment_share_context', shareContextOf(trucks))
    if (booking.isUpdate && isOnTop()) pageBelow<ShowsBooking>()?.takeChange?.(trucks[0])
    if (isOnTop()) await redirectTo('/pages-appointment/appointmentSuccess')
    else toast('预约成功', undefined, 'success')
  }

  // ---- only what the seller has seen is sent ----

  const tonnes = () => booking.drivers.map(({ tonnage }) => toDecimal(tonnage)).join()
  /** When the finger came down: a field that is left for the button may still be raised to a truck's minimum. */
  let aimedAt: string | undefined
  const takeAim = () => void (aimedAt = tonnes())

  /** Whether the tonnes may be booked now. */
  async function passes(seen: string): Promise<boolean> {
    await underLoading(async () => {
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
    return !booking.isUpdate || showConfirmModal('是否确认变更司机？', '确认提交')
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
    const goesOn = hasWarned && shouldSubmit === true && !firstPhoneError(booking)
    hasWarned = false
    if (goesOn) submit()
  })

  return { showConfirmModal, takeAim, handleSubmit }
}
