// @vitest-environment node
// Simulates a seller who uses the app's functions in random order, some of them twice or too late, and checks the rules after
// each step. A failure message contains the seed; on the same day, `SEED=… npx vitest run sandbox/trade/rules` repeats the run.
import { expect, test, vi } from 'vitest'
import { add, sub } from '@/utils/decimal'
import { readToken, getUser } from '../core'
import { listOrderRules } from '../data/orderRules'
import { runPendingSteps, post, signIn, signAtAddress, useFixedClock } from '../testClient'
import type { ApiResponse, TestUser } from '../testClient'
import { findBrokenRules } from './rules'
import { findContradictions } from './contradictions'
import { getSalesData } from './salesData'

useFixedClock()

const orderPath = 'order-center/api/order'
const personalSalePath = 'order-center/api/grain/personalSale'
const advancesPath = 'order-center/api/grain/personalPreSale'
const billingPath = 'order-center/api/orderBilling'
const grainControlPath = 'order-center/api/grain/control'
const saleBookPath = 'order-center/api/grain/saleBook'
const autumnOrderPath = 'order-center/api/autumnOrder'
const inquiryPath = `${orderPath}/futures/options/inquiry`

/** A random number generator that returns the same numbers for the same seed. */
function createRandom(seed: number): () => number {
  // The state must stay a whole number below 2^32. The product then stays under 2^53 and is exact
  // in a double, so a seed gives the same sequence on each machine.
  let state = seed
  return () => {
    // For seed 3 the first state is 3 * 1,664,525 + 1,013,904,223 = 1,018,897,798, which returns
    // about 0.237. Results are at least 0 and below 1, so an index computed from them can't pass
    // the end of a list.
    state = (state * 1_664_525 + 1_013_904_223) % 4_294_967_296
    return state / 4_294_967_296
  }
}

/**
 * The fields of a listed contract that the steps read. `type` decides which requests fit: `buy`
 * and `price` branch on it. The steps treat `showStatus` 1 as open for signing or cancelling, and
 * 3 or 4 as active.
 */
interface Row {
  id: string
  contractNumber: string
  type: number
  status: number
  showStatus: number
  showSettlementButton: string
  pendingPaymentDepositAmount: number
  chooseContract?: boolean
  contractCode?: string
  grainAttribute: string
  storageLocation: string
  notBuyIncreasesQuantity: number
  renewalIncreasesQuantity: number
  /**
   * The add-ons bought for this contract. `sign` and `subsidy` look for status 1, `price` for
   * status 3.
   */
  summerOrderIncreasesApiDTOList: {
    id: string
    contractNumber: string
    status: number
    pricingNumber?: string
    firstPurchaseFlag?: number
  }[]
  basisDelayApplyDTO?: { id: string; status: number }
}

/**
 * Each step fetches the seller's current data, picks something from it at random and sends a
 * request. All choices draw from the one `random` function, so adding, removing or reordering a
 * single draw changes everything that follows for a given seed.
 */
class SimulatedSeller {
  /** Addresses of signing pages that were opened. */
  private openSigningPages: string[] = []
  /** Names of the steps that got a successful response. */
  readonly succeeded = new Set<string>()
  /** The last requests. The step "repeatRequest" repeats one of them, like a user who taps twice or returns to an old page. */
  private recentRequests: [path: string, body: object][] = []

  constructor(
    readonly person: TestUser,
    private random: () => number,
  ) {}

  /**
   * An arrow property rather than a method, because `compareCounters` destructures it and the
   * tests pass it on by itself. It returns the data without looking at the response code, and its
   * requests aren't kept for repetition.
   */
  fetchData = async (path: string, body: object = {}) => (await post(path, body, this.person)).data
  /** Sends a request that the backend may refuse, so it returns the whole response. */
  private submit = (path: string, body: object = {}): Promise<ApiResponse> => {
    // Stored before sending, so the newest request is at index 0 when `expectAcceptance` prints
    // it. Refused requests are kept too; the ninth pushes out the oldest.
    this.recentRequests = [[path, body] as [string, object], ...this.recentRequests].slice(0, 8)
    return post(path, body, this.person)
  }
  /**
   * Gives undefined for an empty or undefined list, and still uses up one random number. Callers
   * repeat a value to make it likelier: in [30, 30, a, b] the 30 comes up half the time.
   */
  private pickOne = <T>(list: T[] = []): T | undefined => list[Math.floor(this.random() * list.length)]
  /**
   * Takes each item with a chance of 60% and keeps the order. If chance selects nothing, the first
   * item is used, so the result is empty only when the list is.
   */
  private pickSome = <T>(list: T[] = []): T[] => {
    const selected = list.filter(() => this.random() < 0.6)
    return selected.length ? selected : list.slice(0, 1)
  }
  private fetchContracts = async (...kinds: number[]): Promise<Row[]> =>
    (await this.fetchData('order-center/api/summerorder/querySummerOrderList')).list.filter(({ type }: Row) => kinds.includes(type))
  /**
   * Undefined if the seller has no active contract of these kinds. Steps then return undefined,
   * and `step` tries another one.
   */
  private pickActiveContract = async (...kinds: number[]) =>
    this.pickOne((await this.fetchContracts(...kinds)).filter(({ showStatus }) => showStatus === 3 || showStatus === 4))

