// @vitest-environment node
// Runs the app's requests as an owner of stored grain, in random order, and checks that all pages show the same figures.
import { expect, test } from 'vitest'
import { getAccount } from '../account'
import { runDueSteps, getUser } from '../core'
import { post, signIn, signAtAddress, useInstantTimers, useFixedClock } from '../testClient'
import type { ApiResponse } from '../testClient'
import { createOwnerClient, findContradictions, checkNames } from './consistency'
import type { Row } from './consistency'
import { findBrokenRules } from './invariants'
import { getWarehouse } from './index'
import { getKestrovaRecords } from './kestrova'
import { findCoverageErrors } from './kestrova/grain'

// Signs in with sample phone numbers and uses createOwnerClient to read lists and send requests as
// the pages do. The first test draws from a table of steps. A step picks a row that a page offers,
// acts on it and returns something truthy if it got anything done. Stored records and page figures
// are checked after each step, so an error is reported with the step before it. The second test
// runs the simulated staff until the waiting lists are empty, and the third compares the pages for
// a company login.
useFixedClock()
useInstantTimers()

// A fixed sequence of random numbers, so that a failure can be reproduced.
let state = 7_411
/**
 * Returns a whole number from 0 to limit - 1 and moves the shared state on. The first draw turns
 * 7411 into 357736381, about 0.167 of the modulus, so getRandom(10) gives 1. The products stay far
 * below 2^53 and are therefore exact. One draw more or less anywhere shifts all later choices,
 * which can leave a step without a success by the end of the first test.
 */
const getRandom = (limit: number) => Math.floor(((state = (state * 48_271) % 2_147_483_647) / 2_147_483_647) * limit)
/**
 * An empty or undefined list gives undefined despite the Row type, so callers must test the result
 * before reading fields, unless the list has to have rows. A draw is used up even then.
 */
const pick = (list: Row[] = []): Row => list[getRandom(list.length)]

