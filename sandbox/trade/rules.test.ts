// @vitest-environment node
// A seller does whatever the app offers, in any order, some things twice and some too late; the rules hold after each step.
// A failure names what plays the same again on the same day: `SEED=… npx vitest run sandbox/trade/rules`.
import { expect, test, vi } from 'vitest'
import { add, sub } from '@/utils/decimal'
import { readToken, getWorld } from '../core'
import { orderRulesIn } from '../data/orderRules'
import { runPendingSteps, post, signIn, signAtAddress, useFixedClock } from '../testClient'
import type { ApiResponse, TestUser } from '../testClient'
import { brokenRules } from './rules'
import { findContradictions } from './contradictions'
import { tradeOf } from './trade'

useFixedClock()

const order = 'order-center/api/order'
const sale = 'order-center/api/grain/personalSale'
const advances = 'order-center/api/grain/personalPreSale'
const billing = 'order-center/api/orderBilling'
const control = 'order-center/api/grain/control'
const book = 'order-center/api/grain/saleBook'
const autumn = 'order-center/api/autumnOrder'
const inquiry = `${order}/futures/options/inquiry`

/** Numbers that look drawn, and are the same for the same seed. */
function dice(seed: number): () => number {
  let state = seed
  return () => {
    state = (state * 1_664_525 + 1_013_904_223) % 4_294_967_296
    return state / 4_294_967_296
  }
}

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
  summerOrderIncreasesApiDTOList: {
    id: string
    contractNumber: string
    status: number
    pricingNumber?: string
    firstPurchaseFlag?: number
  }[]
  basisDelayApplyDTO?: { id: string; status: number }
}

class Player {
  /** Signing pages that were opened and left. */
  private left: string[] = []
  /** Steps to which the backend has said yes. */
  readonly worked = new Set<string>()
  /** What was sent lately, for who taps twice or comes back to an old page. */
  private sent: [path: string, body: object][] = []

  constructor(
    readonly person: TestUser,
    private random: () => number,
  ) {}

  ask = async (path: string, body: object = {}) => (await post(path, body, this.person)).data
  /** Something that the trade may refuse. */
  private act = (path: string, body: object = {}): Promise<ApiResponse> => {
    this.sent = [[path, body] as [string, object], ...this.sent].slice(0, 8)
    return post(path, body, this.person)
  }
  private one = <T>(list: T[] = []): T | undefined => list[Math.floor(this.random() * list.length)]
  private some = <T>(list: T[] = []): T[] => {
    const chosen = list.filter(() => this.random() < 0.6)
    return chosen.length ? chosen : list.slice(0, 1)
  }
  private rows = async (...kinds: number[]): Promise<Row[]> =>
    (await this.ask('order-center/api/summerorder/querySummerOrderList')).list.filter(({ type }: Row) => kinds.includes(type))
  private running = async (...kinds: number[]) =>
    this.one((await this.rows(...kinds)).filter(({ showStatus }) => showStatus === 3 || showStatus === 4))

  /** Asks for a price and waits for it. */
  private async quote(grain: string): Promise<object> {
    const [underlyingCode] = await this.ask(`${inquiry}/queryUnderlyingCodeListByGrainTypeName`, { grainTypeName: grain })
    const config = this.one<object>(await this.ask(`${inquiry}/queryConfigs`, { underlyingCode }))
    const basePrice = grain === '玉米' ? 2270 : 4110
    const deliveryId = await this.ask(`${inquiry}/sendFixPriceRequest`, { ...config, basePrice })
    vi.setSystemTime(Date.now() + 2000)
    return { ...config, basePrice, ...(await this.ask(`${inquiry}/queryFixPrice`, { deliveryId })), deliveryId }
  }

  private async signed({ code, data }: ApiResponse): Promise<ApiResponse | undefined> {
    if (code !== '10000') return undefined
    this.left.push(data)
    if (this.random() < 0.8) await signAtAddress(data)
    return { code, data, message: '' }
  }