  /** Requests a price quote for an add-on, and waits for it. */
  private async quote(grain: string): Promise<object> {
    // The calls build on each other: the code selects the configurations, the chosen configuration
    // goes into the price request, and the id from that request fetches the answer.
    const [underlyingCode] = await this.fetchData(`${inquiryPath}/queryUnderlyingCodeListByGrainTypeName`, { grainTypeName: grain })
    const config = this.pickOne<object>(await this.fetchData(`${inquiryPath}/queryConfigs`, { underlyingCode }))
    const basePrice = grain === '玉米' ? 2270 : 4110
    const deliveryId = await this.fetchData(`${inquiryPath}/sendFixPriceRequest`, { ...config, basePrice })
    // Moves the test's clock on by two seconds instead of really waiting, so each quote also makes
    // the simulated time later.
    vi.setSystemTime(Date.now() + 2000)
    // Later parts win where names are equal: the answer to the quote may replace values of the
    // configuration or the base price, but `deliveryId` stays the one that was requested.
    return { ...config, basePrice, ...(await this.fetchData(`${inquiryPath}/queryFixPrice`, { deliveryId })), deliveryId }
  }

  /**
   * Expects the response to a signing request, with the page's address as its data. The address is
   * stored before the decision to sign, so the 20% that are left open, and also the signed ones,
   * stay available to `signLate`. A refusal becomes undefined, which `step` treats as nothing
   * done.
   */
  private async signSometimes({ code, data }: ApiResponse): Promise<ApiResponse | undefined> {
    if (code !== '10000') return undefined
    this.openSigningPages.push(data)
    if (this.random() < 0.8) await signAtAddress(data)
    return { code, data, message: '' }
  }

  /** Accepts or declines the subsidy for a bought add-on, and signs it. Sometimes the user leaves before that. */
  private async signPurchase(response: ApiResponse): Promise<ApiResponse> {
    // The data is either an object with an id or the id itself, depending on the request that was
    // sent.
    const ossId = response.data?.id ?? response.data
    // The purchase response is returned whatever happens to the subsidy and the signature, so the
    // step counts as succeeded once the purchase is accepted. The random number is drawn only for
    // accepted purchases.
    if (response.code !== '10000' || this.random() < 0.3) return response
    await this.submit(`${orderPath}/score/${this.random() < 0.7 ? 'confirm' : 'cancel'}OrderScore/${ossId}`)
    await this.signSometimes(await this.submit(`${billingPath}/confirmSign`, { ossId }))
    return response
  }

  /** Checks that the backend accepted the request if it had offered this option, and refused it otherwise. */
  private expectAcceptance(response: ApiResponse, isOffered: boolean): ApiResponse {
    // Fails in both directions: when an offered action is refused and when a request over the
    // limit is accepted. Call it before sending anything else, because the message shows the
    // newest request as the one at fault.
    expect(response.code === '10000', `${response.message} (${JSON.stringify(this.recentRequests[0])})`).toBe(isOffered)
    return response
  }

  /**
   * Selects loads of a single depot and a single kind of grain, since the settlement requests name
   * one of each. Gives undefined if the seller has no loads waiting for a choice.
   */
  private chooseLoads = async () => {
    const { storeLocation } = await this.fetchData(`${personalSalePath}/iWannaSettlement`)
    const depot = this.pickOne<{
      storeLocation: string
      grainResult: { grainType: string; detail: { code: string; pureWeight: number }[] }[]
    }>(storeLocation)
    const group = this.pickOne(depot?.grainResult)
    const loads = this.pickSome(group?.detail)
    return (
      depot &&
      group && {
        depot: depot.storeLocation,
        grain: group.grainType,
        codeList: loads.map(({ code }) => code),
        weight: loads.reduce((sum, load) => sum + load.pureWeight, 0),
      }
    )
  }