test('all pages show the same figures after any sequence of actions', async () => {
  const person = await signIn('19920000021')
  const user = getUser(person.phone)
  const owner = createOwnerClient(person, getAccount(user).person.idCardNum ?? '')
  const {
    fetchFromPlatform,
    runOperation,
    fetchFromBank,
    postToGateway,
    fetchFromLender,
    postToLender,
    fetchFromKestrova,
    getFromGateway,
  } = owner
  // Names of the steps that got something done. The last check compares them with the whole table,
  // so a step that finds nothing to do in all its turns fails the test.
  const succeeded = new Set<string>()
  const sites: Record<string, string> = { 11: '双城库', 12: '望奎库', 13: '讷河库', 14: '富锦库' }
  // Shared by addContact and sendTruck, so that no two contacts get the same phone number and no
  // two trucks the same plate.
  let lastNumber = 0

  /** Name of the current step, for error messages. */
  let stepName = ''
  // The services answer with either the number 200 or the string '10000'. The comparison is
  // strict, so a string '200' would count as a refusal.
  const isSuccess = ({ code }: ApiResponse) => [200, '10000'].includes(code)
  /** Fails if the backend refuses something that a page has offered. */
  const expectSuccess = (response: ApiResponse) => {
    // The returned true is what marks a step as succeeded when it ends with this call.
    if (isSuccess(response)) return true
    throw new Error(
      `"${stepName}" was refused what a page had offered: ${response.message}. The page's list and the check must use the same function.`,
    )
  }
  /** Fails if the backend accepts more than a page has offered. */
  const expectRefusal = (response: ApiResponse) => {
    // Returns undefined when the refusal came as expected, so a step that ends here does not count
    // as succeeded.
    if (isSuccess(response)) throw new Error(`"${stepName}" got more than any page offers. The handler has to check what is available.`)
  }

  const sign = async (address: string) => expectSuccess(await (await signAtAddress(address)).json())
  /** Price protections in force that follow the futures price. */
  const listActiveProtections = async (): Promise<Row[]> => {
    // Looks at one random trade contract per call, so an empty result does not mean that the owner
    // has no active protection. At least one contract must exist, as tradeNo is read without a
    // check.
    const tradeContracts: Row[] = (await getFromGateway('order-center/admin/kestrovaTradeContract/kestrovaFirst')).data
      .kestrovaTradeContractDTOList
    const protections: Row[] = await fetchFromKestrova('kestrovaSubscribe/querySubscribeList', {
      tradeContractNo: pick(tradeContracts).tradeNo,
    })
    return protections
      .filter(({ mode }) => mode === 1)
      .flatMap((protection) => protection.kestrovaSubscribeInfoList)
      .filter(({ statusValue }) => statusValue === '已生效')
  }

  // Each step returns a truthy value when it did something and a falsy one when the pages offered
  // nothing to act on. Only a thrown error fails the run at once.
  const steps: Record<string, () => Promise<unknown>> = {
    async book() {
      const { protocolCode, platformId, planAmount } = pick(
        (await fetchFromBank('cooperationProtocol/queryCooperationProtocolForDopra', { idCardNo: owner.idNumber })).list,
      )
      const booking = { protocolCode, siteName: sites[platformId], deliveryDate: '2027-01-01' }
      // One unit above the plan must be refused. This goes first, while planAmount is still the
      // figure just read; an accepted booking could change what is left.
      expectRefusal(await runOperation('bookIntake', { ...booking, deliveryQuantity: planAmount + 1 }))
      // Books between 20.125 and 99.125 minus 20 at most, that is 20.125 to 79.125. The quantity
      // is not limited by planAmount and the response is not checked, so a refusal here does not
      // stop the run.
      return runOperation('bookIntake', { ...booking, deliveryQuantity: 20 + getRandom(60) + 0.125 })
    },
    async addContact() {
      const booking = pick((await fetchFromPlatform('listBookings', { status: 2 })).records)
      // With lastNumber at 0, the phone becomes 13900000001 and the licence number '1'. Padding to
      // eight digits keeps the phone at eleven.
      const contact = { name: '李建国', phone: `139${String((lastNumber += 1)).padStart(8, '0')}`, licenseNum: String(lastNumber) }
      return booking && runOperation('addContacts', { appointCode: booking.appointCode, contactsInformationReqs: [contact] })
    },
    async confirm() {
      const confirmation = pick(
        (await fetchFromPlatform('listQualityConfirmations', { warehouseReceipt: '' })).filter(({ status }: Row) => status === 5),
      )
      if (!confirmation) return
      // Type 1 can be confirmed in two ways, and a draw decides between them. For other types
      // getRandom is not called, so the sequence of draws depends on the type.
      if (confirmation.type === 1 && getRandom(2)) {
        // Looks up the same confirmation in the bank's list by its code. If that list lacks it,
        // find gives undefined and the destructuring throws, so the two lists must agree.
        const { id } = (await fetchFromBank('syntheticalEnterQuality/page', { status: '6' })).list.find(
          (row: Row) => row.identityConfirmCode === confirmation.code,
        )
        return expectSuccess(await postToGateway('api/grainBank/syntheticalEnterQuality/signConfirm', { id }))
      }
      return sign(await fetchFromPlatform('getQualitySigningUrl', confirmation))
    },
    async sell() {
      const query = { firstPartyNumber: owner.idNumber, status: '5,6', signStatus: '0,1' }
      const letter = pick((await postToGateway('admin/goodsOwnershipTransfer/getSigndByCardNumList', query)).data)
      // The signing request repeats the filter of the list and adds the id of the chosen letter.
      // With no letter the step returns undefined and does not count.
      return letter && sign((await postToGateway('admin/goodsOwnershipTransfer/firstSigndByid', { ...query, id: letter.id })).data)
    },
    async takeOut() {
      // The fallback to an empty object lets the destructuring work when no site has grain to take
      // out; the next line then ends the step.
      const { platformId, platformName: companyName } = pick(await fetchFromBank('outStorageApply/selectPlatformId')) ?? {}
      if (!platformId) return
      const { grainId: grainSortId } = pick(await fetchFromBank('outStorageApply/selectThreeGrain', { platformId }))
      const list: Row[] = await fetchFromBank('outStorageApply/selectWareHouseInfo', { platformId, grainSortId })
      const receipt = pick(pick(list).warehouseReceiptDTOList)
      // pick returns the object inside list, not a copy, so this mark is sent along in form.list.
      // It has to be set before the form is posted.
      receipt.status = '4'
      const form = {
        companyId: platformId,
        companyName,
        grainSortId,
        grainSortName: grainSortId,
        applyOutCount: String(receipt.warehouseAmount),
        applyOutTime: '2027-01-09',
        list,
      }
      return expectSuccess(await postToGateway('api/grainBank/outStorageApply/save', form))
    },
    async sendTruck() {
      // Orders with status 2 or higher get no further truck.
      const order = pick((await fetchFromPlatform('listOutboundOrders', { status: '' })).records.filter(({ status }: Row) => status < 2))
      const truck = {
        driver: '王',
        carType: '1',
        carNumber: `黑A${10_000 + (lastNumber += 1)}`,
        predictStartDate: '2027-01-01',
        predictEndDate: '2027-01-02',
      }
      // The truck comes last in the spread, so its fields win over fields of the same name in the
      // order.
      return order && expectSuccess(await runOperation('addDriver', { ...order, ...truck }))
    },
    async signLoad() {
      const order = pick(
        (await fetchFromPlatform('listOutboundOrders', { status: '' })).records.filter(({ unsignedQuantity }: Row) => unsignedQuantity),
      )
      if (!order) return
      // Collects the loads of all drivers of the order in one flat list.
      const loads = (await fetchFromPlatform('listDrivers', { ...order, inHouseStatus: '' })).flatMap(
        (driver: Row) => driver.outboundConfirmOrderList,
      )
      // An order with an unsigned quantity must have at least one load whose signStatus is not 2.
      // Otherwise find gives undefined and this line throws, which exposes the mismatch between
      // the two lists.
      const { checkWeighingCode } = loads.find(({ signStatus }: Row) => signStatus !== 2)
      return sign((await postToGateway('api/dopra/outboundConfirm/launchOutboundConfirmOrder', { ossId: '1', checkWeighingCode })).data)
    },
    async borrow() {
      const product = pick(
        (await fetchFromLender('api/finance/hasCredit/page')).records.filter(({ productId }: Row) => ['7001', '7002'].includes(productId)),
      )
      const receipt = pick((await fetchFromLender(`api/finCredit/warehouse/list?productId=${product.productId}`)).records)
      // An effective credit line sets the limit by itself and needs no receipt. Without one, the
      // limit is the expected amount for the picked receipt, whose id then goes into the form.
      const isLine = product.creditStatus === 'EFFECTIVE'
      const maxAmount = isLine ? product.canLoanAmount : receipt?.expectedLoanAmount
      // The negated comparison also catches an undefined maxAmount, as when there is no receipt;
      // maxAmount < 1000 would be false for it and let the step go on. Product 7002 is skipped
      // unless its line is effective.
      if (!(maxAmount >= 1000) || (!isLine && product.productId === '7002')) return
      const form = {
        productId: product.productId,
        creditId: product.id,
        interestRate: 4.35,
        loanLife: 12,
        remark: '买种子化肥',
        customerName: '张三',
        warehouseReceiptList: isLine ? [] : [{ id: receipt.id }],
      }
      // The excess is tried before the valid loan, because an accepted loan can change the limit.
      // With a limit of 12345.67, a request for 12346.67 must fail and one for 12345 must pass.
      expectRefusal(await postToLender('api/finLoan', { ...form, capital: maxAmount + 1 }))
      return expectSuccess(await postToLender('api/finLoan', { ...form, capital: Math.floor(maxAmount) }))
    },
    async giveUp() {
      const loan = pick(
        (await fetchFromLender('api/finLoan/getFinLoanPageByStatus?loanStatus=FIRSTAUDITING,SECONDAUDITING,NEEDSIGN')).records,
      )
      // Giving up must work for a loan in any of the three statuses that the list was asked for.
      return loan && expectSuccess(await getFromGateway(`finance-platform/api/finLoan/giveUp/${loan.id}`))
    },
    async release() {
      const loan = pick((await fetchFromLender('api/finLoan/getFinLoanPageByStatus?loanStatus=SUCCESS,OVERDUE,PARTCLOSEOFF')).records)
      const receipt = loan && pick(await fetchFromLender(`api/finRepaymentRegister/getWarehouseReceiptList/${loan.id}`))
      // The response is returned unchecked, so a refused release does not fail the run by itself.
      // The checks after the step still apply.
      return receipt && getFromGateway(`finance-platform/api/finRepaymentRegister/appReleasePledge?loanId=${loan.id}&fwrIds=${receipt.id}`)
    },
    async protect() {
      const tradeContract = pick(
        (await getFromGateway('order-center/admin/kestrovaTradeContract/kestrovaFirst')).data.kestrovaTradeContractDTOList.filter(
          ({ kestrovaCommonDTO }: Row) => kestrovaCommonDTO.remanderAmount,
        ),
      )
      if (!tradeContract) return
      const { remanderAmount } = tradeContract.kestrovaCommonDTO
      // Follows the order of the pages: choose a futures contract, ask for a quote, wait for it,
      // then subscribe with its figures. Only the last response is returned, so the refusal
      // expected below has to come from createSubscribe; a missing contract would throw earlier.
      const subscribe = async (subscribeQuantity: number) => {
        const query = {
          tradeContractNo: tradeContract.tradeNo,
          subscribeMode: 1,
          subscribeVariety: tradeContract.variety,
          subscribeQuantity,
          subscribePrice: tradeContract.variety === 1 ? 2300 : 4150,
        }
        const [option] = await fetchFromKestrova('kestrova/getContract', query)
        const { subscribeNo } = await fetchFromKestrova('kestrova/inquiry', {
          ...query,
          contract: option.underlyingCode,
          contractExpireDate: option.endDate.slice(0, 10),
        })
        let quote: Row
        // Status 1 means asking again. The subscription below copies price, margin and id from the
        // quote, so it must not be sent before the loop ends.
        do quote = await fetchFromKestrova('kestrova/getInquiryResult', { subscribeNo })
        while (quote.status === 1)
        return postToGateway('api/kestrovaSubscribe/createSubscribe', {
          agreedPrice: quote.agreedPrice,
          totalMargin: quote.marginTotalAmount,
          inquiryNo: subscribeNo,
          inquiryId: quote.id,
          type: 1,
          subscribeNo: '',
        })
      }
      expectRefusal(await subscribe(remanderAmount + 1))
      // Asks for 10 to 69, but no more than is left: with 35 left and a draw of 48, min(35, 58)
      // gives 35. A fresh quote is fetched, as the quantity is part of the inquiry.
      return expectSuccess(await subscribe(Math.min(remanderAmount, 10 + getRandom(60))))
    },
    async lock() {
      // Takes the first match rather than a random one, and locks it at its own subscription
      // price.
      const record = (await listActiveProtections()).find(({ typeValue }) => typeValue === '申购')
      return (
        record &&
        expectSuccess(
          await postToGateway('api/kestrovaPriceLock/createPriceLock', {
            lockType: 1,
            subscribeNo: record.subscribeNo,
            pointPrice: record.subscribePrice,
          }),
        )
      )
    },
    /** The settlement must succeed exactly when the estimate does. */
    async settle() {
      const record = pick(await listActiveProtections())
      if (!record) return
      const { typeValue, subscribeNo, lockNo } = record
      // A locked price (锁价) is settled by its lockNo. Any other protection is settled through
      // createPriceLock with lockType 3 and its subscribeNo.
      const [path, order] =
        typeValue === '锁价'
          ? ['createSettle', { lockNo, pointPrice: 2200 }]
          : ['createPriceLock', { lockType: 3, subscribeNo, pointPrice: 2200, futuresPointPrice: 2250 }]
      // The estimate has to be fetched before the settlement, which may change the record that it
      // is based on.
      const estimate = await postToGateway(
        `api/kestrovaSubscribe/${typeValue === '锁价' ? 'querySubscribeExerciseInfo' : 'querySubscribePowerInfo'}`,
        { subscribeNo, pointPrice: 2200, futuresPointPrice: 2250 },
      )
      const response = await postToGateway(`api/kestrovaPriceLock/${path}`, order)
      if (estimate.code === '10000') return expectSuccess(response)
      // A pledge (已质押) is the one reason accepted for a failed estimate. Any other message fails
      // the test, even if the settlement is refused too.
      expect(estimate.message).toContain('已质押')
      return expectRefusal(response)
    },
    async signLetter() {
      // Draws one of four kinds of letter. The list of that kind may be empty while others are
      // not, and the step then does nothing.
      const kind = pick(['price', 'quantity', 'difference', 'settlement'])
      const letter = pick(await fetchFromKestrova(`kestrova/${kind}ConfirmationLetterList`))
      return letter && sign((await postToGateway(`api/kestrova/customerSign/${letter.id}`)).data)
    },
    async pay() {
      const statement = pick(
        (await fetchFromBank('settlementRecord/settlementRecordList')).filter((row: Row) => row.settlementRecordStsName === '待支付'),
      )
      // Built before it is known whether a statement exists, hence the optional chaining. The
      // return line below sends it only if there is one, and pays the full amount.
      const payment = {
        grainBankSettlementId: statement?.id,
        amount: statement?.aggregateAmount,
        settledAmount: String(statement?.aggregateAmount),
        transferImageList: ['1'],
      }
      return statement && expectSuccess(await postToGateway('api/grainBank/transferAccountInfo/save', payment))
    },
    async shop() {
      const order = (productId: string, bags: number) => post('sandbox/mall-order', { productId, bags }, person)
      // An order this large must be refused, whatever was bought before.
      expectRefusal(await order('1004', 60_000_000_000))
      const { data } = await order(pick(['1001', '1004']), 1 + getRandom(80))
      // Payment refers to the order just placed by its number, so the order must have been
      // accepted first.
      return expectSuccess(await post('sandbox/mall-paid', { package: `prepay_id=${data.orderNo}` }, person))
    },
    async wait() {
      // Moves on the work that the simulation does by itself, which gives the other steps new rows
      // to act on.
      runDueSteps(user, Infinity)
      return true
    },
  }

  // The starting data must agree already; otherwise the first step would be blamed for an older
  // contradiction.
  expect(await findContradictions(owner)).toEqual([])
  for (let count = 1; count <= 150; count += 1) {
    // The table has 17 steps and 'wait' is added once more, so it comes up in 2 of 18 draws on
    // average.
    stepName = pick([...Object.keys(steps), 'wait'])
    if (await steps[stepName]()) succeeded.add(stepName)
    const errors = [
      ...findBrokenRules(getWarehouse(user)),
      ...findCoverageErrors(user, getKestrovaRecords({ user, session: undefined })),
      ...(await findContradictions(owner, count % 50 ? [pick(checkNames)] : checkNames)),
    ]
    if (errors.length) throw new Error(`after "${stepName}", step ${count}:\n${errors.slice(0, 6).join('\n')}`)
  }
  // Each step must have succeeded at least once.
  expect([...succeeded].sort()).toEqual(Object.keys(steps).sort())
}, 60_000)

