// @vitest-environment node
// An owner of stored grain who does all that the app offers, in any order, and is told one story about it.
import { expect, test } from 'vitest'
import { accountOf } from '../account'
import { runPending, getWorld } from '../core'
import { post, signIn, signAtAddress, useInstantTimers, useFixedClock } from '../testClient'
import { asOwner, contradictions, subjects } from './answers'
import type { Row } from './answers'
import { disorder } from './check'
import { warehouseOf } from './index'
import { bookOf } from './kestrova'
import { uncovered } from './kestrova/grain'

useFixedClock()
useInstantTimers()

// A generator of our own, so that a failure comes again.
let state = 7_411
const random = (below: number) => Math.floor(((state = (state * 48_271) % 2_147_483_647) / 2_147_483_647) * below)
const any = (list: Row[] = []): Row => list[random(list.length)]

test('whatever an owner does, in whatever order, every page tells the same of it', async () => {
  const person = await signIn('19920000021')
  const world = getWorld(person.phone)
  const owner = asOwner(person, accountOf(world).person.idCardNum ?? '')
  const { platform, run, bank, gateway, finance, lend, kestrova, get } = owner
  const done = new Set<string>()
  const sites: Record<string, string> = { 11: '双城库', 12: '望奎库', 13: '讷河库', 14: '富锦库' }
  let number = 0

  /** The step under way. */
  let name = ''
  const isYes = ({ code }: Row) => [200, '10000'].includes(code)
  /** What is offered can be had, and what goes beyond it is refused. */
  const agreed = (answer: Row) => {
    if (isYes(answer)) return true
    throw new Error(`"${name}" was refused what a page had offered: ${answer.message}. Offer and check have to ask the same function.`)
  }
  const refused = (answer: Row) => {
    if (isYes(answer)) throw new Error(`"${name}" got more than any page offers. The call has to check what is left before it says yes.`)
  }

  const sign = async (address: string) => agreed(await (await signAtAddress(address)).json())
  /** Records of protections on futures that something can be done about. */
  const inForce = async (): Promise<Row[]> => {
    const deals: Row[] = (await get('order-center/admin/kestrovaTradeContract/kestrovaFirst')).data.kestrovaTradeContractDTOList
    const chains: Row[] = await kestrova('kestrovaSubscribe/querySubscribeList', { tradeContractNo: any(deals).tradeNo })
    return chains
      .filter(({ mode }) => mode === 1)
      .flatMap((chain) => chain.kestrovaSubscribeInfoList)
      .filter(({ statusValue }) => statusValue === '已生效')
  }

  const steps: Record<string, () => Promise<unknown>> = {
    async book() {
      const { protocolCode, platformId, planAmount } = any(
        (await bank('cooperationProtocol/queryCooperationProtocolForDopra', { idCardNo: owner.idNumber })).list,
      )
      const booking = { protocolCode, siteName: sites[platformId], deliveryDate: '2027-01-01' }
      refused(await run(1, { ...booking, deliveryQuantity: planAmount + 1 }))
      return run(1, { ...booking, deliveryQuantity: 20 + random(60) + 0.125 })
    },
    async name() {
      const booking = any((await platform(2, { status: 2 })).records)
      const contact = { name: '李建国', phone: `139${String((number += 1)).padStart(8, '0')}`, licenseNum: String(number) }
      return booking && run(5, { appointCode: booking.appointCode, contactsInformationReqs: [contact] })
    },
    async confirm() {
      const paper = any((await platform(7, { warehouseReceipt: '' })).filter(({ status }: Row) => status === 5))
      if (!paper) return
      if (paper.type === 1 && random(2)) {
        const { id } = (await bank('syntheticalEnterQuality/page', { status: '6' })).list.find(
          (row: Row) => row.identityConfirmCode === paper.code,
        )
        return agreed(await gateway('api/grainBank/syntheticalEnterQuality/signConfirm', { id }))
      }
      return sign(await platform(14, paper))
    },
    async sell() {
      const ask = { firstPartyNumber: owner.idNumber, status: '5,6', signStatus: '0,1' }
      const letter = any((await gateway('admin/goodsOwnershipTransfer/getSigndByCardNumList', ask)).data)
      return letter && sign((await gateway('admin/goodsOwnershipTransfer/firstSigndByid', { ...ask, id: letter.id })).data)
    },
    async takeOut() {
      const { platformId, platformName: companyName } = any(await bank('outStorageApply/selectPlatformId')) ?? {}
      if (!platformId) return
      const { grainId: grainSortId } = any(await bank('outStorageApply/selectThreeGrain', { platformId }))
      const list: Row[] = await bank('outStorageApply/selectWareHouseInfo', { platformId, grainSortId })
      const receipt = any(any(list).warehouseReceiptDTOList)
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
      return agreed(await gateway('api/grainBank/outStorageApply/save', form))
    },
    async fetch() {
      const order = any((await platform(15, { status: '' })).records.filter(({ status }: Row) => status < 2))
      const truck = {
        driver: '王',
        carType: '1',
        carNumber: `黑A${10_000 + (number += 1)}`,
        predictStartDate: '2027-01-01',
        predictEndDate: '2027-01-02',
      }
      return order && agreed(await run(18, { ...order, ...truck }))
    },
    async accept() {
      const order = any((await platform(15, { status: '' })).records.filter(({ unsignedQuantity }: Row) => unsignedQuantity))
      if (!order) return
      const loads = (await platform(17, { ...order, inHouseStatus: '' })).flatMap((driver: Row) => driver.outboundConfirmOrderList)
      const { checkWeighingCode } = loads.find(({ signStatus }: Row) => signStatus !== 2)
      return sign((await gateway('api/dopra/outboundConfirm/launchOutboundConfirmOrder', { ossId: '1', checkWeighingCode })).data)
    },
    async borrow() {
      const product = any(
        (await finance('api/finance/hasCredit/page')).records.filter(({ productId }: Row) => ['7001', '7002'].includes(productId)),
      )
      const receipt = any((await finance(`api/finCredit/warehouse/list?productId=${product.productId}`)).records)
      const isLine = product.creditStatus === 'EFFECTIVE'
      const most = isLine ? product.canLoanAmount : receipt?.expectedLoanAmount
      if (!(most >= 1000) || (!isLine && product.productId === '7002')) return
      const form = {
        productId: product.productId,
        creditId: product.id,
        interestRate: 4.35,
        loanLife: 12,
        remark: '买种子化肥',
        customerName: '张三',
        warehouseReceiptList: isLine ? [] : [{ id: receipt.id }],
      }
      refused(await lend('api/finLoan', { ...form, capital: most + 1 }))
      return agreed(await lend('api/finLoan', { ...form, capital: Math.floor(most) }))
    },
    async giveUp() {
      const loan = any((await finance('api/finLoan/getFinLoanPageByStatus?loanStatus=FIRSTAUDITING,SECONDAUDITING,NEEDSIGN')).records)
      return loan && agreed(await get(`finance-platform/api/finLoan/giveUp/${loan.id}`))
    },
    async release() {
      const loan = any((await finance('api/finLoan/getFinLoanPageByStatus?loanStatus=SUCCESS,OVERDUE,PARTCLOSEOFF')).records)
      const receipt = loan && any(await finance(`api/finRepaymentRegister/getWarehouseReceiptList/${loan.id}`))
      return receipt && get(`finance-platform/api/finRepaymentRegister/appReleasePledge?loanId=${loan.id}&fwrIds=${receipt.id}`)
    },
    async protect() {
      const deal = any(
        (await get('order-center/admin/kestrovaTradeContract/kestrovaFirst')).data.kestrovaTradeContractDTOList.filter(
          ({ kestrovaCommonDTO }: Row) => kestrovaCommonDTO.remanderAmount,
        ),
      )
      if (!deal) return
      const { remanderAmount } = deal.kestrovaCommonDTO
      const subscribe = async (subscribeQuantity: number) => {
        const query = {
          tradeContractNo: deal.tradeNo,
          subscribeMode: 1,
          subscribeVariety: deal.variety,
          subscribeQuantity,
          subscribePrice: deal.variety === 1 ? 2300 : 4150,
        }
        const [option] = await kestrova('kestrova/getContract', query)
        const { subscribeNo } = await kestrova('kestrova/inquiry', {
          ...query,
          contract: option.underlyingCode,
          contractExpireDate: option.endDate.slice(0, 10),
        })
        let quote: Row
        do quote = await kestrova('kestrova/getInquiryResult', { subscribeNo })
        while (quote.status === 1)
        return gateway('api/kestrovaSubscribe/createSubscribe', {
          agreedPrice: quote.agreedPrice,
          totalMargin: quote.marginTotalAmount,
          inquiryNo: subscribeNo,
          inquiryId: quote.id,
          type: 1,
          subscribeNo: '',
        })
      }
      refused(await subscribe(remanderAmount + 1))
      return agreed(await subscribe(Math.min(remanderAmount, 10 + random(60))))
    },
    async lock() {
      const record = (await inForce()).find(({ typeValue }) => typeValue === '申购')
      return (
        record &&
        agreed(
          await gateway('api/kestrovaPriceLock/createPriceLock', {
            lockType: 1,
            subscribeNo: record.subscribeNo,
            pointPrice: record.subscribePrice,
          }),
        )
      )
    },
    /** What the estimate is given for can be sold, and nothing besides; then the grain is the company's. */
    async settle() {
      const record = any(await inForce())
      if (!record) return
      const { typeValue, subscribeNo, lockNo } = record
      const [path, order] =
        typeValue === '锁价'
          ? ['createSettle', { lockNo, pointPrice: 2200 }]
          : ['createPriceLock', { lockType: 3, subscribeNo, pointPrice: 2200, futuresPointPrice: 2250 }]
      const estimate = await gateway(
        `api/kestrovaSubscribe/${typeValue === '锁价' ? 'querySubscribeExerciseInfo' : 'querySubscribePowerInfo'}`,
        { subscribeNo, pointPrice: 2200, futuresPointPrice: 2250 },
      )
      const answer = await gateway(`api/kestrovaPriceLock/${path}`, order)
      if (estimate.code === '10000') return agreed(answer)
      expect(estimate.message).toContain('已质押')
      return refused(answer)
    },
    async signLetter() {
      const kind = any(['price', 'quantity', 'difference', 'settlement'])
      const letter = any(await kestrova(`kestrova/${kind}ConfirmationLetterList`))
      return letter && sign((await gateway(`api/kestrova/customerSign/${letter.id}`)).data)
    },
    async pay() {
      const statement = any(
        (await bank('settlementRecord/settlementRecordList')).filter((row: Row) => row.settlementRecordStsName === '待支付'),
      )
      const payment = {
        grainBankSettlementId: statement?.id,
        amount: statement?.aggregateAmount,
        settledAmount: String(statement?.aggregateAmount),
        transferImageList: ['1'],
      }
      return statement && agreed(await gateway('api/grainBank/transferAccountInfo/save', payment))
    },
    async shop() {
      const order = (productId: string, bags: number) => post('sandbox/mall-order', { productId, bags }, person)
      refused(await order('1004', 60_000_000_000))
      const { data } = await order(any(['1001', '1004']), 1 + random(80))
      return agreed(await post('sandbox/mall-paid', { package: `prepay_id=${data.orderNo}` }, person))
    },
    async wait() {
      runPending(world, Infinity)
      return true
    },
  }

  expect(await contradictions(owner)).toEqual([])
  for (let count = 1; count <= 150; count += 1) {
    name = any([...Object.keys(steps), 'wait'])
    if (await steps[name]()) done.add(name)
    const wrong = [
      ...disorder(warehouseOf(world)),
      ...uncovered(world, bookOf({ world, session: undefined })),
      ...(await contradictions(owner, count % 50 ? [any(subjects)] : subjects)),
    ]
    if (wrong.length) throw new Error(`after "${name}", step ${count}:\n${wrong.slice(0, 6).join('\n')}`)
  }
  // All of it has happened, not only been tried.
  expect([...done].sort()).toEqual(Object.keys(steps).sort())
}, 60_000)