  /** What was bought is offered the subsidy, and signed, unless one leaves. */
  private async bought(answer: ApiResponse): Promise<ApiResponse> {
    const ossId = answer.data?.id ?? answer.data
    if (answer.code !== '10000' || this.random() < 0.3) return answer
    await this.act(`${order}/score/${this.random() < 0.7 ? 'confirm' : 'cancel'}OrderScore/${ossId}`)
    await this.signed(await this.act(`${billing}/confirmSign`, { ossId }))
    return answer
  }

  /** What is offered can be had, and nothing beyond it. */
  private granted(answer: ApiResponse, isOffered: boolean): ApiResponse {
    expect(answer.code === '10000', `${answer.message} (${JSON.stringify(this.sent[0])})`).toBe(isOffered)
    return answer
  }

  private choice = async () => {
    const { storeLocation } = await this.ask(`${sale}/iWannaSettlement`)
    const depot = this.one<{ storeLocation: string; grainResult: { grainType: string; detail: { code: string; pureWeight: number }[] }[] }>(
      storeLocation,
    )
    const group = this.one(depot?.grainResult)
    const cars = this.some(group?.detail)
    return (
      depot &&
      group && {
        depot: depot.storeLocation,
        grain: group.grainType,
        codeList: cars.map(({ code }) => code),
        weight: cars.reduce((sum, car) => sum + car.pureWeight, 0),
      }
    )
  }

