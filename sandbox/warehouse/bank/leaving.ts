// Grain that is taken out under a protocol: receipts are chosen, the platform agrees, trucks fetch them.
import type { WithdrawalApplication, WithdrawalSummary, StoragePoint } from '@/api/grainBank'
import { day, earlierToday, schedule, timestamp, newId, perWorldFromSignIn } from '../../core'
import type { World } from '../../core'
import { warehouseOf } from '..'
import { accountOf } from '../../account'
import { orderOut, ordersOf } from '../outbound'
import type { OutboundOrderRecord } from '../outbound'
import { platformOf } from '../places'
import { claim, departuresOf, freeFor, heldBy, nextNumber, objection, protocolOf, receiptsOf, release, weigh } from '../store'
import type { Receipt } from '../store'
import { varieties } from '../qualityPapers'
import { pointOf } from './receipts'

/**
 * The number links the parts: receipts are claimed, released and turned into orders under it. The
 * stored state has no value for completion, which stateOf derives from the orders.
 */
interface Leaving {
  id: string
  number: string
  owner: string
  appliedAt: string
  state: '待处置' | '已通过' | '已驳回'
  /** Once it is agreed to: one for each depot. */
  orders: OutboundOrderRecord[]
  form: WithdrawalApplication
}

const DONE = 2
/**
 * The check for length is needed because every is true for an empty array: without it, a pending
 * or refused application would count as 已完成.
 */
const stateOf = ({ state, orders }: Leaving) => (orders.length && orders.every(({ status }) => status === DONE) ? '已完成' : state)

const SOON = 10

/**
 * A receipt doesn't name its platform, so it is found through the protocol. The result is
 * undefined if there is no such protocol.
 */
const platformIdOf = (world: World, receipt: Receipt) => protocolOf(warehouseOf(world), receipt.protocolCode)?.platformId
const free = (world: World, owner: string) => freeFor('outbound', warehouseOf(world), owner)

/**
 * Groups receipts by storage point, in the order in which the points first occur. The weight and
 * the status come from the caller, because the same receipt is shown differently in a selection, a
 * past application and a refused one.
 */
const pointsOf = (receipts: Receipt[], weightOf: (one: Receipt) => number, statusOf: (one: Receipt) => string): StoragePoint[] =>
  [...new Set(receipts.map(pointOf))].map((warehousePoint) => ({
    warehousePoint,
    warehouseReceiptDTOList: receipts
      .filter((receipt) => pointOf(receipt) === warehousePoint)
      .map((one) => ({ warehouseId: one.id, warehouseOrderNumber: one.number, warehouseAmount: weightOf(one), status: statusOf(one) })),
  }))

/** Receipts that may leave, by where they lie; with `number` also those that its application holds. */
function points(world: World, owner: string, platformId: string, grain: string, number?: string): StoragePoint[] {
  // Passing the application's number lets its own receipts through, so that they can still be
  // chosen when it is changed.
  const own = receiptsOf(warehouseOf(world), owner).filter(
    (receipt) => platformIdOf(world, receipt) === platformId && receipt.grain === grain && !objection(receipt, 'outbound', number),
  )
  // A receipt that is tied is shown as chosen with 4, a free one as selectable with 2.
  // chosenPoints reads the same marks when the form comes back.
  return pointsOf(
    own,
    ({ kilograms }) => kilograms,
    ({ ties }) => (ties.length ? '4' : '2'),
  )
}

export const platformsOf = (world: World, owner: string) => {
  const ids = new Set(free(world, owner).map((receipt) => platformIdOf(world, receipt)))
  // An id without a known platform becomes an empty array, which flatMap drops.
  return [...ids].flatMap((id) => platformOf(id) ?? []).map(({ id, name }) => ({ platformId: id, platformName: name }))
}
export const grainsAt = (world: World, owner: string, platformId: string) =>
  [
    ...new Set(
      free(world, owner)
        .filter((one) => platformIdOf(world, one) === platformId)
        .map(({ grain }) => grain),
    ),
  ].map((grain) => ({ grainId: grain as string, grainName: grain as string }))
export const goodsAt = (grain: string) =>
  grain in varieties ? [{ grainId: `${grain}1`, grainName: varieties[grain as keyof typeof varieties].goods }] : []
export const pointsAt = (world: World, owner: string, platformId: string, grain: string) => points(world, owner, platformId, grain)

