// The state of the reservation form: the available options, and what changes in the form when the seller selects one.
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { getTips } from '@/api/basics'
import type { GreenChannelQuota } from '@/api/basics'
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
import type { BookingForm, BookingKind, CooperationProtocol, DeliverableOrder, GrainKind, DeliveryLimit } from '@/api/reservation'
import { useLatestRequest } from '@/composables/useLatestRequest'
import { useLoad } from '@/composables/useLoad'
import { useUserStore } from '@/store/user.store'
import { Cancelled } from '@/utils/cancelled'
import { div, mul } from '@/utils/decimal'
import { withSpinner } from '@/utils/feedback'
import { listOrEmpty, listToShow, recordOrNull, recordToShow } from '@/utils/replies'
import { NoResponse } from '@/utils/noResponse'
import { sameId } from '@/utils/sameId'
import { UserError } from '@/utils/userError'
import { canUseGreenChannel } from './greenRule'
import { emptyForm } from './reservation'

/** The agreement under which the grain is sold: an order, or a cooperation agreement with the grain bank (protocol). */
type SaleAgreement = Partial<DeliverableOrder & CooperationProtocol> & { orderNo: string }

interface DepotOption {
  id: number | string
  name: string
}

/** What the selected order or cooperation agreement presets in the form. */
interface AgreementPresets {
  formFields: Partial<BookingForm>
  /** The company that receives the grain. */
  companyId: string
  /** The agreed depot, if there is one. */
  depot?: DepotOption
}

const JIN_PER_TONNE = 2000
const filterOpenDepots = (depots: Depot[]) => depots.filter(({ status }) => String(status) === '1')
/** Requests that check whether the seller may use the green channel, by `graintype`. */
const greenChannelRequests = { 1: getPassed, 2: getPassedGrain, 3: getPassedBankGrain }