  steps: Record<string, () => Promise<ApiResponse | undefined>> = {
    time: async () => {
      vi.setSystemTime(Date.now() + Math.floor(this.random() * 5 * 3_600_000))
      return undefined
    },
    operators: async () => {
      await runPendingSteps(this.person.phone)
      return undefined
    },
    again: async () => {
      const old = this.one(this.sent)
      if (old) await post(...old, this.person)
      return undefined
    },
    signLate: async () => {
      const address = this.one(this.left)
      if (address) await signAtAddress(address)
      return undefined
    },
    sign: async () => {
      const todo = await this.ask('order-center/api/summerorder/todo')
      const rows = await this.rows(1, 4, 5, 6, 7, 9)
      const open = [
        ...rows.filter(({ showStatus }) => showStatus === 1).map(({ id }) => id),
        ...rows.flatMap((row) => row.summerOrderIncreasesApiDTOList.filter(({ status }) => status === 1).map(({ id }) => id)),
        ...rows.flatMap(({ basisDelayApplyDTO: delay }) => (delay?.status === 4 ? [delay.id] : [])),
      ]
      const ossId = this.one([todo?.settlementSignWorkFlowId, todo?.advanceNo, ...open].filter(Boolean))
      return ossId && this.signed(await this.act(`${billing}/confirmSign`, { ossId }))
    },
    order: async () => {
      const rule = this.one(orderRulesIn('2301'))!
      const body = {
        ruleId: rule.id,
        salesmanId: '1',
        orderMode: rule.orderMode,
        dryGrainExpectedDeliveryQty: 40 + Math.floor(this.random() * 4) * 20,
      }
      return this.act(`${order}/orderSubmit`, rule.isSummerFuturePrice ? { ...body, basisDiffConfigId: '901010' } : body)
    },
    cancel: async () => {
      const row = this.one((await this.rows(1, 4, 5, 6, 7, 9)).filter(({ showStatus }) => showStatus === 1))
      return row && this.act('order-center/api/orderUser/refuseOrCancel', { id: row.id })
    },
    book: async () => {
      const reply = await this.ask(`${control}/init`)
      const contract = this.one([...reply.summerOrders, ...reply.autumnOrders, ...reply.cooperationProtocols])
      const [{ partnersLicenseNum: idCardNum, seasonDeliveryCode, companyId }] = reply.plantingInfo.farmerInfoList
      const [entry] = reply.plantingInfo.farmerInfoList
      const left = Number(contract ? contract.undeliveredQuantity : sub(entry.recycleLimit, entry.recycledTonnage))
      const isUnlimited = contract?.fastTrack === '1' && reply.autumnOrders.includes(contract)
      const mount = this.one([36, 36, 90, add(left, 1)])!
      const grainSaleBook = { farmerType: 1, grainType: contract ? '4' : '1', contractNo: contract?.orderNo ?? null, idCardNum, mobile: '' }
      const truck = { mobile: '13800000001', mount, seasonDeliveryCode, companyId, variety: '玉米', status: '1' }
      return this.granted(
        await this.act(`${control}/save`, { grainSaleBook, grainSaleBookDetailList: [truck] }),
        isUnlimited || mount <= left,
      )
    },
    sell: async () => {
      // Also at depots for which there is no order.
      const { depots, ...grain } = this.one([
        { grainCategoryId: 5, grainCategoryDesc: '玉米', depots: [101, 103, 111] },
        { grainCategoryId: 9, grainCategoryDesc: '黄大豆', depots: [101, 102] },
      ])!
      const { orderFarmerDTOS } = await this.ask(`${book}/getFarmerGrainReturn`)
      const orders: { orderNo: string }[] = orderFarmerDTOS.filter(
        (one: { grainCategoryName: string }) => one.grainCategoryName === grain.grainCategoryDesc,
      )
      const orderNo = this.random() < 0.5 ? (this.one(orders)?.orderNo ?? '') : ''
      const { grainRemaining } = await this.ask(`${book}/getReturnedLimit`, {
        grainType: orderNo ? 2 : 1,
        grainCategoryName: grain.grainCategoryDesc,
        orderNo,
      })
      const left = grainRemaining / 2000
      const grainWeight = this.one([30, 30, left, left + 0.5])!
      // An order says where its grain goes.
      const [offered] = await this.ask('order-center/admin/grain/saleWarehouse/getWarehouse', { grainTypeCode: 2, orderNo })
      const answer = await this.act(`${book}/savePreGrainSaleBook`, {
        ...grain,
        grainWeight,
        pickupDate: '2099-01-02',
        warehouseId: orderNo ? offered.id : this.one(depots),
        orderNo,
      })
      return this.granted(answer, grainWeight > 0 && grainWeight <= left)
    },
    drive: async () => {
      const { list } = await this.ask(`${control}/detail/list`, {
        idCard: [(await this.ask(`${control}/init`)).plantingInfo.farmerInfoList[0].partnersLicenseNum],
        status: '2',
        page: { pageSize: 99 },
      })
      const truck = this.one<{ id: string }>(list)
      return truck && this.act(`${control}/detail/update`, { id: truck.id, status: this.random() < 0.85 ? '3' : '5' })
    },

    chooseFutures: async () => {
      const cars = await this.choice()
      if (!cars) return undefined
      const target = this.one<{ futuresTarget: string; basisDiff: number; effectEndDate: string }>(
        await this.ask('order-center/api/basisDiffConfig/queryBasisDiff', { warehouseName: cars.depot, variety: cars.grain }),
      )!
      const { limitMin, limitMax } = await this.ask(`${billing}/settlementMethod/queryGrainReturnLimit`, { codeList: cars.codeList })
      const quantity = this.one([limitMin, limitMin, limitMax, limitMax + 10])!
      const answer = await this.act(`${billing}/settlementMethod/futures`, {
        codeList: cars.codeList,
        warehouseName: cars.depot,
        contractedQuantity: String(quantity),
        contractCode: target.futuresTarget,
        contractPrice: target.basisDiff,
        deliveryDeadline: '2099-02-01 23:59:59',
        contractEffectEndDate: target.effectEndDate,
      })
      return this.granted(answer, quantity <= limitMax)
    },
    chooseSecond: async () => {
      const cars = await this.choice()
      return (
        cars &&
        this.act(`${autumn}/settlementMethod/futuresRepricingApply`, {
          codeList: cars.codeList,
          contractNumber: '',
          grainCategory: cars.grain,
        })
      )
    },
    completeSecond: async () => {
      const row = this.one((await this.rows(7)).filter(({ status, chooseContract }) => status === 0 && !chooseContract))
      return (
        row &&
        this.bought(
          await this.act(`${autumn}/settlementMethod/futuresRepricingSettlementMethod`, {
            ...(await this.quote(row.grainAttribute)),
            id: row.id,
            codeList: [],
          }),
        )
      )
    },
    chooseListed: async () => {
      const cars = await this.choice()
      return (
        cars &&
        this.bought(
          await this.act(`${autumn}/settlementMethod/stickerPrice`, { ...(await this.quote(cars.grain)), codeList: cars.codeList }),
        )
      )
    },

    buy: async () => {
      const row = await this.running(1, 5, 9)
      if (!row) return undefined
      const contractNumber = row.contractNumber
      if (row.type === 5) {
        const cars = this.some<{ code: string }>(await this.ask(`${inquiry}/getVehicle`, { contractNumber }))
        return this.bought(
          await this.act(`${inquiry}/add`, {
            ...(await this.quote(row.grainAttribute)),
            contractNumber,
            codeList: cars.map(({ code }) => code),
          }),
        )
      }
      const renewal = row.type === 1 && this.random() < 0.4
      const { limitMax } = await this.ask(`${order}/futures/increases/queryQuantity`, { contractNumber, renewal })
      // Now and then more than there is.
      const inquiryQuantity = this.one([20, limitMax, limitMax + 10])!
      return this.bought(
        this.granted(
          await this.act(`${order}/futures/increases/inquiry/add`, {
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
      const row = await this.running(7)
      if (!row) return undefined
      const cars = this.some<{ entryRegistrationNumber: string }>(
        await this.ask(`${autumn}/futuresSecondPoint/renewal/getVehicle`, { contractNumber: row.contractNumber }),
      )
      const codeList = cars.map((car) => car.entryRegistrationNumber)
      return cars.length
        ? this.act(`${autumn}/futuresSecondPoint/renewalContract`, {
            ...(await this.quote(row.grainAttribute)),
            contractNumber: row.contractNumber,
            codeList,
          })
        : undefined
    },
    subsidy: async () => {
      const bought = (await this.rows(1, 5, 6, 7, 9)).flatMap((row) =>
        row.summerOrderIncreasesApiDTOList.filter(({ status }) => status === 1),
      )
      const cover = this.one(bought)
      return cover && this.act(`${order}/score/${this.random() < 0.7 ? 'confirm' : 'cancel'}OrderScore/${cover.id}`)
    },

    price: async () => {
      const row = await this.running(1, 5, 6, 7, 9)
      if (!row) return undefined
      const associatedContractNumber = row.contractNumber
      const near = row.grainAttribute === '玉米' ? 2200 : 4040
      // Now and then something that no market gives.
      const pricingPrice = String(this.random() < 0.1 ? 99_999 : near + Math.floor(this.random() * 200))
      if (row.type === 6) return this.act(`${billing}/secondaryBargainingLockPrice`, { contractNumber: associatedContractNumber })
      const cover = this.one(row.summerOrderIncreasesApiDTOList.filter(({ status }) => status === 3))
      if (row.type === 5) {
        const cars = await this.ask(`${order}/futures/getCarDetailByPriceNumber`, { associatedContractNumber, statusList: [2] })
        const chosen = this.some<{ entryRegistrationNumber: string; trovellApplicationNumber?: string; trovellIndicator: string }>(
          cars.filter(
            (car: { trovellApplicationNumber?: string; trovellIndicator: string }) =>
              !car.trovellApplicationNumber || car.trovellIndicator === '2',
          ),
        )
        // Cars under one protection go together in the app, but another app may forget it.
        const together =
          this.random() < 0.2
            ? chosen
            : cars.filter(
                (car: (typeof chosen)[0]) =>
                  chosen.includes(car) ||
                  (car.trovellApplicationNumber && chosen.some((one) => one.trovellApplicationNumber === car.trovellApplicationNumber)),
              )
        return this.act(`${order}/pricing/applyFuturesPricing`, {
          associatedContractNumber,
          pricingPrice,
          codeList: together.map((car: (typeof chosen)[0]) => car.entryRegistrationNumber),
        })
      }
      if (row.type === 9) {
        const parts = this.some<{ type: string; deliveryNo: string; contractNo: string; quantity: number }>(
          await this.ask(`${order}/futures/summerFutures/getPricingList/${associatedContractNumber}`),
        )
        const summerFutureReq = parts.map(({ type, deliveryNo, quantity }) => ({
          associatedContractNumber,
          associatedDeliveryNumber: deliveryNo || null,
          pricingPrice,
          pricingQuantity: type === '3' ? this.one([25, quantity, quantity + 5]) : quantity,
        }))
        return parts.length ? this.act(`${order}/pricing/applyFuturesPricing`, { associatedContractNumber, summerFutureReq }) : undefined
      }
      return (
        cover &&
        this.act(`${order}/pricing/applyFuturesPricing`, {
          associatedContractNumber,
          associatedDeliveryNumber: cover.contractNumber,
          pricingPrice,
        })
      )
    },
    reprice: async () => {
      const lists = (await this.rows(1, 5, 7, 9)).map(({ contractNumber }) =>
        this.ask(`${order}/pricing/getPriceListByContractNo`, { contractNumber, statusList: 1 }),
      )
      const pricing = this.one<{ pricingNumber: string }>((await Promise.all(lists)).flat())
      const what = this.one(['updateFuturesPricing', 'cancelFuturesPricing', 'cancelFuturesPricing', 'confirmFuturesPricing'])
      return pricing && this.act(`${order}/pricing/${what}`, { pricingNumber: pricing.pricingNumber, pricingPrice: '2291' })
    },
    lock: async () => {
      const { storeLocation } = await this.ask(`${sale}/getSettlementInfo`, { settlementType: 2, status: 2 })
      const codeList = codesOf(storeLocation)
      return codeList.length ? this.act(`${billing}/quotedPriceBargainingLockPrice`, { codeList: this.some(codeList) }) : undefined
    },
    delay: async () => {
      const row = await this.running(5)
      return row && this.act('order-center/api/basisDelayApply/saveOrUpdate', { contractNumber: row.contractNumber })
    },
    advance: async () => {
      const row = await this.running(4, 5, 6, 7)
      const { list = [] } = row ? await this.ask(`${advances}/getPreSettlementPop/${row.contractNumber}`) : {}
      const codes = this.some<{ entryRegistrationNumber: string }>(list).map((car) => car.entryRegistrationNumber)
      if (!row || !codes.length) return undefined
      const { data: ossid } = await this.act(`${advances}/saveSettlementReceipt`, { codes, contractNum: row.contractNumber })
      const applied = await this.act(`${advances}/preSettleEsgin`, { codes, ossid })
      return this.random() < 0.5 ? applied : this.signed(applied)
    },

    settle: async () => {
      const row = this.one((await this.rows(1, 5, 6, 7, 9)).filter(({ showSettlementButton }) => showSettlementButton === '1'))
      if (row?.renewalIncreasesQuantity) await this.act(`${autumn}/settlementMethod/configSettlement/${row.id}`)
      const sheets = row && (await this.ask(`${order}/pricing/getSettlementListByContractNo`, { contractNumber: row.contractNumber }))
      return row && this.confirm(sheets.map((sheet: { entryRegistrationNumber: string }) => sheet.entryRegistrationNumber))
    },
    settleListed: async () => {
      const { storeLocation } = await this.ask(`${sale}/getSettlementInfo`, { settlementType: this.random() < 0.5 ? 1 : 2, status: 1 })
      const codes = codesOf(storeLocation, 1)
      return codes.length ? this.confirm(this.some(codes)) : undefined
    },
    settleBooked: async () => {
      const { settlementList } = JSON.parse((await this.ask(`${control}/settlement/list`, { state: 2 })).data)
      const loads = this.some<{ settlementCode: string }>(settlementList)
      return loads.length
        ? this.granted(
            await this.act(
              `${control}/sendSettleInfo`,
              loads.map(({ settlementCode }) => ({ settlementCode })),
            ),
            true,
          )
        : undefined
    },
  }

  private async confirm(codeList: string[]): Promise<ApiResponse | undefined> {
    const { data: ossId } = this.granted(await this.act(`${billing}/confirmSettlement`, { codeList }), true)
    return this.signed(await this.act(`${billing}/confirmSign`, { ossId }))
  }

  /** Time passes now and then; else something is done, if there is anything to do. */
  step = async (): Promise<{ name: string; answer?: ApiResponse }> => {
    for (let tries = 1; ; tries++) {
      const names = Object.keys(this.steps)
      const untried = names.filter((name) => !this.worked.has(name) && !silent.includes(name))
      const name = this.one(this.random() < 0.25 ? silent : untried.length && this.random() < 0.5 ? untried : names)!
      const answer = await this.steps[name]()
      if (answer?.code === '10000') this.worked.add(name)
      if (answer || silent.includes(name) || tries > 9) return { name, answer }
    }
  }
}

/** Steps that the backend doesn't answer yes or no to. */
const silent = ['time', 'operators', 'again', 'signLate']

type Depots = { grainResult: { detail: { code: string; settlementConfirmStatus: number }[] }[] }[]

const codesOf = (depots: Depots = [], status?: number): string[] =>
  depots
    .flatMap(({ grainResult }) => grainResult.flatMap(({ detail }) => detail))
    .filter(({ settlementConfirmStatus }) => !status || settlementConfirmStatus === status)
    .map(({ code }) => code)

/** What the counters say, and what the lists behind them hold. */
async function counted({ ask }: Player) {
  const counts = await ask(`${sale}/getSettlementCount`)
  const loads = async (settlementType: number, status: number, confirm?: number) =>
    codesOf((await ask(`${sale}/getSettlementInfo`, { settlementType, status })).storeLocation, confirm).length
  const sheets = async (settlementStatus: number) => {
    const lists = await Promise.all(
      [1, 2, 3].map((settlementMethod) => ask(`${sale}/allSettlementReceipt`, { settlementMethod, settlementStatus })),
    )
    return lists.flat() as { remainingPayableAmount: number; advancePaymentAmount: number }[]
  }
  const priced: { pricingNumber: string; signProgress: number }[] = await ask(`${order}/pricing/getPriceListByStatus`)
  const waiting = await Promise.all(
    priced
      .filter(({ signProgress }) => signProgress === 4)
      .map(({ pricingNumber }) => ask(`${order}/pricing/getSettlementListByPricingNumber`, { pricingNumber })),
  )
  const paid = await sheets(3)
  const booked = JSON.parse((await ask(`${control}/settlement/list`)).data)
  const grains: { totalCarNum: number; summerDetail: { grainDaySettlementCount: number } }[] = Object.values(
    await ask('order-center/api/summerorder/orderIndexHead'),
  )
  const [todo, home] = [await ask('order-center/api/summerorder/todo'), await ask(`${sale}/queryTodo`)]
  const sum = (numbers: number[]) => Math.round(numbers.reduce((total, number) => total + number, 0) * 100) / 100
  return {
    says: [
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
    holds: [
      codesOf((await ask(`${sale}/iWannaSettlement`)).storeLocation).length,
      await loads(2, 2),
      (await loads(1, 1, 1)) +
        (await loads(2, 1, 1)) +
        new Set(waiting.flat().map(({ entryRegistrationNumber }) => entryRegistrationNumber)).size +
        sum(grains.map(({ summerDetail }) => summerDetail.grainDaySettlementCount)),
      booked.pendingConfirmCount,
      (await sheets(2)).length,
      sum(paid.map((sheet) => sheet.remainingPayableAmount + sheet.advancePaymentAmount)),
      sum(grains.map(({ totalCarNum }) => totalCarNum)),
      todo?.toDoNum ?? 0,
      todo?.settlementCarNum ?? 0,
    ],
  }
}

const seeds = (process.env.SEED ?? '3,14,159').split(',').map(Number)
const STEPS = Number(process.env.STEPS ?? 120)
/** After so many steps the seller looks at everything. */
const DAY = 10
const worked = new Set<string>()
const morning = new Date().setHours(10, 0, 0, 0)

test.each(seeds)(
  'the rules hold whatever a seller does, with seed %i',
  async (seed) => {
    vi.setSystemTime(morning)
    const replay = `SEED=${seeds.slice(0, seeds.indexOf(seed) + 1)}`
    const person = await signIn(`1991${String(seed).padStart(7, '0')}`)
    const player = new Player(person, dice(seed))
    const trade = tradeOf({ world: getWorld(person.phone), session: readToken(person.token) })
    const story: string[] = []
    /** What a sheet came to when the seller agreed to it. */
    const agreed = new Map<string, number>()
    const stages = new Map<string, number>()
    for (let step = 0; step <= STEPS; step++) {
      const last = `${replay} after ${story.slice(-DAY).join(', ')}`
      expect(brokenRules(trade), last).toEqual([])
      if (step % DAY === 0) {
        const { says, holds } = await counted(player)
        expect(says, last).toEqual(holds)
        expect(await findContradictions(player.ask), last).toEqual([])
      }
      for (const sheet of (await player.ask(`${sale}/getNeedConfirmSettlementReceiptList`, {
        codeList: trade.loads.filter(({ confirmedAt }) => confirmedAt).map(({ code }) => code),
      })) as { entryRegistrationNumber: string; remainingPayableAmount: number }[]) {
        const { entryRegistrationNumber: code, remainingPayableAmount: sum } = sheet
        expect(sum, `${replay}: ${code} after ${story.at(-1)}`).toBe(agreed.get(code) ?? sum)
        agreed.set(code, sum)
      }
      for (const { number, status } of trade.contracts) {
        expect(Number(status), `${replay}: ${number} after ${story.at(-1)}`).toBeGreaterThanOrEqual(stages.get(number) ?? 0)
        stages.set(number, Number(status))
      }
      const { name, answer } = await player.step()
      story.push(`${name} ${answer?.code ?? ''}${answer?.message && answer.code !== '10000' ? answer.message : ''}`)
    }
    for (const name of player.worked) worked.add(name)
    if (process.env.STORY) console.log(story.join('\n'))
  },
  300_000,
)

test.each([
  ['an enterprise', '19911110041', 2],
  ['a farmer without contracts', '19971110042', 1],
  ['who books for others', '19972110043', 1],
  ['who has sixty contracts', '19960110044', 1],
  ['a newcomer', '13811110045', 1],
])('%s is told one story as well, and it goes on by itself', async (_, phone, type) => {
  const owner = await signIn(phone)
  const customers = async () =>
    (await post('user-base/api/customer/getCurrentAccountAllUserInfo', {}, owner)).data.find(
      (one: { customerType: number; auditStatus: number }) => one.customerType === 2 && one.auditStatus === 2,
    )
  const person =
    type === 2 ? { phone, token: (await post('user-base/api/companyaccount/companyLogin', await customers(), owner)).data.token } : owner
  const ask = async (path: string, body: object = {}) => (await post(path, body, person)).data
  expect(await findContradictions(ask)).toEqual([])
  vi.setSystemTime(Date.now() + 86_400_000)
  expect(await findContradictions(ask)).toEqual([])
  // What an enterprise may not open is no errand for it.
  if (type === 2)
    expect([(await ask('order-center/api/summerorder/todo')).settlementId, (await ask(`${sale}/queryTodo`)).settlementNum]).toEqual([
      undefined,
      0,
    ])
})

test('the seller got to do everything', () => {
  if (process.env.SEED) return
  expect([...worked, ...silent].sort()).toEqual(Object.keys(new Player({ phone: '' }, dice(1)).steps).sort())
})