function formFor(
  world: World,
  receipts: Receipt[],
  terms: Pick<WithdrawalApplication, 'list' | 'applyOutCount' | 'applyOutTime'>,
): WithdrawalApplication {
  // The platform and the grain are taken from the first receipt, so there must be at least one,
  // and all are expected to share both.
  const [first] = receipts
  const platform = platformOf(platformIdOf(world, first))
  const { userId, realName = '' } = accountOf(world).person
  return {
    companyId: platform?.id ?? '',
    companyName: platform?.name ?? '',
    grainSortId: first.grain,
    grainSortName: first.grain,
    grainBreedId: `${first.grain}1`,
    grainBreedName: varieties[first.grain].goods,
    submitUserId: userId,
    submitUserName: realName,
    submitUserPhone: world.phone,
    grainPurchasing: '贸易商',
    outStorageReason: '执行合同',
    ...terms,
  }
}

/** How many days ago an order was applied for, by how it stands. */
const appliedAgo: Record<OutboundOrderRecord['status'], number> = { 0: 0, 1: 4, 2: 9, 6: 7 }

/** Old customers have applied for all that is on its way out, and once in vain. */
const applications = perWorldFromSignIn<Leaving[]>((world) => {
  const owner = accountOf(world).person.idCardNum ?? ''
  // Orders without receipts are skipped, since formFor couldn't describe them.
  const all = ordersOf(world)
    .filter(({ receipts }) => receipts.length)
    .map((order): Leaving => {
      const { number, receipts, kilograms: applyOutCount, status, date } = order
      // What a receipt contributed is the part still held for this order plus what has already
      // departed from it: 20,000 kg held and 10,000 kg departed give 30,000 kg. Once the order no
      // longer holds the receipt, only the departures count.
      const here = ({ ties, kilograms }: Receipt) => (ties.some(({ by }) => by === number) ? kilograms : 0)
      const list = pointsOf(
        receipts,
        (one) => here(one) + weigh(departuresOf(warehouseOf(world), one)),
        () => '4',
      )
      const form = formFor(world, receipts, { list, applyOutCount, applyOutTime: status === DONE ? date : day(8) })
      // An order with status 1 was applied for four days ago at 08:40. For status 0 the entry is
      // 0, which counts as false, so a time earlier today is used. The state stays 已通过 even for
      // finished orders, because stateOf turns it into 已完成.
      return {
        id: newId(),
        number,
        owner,
        appliedAt: appliedAgo[status] ? `${day(-appliedAgo[status])} 08:40:00` : earlierToday(0.4),
        state: '已通过',
        orders: [order],
        form,
      }
    })
  // The last free receipt, or an empty array if none is free, and then there is no refused sample.
  // The receipt isn't claimed, so the owner can still apply for it.
  const refused = free(world, owner).slice(-1)
  if (refused.length) {
    const list = pointsOf(
      refused,
      ({ kilograms }) => kilograms,
      () => '4',
    )
    const form = formFor(world, refused, { list, applyOutCount: weigh(refused), applyOutTime: day(4) })
    all.push({ id: newId(), number: nextNumber('CKSQ'), owner, appliedAt: earlierToday(0.2), state: '已驳回', orders: [], form })
  }
  // Newest first. The times are compared as text, which works because they begin with the year.
  // applyToTakeOut keeps this order by inserting at the front.
  return all.sort((one, other) => (one.appliedAt < other.appliedAt ? 1 : -1))
})

/** What the platforms have agreed to, and when it was applied for. */
export const outgoing = (world: World) =>
  applications(world).flatMap(({ orders, appliedAt }) => orders.map((order) => ({ ...order, appliedOn: appliedAt.slice(0, 10) })))

/** The receipts that were chosen, by where they lie. */
const chosenPoints = ({ list = [] }: WithdrawalApplication): StoragePoint[] =>
  list
    .map((point) => ({ ...point, warehouseReceiptDTOList: point.warehouseReceiptDTOList.filter(({ status }) => status === '4') }))
    .filter(({ warehouseReceiptDTOList }) => warehouseReceiptDTOList.length)
/**
 * The ids of the marked receipts only. The app sends back the whole selection list, including
 * those that weren't chosen.
 */
const chosen = (form: WithdrawalApplication) =>
  chosenPoints(form)
    .flatMap(({ warehouseReceiptDTOList }) => warehouseReceiptDTOList)
    .map(({ warehouseId }) => warehouseId)

/**
 * Checks the choice and then claims it under the number. The ids are looked up among the owner's
 * receipts, so one that belongs to somebody else makes the count too small and is refused. Both
 * checks come before the claim, so a refusal by them ties nothing.
 */