export function useReservation() {
  const user = useUserStore()
  const form = reactive(emptyForm())

  // ---- available orders, cooperation agreements and depots ----

  const orders = shallowRef<SaleAgreement[]>([])
  const protocols = shallowRef<SaleAgreement[]>([])
  const { result: allDepots, error: depotError, load: loadDepots } = useLoad(async () => filterOpenDepots(listToShow(await libraryPoint())))

  async function load(): Promise<void> {
    const [{ mobile = '' }, ownOrders, ownProtocols] = await Promise.all([
      user.awaitUserInfo(),
      queryOrderInfo().then(listOrEmpty),
      queryCooperationProtocol().then(listOrEmpty),
      loadDepots(),
    ])
    form.mobile ||= mobile
    orders.value = ownOrders
    protocols.value = ownProtocols.map((protocol) => ({ ...protocol, orderNo: protocol.protocolCode }))
    chooseMode(orders.value.length ? 2 : protocols.value.length ? 3 : 1)
  }

  const modes = computed(() => ([1, 2, 3] as const).filter((mode) => mode === 1 || [orders, protocols][mode - 2].value.length))
  const agreements = computed(() => ({ 1: [], 2: orders.value, 3: protocols.value })[form.graintype])

  // ---- kind of sale, order and depot ----

  const agreementDepots = shallowRef<DepotOption[]>([])
  const depots = computed<DepotOption[] | undefined>(() => (form.graintype === 1 ? allDepots.value : agreementDepots.value))
  const awaitLatestAgreement = useLatestRequest()

  function chooseMode(mode: BookingKind): void {
    form.graintype = mode
    clearAgreement()
  }

  function clearAgreement(): void {
    // Ignore a pending response: it belongs to the previous choice.
    awaitLatestAgreement(Promise.resolve())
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
    agreementDepots.value = []
    chooseDepot()
  }

  async function fetchCompanyDepots(companyId: string): Promise<Depot[]> {
    if (!companyId) return []
    return recordOrNull(await libraryPointPing({ companyId, page: { pageNo: 1, pageSize: 1024 } }))?.list ?? []
  }

  async function fetchOrderPresets({ orderNo, settlementMethodCode }: SaleAgreement): Promise<AgreementPresets> {
    const order = recordToShow(await getPassData({ orderNo }))
    const { grainCategoryId, grainCategoryName: grainCategoryDesc, grainReturn, performanceYield, orderPlantingList } = order
    const seedType = orderPlantingList?.[0]?.cropCategoryName ?? ''
    return {
      formFields: { payType: settlementMethodCode ?? '', grainCategoryId, grainCategoryDesc, seedType, grainReturn, performanceYield },
      companyId: order.companyId,
      depot: { id: order.warehouseId, name: order.warehouseName },
    }
  }

  async function fetchProtocolPresets({ orderNo: protocolCode }: SaleAgreement): Promise<AgreementPresets> {
    const { grainVariety: grainCategoryDesc, grainThird: seedType, platformId } = recordToShow(await getPassBankData({ protocolCode }))
    return { formFields: { grainCategoryId: 0, grainCategoryDesc, seedType, platformId }, companyId: platformId }
  }

  /** Selects an order or a cooperation agreement, and fills in its grain and its depots. */
  async function chooseAgreement(orderNo: string): Promise<void> {
    const agreement = agreements.value.find((option) => option.orderNo === orderNo)
    clearAgreement()
    if (!agreement) return
    form.booknum = orderNo
    form.companyId = agreement.platformId || agreement.companyId || ''
    try {
      const fetchPresets = async () => {
        const presets = await (form.graintype === 2 ? fetchOrderPresets(agreement) : fetchProtocolPresets(agreement))
        return { ...presets, listedDepots: await fetchCompanyDepots(presets.companyId || form.companyId!) }
      }
      const { formFields, companyId, depot, listedDepots } = await awaitLatestAgreement(withSpinner(fetchPresets))
      Object.assign(form, formFields, { companyId: form.companyId || companyId || '' })
      // Offer the agreed depot even if the list doesn't contain it. If the list contains it, offer it only if it is open.
      const isListed = !depot?.name || listedDepots.some(({ id }) => sameId(id, depot.id))
      agreementDepots.value = [...(isListed ? [] : [depot]), ...filterOpenDepots(listedDepots)]
      chooseDepot(depot?.id)
    } catch (failure) {
      // Deselect the order, because it can't be booked without its data. The seller can select it again.
      if (!(failure instanceof Cancelled)) clearAgreement()
      throw failure
    }
  }

  const awaitLatestCategories = useLatestRequest()
  const {
    result: categories,
    error: categoryError,
    load: loadCategories,
  } = useLoad<GrainKind[]>(async () => awaitLatestCategories(foodTypes({ id: form.warehouseId }).then(listToShow)))

  function chooseDepot(id: number | string = ''): void {
    const depot = depots.value?.find((option) => sameId(option.id, id))
    form.name = form.warehouseName = depot?.name ?? ''
    form.warehouseId = depot ? String(depot.id) : ''
    if (form.graintype === 1) {
      Object.assign(form, { grainCategoryId: '', grainCategoryDesc: '' })
      categories.value = undefined
      if (depot) loadCategories()
    }
    hasGreenPermission = undefined
    // The seller can choose the green channel until the backend has refused it.
    canChooseGreen.value = !!depot
    form.greenChannel = ''
    greenChannelCheck = checkGreenChannel()
  }

  function chooseCategory({ id, name }: GrainKind): void {
    Object.assign(form, { grainCategoryId: id, grainCategoryDesc: name })
    greenChannelCheck = checkGreenChannel()
  }

  // ---- the green channel ----

  /** Whether the seller may use the green channel at the selected depot; undefined until the backend responds. */
  let hasGreenPermission: boolean | undefined
  /** Whether the seller can choose the green channel. False if the selected depot, grain or quantity doesn't allow it. */
  const canChooseGreen = ref(false)
  const greenQuota = shallowRef<GreenChannelQuota>({})
  const awaitLatestGreenCheck = useLatestRequest()
  let greenChannelCheck: Promise<unknown> = Promise.resolve()

  function presetGreenChannel(isPossible: boolean): void {
    canChooseGreen.value = isPossible
    form.greenChannel = String(isPossible)
  }

  async function fetchGreenPermission(): Promise<boolean> {
    const { warehouseId, graintype } = form
    const { data } = await greenChannelRequests[graintype]({ userId: user.userInfo.userId ?? '', warehouseId })
    // The backend sends a boolean, or the text "true" or "false".
    return String(data) === 'true'
  }

  /** Checks whether the seller may use the green channel: the permission for each depot, and the remaining quota for each grain. */
  async function checkGreenChannel(): Promise<void> {
    const { grainCategoryId, graintype, warehouseId } = form
    // Clear the green channel quota of the previous grain.
    greenQuota.value = {}
    if (!warehouseId) return awaitLatestGreenCheck(Promise.resolve())
    const needsQuota = graintype === 1 && grainCategoryId !== ''
    const [hasPermission, newQuota] = await awaitLatestGreenCheck(
      Promise.all([
        hasGreenPermission ?? fetchGreenPermission(),
        needsQuota ? getTips({ grainCategoryId, graintype, warehouseId }).then(recordOrNull) : null,
      ]),
    )
    hasGreenPermission = hasPermission
    if (hasPermission && newQuota && newQuota.code !== '0003') greenQuota.value = newQuota
    const isGreenPossible = canUseGreenChannel(newQuota ?? {}, hasPermission, Number(weightInJin.value))
    // Select "no" if the green channel is impossible, and "yes" if it is possible, unless the seller has declined it.
    const isDeclined = form.greenChannel === 'false' && canChooseGreen.value
    if (isGreenPossible === false || !form.greenChannel || (isGreenPossible && !isDeclined)) presetGreenChannel(isGreenPossible ?? true)
  }

  // ---- quantity ----

  /** The weight can be typed in jin or in tonnes. Each setter keeps the typed text and converts it for the other field. */
  const weightInJin = ref('')

  function setWeightInJin(text: string): void {
    weightInJin.value = text
    form.grainWeight = text && String(div(text, JIN_PER_TONNE))
    updateGreenChannel()
  }

  function setWeightInTonnes(text: string): void {
    form.grainWeight = text
    weightInJin.value = text && String(mul(text, JIN_PER_TONNE))
    updateGreenChannel()
  }

  /** Allows the green channel only for a weight within the remaining quota. */
  function updateGreenChannel(): void {
    const { greenQuotaRatio, greenInCompleted } = greenQuota.value
    if (greenQuotaRatio) presetGreenChannel(Number(weightInJin.value) <= (greenInCompleted ?? Infinity))
  }

  const limit = shallowRef<DeliveryLimit | null>()
  const awaitLatestLimit = useLatestRequest()
  let limitRequest: Promise<unknown> = Promise.resolve()
  /** True after loading the limit has failed. The seller can then submit without it, because the backend checks the limit too. */
  let canSkipLimit = false

  async function fetchLimit(): Promise<void> {
    const { booknum, graintype, warehouseId, grainCategoryId, grainCategoryDesc } = form
    const { userId: farmerId } = user.userInfo
    const isComplete = farmerId && warehouseId && grainCategoryId !== '' && grainCategoryDesc && (graintype === 1 || booknum)
    const request = {
      farmerId: farmerId ?? '',
      warehouseId,
      orderNo: booknum,
      grainType: graintype,
      grainCategoryId,
      grainCategoryName: grainCategoryDesc,
    }
    limit.value = undefined
    const reply = await awaitLatestLimit(isComplete && graintype !== 3 ? getReturnedLimit(request) : Promise.resolve(undefined))
    limit.value = reply && recordOrNull(reply)
  }
  watch(
    () => [form.booknum, form.graintype, form.warehouseId, form.grainCategoryId, form.grainCategoryDesc],
    () => {
      canSkipLimit = false
      limitRequest = fetchLimit()
    },
  )

  async function awaitLimit(): Promise<void> {
    try {
      await limitRequest.catch(fetchLimit)
    } catch (failure) {
      if (!(failure instanceof NoResponse)) throw failure
      if (canSkipLimit) return
      canSkipLimit = true
      throw new UserError('暂时查不到您还能回多少粮。再点一次“提交”，查不到也会继续预约', { cause: failure })
    }
  }

  /** Waits for the delivery limit and for the check of the green channel. Retries failed requests. */
  async function awaitQuotaChecks(): Promise<void> {
    await awaitLimit()
    if (form.greenChannel !== 'true') return
    await greenChannelCheck.catch(checkGreenChannel).catch((failure) => {
      if (!(failure instanceof NoResponse)) throw failure
      throw new UserError('暂时查不到您能不能走绿色通道，请稍后再试，或选“否”再提交', { cause: failure })
    })
    if (form.greenChannel !== 'true') throw new UserError('本次送粮不能走绿色通道，已改为“否”，请确认后再提交')
  }

  return {
    form,
    load,
    modes,
    agreements,
    depots,
    depotError,
    loadDepots,
    categories,
    categoryError,
    loadCategories,
    canChooseGreen,
    weightInJin,
    limit,
    chooseMode,
    chooseAgreement,
    chooseDepot,
    chooseCategory,
    setWeightInJin,
    setWeightInTonnes,
    awaitQuotaChecks,
  }
}
