// The actions of a booking, shared by the list and the booking's own page.
import type { ShallowRef } from 'vue'
import type { Appointment, AppointmentChange } from '@/api/grainControl'
import { NoResponse } from '@/utils/noResponse'
import { formatQuantity } from '@/utils/quantity'
import type AppointmentConfirmDialog from './AppointmentConfirmDialog.vue'
import { useCommitment } from '@/composables/useCommitment'
import { setStorage } from '@/device/storage'
import { navigateTo } from '@/navigation'
import { clickOnce } from '@/utils/clickOnce'
import { toast, withSpinner } from '@/utils/feedback'
import { CONTRACT_TYPE_NAME_MAP } from './deliveryContracts'
import { UserError } from '@/utils/userError'
import { findContractKind, getQuotaForChange } from './bookingQuota'
import { createBookingChange, getGrainType, getBookingMode, sellerPhone } from './bookings'
import type { BookingAction } from './bookings'
import { BookingChangedError, createChangeOptions } from './saveBooking'
import { openAppointmentForm } from './sellerContext'

/**
 * Cancelling and terminating share this question, since both set status '5'.
 */
const closingQuestion = '终止后，预约单将关闭！\n是否确认终止？'
const departureQuestion = '开始运输后，系统会自动生成入场二维码，请在排队及开卡过程中配合出示！\n是否确认？'

/**
 * Maps each status action to the status it sends, the question asked beforehand and the text shown
 * afterwards. Two actions send '5' and differ only in successText: without one, success opens a
 * dialog that the user must acknowledge; with one, it shows a toast.
 */
const statusChanges = {
  开始运输: { status: '3', question: departureQuestion, successText: '已开始运输' },
  取消预约: { status: '5', question: closingQuestion, successText: undefined },
  终止送粮: { status: '5', question: closingQuestion, successText: '已关闭' },
}
type StatusAction = keyof typeof statusChanges
/**
 * The guard checks against the keys of the table, so a new entry there also needs its own
 * commitment below.
 */
const isStatusAction = (action: BookingAction): action is StatusAction => action in statusChanges

const noticeOptions = { confirmText: '我已知晓', showCancel: false }
const cancelFailedMessage = [
  { text: '您的预约单' },
  { text: '取消失败', className: 'is-danger' },
  { text: '，\n请稍后尝试或联系业务人员！' },
]

interface Options {
  dialog: Readonly<ShallowRef<InstanceType<typeof AppointmentConfirmDialog> | null>>
  /** Whether the user must confirm each status change. Lists need this, because it is easy to tap a wrong button there. */
  asksBeforeChange?: boolean
  onChange: (change: AppointmentChange) => unknown
}

/**
 * Must be called with a dialog ref that is filled by the time an action runs, because the actions
 * read it without a null check.
 */
export function useBookingActions({ dialog, asksBeforeChange = false, onChange }: Options) {
  const createCommitment = (action: StatusAction) =>
    useCommitment({
      ...createChangeOptions(action, ['status']),
      spinnerText: '处理中...',
      // Receives the same change that changeStatus submitted, so the caller can update its booking
      // from the changed fields.
      onSuccess: async (_, { change }) => {
        // The caller handles the change before the message appears. If onChange rejects, no
        // success message is shown.
        await onChange(change)
        const { successText } = statusChanges[action]
        if (successText) toast(successText, undefined, 'success')
        else await dialog.value!.open({ ...noticeOptions, content: '您的预约单已成功取消！' })
      },
    })
  // Each action gets one commitment for the lifetime of the composable, so repeated taps reuse it
  // instead of creating a new one.
  const commitments = {
    开始运输: createCommitment('开始运输'),
    取消预约: createCommitment('取消预约'),
    终止送粮: createCommitment('终止送粮'),
  }

  // Runs one status action: optional question, request, then an explanation if it fails. An error
  // that gets no dialog here is thrown on to the caller.
  async function changeStatus(action: StatusAction, booking: Appointment): Promise<void> {
    const { status, question } = statusChanges[action]
    // Taken from the ref before the first await, so the question and the failure messages use the
    // same function even if the ref changes during the request.
    const openDialog = dialog.value!.open
    // Lets the user recognise the booking in a list. A booking with neither name nor phone number
    // starts with "未注册 --，", followed by the tonnes.
    const bookingSummary = `${booking.name || '未注册'} ${booking.mobile || '--'}，${formatQuantity(booking.mount)}吨`
    // A declined question ends here, before a change is built or sent. Without asksBeforeChange
    // the question is skipped entirely.
    if (asksBeforeChange && !(await openDialog({ content: `${bookingSummary}\n${question}`, cancelText: '否' }))) return
    const change = createBookingChange(booking, { status })
    try {
      await commitments[action]({ booking, change })
    } catch (error) {
      // Hand the current booking to the caller before explaining, so that it is up to date when
      // the user closes the dialog. The action then ends without an error, and the user has to
      // start it again.
      if (error instanceof BookingChangedError) {
        await onChange(error.currentBooking)
        return void (await openDialog({ ...noticeOptions, content: error.message }))
      }
      const isRefusal = error instanceof UserError
      // The dialog explains only refusals and lost responses. All other errors, such as an expired session, have their own messages.
      if (!isRefusal && !(error instanceof NoResponse)) throw error
      // A failed cancellation shows the fixed text for refusals and lost responses alike, so the
      // reason in the error isn't displayed. For the other two actions, only a refusal opens a
      // dialog, and only where asksBeforeChange is set; a lost response is thrown on.
      if (action === '取消预约') await openDialog({ ...noticeOptions, contentParts: cancelFailedMessage })
      else if (asksBeforeChange && isRefusal) await openDialog({ ...noticeOptions, content: error.message, confirmText: '我知道了' })
      else throw error
    }
  }

  // Opens the booking form in update mode, filled from the existing booking. The quota is loaded
  // first, so if that request fails, no form opens.
  async function changeDriver(booking: Appointment): Promise<void> {
    const quota = await withSpinner(() => getQuotaForChange(booking), '获取回粮额度...')
    const kind = findContractKind(booking)
    // farmerName is the seller's name, whereas booking.name below fills the driver's row. These
    // defaults replace only undefined, while the ?? fallbacks below also replace null.
    const { id = '', farmerName: name = '', mobile: phone = '' } = booking
    const grainType = getGrainType(booking)
    // The single driver row needs an id, so the current time stands in for an empty one. The same
    // quota value fills both quota and greenQuota, and grainType is left out altogether when none
    // is found.
    await openAppointmentForm({
      mode: getBookingMode(booking),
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

  async function enterPlate(booking: Appointment): Promise<void> {
    // The booking travels through storage, because the URL carries no data. It must be stored
    // before the navigation starts.
    setStorage('appointment_car_number_context', booking)
    await navigateTo('/pages-appointment/carNumber')
  }

  // One wrapper covers all actions. Anything that is neither a driver change nor a key of
  // statusChanges falls through to entering the number plate, so a new kind of action needs its
  // own branch here.
  return clickOnce((action: BookingAction, booking: Appointment) => {
    if (action === '变更司机') return changeDriver(booking)
    return isStatusAction(action) ? changeStatus(action, booking) : enterPlate(booking)
  })
}