function hold(world: World, owner: string, number: string, form: WithdrawalApplication): string | undefined {
  const ids = chosen(form)
  const receipts = receiptsOf(warehouseOf(world), owner).filter(({ id }) => ids.includes(id))
  if (!ids.length || receipts.length < ids.length) return '请选择要出库的仓单'
  // The form may have the quantity as text, hence the conversion: 30000.00 matches 30,000 kg.
  if (weigh(receipts) !== Number(form.applyOutCount)) return '申请出库数量与所选仓单不一致，请重新选择'
  return claim(receipts, 'outbound', number)
}

export function applyToTakeOut(world: World, owner: string, form: WithdrawalApplication): string | undefined {
  // The number is needed before the application exists, because the receipts are claimed under it.
  // If that fails, nothing is recorded.
  const number = nextNumber('CKSQ')
  const hindrance = hold(world, owner, number, form)
  if (hindrance) return hindrance
  const one: Leaving = { id: newId(), number, owner, appliedAt: timestamp(), state: '待处置', orders: [], form }
  applications(world).unshift(one)
  // The approval follows after 20 seconds. Until then the application can be changed; the step
  // works with the number, so it uses whatever receipts are held under it at that time.
  schedule(world, SOON * 2, () => {
    if (one.state !== '待处置') return
    one.state = '已通过'
    one.orders = orderOut(world, number)
  })
  return undefined
}

/**
 * The owner is compared too, so the id of another owner's application finds nothing.
 */
export const applicationOf = (world: World, owner: string, id: unknown) =>
  applications(world).find((one) => one.id === String(id) && one.owner === owner)

export function changeApplication(world: World, one: Leaving, form: WithdrawalApplication): string | undefined {
  if (one.state !== '待处置') return '该申请已处理，不能修改'
  // Has to be read before the release, because afterwards nothing is held under this number and
  // the old choice couldn't be restored.
  const before = heldBy(warehouseOf(world), one.number)
  // Released first, so that receipts in both the old and the new choice don't stand in their own
  // way. If the new choice is refused, the old receipts are claimed again and the form stays as it
  // was.
  release(before, one.number)
  const hindrance = hold(world, one.owner, one.number, form)
  if (hindrance) claim(before, 'outbound', one.number)
  else one.form = form
  return hindrance
}

/** Only what nobody has decided about yet is in progress, and can be changed. */
const isOver = ({ state }: Leaving) => state !== '待处置'

/**
 * An empty type lists everything, 1 lists what is decided, and other values list what is pending.
 * Both dates are inclusive and compared as text; the defaults, an empty string and 9999, lie
 * before and after the dates used here, so a missing limit excludes nothing.
 */
export const applicationsOf = (
  world: World,
  owner: string,
  { beginDate = '', endDate = '9999', outStorageStsType = '' as string | number },
): WithdrawalSummary[] =>
  applications(world)
    .filter((one) => one.owner === owner && (outStorageStsType === '' || isOver(one) === (Number(outStorageStsType) === 1)))
    .filter(({ appliedAt }) => appliedAt.slice(0, 10) >= beginDate && appliedAt.slice(0, 10) <= endDate)
    .map(({ form, ...one }) => ({
      id: one.id,
      outStorageApplyNumber: one.number,
      outStorageStsName: stateOf({ form, ...one }),
      grainSortName: form.grainSortName,
      grainBreedName: form.grainBreedName,
      applyOutCount: Number(form.applyOutCount),
      applyOutTime: form.applyOutTime || day(),
      companyName: form.companyName,
    }))

/** Its receipts as they are by now: on their way out, gone, or free again. */
const decided = (one: Leaving): StoragePoint[] => {
  // Uses the derived state, so that the receipts of a completed application are shown as gone
  // although its stored state is still 已通过.
  const status = { 已完成: '5', 已驳回: '2', 已通过: '4', 待处置: '4' }[stateOf(one)]
  return chosenPoints(one.form).map((point) => ({
    ...point,
    warehouseReceiptDTOList: point.warehouseReceiptDTOList.map((receipt) => ({ ...receipt, status })),
  }))
}

/**
 * While the application is pending, the list is built from the current stock, so that the owner
 * can choose other receipts too. The spread form comes first, because the fields after it must
 * replace what was submitted.
 */
export function applicationDetail(world: World, one: Leaving): WithdrawalApplication {
  const { id, number, owner, form } = one
  return {
    ...form,
    id,
    applyOutCount: Number(form.applyOutCount),
    outStorageStsType: isOver(one) ? '1' : '0',
    // Once it is decided about only its own receipts are told.
    list: isOver(one) ? decided(one) : points(world, owner, form.companyId, form.grainSortName, number),
  }
}
