// The form of a reservation: what the seller may choose from, and what follows from each choice.
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { getTips } from '@/api/basics'
import type { GreenChannelTips } from '@/api/basics'
import type { Depot } from '@/api/home'
import {
  foodTypes,
  getPassBankData,
  getPassData,
  getPassed,
  getPassedBankGrain,
  getPassedGrain,
  getReturnedLimit,
  libraryPoint,
  libraryPointPing,
  queryCooperationProtocol,
  queryOrderInfo,
} from '@/api/reservation'
import type { BookingForm, BookingKind, CooperationProtocol, DeliverableOrder, GrainKind, ReturnedLimit } from '@/api/reservation'
import { useLatestRequest } from '@/composables/useLatestRequest'
import { useLoad } from '@/composables/useLoad'
import { useUserStore } from '@/store/user.store'
import { Cancelled } from '@/utils/cancelled'
import { div, mul } from '@/utils/decimal'
import { withSpinner } from '@/utils/feedback'
import { listOrEmpty, listToShow, recordOrNull, recordToShow } from '@/utils/replies'
import { NoAnswer } from '@/utils/noAnswer'
import { sameId } from '@/utils/sameId'
import { UserError } from '@/utils/userError'
import { greenByTips } from './greenRule'
import { emptyForm } from './reservation'

type Business = Partial<DeliverableOrder & CooperationProtocol> & { orderNo: string }

interface Place {
  id: number | string
  name: string
}

/** What an order or a protocol says of its grain. */
interface Delivery {
  fields: Partial<BookingForm>
  /** The company that takes it. */
  companyId: string
  /** Where it is to be brought, as far as that is agreed. */
  depot?: Place
}

const JIN = 2000
const open = (depots: Depot[]) => depots.filter(({ status }) => String(status) === '1')
const mayUseGreen = { 1: getPassed, 2: getPassedGrain, 3: getPassedBankGrain }