test('what others have to do about an old customer’s business is done, and nothing stands still', async () => {
  const person = await signIn('19920000023')
  const { idNumber, platform, bank, gateway, finance, shop } = asOwner(person, accountOf(getWorld(person.phone)).person.idCardNum ?? '')
  const waiting = async (): Promise<Record<string, unknown[]>> => {
    const among = (rows: Row[], field: string, ...states: unknown[]) => rows.filter((row) => states.includes(row[field]))
    const letters = { firstPartyNumber: idNumber, status: '6,7,8', signStatus: '2' }
    return {
      protocols: among(
        (await bank('cooperationProtocol/queryApplication', { contractStatus: 1 })).list,
        'contractStatus',
        0,
        1,
        5,
        6,
        8,
        9,
      ),
      bookings: (await platform(2, { status: 1 })).records,
      letters: (await gateway('admin/goodsOwnershipTransfer/getSigndByCardNumList', letters)).data,
      orders: (await platform(15, { status: 6 })).records,
      costs: among(await bank('settlementRecord/settlementRecordList'), 'settlementRecordStsName', '已提交凭证'),
      sales: among((await gateway('api/finance/closeOutNoticeDesc')).data.data.records, 'closeoutStatus', 1, 2),
      planting: among(
        await finance('api/plantLoan/applyHistory/1'),
        'auditStatus',
        'SUPPLEMENT',
        'FIRSTAUDITING',
        'SECONDAUDITING',
        'DISTRIBUTION',
      ),
      mall: (await shop('farmergoodspickupinfo/getOrderAndPickupInfo')).records.flatMap((order: Row) =>
        among(order.orderPickupInfoDTOList, 'status', 2, 4),
      ),
    }
  }
  for (const [name, rows] of Object.entries(await waiting())) expect(rows.length, name).toBeGreaterThan(0)
  for (let count = 0; count < 6; count += 1) runPending(getWorld(person.phone), Infinity)
  for (const [name, rows] of Object.entries(await waiting())) expect(rows, name).toEqual([])
})

test('an enterprise is told one story as well', async () => {
  const person = await signIn('19920000022')
  const [{ identity, company }] = accountOf(getWorld(person.phone)).enterprises
  const { data } = await post('user-base/api/companyaccount/companyLogin', { customerId: identity.customerId }, person)
  expect(await contradictions(asOwner({ ...person, token: data.token }, company.socialCreditCode!))).toEqual([])
})