  /**
   * The keys are used as names in the log, in `succeeded` and in the last test. A new step must
   * therefore either succeed at least once with the default seeds or be listed in
   * `stepsWithoutResponse`. Returning undefined means that there was nothing to do.
   */
  steps: Record<string, () => Promise<ApiResponse | undefined>> = {
    waitHours: async () => {
      // Adds between zero and just under five hours. The clock only moves forward during a run.
      vi.setSystemTime(Date.now() + Math.floor(this.random() * 5 * 3_600_000))
      return undefined
    },
    runStaffSteps: async () => {
      await runPendingSteps(this.person.phone)
      return undefined
    },
    // Uses `post` directly, so a repetition doesn't enter the recent requests again. The response
    // is ignored because acceptance and refusal are both possible; the checks after the step show
    // whether the repetition did any harm.
    repeatRequest: async () => {
      const old = this.pickOne(this.recentRequests)
      if (old) await post(...old, this.person)
      return undefined
    },
    signLate: async () => {
      const address = this.pickOne(this.openSigningPages)
      if (address) await signAtAddress(address)
      return undefined
    },
    sign: async () => {
      const todo = await this.fetchData('order-center/api/summerorder/todo')
      const rows = await this.fetchContracts(1, 4, 5, 6, 7, 9)
      // Gathers the ids of everything that may wait for a signature: contracts, their add-ons, and
      // requests for a delay.
      const open = [
        ...rows.filter(({ showStatus }) => showStatus === 1).map(({ id }) => id),
        ...rows.flatMap((row) => row.summerOrderIncreasesApiDTOList.filter(({ status }) => status === 1).map(({ id }) => id)),
        ...rows.flatMap(({ basisDelayApplyDTO: delay }) => (delay?.status === 4 ? [delay.id] : [])),
      ]
      // The to-do entry can be missing or lack either number, so empty values are removed before
      // the choice. With nothing left, the step ends without a request.
      const ossId = this.pickOne([todo?.settlementSignWorkFlowId, todo?.advanceNo, ...open].filter(Boolean))
      return ossId && this.signSometimes(await this.submit(`${billingPath}/confirmSign`, { ossId }))
    },
    order: async () => {
      const rule = this.pickOne(listOrderRules('2301'))!
      // The quantity is 40, 60, 80 or 100.
      const body = {
        ruleId: rule.id,
        salesmanId: '1',
        orderMode: rule.orderMode,
        dryGrainExpectedDeliveryQty: 40 + Math.floor(this.random() * 4) * 20,
      }
      return this.submit(`${orderPath}/orderSubmit`, rule.isSummerFuturePrice ? { ...body, basisDiffConfigId: '901010' } : body)
    },
    cancel: async () => {
      const row = this.pickOne((await this.fetchContracts(1, 4, 5, 6, 7, 9)).filter(({ showStatus }) => showStatus === 1))
      return row && this.submit('order-center/api/orderUser/refuseOrCancel', { id: row.id })
    },
    book: async () => {
      const reply = await this.fetchData(`${grainControlPath}/init`)
      // The choice is undefined if all three lists are empty. The truck is then booked without a
      // contract, and the limit comes from the farmer's entry instead.
      const contract = this.pickOne([...reply.summerOrders, ...reply.autumnOrders, ...reply.cooperationProtocols])
      const [{ partnersLicenseNum: idCardNum, seasonDeliveryCode, companyId }] = reply.plantingInfo.farmerInfoList
      const [entry] = reply.plantingInfo.farmerInfoList
      const remainingTonnes = Number(contract ? contract.undeliveredQuantity : sub(entry.recycleLimit, entry.recycledTonnage))
      // For a fast-track autumn order any quantity must be accepted. `includes` compares by
      // identity, which works because the chosen contract is an element of the same reply.
      const isUnlimited = contract?.fastTrack === '1' && reply.autumnOrders.includes(contract)
      // With 60 tonnes remaining, 36 must be accepted, while 90 and 61 must be refused unless the
      // contract is unlimited. The repeated 36 makes the ordinary case come up half the time.
      const mount = this.pickOne([36, 36, 90, add(remainingTonnes, 1)])!
      const grainSaleBook = { farmerType: 1, grainType: contract ? '4' : '1', contractNo: contract?.orderNo ?? null, idCardNum, mobile: '' }
      const truck = { mobile: '13800000001', mount, seasonDeliveryCode, companyId, variety: '玉米', status: '1' }
      return this.expectAcceptance(
        await this.submit(`${grainControlPath}/save`, { grainSaleBook, grainSaleBookDetailList: [truck] }),
        isUnlimited || mount <= remainingTonnes,
      )
    },
    sell: async () => {
      // The seller has no order at some of these depots.
      const { depots, ...grain } = this.pickOne([
        { grainCategoryId: 5, grainCategoryDesc: '玉米', depots: [101, 103, 111] },
        { grainCategoryId: 9, grainCategoryDesc: '黄大豆', depots: [101, 102] },
      ])!
      const { orderFarmerDTOS } = await this.fetchData(`${saleBookPath}/getFarmerGrainReturn`)
      const orders: { orderNo: string }[] = orderFarmerDTOS.filter(
        (order: { grainCategoryName: string }) => order.grainCategoryName === grain.grainCategoryDesc,
      )
      // An empty order number means a sale without an order. That happens half the time, and also
      // when the seller has no order for the chosen grain. The limit, the depot and the request
      // below all depend on this value.
      const orderNo = this.random() < 0.5 ? (this.pickOne(orders)?.orderNo ?? '') : ''
      const { grainRemaining } = await this.fetchData(`${saleBookPath}/getReturnedLimit`, {
        grainType: orderNo ? 2 : 1,
        grainCategoryName: grain.grainCategoryDesc,
        orderNo,
      })
      // Dividing by 2000 puts the limit into the unit of `grainWeight`. A limit of 80,000 becomes
      // 40, so 30 and 40 must be accepted and 40.5 refused.
      const remainingTonnes = grainRemaining / 2000
      const grainWeight = this.pickOne([30, 30, remainingTonnes, remainingTonnes + 0.5])!
      // The grain of an order must go to the order's depot.
      const [offered] = await this.fetchData('order-center/admin/grain/saleWarehouse/getWarehouse', { grainTypeCode: 2, orderNo })
      const response = await this.submit(`${saleBookPath}/savePreGrainSaleBook`, {
        ...grain,
        grainWeight,
        pickupDate: '2099-01-02',
        warehouseId: orderNo ? offered.id : this.pickOne(depots),
        orderNo,
      })
      // The lower bound matters when nothing remains: the choice can then be a weight of 0, which
      // must be refused although it isn't over the limit.
      return this.expectAcceptance(response, grainWeight > 0 && grainWeight <= remainingTonnes)
    },
    drive: async () => {
      // Asks for the trucks of the same first farmer entry under which `book` registers them.
      const { list } = await this.fetchData(`${grainControlPath}/detail/list`, {
        idCard: [(await this.fetchData(`${grainControlPath}/init`)).plantingInfo.farmerInfoList[0].partnersLicenseNum],
        status: '2',
        page: { pageSize: 99 },
      })
      const truck = this.pickOne<{ id: string }>(list)
      return truck && this.submit(`${grainControlPath}/detail/update`, { id: truck.id, status: this.random() < 0.85 ? '3' : '5' })
    },

    chooseFutures: async () => {
      const loads = await this.chooseLoads()
      if (!loads) return undefined
      // The target must fit the depot and grain of the chosen loads, because its price and end
      // date are sent along with them.
      const target = this.pickOne<{ futuresTarget: string; basisDiff: number; effectEndDate: string }>(
        await this.fetchData('order-center/api/basisDiffConfig/queryBasisDiff', { warehouseName: loads.depot, variety: loads.grain }),
      )!
      const { limitMin, limitMax } = await this.fetchData(`${billingPath}/settlementMethod/queryGrainReturnLimit`, {
        codeList: loads.codeList,
      })
      // With limits of 30 and 50 the choices are 30, 30, 50 and 60, and only 60 must be refused.
      // The limits belong to exactly these loads, so both requests must send the same codes.
      const quantity = this.pickOne([limitMin, limitMin, limitMax, limitMax + 10])!
      const response = await this.submit(`${billingPath}/settlementMethod/futures`, {
        codeList: loads.codeList,
        warehouseName: loads.depot,
        contractedQuantity: String(quantity),
        contractCode: target.futuresTarget,
        contractPrice: target.basisDiff,
        deliveryDeadline: '2099-02-01 23:59:59',
        contractEffectEndDate: target.effectEndDate,
      })
      return this.expectAcceptance(response, quantity <= limitMax)
    },
    // Applies for the loads without a price quote, unlike `chooseListed`, which needs one in the
    // same request.
    chooseSecond: async () => {
      const loads = await this.chooseLoads()
      return (
        loads &&
        this.submit(`${autumnOrderPath}/settlementMethod/futuresRepricingApply`, {
          codeList: loads.codeList,
          contractNumber: '',
          grainCategory: loads.grain,
        })
      )
    },
    // Works from a contract of kind 7 that is still at status 0, not from loads. The quote is for
    // the contract's grain, and the list of codes stays empty.
    completeSecond: async () => {
      const row = this.pickOne((await this.fetchContracts(7)).filter(({ status, chooseContract }) => status === 0 && !chooseContract))
      return (
        row &&
        this.signPurchase(
          await this.submit(`${autumnOrderPath}/settlementMethod/futuresRepricingSettlementMethod`, {
            ...(await this.quote(row.grainAttribute)),
            id: row.id,
            codeList: [],
          }),
        )
      )
    },
    chooseListed: async () => {
      const loads = await this.chooseLoads()
      return (
        loads &&
        this.signPurchase(
          await this.submit(`${autumnOrderPath}/settlementMethod/stickerPrice`, {
            ...(await this.quote(loads.grain)),
            codeList: loads.codeList,
          }),
        )
      )
    },

    buy: async () => {
      const row = await this.pickActiveContract(1, 5, 9)
      if (!row) return undefined
      const contractNumber = row.contractNumber
      // Contracts of kind 5 get an add-on for chosen loads. The other two kinds get one for a
      // quantity, which has a limit that can be checked.
      if (row.type === 5) {
        const loads = this.pickSome<{ code: string }>(await this.fetchData(`${inquiryPath}/getVehicle`, { contractNumber }))
        return this.signPurchase(
          await this.submit(`${inquiryPath}/add`, {
            ...(await this.quote(row.grainAttribute)),
            contractNumber,
            codeList: loads.map(({ code }) => code),
          }),
        )
      }
      // Only kind 1 can ask for a renewal. The same flag goes into the limit query and the
      // purchase, so that the expected result is based on the right limit.
      const renewal = row.type === 1 && this.random() < 0.4
      const { limitMax } = await this.fetchData(`${orderPath}/futures/increases/queryQuantity`, { contractNumber, renewal })
      // Sometimes request more than the limit, which must be refused.
      const inquiryQuantity = this.pickOne([20, limitMax, limitMax + 10])!
      // With a limit of 50 and no deposit due, 20 and 50 must be accepted and 60 refused. With a
      // limit of 0 all three choices fail, and an unpaid deposit blocks any quantity. Acceptance
      // is checked first, because `signPurchase` sends further requests.
      return this.signPurchase(
        this.expectAcceptance(
          await this.submit(`${orderPath}/futures/increases/inquiry/add`, {
            ...(await this.quote(row.grainAttribute)),
            contractNumber,
            inquiryQuantity,
            renewal,
          }),
          inquiryQuantity > 0 && inquiryQuantity <= limitMax && !row.pendingPaymentDepositAmount,
        ),
      )
    },
    renewSecond: async () => {
      const row = await this.pickActiveContract(7)
      if (!row) return undefined
      const loads = this.pickSome<{ entryRegistrationNumber: string }>(
        await this.fetchData(`${autumnOrderPath}/futuresSecondPoint/renewal/getVehicle`, { contractNumber: row.contractNumber }),
      )
      const codeList = loads.map((load) => load.entryRegistrationNumber)
      // The quote is requested only if there are loads, so a contract without any neither sends a
      // request nor moves the clock.
      return loads.length
        ? this.submit(`${autumnOrderPath}/futuresSecondPoint/renewalContract`, {
            ...(await this.quote(row.grainAttribute)),
            contractNumber: row.contractNumber,
            codeList,
          })
        : undefined
    },
    subsidy: async () => {
      // Finds add-ons whose buyer left `signPurchase` early, among others. This step only decides
      // about the subsidy; `sign` collects add-ons of the same status for the signature.
      const bought = (await this.fetchContracts(1, 5, 6, 7, 9)).flatMap((row) =>
        row.summerOrderIncreasesApiDTOList.filter(({ status }) => status === 1),
      )
      const addOn = this.pickOne(bought)
      return addOn && this.submit(`${orderPath}/score/${this.random() < 0.7 ? 'confirm' : 'cancel'}OrderScore/${addOn.id}`)
    },

    price: async () => {
      const row = await this.pickActiveContract(1, 5, 6, 7, 9)
      if (!row) return undefined
      const associatedContractNumber = row.contractNumber
      // Normal prices run from this value to 199 above it, so from 2200 to 2399 for 玉米.
      const lowestPrice = row.grainAttribute === '玉米' ? 2200 : 4040
      // Sometimes send a price that the exchange doesn't accept.
      const pricingPrice = String(this.random() < 0.1 ? 99_999 : lowestPrice + Math.floor(this.random() * 200))
      // Kind 6 locks its price by contract number alone, so the price drawn above isn't sent.
      if (row.type === 6) return this.submit(`${billingPath}/secondaryBargainingLockPrice`, { contractNumber: associatedContractNumber })
      const addOn = this.pickOne(row.summerOrderIncreasesApiDTOList.filter(({ status }) => status === 3))
      if (row.type === 5) {
        const loads = await this.fetchData(`${orderPath}/futures/getCarDetailByPriceNumber`, { associatedContractNumber, statusList: [2] })
        // Draws from loads that have no price protection or whose indicator is '2'. If A and B
        // share a protection and C has none, drawing A and C sends A, B and C in 80% of cases, and
        // just A and C otherwise.
        const randomLoads = this.pickSome<{ entryRegistrationNumber: string; trovellApplicationNumber?: string; trovellIndicator: string }>(
          loads.filter(
            (load: { trovellApplicationNumber?: string; trovellIndicator: string }) =>
              !load.trovellApplicationNumber || load.trovellIndicator === '2',
          ),
        )
        // The app always selects all loads of one price protection together. Sometimes send an incomplete selection.
        const selectedLoads =
          this.random() < 0.2
            ? randomLoads
            : loads.filter(
                (load: (typeof randomLoads)[0]) =>
                  randomLoads.includes(load) ||
                  (load.trovellApplicationNumber &&
                    randomLoads.some((randomLoad) => randomLoad.trovellApplicationNumber === load.trovellApplicationNumber)),
              )
        return this.submit(`${orderPath}/pricing/applyFuturesPricing`, {
          associatedContractNumber,
          pricingPrice,
          codeList: selectedLoads.map((load: (typeof randomLoads)[0]) => load.entryRegistrationNumber),
        })
      }
      if (row.type === 9) {
        const parts = this.pickSome<{ type: string; deliveryNo: string; contractNo: string; quantity: number }>(
          await this.fetchData(`${orderPath}/futures/summerFutures/getPricingList/${associatedContractNumber}`),
        )
        // Only parts of type '3' may be priced with another quantity than their own: 25, the full
        // quantity, or 5 more than there is. The backend may refuse such a request, so the
        // response isn't checked against an expectation.
        const summerFutureReq = parts.map(({ type, deliveryNo, quantity }) => ({
          associatedContractNumber,
          associatedDeliveryNumber: deliveryNo || null,
          pricingPrice,
          pricingQuantity: type === '3' ? this.pickOne([25, quantity, quantity + 5]) : quantity,
        }))
        return parts.length
          ? this.submit(`${orderPath}/pricing/applyFuturesPricing`, { associatedContractNumber, summerFutureReq })
          : undefined
      }
      // Kinds 1 and 7 remain here. Their price applies to one add-on, which is named by its own
      // contract number next to that of the main contract.
      return (
        addOn &&
        this.submit(`${orderPath}/pricing/applyFuturesPricing`, {
          associatedContractNumber,
          associatedDeliveryNumber: addOn.contractNumber,
          pricingPrice,
        })
      )
    },
    reprice: async () => {
      const lists = (await this.fetchContracts(1, 5, 7, 9)).map(({ contractNumber }) =>
        this.fetchData(`${orderPath}/pricing/getPriceListByContractNo`, { contractNumber, statusList: 1 }),
      )
      const pricing = this.pickOne<{ pricingNumber: string }>((await Promise.all(lists)).flat())
      // Cancelling is listed twice and so comes up half the time. The same body serves all three
      // requests, so a cancellation carries a price too.
      const what = this.pickOne(['updateFuturesPricing', 'cancelFuturesPricing', 'cancelFuturesPricing', 'confirmFuturesPricing'])
      return pricing && this.submit(`${orderPath}/pricing/${what}`, { pricingNumber: pricing.pricingNumber, pricingPrice: '2291' })
    },
    lock: async () => {
      // The same query is used in `compareCounters`, where its number of loads must equal the
      // counter `waitPointPrice`.
      const { storeLocation } = await this.fetchData(`${personalSalePath}/getSettlementInfo`, { settlementType: 2, status: 2 })
      const codeList = listCodes(storeLocation)
      return codeList.length
        ? this.submit(`${billingPath}/quotedPriceBargainingLockPrice`, { codeList: this.pickSome(codeList) })
        : undefined
    },
    delay: async () => {
      const row = await this.pickActiveContract(5)
      return row && this.submit('order-center/api/basisDelayApply/saveOrUpdate', { contractNumber: row.contractNumber })
    },
    advance: async () => {
      const row = await this.pickActiveContract(4, 5, 6, 7)
      // Without a contract the empty object makes `list` fall back to an empty array, and the
      // check below ends the step.
      const { list = [] } = row ? await this.fetchData(`${advancesPath}/getPreSettlementPop/${row.contractNumber}`) : {}
      const codes = this.pickSome<{ entryRegistrationNumber: string }>(list).map((load) => load.entryRegistrationNumber)
      if (!row || !codes.length) return undefined
      const { data: ossid } = await this.submit(`${advancesPath}/saveSettlementReceipt`, { codes, contractNum: row.contractNumber })
      // The receipt must be saved first, because its id is needed here together with the same
      // loads. Half the time the user stops after this request; otherwise `signSometimes` signs in
      // 80% of cases, so about 40% of accepted requests are signed at once.
      const applied = await this.submit(`${advancesPath}/preSettleEsgin`, { codes, ossid })
      return this.random() < 0.5 ? applied : this.signSometimes(applied)
    },

    settle: async () => {
      const row = this.pickOne(
        (await this.fetchContracts(1, 5, 6, 7, 9)).filter(({ showSettlementButton }) => showSettlementButton === '1'),
      )
      // Must come before the sheets are fetched, so that they are read after the renewed quantity
      // has been submitted for settlement.
      if (row?.renewalIncreasesQuantity) await this.submit(`${autumnOrderPath}/settlementMethod/configSettlement/${row.id}`)
      const sheets =
        row && (await this.fetchData(`${orderPath}/pricing/getSettlementListByContractNo`, { contractNumber: row.contractNumber }))
      return row && this.confirm(sheets.map((sheet: { entryRegistrationNumber: string }) => sheet.entryRegistrationNumber))
    },
    settleListed: async () => {
      const { storeLocation } = await this.fetchData(`${personalSalePath}/getSettlementInfo`, {
        settlementType: this.random() < 0.5 ? 1 : 2,
        status: 1,
      })
      // Keeps only loads whose confirmation status is 1, because `confirm` expects the backend to
      // accept each code that it gets.
      const codes = listCodes(storeLocation, 1)
      return codes.length ? this.confirm(this.pickSome(codes)) : undefined
    },
    settleBooked: async () => {
      // The data contains a JSON string, which needs its own parsing.
      const { settlementList } = JSON.parse((await this.fetchData(`${grainControlPath}/settlement/list`, { state: 2 })).data)
      const loads = this.pickSome<{ settlementCode: string }>(settlementList)
      return loads.length
        ? this.expectAcceptance(
            await this.submit(
              `${grainControlPath}/sendSettleInfo`,
              loads.map(({ settlementCode }) => ({ settlementCode })),
            ),
            true,
          )
        : undefined
    },
  }

