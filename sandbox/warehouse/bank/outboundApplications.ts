// Applications to take grain out of store (出库申请): the owner chooses receipts, the platform approves, and trucks fetch them.
import type { WithdrawalApplication, WithdrawalSummary, StoragePoint } from '@/api/grainBank'
import { getDateFromToday, interpolateToday, schedule, getTimestamp, createId, createDataAtSignIn } from '../../core'
import type { User } from '../../core'
import { getWarehouse } from '..'
import { getAccount } from '../../account'
import { createOutboundOrders, getOutboundOrders } from '../outbound'
import type { OutboundOrderRecord } from '../outbound'
import { findPlatform } from '../sites'
import {
  reserveReceipts,
  listReceiptDepartures,
  listReservableReceipts,
  listReservedReceipts,
  createDocumentNumber,
  getReservationRefusal,
  findAgreement,
  listCurrentReceipts,
  releaseReceipts,
  sumKilograms,
} from '../store'
import type { Receipt } from '../store'
import { grainNames } from '../qualityConfirmations'
import { getStoragePoint } from './receipts'

/**
 * Runs applications to take out grain from the choice of receipts to the finished orders. The list
 * functions feed the form with platforms, grains and storage points, and a submitted form reserves
 * its receipts under the application's number. That number ties together the application, its
 * reservations and its outbound orders. The applications live in one list per user, which starts
 * with samples, and a timer approves new ones and creates their orders. Functions that can refuse
 * return the text to show, and undefined means success.
 */
interface OutboundApplication {
  id: string
  number: string
  ownerId: string
  appliedAt: string
  state: '待处置' | '已通过' | '已驳回'
  /** Created with the approval, one for each storage site. */
  orders: OutboundOrderRecord[]
  form: WithdrawalApplication
}

const ORDER_COMPLETED = 2
/**
 * 已完成 isn't stored but worked out from the orders at each call, so it follows their progress. The
 * length check matters because `every` is true for an empty list, which would make an application
 * without orders look completed. With one order completed and another not, the name stays 已通过.
 */
const getStateName = ({ state, orders }: OutboundApplication) =>
  orders.length && orders.every(({ status }) => status === ORDER_COMPLETED) ? '已完成' : state

const APPROVAL_SECONDS = 10

/**
 * Undefined if the receipt's agreement isn't found.
 */
const getPlatformId = (user: User, receipt: Receipt) => findAgreement(getWarehouse(user), receipt.protocolCode)?.platformId
const listAvailableReceipts = (user: User, ownerId: string) => listReservableReceipts('outbound', getWarehouse(user), ownerId)

/**
 * Groups by the text of the storage point, in the order in which the points first appear. Weight
 * and status come from the caller, since a sample counts grain that has already left, while the
 * form counts what is in store.
 */
const groupByStoragePoint = (
  receipts: Receipt[],
  getWeight: (receipt: Receipt) => number,
  getStatus: (receipt: Receipt) => string,
): StoragePoint[] =>
  [...new Set(receipts.map(getStoragePoint))].map((warehousePoint) => ({
    warehousePoint,
    warehouseReceiptDTOList: receipts
      .filter((receipt) => getStoragePoint(receipt) === warehousePoint)
      .map((receipt) => ({
        warehouseId: receipt.id,
        warehouseOrderNumber: receipt.number,
        warehouseAmount: getWeight(receipt),
        status: getStatus(receipt),
      })),
  }))

/** Lists receipts whose grain can be taken out, by storage point. Includes those that are reserved for the application `number`. */
function listAvailablePoints(user: User, ownerId: string, platformId: string, grain: string, number?: string): StoragePoint[] {
  const receipts = listCurrentReceipts(getWarehouse(user), ownerId).filter(
    (receipt) =>
      getPlatformId(user, receipt) === platformId && receipt.grain === grain && !getReservationRefusal(receipt, 'outbound', number),
  )
  // A receipt with a reservation gets '4', which `getChosenStoragePoints` reads as chosen. So when
  // a pending application is opened again, its receipts appear selected and the others don't.
  return groupByStoragePoint(
    receipts,
    ({ kilograms }) => kilograms,
    ({ reservations }) => (reservations.length ? '4' : '2'),
  )
}