export function useReservation() {
  const user = useUserStore()
  const form = reactive(emptyForm())

  // ---- what there is ----

  const orders = shallowRef<Business[]>([])
  const protocols = shallowRef<Business[]>([])
  const { result: allDepots, error: depotError, load: loadDepots } = useLoad(async () => open(listToShow(await libraryPoint())))

  async function load(): Promise<void> {
    const [{ mobile = '' }, own, agreed] = await Promise.all([
      user.awaitUserInfo(),
      queryOrderInfo().then(listOrEmpty),
      queryCooperationProtocol().then(listOrEmpty),
      loadDepots(),
    ])
    form.mobile ||= mobile
    orders.value = own
    protocols.value = agreed.map((protocol) => ({ ...protocol, orderNo: protocol.protocolCode }))
    chooseMode(orders.value.length ? 2 : protocols.value.length ? 3 : 1)
  }

  const modes = computed(() => ([1, 2, 3] as const).filter((mode) => mode === 1 || [orders, protocols][mode - 2].value.length))
  const businesses = computed(() => ({ 1: [], 2: orders.value, 3: protocols.value })[form.graintype])

  // ---- how and where it is sold ----

  const businessDepots = shallowRef<Place[]>([])
  const depots = computed<Place[] | undefined>(() => (form.graintype === 1 ? allDepots.value : businessDepots.value))
  const latestBusiness = useLatestRequest()

  function chooseMode(mode: BookingKind): void {
    form.graintype = mode
    forgetBusiness()
  }

  function forgetBusiness(): void {
    // An answer that is still on its way belongs to what was chosen before.
    latestBusiness(Promise.resolve())
    Object.assign(form, {
      booknum: '',
      companyId: '',
      platformId: '',
      payType: '',
      grainCategoryDesc: '',
      seedType: '',
      grainReturn: '',
      performanceYield: '',
    })
    businessDepots.value = []
    chooseDepot()
  }

  async function depotsOf(companyId: string): Promise<Depot[]> {
    if (!companyId) return []
    return recordOrNull(await libraryPointPing({ companyId, page: { pageNo: 1, pageSize: 1024 } }))?.list ?? []
  }

  async function askOrder({ orderNo, settlementMethodCode }: Business): Promise<Delivery> {
    const order = recordToShow(await getPassData({ orderNo }))
    const { grainCategoryId, grainCategoryName: grainCategoryDesc, grainReturn, performanceYield, orderPlantingList } = order
    const seedType = orderPlantingList?.[0]?.cropCategoryName ?? ''
    return {
      fields: { payType: settlementMethodCode ?? '', grainCategoryId, grainCategoryDesc, seedType, grainReturn, performanceYield },
      companyId: order.companyId,
      depot: { id: order.warehouseId, name: order.warehouseName },
    }
  }

  async function askProtocol({ orderNo: protocolCode }: Business): Promise<Delivery> {
    const { grainVariety: grainCategoryDesc, grainThird: seedType, platformId } = recordToShow(await getPassBankData({ protocolCode }))
    return { fields: { grainCategoryId: 0, grainCategoryDesc, seedType, platformId }, companyId: platformId }
  }

  /** The order or the protocol says what the grain is, and which depots take it. */
  async function chooseBusiness(orderNo: string): Promise<void> {
    const business = businesses.value.find((one) => one.orderNo === orderNo)
    forgetBusiness()
    if (!business) return
    form.booknum = orderNo
    form.companyId = business.platformId || business.companyId || ''
    try {
      const ask = async () => {
        const delivery = await (form.graintype === 2 ? askOrder(business) : askProtocol(business))
        return { ...delivery, listed: await depotsOf(delivery.companyId || form.companyId!) }
      }
      const { fields, companyId, depot, listed } = await latestBusiness(withSpinner(ask))
      Object.assign(form, fields, { companyId: form.companyId || companyId || '' })
      // The order's own depot counts as open unless the list says that it isn't.
      const isListed = !depot?.name || listed.some(({ id }) => sameId(id, depot.id))
      businessDepots.value = [...(isListed ? [] : [depot]), ...open(listed)]
      chooseDepot(depot?.id)
    } catch (failure) {
      // Half of it can't be booked; it can be chosen again.
      if (!(failure instanceof Cancelled)) forgetBusiness()
      throw failure
    }
  }

  const latestCategories = useLatestRequest()
  const {
    result: categories,
    error: categoryError,
    load: loadCategories,
  } = useLoad<GrainKind[]>(async () => latestCategories(foodTypes({ id: form.warehouseId }).then(listToShow)))

  function chooseDepot(id: number | string = ''): void {
    const depot = depots.value?.find((one) => sameId(one.id, id))
    form.name = form.warehouseName = depot?.name ?? ''
    form.warehouseId = depot ? String(depot.id) : ''
    if (form.graintype === 1) {
      Object.assign(form, { grainCategoryId: '', grainCategoryDesc: '' })
      categories.value = undefined
      if (depot) loadCategories()
    }
    isPassed = undefined
    // Until somebody tells whether the farmer may use it, it is the farmer who says yes.
    isGreenAllowed.value = !!depot
    form.greenChannel = ''
    greenAsked = askGreen()
  }

  function chooseCategory({ id, name }: GrainKind): void {
    Object.assign(form, { grainCategoryId: id, grainCategoryDesc: name })
    greenAsked = askGreen()
  }

  // ---- the green channel ----

  /** Whether the seller may use it at the chosen depot; unknown without an answer. */
  let isPassed: boolean | undefined
  /** Nobody has said that this grain can't go that way. */
  const isGreenAllowed = ref(false)
  const tips = shallowRef<GreenChannelTips>({})
  const latestGreen = useLatestRequest()
  let greenAsked: Promise<unknown> = Promise.resolve()

  function setGreen(open: boolean): void {
    isGreenAllowed.value = open
    form.greenChannel = String(open)
  }

  async function mayPass(): Promise<boolean> {
    const { warehouseId, graintype } = form
    const { data } = await mayUseGreen[graintype]({ userId: user.userInfo.userId ?? '', warehouseId })
    // The answer may be a text.
    return String(data) === 'true'
  }

  /** Whether the seller may use it is asked once for each depot, and how much may come that way for each grain there. */
  async function askGreen(): Promise<void> {
    const { grainCategoryId, graintype, warehouseId } = form
    // Tips of another grain don't tell how much of this one may come.
    tips.value = {}
    if (!warehouseId) return latestGreen(Promise.resolve())
    const hasTips = graintype === 1 && grainCategoryId !== ''
    const [allowed, answer] = await latestGreen(
      Promise.all([isPassed ?? mayPass(), hasTips ? getTips({ grainCategoryId, graintype, warehouseId }).then(recordOrNull) : null]),
    )
    isPassed = allowed
    if (allowed && answer && answer.code !== '0003') tips.value = answer
    const green = greenByTips(answer ?? {}, allowed, Number(jin.value))
    // A yes stays unless it can't be, and so does the no of whoever could have said yes.
    const isDeclined = form.greenChannel === 'false' && isGreenAllowed.value
    if (green === false || !form.greenChannel || (green && !isDeclined)) setGreen(green ?? true)
  }

  // ---- how much ----

  /** Only the other box is written: a number that is still being typed stays as it is. */
  const jin = ref('')

  function setJin(text: string): void {
    jin.value = text
    form.grainWeight = text && String(div(text, JIN))
    weigh()
  }

  function setTonnes(text: string): void {
    form.grainWeight = text
    jin.value = text && String(mul(text, JIN))
    weigh()
  }

  /** What is more than the green channel still takes goes the usual way. */
  function weigh(): void {
    const { greenQuotaRatio, greenInCompleted } = tips.value
    if (greenQuotaRatio) setGreen(Number(jin.value) <= (greenInCompleted ?? Infinity))
  }

  const limit = shallowRef<ReturnedLimit | null>()
  const latestLimit = useLatestRequest()
  let limitAsked: Promise<unknown> = Promise.resolve()
  /** Whoever has been told that nobody answers, and taps again, goes on without it: the backend looks at it too. */
  let mayLackLimit = false

  async function askLimit(): Promise<void> {
    const { booknum, graintype, warehouseId, grainCategoryId, grainCategoryDesc } = form
    const { userId: farmerId } = user.userInfo
    const isKnown = farmerId && warehouseId && grainCategoryId !== '' && grainCategoryDesc && (graintype === 1 || booknum)
    const question = {
      farmerId: farmerId ?? '',
      warehouseId,
      orderNo: booknum,
      grainType: graintype,
      grainCategoryId,
      grainCategoryName: grainCategoryDesc,
    }
    limit.value = undefined
    const reply = await latestLimit(isKnown && graintype !== 3 ? getReturnedLimit(question) : Promise.resolve(undefined))
    limit.value = reply && recordOrNull(reply)
  }
  watch(
    () => [form.booknum, form.graintype, form.warehouseId, form.grainCategoryId, form.grainCategoryDesc],
    () => {
      mayLackLimit = false
      limitAsked = askLimit()
    },
  )

  async function limitSettled(): Promise<void> {
    try {
      await limitAsked.catch(askLimit)
    } catch (failure) {
      if (!(failure instanceof NoAnswer)) throw failure
      if (mayLackLimit) return
      mayLackLimit = true
      throw new UserError('暂时查不到您还能回多少粮。再点一次“提交”，查不到也会继续预约', { cause: failure })
    }
  }

  /** How much may be brought, and which way, may still be on its way, or lost there: then it is asked for once more. */
  async function settled(): Promise<void> {
    await limitSettled()
    if (form.greenChannel !== 'true') return
    await greenAsked.catch(askGreen).catch((failure) => {
      if (!(failure instanceof NoAnswer)) throw failure
      throw new UserError('暂时查不到您能不能走绿色通道，请稍后再试，或选“否”再提交', { cause: failure })
    })
    if (form.greenChannel !== 'true') throw new UserError('本次送粮不能走绿色通道，已改为“否”，请确认后再提交')
  }

  return {
    form,
    load,
    modes,
    businesses,
    depots,
    depotError,
    loadDepots,
    categories,
    categoryError,
    loadCategories,
    isGreenAllowed,
    jin,
    limit,
    chooseMode,
    chooseBusiness,
    chooseDepot,
    chooseCategory,
    setJin,
    setTonnes,
    settled,
  }
}