  private async confirm(codeList: string[]): Promise<ApiResponse | undefined> {
    // Callers pass only loads that the backend has just offered for confirmation, so a refusal
    // here fails the test. The id in the response is what gets signed next.
    const { data: ossId } = this.expectAcceptance(await this.submit(`${billingPath}/confirmSettlement`, { codeList }), true)
    return this.signSometimes(await this.submit(`${billingPath}/confirmSign`, { ossId }))
  }

  /** Runs a random step. Steps that haven't succeeded yet are preferred. Tries again if a step has nothing to do. */
  step = async (): Promise<{ name: string; response?: ApiResponse }> => {
    for (let tries = 1; ; tries++) {
      const names = Object.keys(this.steps)
      const untried = names.filter((name) => !this.succeeded.has(name) && !stepsWithoutResponse.includes(name))
      // A quarter of the picks are steps without a response. The rest is split evenly between
      // steps that haven't succeeded yet and the full list, so 37.5% each. Once everything has
      // succeeded, the full list gets the whole 75% and the second random number isn't drawn.
      const name = this.pickOne(this.random() < 0.25 ? stepsWithoutResponse : untried.length && this.random() < 0.5 ? untried : names)!
      const response = await this.steps[name]()
      if (response?.code === '10000') this.succeeded.add(name)
      // A refused request also ends the search, since it did something that can be checked. After
      // ten tries without a response the name of the last step is returned alone, so a seller with
      // nothing to do can't cause an endless loop.
      if (response || stepsWithoutResponse.includes(name) || tries > 9) return { name, response }
    }
  }
}

