// Applications to take grain out of store (出库申请): the owner chooses receipts, the platform approves, and trucks fetch them.
import type { WithdrawalApplication, WithdrawalSummary, StoragePoint } from '@/api/grainBank'
import { day, earlierToday, schedule, timestamp, newId, perWorldFromSignIn } from '../../core'
import type { World } from '../../core'
import { getWarehouse } from '..'
import { accountOf } from '../../account'
import { createOutboundOrders, getOutboundOrders } from '../outbound'
import type { OutboundOrderRecord } from '../outbound'
import { findPlatform } from '../sites'
import {
  holdReceipts,
  receiptDepartures,
  availableReceipts,
  receiptsHeldBy,
  createDocumentNumber,
  unavailableReason,
  findProtocol,
  currentReceipts,
  releaseReceipts,
  sumKilograms,
} from '../store'
import type { Receipt } from '../store'
import { grainNames } from '../qualityConfirmations'
import { getStoragePoint } from './receipts'

interface OutboundApplication {
  id: string
  number: string
  owner: string
  appliedAt: string
  state: '待处置' | '已通过' | '已驳回'
  /** Created with the approval, one for each storage site. */
  orders: OutboundOrderRecord[]
  form: WithdrawalApplication
}

const ORDER_COMPLETED = 2
const getStateName = ({ state, orders }: OutboundApplication) =>
  orders.length && orders.every(({ status }) => status === ORDER_COMPLETED) ? '已完成' : state

const APPROVAL_SECONDS = 10

const getPlatformId = (world: World, receipt: Receipt) => findProtocol(getWarehouse(world), receipt.protocolCode)?.platformId
const listAvailableReceipts = (world: World, owner: string) => availableReceipts('outbound', getWarehouse(world), owner)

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

/** Receipts that can be taken out, grouped by storage point. `number`: include the receipts that this application holds. */
function listTakeablePoints(world: World, owner: string, platformId: string, grain: string, number?: string): StoragePoint[] {
  const receipts = currentReceipts(getWarehouse(world), owner).filter(
    (receipt) => getPlatformId(world, receipt) === platformId && receipt.grain === grain && !unavailableReason(receipt, 'outbound', number),
  )
  return groupByStoragePoint(
    receipts,
    ({ kilograms }) => kilograms,
    ({ holds }) => (holds.length ? '4' : '2'),
  )
}

export const listPlatforms = (world: World, owner: string) => {
  const ids = new Set(listAvailableReceipts(world, owner).map((receipt) => getPlatformId(world, receipt)))
  return [...ids].flatMap((id) => findPlatform(id) ?? []).map(({ id, name }) => ({ platformId: id, platformName: name }))
}
export const listGrains = (world: World, owner: string, platformId: string) =>
  [
    ...new Set(
      listAvailableReceipts(world, owner)
        .filter((receipt) => getPlatformId(world, receipt) === platformId)
        .map(({ grain }) => grain),
    ),
  ].map((grain) => ({ grainId: grain as string, grainName: grain as string }))
export const listGrainProducts = (grain: string) =>
  grain in grainNames ? [{ grainId: `${grain}1`, grainName: grainNames[grain as keyof typeof grainNames].product }] : []
export const listStoragePoints = (world: World, owner: string, platformId: string, grain: string) =>
  listTakeablePoints(world, owner, platformId, grain)

function createForm(
  world: World,
  receipts: Receipt[],
  terms: Pick<WithdrawalApplication, 'list' | 'applyOutCount' | 'applyOutTime'>,
): WithdrawalApplication {
  const [first] = receipts
  const platform = findPlatform(getPlatformId(world, first))
  const { userId, realName = '' } = accountOf(world).person
  return {
    companyId: platform?.id ?? '',
    companyName: platform?.name ?? '',
    grainSortId: first.grain,
    grainSortName: first.grain,
    grainBreedId: `${first.grain}1`,
    grainBreedName: grainNames[first.grain].product,
    submitUserId: userId,
    submitUserName: realName,
    submitUserPhone: world.phone,
    grainPurchasing: '贸易商',
    outStorageReason: '执行合同',
    ...terms,
  }
}

/** Sample data: how many days ago an order was applied for, by its status. */
const daysSinceApplication: Record<OutboundOrderRecord['status'], number> = { 0: 0, 1: 4, 2: 9, 6: 7 }

/** Sample applications: an approved one for each outbound order, and one that was refused. */
const getApplications = perWorldFromSignIn<OutboundApplication[]>((world) => {
  const owner = accountOf(world).person.idCardNum ?? ''
  const sampleApplications = getOutboundOrders(world)
    .filter(({ receipts }) => receipts.length)
    .map((order): OutboundApplication => {
      const { number, receipts, kilograms: applyOutCount, status, date } = order
      const heldKilograms = ({ holds, kilograms }: Receipt) =>
        holds.some(({ documentNumber }) => documentNumber === number) ? kilograms : 0
      const list = groupByStoragePoint(
        receipts,
        (receipt) => heldKilograms(receipt) + sumKilograms(receiptDepartures(getWarehouse(world), receipt)),
        () => '4',
      )
      const form = createForm(world, receipts, { list, applyOutCount, applyOutTime: status === ORDER_COMPLETED ? date : day(8) })
      return {
        id: newId(),
        number,
        owner,
        appliedAt: daysSinceApplication[status] ? `${day(-daysSinceApplication[status])} 08:40:00` : earlierToday(0.4),
        state: '已通过',
        orders: [order],
        form,
      }
    })
  const refusedReceipts = listAvailableReceipts(world, owner).slice(-1)
  if (refusedReceipts.length) {
    const list = groupByStoragePoint(
      refusedReceipts,
      ({ kilograms }) => kilograms,
      () => '4',
    )
    const form = createForm(world, refusedReceipts, { list, applyOutCount: sumKilograms(refusedReceipts), applyOutTime: day(4) })
    sampleApplications.push({
      id: newId(),
      number: createDocumentNumber('CKSQ'),
      owner,
      appliedAt: earlierToday(0.2),
      state: '已驳回',
      orders: [],
      form,
    })
  }
  return sampleApplications.sort((first, second) => (first.appliedAt < second.appliedAt ? 1 : -1))
})