test('simulated staff complete all waiting sample records', async () => {
  const person = await signIn('19920000023')
  const { idNumber, fetchFromPlatform, fetchFromBank, postToGateway, fetchFromLender, fetchFromMall } = createOwnerClient(
    person,
    getAccount(getUser(person.phone)).person.idCardNum ?? '',
  )
  // Collects, per kind of record, the rows that still wait for staff. The same function is used
  // before and after the staff's work, so both checks look at the same states.
  const listWaiting = async (): Promise<Record<string, unknown[]>> => {
    // Compares strictly, so the states must have the type that the response uses: a row with '1'
    // does not match 1.
    const filterByState = (rows: Row[], field: string, ...states: unknown[]) => rows.filter((row) => states.includes(row[field]))
    const letters = { firstPartyNumber: idNumber, status: '6,7,8', signStatus: '2' }
    return {
      agreements: filterByState(
        (await fetchFromBank('cooperationProtocol/queryApplication', { contractStatus: 1 })).list,
        'contractStatus',
        0,
        1,
        5,
        6,
        8,
        9,
      ),
      bookings: (await fetchFromPlatform('listBookings', { status: 1 })).records,
      letters: (await postToGateway('admin/goodsOwnershipTransfer/getSigndByCardNumList', letters)).data,
      orders: (await fetchFromPlatform('listOutboundOrders', { status: 6 })).records,
      costs: filterByState(await fetchFromBank('settlementRecord/settlementRecordList'), 'settlementRecordStsName', '已提交凭证'),
      sales: filterByState((await postToGateway('api/finance/closeOutNoticeDesc')).data.data.records, 'closeoutStatus', 1, 2),
      planting: filterByState(
        await fetchFromLender('api/plantLoan/applyHistory/1'),
        'auditStatus',
        'SUPPLEMENT',
        'FIRSTAUDITING',
        'SECONDAUDITING',
        'DISTRIBUTION',
      ),
      mall: (await fetchFromMall('farmergoodspickupinfo/getOrderAndPickupInfo')).records.flatMap((order: Row) =>
        filterByState(order.orderPickupInfoDTOList, 'status', 2, 4),
      ),
    }
  }
  // Each list must have rows at the start, or finding it empty afterwards would prove nothing.
  for (const [name, rows] of Object.entries(await listWaiting())) expect(rows.length, name).toBeGreaterThan(0)
  // Makes six passes, within which every listed record has to leave its waiting states.
  for (let count = 0; count < 6; count += 1) runDueSteps(getUser(person.phone), Infinity)
  for (const [name, rows] of Object.entries(await listWaiting())) expect(rows, name).toEqual([])
})

test('all pages show the same figures for a company', async () => {
  const person = await signIn('19920000022')
  // Uses the first company of the account, so this person must have at least one.
  const [{ identity, company }] = getAccount(getUser(person.phone)).enterprises
  const { data } = await post('user-base/api/companyaccount/companyLogin', { customerId: identity.customerId }, person)
  // The company's token replaces the personal one, and its social credit code takes the place of
  // the ID card number.
  expect(await findContradictions(createOwnerClient({ ...person, token: data.token }, company.socialCreditCode!))).toEqual([])
})