/** These steps have no response that a test could check. */
const stepsWithoutResponse = ['waitHours', 'runStaffSteps', 'repeatRequest', 'signLate']

type Depots = { grainResult: { detail: { code: string; settlementConfirmStatus: number }[] }[] }[]

/**
 * Without a status, all loads are listed, whatever their confirmation status. An undefined depot
 * list counts as empty.
 */
const listCodes = (depots: Depots = [], status?: number): string[] =>
  depots
    .flatMap(({ grainResult }) => grainResult.flatMap(({ detail }) => detail))
    .filter(({ settlementConfirmStatus }) => !status || settlementConfirmStatus === status)
    .map(({ code }) => code)

/** Returns the counters that the app shows, and the same numbers counted from its lists. */
async function compareCounters({ fetchData }: SimulatedSeller) {
  const counts = await fetchData(`${personalSalePath}/getSettlementCount`)
  const countLoads = async (settlementType: number, status: number, confirm?: number) =>
    listCodes((await fetchData(`${personalSalePath}/getSettlementInfo`, { settlementType, status })).storeLocation, confirm).length
  // Sheets are fetched separately for each of the three settlement methods and joined, because the
  // counters cover the methods together.
  const fetchSheets = async (settlementStatus: number) => {
    const lists = await Promise.all(
      [1, 2, 3].map((settlementMethod) => fetchData(`${personalSalePath}/allSettlementReceipt`, { settlementMethod, settlementStatus })),
    )
    return lists.flat() as { remainingPayableAmount: number; advancePaymentAmount: number }[]
  }
  const priced: { pricingNumber: string; signProgress: number }[] = await fetchData(`${orderPath}/pricing/getPriceListByStatus`)
  // Only prices with sign progress 4 have loads that count as waiting for settlement.
  const waiting = await Promise.all(
    priced
      .filter(({ signProgress }) => signProgress === 4)
      .map(({ pricingNumber }) => fetchData(`${orderPath}/pricing/getSettlementListByPricingNumber`, { pricingNumber })),
  )
  const paid = await fetchSheets(3)
  const booked = JSON.parse((await fetchData(`${grainControlPath}/settlement/list`)).data)
  const grains: { totalCarNum: number; summerDetail: { grainDaySettlementCount: number } }[] = Object.values(
    await fetchData('order-center/api/summerorder/orderIndexHead'),
  )
  const [todo, home] = [await fetchData('order-center/api/summerorder/todo'), await fetchData(`${personalSalePath}/queryTodo`)]
  // Rounds to two decimals, since adding fractions leaves tiny errors: 0.1 + 0.2 would otherwise
  // differ from 0.3 and fail the exact comparison.
  const sum = (numbers: number[]) => Math.round(numbers.reduce((total, number) => total + number, 0) * 100) / 100
  // Both arrays are compared by position, so a new counter needs its counterpart at the same
  // index. `waitSettlement` appears twice because two independent sources must match it: the loads
  // added up from several lists, and the pending count of the settlement list. The set counts a
  // load once even if several prices include it.
  return {
    counters: [
      counts.waitChoice.carNum,
      counts.waitPointPrice.carNum,
      counts.waitSettlement.carNum,
      counts.waitSettlement.carNum,
      counts.inSettlement.carNum,
      counts.settlementOver.settlementPrice,
      counts.backGrainSummary.carNumSummary,
      home.toDoNum,
      home.settlementNum,
    ],
    listed: [
      listCodes((await fetchData(`${personalSalePath}/iWannaSettlement`)).storeLocation).length,
      await countLoads(2, 2),
      (await countLoads(1, 1, 1)) +
        (await countLoads(2, 1, 1)) +
        new Set(waiting.flat().map(({ entryRegistrationNumber }) => entryRegistrationNumber)).size +
        sum(grains.map(({ summerDetail }) => summerDetail.grainDaySettlementCount)),
      booked.pendingConfirmCount,
      (await fetchSheets(2)).length,
      sum(paid.map((sheet) => sheet.remainingPayableAmount + sheet.advancePaymentAmount)),
      sum(grains.map(({ totalCarNum }) => totalCarNum)),
      todo?.toDoNum ?? 0,
      todo?.settlementCarNum ?? 0,
    ],
  }
}

