// What can be done with a booking, the same from the list and from its own page.
import type { ShallowRef } from 'vue'
import type { Appointment, AppointmentChange } from '@/api/grainControl'
import { NoAnswer } from '@/utils/noAnswer'
import { formatQuantity } from '@/utils/quantity'
import type AppointmentConfirmDialog from './AppointmentConfirmDialog.vue'
import { useCommitment } from '@/composables/useCommitment'
import { setStorage } from '@/device/storage'
import { navigateTo } from '@/navigation'
import { clickOnce } from '@/utils/clickOnce'
import { toast, withSpinner } from '@/utils/feedback'
import { CONTRACT_TYPE_NAME_MAP } from './returnContracts'
import { UserError } from '@/utils/userError'
import { kindOf, quotaOf } from './bookingQuota'
import { changed, grainTypeOf, modeOf, sellerPhone } from './bookings'
import type { BookingAction } from './bookings'
import { changeOfBooking, goneOn, goneOnText } from './saveBooking'
import { openAppointmentForm } from './sellerContext'

const closing = '终止后，预约单将关闭！\n是否确认终止？'
const departure = '开始运输后，系统会自动生成入场二维码，请在排队及开卡过程中配合出示！\n是否确认？'

const steps = {
  开始运输: { status: '3', question: departure, done: '已开始运输' },
  取消预约: { status: '5', question: closing, done: undefined },
  终止送粮: { status: '5', question: closing, done: '已关闭' },
}
type Step = keyof typeof steps
const isStep = (action: BookingAction): action is Step => action in steps

const notice = { confirmText: '我已知晓', showCancel: false }
const cancelFailed = [{ text: '您的预约单' }, { text: '取消失败', className: 'is-danger' }, { text: '，\n请稍后尝试或联系业务人员！' }]

interface Options {
  dialog: Readonly<ShallowRef<InstanceType<typeof AppointmentConfirmDialog> | null>>
  /** Many bookings are within reach of a finger: it asks before a step. */
  inList?: boolean
  onChange: (change: AppointmentChange) => unknown
}

export function useBookingActions({ dialog, inList = false, onChange }: Options) {
  const commitment = (action: Step) =>
    useCommitment({
      ...changeOfBooking(action, ['status']),
      spinnerText: '处理中...',
      onSuccess: async (_, change) => {
        await onChange(change)
        const { done } = steps[action]
        if (done) toast(done, undefined, 'success')
        else await dialog.value!.open({ ...notice, content: '您的预约单已成功取消！' })
      },
    })
  const commit = { 开始运输: commitment('开始运输'), 取消预约: commitment('取消预约'), 终止送粮: commitment('终止送粮') }

  async function takeStep(action: Step, booking: Appointment): Promise<void> {
    const { status, question } = steps[action]
    const ask = dialog.value!.open
    if (inList && !(await ask({ content: question, cancelText: '否' }))) return
    const change = changed(booking, { status })
    try {
      const now = await withSpinner(() => goneOn(booking), '处理中...')
      if (now) {
        await onChange(now)
        return void (await ask({ ...notice, content: goneOnText(now) }))
      }
      await commit[action](change)
    } catch (error) {
      const isRefusal = error instanceof UserError
      // What else goes wrong, such as a session that has ended, has its own words.
      if (!isRefusal && !(error instanceof NoAnswer)) throw error
      if (action === '取消预约') await ask({ ...notice, contentParts: cancelFailed })
      else if (inList && isRefusal) await ask({ ...notice, content: error.message, confirmText: '我知道了' })
      else throw error
    }
  }

  async function changeDriver(booking: Appointment): Promise<void> {
    const quota = await withSpinner(() => quotaOf(booking), '获取回粮额度...')
    const kind = kindOf(booking)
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
        contractNo: booking.grainSaleBookDo?.contractNo ?? '',
        contractTitle: kind ? CONTRACT_TYPE_NAME_MAP[kind] : '',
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
    return isStep(action) ? takeStep(action, booking) : giveCar(booking)
  })
}