export const listPlatforms = (user: User, ownerId: string) => {
  const ids = new Set(listAvailableReceipts(user, ownerId).map((receipt) => getPlatformId(user, receipt)))
  // The set can hold undefined, or an id without a platform. The empty array makes `flatMap` drop
  // such entries.
  return [...ids].flatMap((id) => findPlatform(id) ?? []).map(({ id, name }) => ({ platformId: id, platformName: name }))
}
/**
 * Id and name are the same text. `getApplicationDetail` depends on this when it passes the form's
 * `grainSortName` as the grain to search for.
 */
export const listGrains = (user: User, ownerId: string, platformId: string) =>
  [
    ...new Set(
      listAvailableReceipts(user, ownerId)
        .filter((receipt) => getPlatformId(user, receipt) === platformId)
        .map(({ grain }) => grain),
    ),
  ].map((grain) => ({ grainId: grain as string, grainName: grain as string }))
/**
 * The id is the grain plus "1", the same as `grainBreedId` in `createForm`. A grain without an
 * entry in `grainNames` has no products.
 */
export const listGrainProducts = (grain: string) =>
  grain in grainNames ? [{ grainId: `${grain}1`, grainName: grainNames[grain as keyof typeof grainNames].product }] : []
export const listStoragePoints = (user: User, ownerId: string, platformId: string, grain: string) =>
  listAvailablePoints(user, ownerId, platformId, grain)

/**
 * Platform and grain are taken from the first receipt, so the list mustn't be empty. Both callers
 * check this before they call.
 */
function createForm(
  user: User,
  receipts: Receipt[],
  terms: Pick<WithdrawalApplication, 'list' | 'applyOutCount' | 'applyOutTime'>,
): WithdrawalApplication {
  const [first] = receipts
  const platform = findPlatform(getPlatformId(user, first))
  const { userId, realName = '' } = getAccount(user).person
  return {
    companyId: platform?.id ?? '',
    companyName: platform?.name ?? '',
    grainSortId: first.grain,
    grainSortName: first.grain,
    grainBreedId: `${first.grain}1`,
    grainBreedName: grainNames[first.grain].product,
    submitUserId: userId,
    submitUserName: realName,
    submitUserPhone: user.phone,
    grainPurchasing: '贸易商',
    outStorageReason: '执行合同',
    ...terms,
  }
}

/** Sample data: how many days ago an order was applied for, by its status. */
const daysSinceApplicationByStatus: Record<OutboundOrderRecord['status'], number> = { 0: 0, 1: 4, 2: 9, 6: 7 }

/** Sample applications: an approved one for each outbound order, and one that was refused. */
const getApplications = createDataAtSignIn<OutboundApplication[]>((user) => {
  const ownerId = getAccount(user).person.idCardNum ?? ''
  const sampleApplications = getOutboundOrders(user)
    .filter(({ receipts }) => receipts.length)
    .map((order): OutboundApplication => {
      const { number, receipts, kilograms: applyOutCount, status, date } = order
      // Counts a receipt's grain just while it is reserved for this order. Once the reservation is
      // gone, the weight below consists of the departures alone.
      const getReservedKilograms = ({ reservations, kilograms }: Receipt) =>
        reservations.some(({ documentNumber }) => documentNumber === number) ? kilograms : 0
      // A receipt with 30,000 kg still reserved and 20,000 kg departed counts as 50,000 kg, so the
      // application keeps showing the full weight while trucks fetch the grain. Status '4' marks
      // the receipts as chosen, without which the detail page would leave them out.
      const storagePoints = groupByStoragePoint(
        receipts,
        (receipt) => getReservedKilograms(receipt) + sumKilograms(listReceiptDepartures(getWarehouse(user), receipt)),
        () => '4',
      )
      const form = createForm(user, receipts, {
        list: storagePoints,
        applyOutCount,
        applyOutTime: status === ORDER_COMPLETED ? date : getDateFromToday(8),
      })
      // Status 0 maps to zero days, which is falsy, so such an order was applied for today. The
      // others get a date 4, 9 or 7 days back. `orders` holds the order record itself, so
      // `getStateName` sees it when the status of that record changes.
      return {
        id: createId(),
        number,
        ownerId,
        appliedAt: daysSinceApplicationByStatus[status]
          ? `${getDateFromToday(-daysSinceApplicationByStatus[status])} 08:40:00`
          : interpolateToday(0.4),
        state: '已通过',
        orders: [order],
        form,
      }
    })
  // Uses the last available receipt for the refused sample and doesn't reserve it, so the user can
  // still choose it for a new application. Without an available receipt there is no refused
  // sample.
  const refusedReceipts = listAvailableReceipts(user, ownerId).slice(-1)
  if (refusedReceipts.length) {
    const storagePoints = groupByStoragePoint(
      refusedReceipts,
      ({ kilograms }) => kilograms,
      () => '4',
    )
    const form = createForm(user, refusedReceipts, {
      list: storagePoints,
      applyOutCount: sumKilograms(refusedReceipts),
      applyOutTime: getDateFromToday(4),
    })
    sampleApplications.push({
      id: createId(),
      number: createDocumentNumber('CKSQ'),
      ownerId,
      appliedAt: interpolateToday(0.2),
      state: '已驳回',
      orders: [],
      form,
    })
  }
  // Newest first. `createApplication` adds to the front, which keeps this order, and
  // `listApplications` relies on it because it doesn't sort.
  return sampleApplications.sort((first, second) => (first.appliedAt < second.appliedAt ? 1 : -1))
})