/** The orders of approved applications, with the date of the application. */
export const listApprovedOrders = (world: World) =>
  getApplications(world).flatMap(({ orders, appliedAt }) => orders.map((order) => ({ ...order, appliedOn: appliedAt.slice(0, 10) })))

/** The storage points with chosen receipts. The form marks these with status 4. */
const getChosenPoints = ({ list = [] }: WithdrawalApplication): StoragePoint[] =>
  list
    .map((point) => ({ ...point, warehouseReceiptDTOList: point.warehouseReceiptDTOList.filter(({ status }) => status === '4') }))
    .filter(({ warehouseReceiptDTOList }) => warehouseReceiptDTOList.length)
const getChosenReceiptIds = (form: WithdrawalApplication) =>
  getChosenPoints(form)
    .flatMap(({ warehouseReceiptDTOList }) => warehouseReceiptDTOList)
    .map(({ warehouseId }) => warehouseId)

function holdChosenReceipts(world: World, owner: string, number: string, form: WithdrawalApplication): string | undefined {
  const ids = getChosenReceiptIds(form)
  const receipts = currentReceipts(getWarehouse(world), owner).filter(({ id }) => ids.includes(id))
  if (!ids.length || receipts.length < ids.length) return '请选择要出库的仓单'
  if (sumKilograms(receipts) !== Number(form.applyOutCount)) return '申请出库数量与所选仓单不一致，请重新选择'
  return holdReceipts(receipts, 'outbound', number)
}

export function createApplication(world: World, owner: string, form: WithdrawalApplication): string | undefined {
  const number = createDocumentNumber('CKSQ')
  const refusal = holdChosenReceipts(world, owner, number, form)
  if (refusal) return refusal
  const application: OutboundApplication = { id: newId(), number, owner, appliedAt: timestamp(), state: '待处置', orders: [], form }
  getApplications(world).unshift(application)
  schedule(world, APPROVAL_SECONDS * 2, () => {
    if (application.state !== '待处置') return
    application.state = '已通过'
    application.orders = createOutboundOrders(world, number)
  })
  return undefined
}

export const findApplication = (world: World, owner: string, id: unknown) =>
  getApplications(world).find((application) => application.id === String(id) && application.owner === owner)

export function changeApplication(world: World, application: OutboundApplication, form: WithdrawalApplication): string | undefined {
  if (application.state !== '待处置') return '该申请已处理，不能修改'
  const previousReceipts = receiptsHeldBy(getWarehouse(world), application.number)
  releaseReceipts(previousReceipts, application.number)
  const refusal = holdChosenReceipts(world, application.owner, application.number, form)
  if (refusal) holdReceipts(previousReceipts, 'outbound', application.number)
  else application.form = form
  return refusal
}

/** An application can be changed until the platform approves or refuses it. */
const isDecided = ({ state }: OutboundApplication) => state !== '待处置'

export const listApplications = (
  world: World,
  owner: string,
  { beginDate = '', endDate = '9999', outStorageStsType = '' as string | number },
): WithdrawalSummary[] =>
  getApplications(world)
    .filter(
      (application) =>
        application.owner === owner && (outStorageStsType === '' || isDecided(application) === (Number(outStorageStsType) === 1)),
    )
    .filter(({ appliedAt }) => appliedAt.slice(0, 10) >= beginDate && appliedAt.slice(0, 10) <= endDate)
    .map(({ form, ...application }) => ({
      id: application.id,
      outStorageApplyNumber: application.number,
      outStorageStsName: getStateName({ form, ...application }),
      grainSortName: form.grainSortName,
      grainBreedName: form.grainBreedName,
      applyOutCount: Number(form.applyOutCount),
      applyOutTime: form.applyOutTime || day(),
      companyName: form.companyName,
    }))

/** The application's receipts with their current status: 2 available again, 4 leaving, 5 gone. */
const getDecidedPoints = (application: OutboundApplication): StoragePoint[] => {
  const status = { 已完成: '5', 已驳回: '2', 已通过: '4', 待处置: '4' }[getStateName(application)]
  return getChosenPoints(application.form).map((point) => ({
    ...point,
    warehouseReceiptDTOList: point.warehouseReceiptDTOList.map((receipt) => ({ ...receipt, status })),
  }))
}

export function getApplicationDetail(world: World, application: OutboundApplication): WithdrawalApplication {
  const { id, number, owner, form } = application
  return {
    ...form,
    id,
    applyOutCount: Number(form.applyOutCount),
    outStorageStsType: isDecided(application) ? '1' : '0',
    // After the decision, list only the chosen receipts.
    list: isDecided(application)
      ? getDecidedPoints(application)
      : listTakeablePoints(world, owner, form.companyId, form.grainSortName, number),
  }
}
