// What can be done with a booking, the same from the list and from its own page.
import type { ShallowRef } from 'vue'
import { NoAnswer } from '@/api/common/request'
import type { Appointment, AppointmentChange } from '@/api/grainControl'
import type AppointmentConfirmDialog from './AppointmentConfirmDialog.vue'
import { setStorage } from '@/device/storage'
import { navigateTo } from '@/navigation'
import { clickOnce } from '@/utils/clickOnce'
import { toast, underLoading } from '@/utils/feedback'
import { formatQuantity } from './returnContracts'
import { UserError } from '@/utils/userError'
import { quotaOf, tonnesQuota } from './bookingQuota'
import { changed, grainTypeOf, modeOf, sellerPhone } from './bookings'
import type { BookingAction } from './bookings'
import { saveBooking } from './saveBooking'
import { openAppointmentForm } from './sellerContext'

const closing = '终止后，预约单将关闭！\n是否确认终止？'
const departure = '开始运输后，系统会自动生成入场二维码，请在排队及开卡过程中配合出示！\n是否确认？'

const steps: Partial<Record<BookingAction, { status: string; question: string; done?: string }>> = {
  开始运输: { status: '3', question: departure, done: '已开始运输' },
  取消预约: { status: '5', question: closing },
  终止送粮: { status: '5', question: closing, done: '已关闭' },
}

const notice = { confirmText: '我已知晓', showCancel: false }
const cancelFailed = [
  { text: '您的预约单' },
  { text: '取消失败', className: 'is-danger' },
  { text: '，\n请稍后尝试或联系业务人员！' },
]

interface Options {
  dialog: Readonly<ShallowRef<InstanceType<typeof AppointmentConfirmDialog> | null>>
  /** Many bookings are within reach of a finger: it asks before a step, and looks up what a changed driver may bring. */
  inList?: boolean
  onChange: (change: AppointmentChange) => unknown
}

export function useBookingActions({ dialog, inList = false, onChange }: Options) {
  async function takeStep(action: BookingAction, booking: Appointment): Promise<void> {
    const { status, question, done } = steps[action]!
    const ask = dialog.value!.open
    if (inList && !(await ask({ content: question, cancelText: '否' }))) return
    const change = changed(booking, { status })
    try {
      await underLoading(() => saveBooking(change, `${action}失败`), '处理中...')
    } catch (error) {
      const isRefusal = error instanceof UserError
      // What else goes wrong, such as a session that has ended, has its own words.
      if (!isRefusal && !(error instanceof NoAnswer)) throw error
      if (action === '取消预约') await ask({ ...notice, contentParts: cancelFailed })
      else if (inList && isRefusal) await ask({ ...notice, content: error.message, confirmText: '我知道了' })
      else throw error
      return
    }
    await onChange(change)
    if (done) toast(done, undefined, 'success')
    else await ask({ ...notice, content: '您的预约单已成功取消！' })
  }

  async function changeDriver(booking: Appointment): Promise<void> {
    const quota = inList ? await underLoading(() => quotaOf(booking), '获取回粮额度...') : tonnesQuota(booking.mount)
    const { id = '', farmerName: name = '', mobile: phone = '' } = booking
    const grainType = grainTypeOf(booking)
    await openAppointmentForm({
      mode: modeOf(booking),
      submitType: 'update',
      drivers: [{ id: id || Date.now(), phone, name: booking.name ?? '', tonnage: formatQuantity(booking.mount) }],
      seller: {
        id,
        bookId: booking.bookId ?? '',
        userId: booking.userId ?? '',
        cardNo: booking.cardNo ?? '',
        status: String(booking.status ?? ''),
        sendDate: booking.sendDate ?? '',
        contractNo: '',
        name: name || '--',
        partnersLicenseNum: booking.idCard ?? '',
        phone: sellerPhone(booking),
        seasonDeliveryCode: booking.seasonDeliveryCode ?? '',
        grainCollectionTime: booking.grainCollectionTime ?? '',
        companyId: booking.companyId ?? '',
        companyName: booking.companyName ?? '',
        variety: booking.variety ?? '',
        isHadrell: booking.isHadrell,
        hadrellNumber: booking.hadrellNumber ?? '',
        quota: quota.value,
        quotaUnit: quota.unit,
        greenQuota: quota.value,
        greenLimitType: quota.greenLimitType,
        ...(grainType && { grainType }),
      },
    })
  }

  async function giveCar(booking: Appointment): Promise<void> {
    setStorage('appointment_car_number_context', booking)
    await navigateTo('/pages-appointment/carNumber')
  }

  return clickOnce((action: BookingAction, booking: Appointment) => {
    if (action === '变更司机') return changeDriver(booking)
    return steps[action] ? takeStep(action, booking) : giveCar(booking)
  })
}