const seeds = (process.env.SEED ?? '3,14,159').split(',').map(Number)
const STEPS = Number(process.env.STEPS ?? 120)
/** The test looks for contradictions between responses each time it has done this many steps. */
const STEPS_PER_COMPARISON = 10
/**
 * Shared by the runs of all seeds and read by the last test, because a single seed needn't reach
 * each kind of step.
 */
const succeededSteps = new Set<string>()
const morning = new Date().setHours(10, 0, 0, 0)

test.each(seeds)(
  'the rules hold after random user actions, with seed %i',
  async (seed) => {
    // The previous seed moved the clock forward, so each run starts again at ten o'clock.
    vi.setSystemTime(morning)
    // Includes the seeds that ran before this one, so the replay goes through the same runs in the
    // same order. If seed 14 of the default list fails, this is SEED=3,14.
    const replay = `SEED=${seeds.slice(0, seeds.indexOf(seed) + 1)}`
    // Each seed gets its own phone number: 14 becomes 19910000014. Seeds of up to seven digits
    // keep the number at eleven digits.
    const person = await signIn(`1991${String(seed).padStart(7, '0')}`)
    const seller = new SimulatedSeller(person, createRandom(seed))
    // Obtained once but read again in each round, so the checks below depend on it showing the
    // changes that later steps make.
    const salesData = getSalesData({ user: getUser(person.phone), session: readToken(person.token) })
    const log: string[] = []
    /** The amount in yuan that the seller confirmed for each load. It must not change afterwards. */
    const confirmedAmounts = new Map<string, number>()
    const latestStatuses = new Map<string, number>()
    // Checks come before the action, so the first round examines the seller before any step.
    // Because of `<=`, the state after step 120 is still checked, including the comparison of the
    // counters.
    for (let step = 0; step <= STEPS; step++) {
      const context = `${replay} after ${log.slice(-STEPS_PER_COMPARISON).join(', ')}`
      expect(findBrokenRules(salesData), context).toEqual([])
      if (step % STEPS_PER_COMPARISON === 0) {
        const { counters, listed } = await compareCounters(seller)
        expect(counters, context).toEqual(listed)
        expect(await findContradictions(seller.fetchData), context).toEqual([])
      }
      for (const sheet of (await seller.fetchData(`${personalSalePath}/getNeedConfirmSettlementReceiptList`, {
        codeList: salesData.loads.filter(({ confirmedAt }) => confirmedAt).map(({ code }) => code),
      })) as { entryRegistrationNumber: string; remainingPayableAmount: number }[]) {
        const { entryRegistrationNumber: code, remainingPayableAmount: sum } = sheet
        // The first time a load appears it is compared with itself and then stored. If it was
        // stored with 5000, any other amount in a later round fails.
        expect(sum, `${replay}: ${code} after ${log.at(-1)}`).toBe(confirmedAmounts.get(code) ?? sum)
        confirmedAmounts.set(code, sum)
      }
      // A contract's status may stay the same or rise, but never fall, whatever order the steps
      // come in.
      for (const { number, status } of salesData.contracts) {
        expect(Number(status), `${replay}: ${number} after ${log.at(-1)}`).toBeGreaterThanOrEqual(latestStatuses.get(number) ?? 0)
        latestStatuses.set(number, Number(status))
      }
      const { name, response } = await seller.step()
      log.push(`${name} ${response?.code ?? ''}${response?.message && response.code !== '10000' ? response.message : ''}`)
    }
    // Reached only if all checks of this seed passed, so a failed run adds nothing to the last
    // test.
    for (const name of seller.succeeded) succeededSteps.add(name)
    if (process.env.STORY) console.log(log.join('\n'))
  },
  300_000,
)