/** Lists the outbound orders from approved applications, each with the date of its application. */
export const listApprovedOrders = (user: User) =>
  getApplications(user).flatMap(({ orders, appliedAt }) => orders.map((order) => ({ ...order, appliedOn: appliedAt.slice(0, 10) })))

/** The storage points with the receipts that the user chose. The form gives chosen receipts the status 4. */
const getChosenStoragePoints = ({ list = [] }: WithdrawalApplication): StoragePoint[] =>
  list
    .map((point) => ({ ...point, warehouseReceiptDTOList: point.warehouseReceiptDTOList.filter(({ status }) => status === '4') }))
    .filter(({ warehouseReceiptDTOList }) => warehouseReceiptDTOList.length)
const getChosenReceiptIds = (form: WithdrawalApplication) =>
  getChosenStoragePoints(form)
    .flatMap(({ warehouseReceiptDTOList }) => warehouseReceiptDTOList)
    .map(({ warehouseId }) => warehouseId)

/**
 * Makes all its checks before it reserves, so a form that fails them leaves the warehouse
 * unchanged.
 */
function reserveChosenReceipts(user: User, ownerId: string, number: string, form: WithdrawalApplication): string | undefined {
  const ids = getChosenReceiptIds(form)
  // Searches the owner's current receipts, so ids of other owners' receipts or of unknown ones
  // find no match.
  const receipts = listCurrentReceipts(getWarehouse(user), ownerId).filter(({ id }) => ids.includes(id))
  // Finding fewer receipts than ids means that an id had no match or was sent twice. The whole
  // form is then refused, not just that receipt.
  if (!ids.length || receipts.length < ids.length) return '请选择要出库的仓单'
  // The form's quantity must equal the sum exactly: receipts of 20,000 and 15,000 kg need 35,000.
  // `Number` is there because the field can arrive as text.
  if (sumKilograms(receipts) !== Number(form.applyOutCount)) return '申请出库数量与所选仓单不一致，请重新选择'
  return reserveReceipts(receipts, 'outbound', number)
}

/**
 * Reserves before it adds the application to the list, so a refused form leaves no entry behind.
 */
export function createApplication(user: User, ownerId: string, form: WithdrawalApplication): string | undefined {
  const number = createDocumentNumber('CKSQ')
  const refusal = reserveChosenReceipts(user, ownerId, number, form)
  if (refusal) return refusal
  const application: OutboundApplication = { id: createId(), number, ownerId, appliedAt: getTimestamp(), state: '待处置', orders: [], form }
  getApplications(user).unshift(application)
  // Approval comes after 20 seconds, twice the constant. A change in the meantime doesn't restart
  // the wait, because `changeApplication` edits this same object and sets no timer.
  schedule(user, APPROVAL_SECONDS * 2, () => {
    // Makes sure that an application which has already been decided doesn't get its orders created
    // here.
    if (application.state !== '待处置') return
    application.state = '已通过'
    application.orders = createOutboundOrders(user, number)
  })
  return undefined
}

/**
 * Converts the id because it can come from a request in another type. An application of another
 * owner counts as not found.
 */
export const findApplication = (user: User, ownerId: string, id: unknown) =>
  getApplications(user).find((application) => application.id === String(id) && application.ownerId === ownerId)

/**
 * Swaps the reservations under the same number, so the application keeps its identity and its
 * place in the list.
 */
export function changeApplication(user: User, application: OutboundApplication, form: WithdrawalApplication): string | undefined {
  if (application.state !== '待处置') return '该申请已处理，不能修改'
  // Must be read before the release, since afterwards these receipts can't be found by the
  // application's number.
  const previousReceipts = listReservedReceipts(getWarehouse(user), application.number)
  // Frees the old receipts first, including those that the new choice leaves out.
  releaseReceipts(previousReceipts, application.number)
  const refusal = reserveChosenReceipts(user, application.ownerId, application.number, form)
  // If the new choice is refused, the old receipts are reserved again and the form stays as it
  // was, so both still describe the same grain.
  if (refusal) reserveReceipts(previousReceipts, 'outbound', application.number)
  else application.form = form
  return refusal
}

/** An application can be changed until the platform approves or refuses it. */
const isDecided = ({ state }: OutboundApplication) => state !== '待处置'

/**
 * Dates are compared as text, and both ends of the range count. The defaults '' and '9999' sort
 * before and after every real date, which leaves the range open. An empty `outStorageStsType`
 * lists everything, 1 lists decided applications, and another number lists the pending ones.
 */
export const listApplications = (
  user: User,
  ownerId: string,
  { beginDate = '', endDate = '9999', outStorageStsType = '' as string | number },
): WithdrawalSummary[] =>
  getApplications(user)
    .filter(
      (application) =>
        application.ownerId === ownerId && (outStorageStsType === '' || isDecided(application) === (Number(outStorageStsType) === 1)),
    )
    .filter(({ appliedAt }) => appliedAt.slice(0, 10) >= beginDate && appliedAt.slice(0, 10) <= endDate)
    .map(({ form, ...application }) => ({
      id: application.id,
      outStorageApplyNumber: application.number,
      outStorageStsName: getStateName({ form, ...application }),
      grainSortName: form.grainSortName,
      grainBreedName: form.grainBreedName,
      applyOutCount: Number(form.applyOutCount),
      applyOutTime: form.applyOutTime || getDateFromToday(),
      companyName: form.companyName,
    }))

/** The receipts of an approved or refused application, with their current status: 2 available again, 4 leaving, 5 gone. */
const getStoragePointsAfterDecision = (application: OutboundApplication): StoragePoint[] => {
  // The whole application gets one status. If one of two orders is completed, all its receipts
  // still show '4'.
  const status = { 已完成: '5', 已驳回: '2', 已通过: '4', 待处置: '4' }[getStateName(application)]
  return getChosenStoragePoints(application.form).map((point) => ({
    ...point,
    warehouseReceiptDTOList: point.warehouseReceiptDTOList.map((receipt) => ({ ...receipt, status })),
  }))
}

/**
 * While the application is pending, the list is read afresh from the warehouse and includes
 * receipts that the user could add. After the decision it comes from the saved form, because
 * receipts that have left are no longer available there. `outStorageStsType` uses the same 1 and 0
 * as the filter of `listApplications`.
 */
export function getApplicationDetail(user: User, application: OutboundApplication): WithdrawalApplication {
  const { id, number, ownerId, form } = application
  return {
    ...form,
    id,
    applyOutCount: Number(form.applyOutCount),
    outStorageStsType: isDecided(application) ? '1' : '0',
    // After the decision, list only the chosen receipts.
    list: isDecided(application)
      ? getStoragePointsAfterDecision(application)
      : listAvailablePoints(user, ownerId, form.companyId, form.grainSortName, number),
  }
}