test.each([
  ['an enterprise', '19911110041', 2],
  ['a farmer without contracts', '19971110042', 1],
  ['an intermediary', '19972110043', 1],
  ['a farmer with sixty contracts', '19960110044', 1],
  ['a new user', '13811110045', 1],
])('the responses for %s are consistent, now and a day later', async (_, phone, type) => {
  const owner = await signIn(phone)
  const findEnterprise = async () =>
    (await post('user-base/api/customer/getCurrentAccountAllUserInfo', {}, owner)).data.find(
      (customer: { customerType: number; auditStatus: number }) => customer.customerType === 2 && customer.auditStatus === 2,
    )
  // An enterprise takes two logins: the person's token finds the approved enterprise, and logging
  // in with that one gives the token for the requests below.
  const person =
    type === 2
      ? { phone, token: (await post('user-base/api/companyaccount/companyLogin', await findEnterprise(), owner)).data.token }
      : owner
  const fetchData = async (path: string, body: object = {}) => (await post(path, body, person)).data
  expect(await findContradictions(fetchData)).toEqual([])
  // Only the clock changes between the two checks, so a contradiction that appears now comes from
  // the passing of time.
  vi.setSystemTime(Date.now() + 86_400_000)
  expect(await findContradictions(fetchData)).toEqual([])
  // Enterprises get no to-dos for pages that they can't open.
  if (type === 2)
    expect([
      (await fetchData('order-center/api/summerorder/todo')).settlementId,
      (await fetchData(`${personalSalePath}/queryTodo`)).settlementNum,
    ]).toEqual([undefined, 0])
})

test('each kind of step succeeded at least once', () => {
  // A chosen seed may not reach each step, so this test applies only to the default seeds.
  if (process.env.SEED) return
  // Steps without a response never enter the succeeded set, so adding them here creates no
  // duplicates. The seller is created just to read the step names and sends no request. This test
  // relies on the runs above having finished first.
  expect([...succeededSteps, ...stepsWithoutResponse].sort()).toEqual(
    Object.keys(new SimulatedSeller({ phone: '' }, createRandom(1)).steps).sort(),
  )
})
