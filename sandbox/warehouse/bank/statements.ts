// What storage costs, month by month, and how it is paid outside the app.
import type { CostDetail, CostStatement, OfflinePayment } from '@/api/grainBank'
import { add, div, mul } from '@/utils/decimal'
import { bankAccountNumber, accountOf, findOwner } from '../../account'
import { day, schedule, perWorldFromSignIn } from '../../core'
import type { World } from '../../core'
import { sampleFiles } from '../../files'
import { roundToCents } from '../../trade/amounts'
import { warehouseOf } from '..'
import { platformOf } from '../places'
import { outgoing } from './leaving'
import { isInForce, nextNumber, protocolOf, toTonnes, weigh } from '../store'
import type { Protocol } from '../store'

type State = '待支付' | '已提交凭证' | '已支付' | '已驳回' | '已关闭'

interface Statement {
  id: string
  /** 1 a month's bill, 2 a prepayment before grain goes out. */
  type: 1 | 2
  protocol: Protocol
  state: State
  date: string
  detail: CostDetail
  payment?: OfflinePayment
  /** Of the grain that is paid for before it goes out. */
  order?: string
}

/** What every platform charges, in yuan per tonne; storage by the day. */
export const fees = { laborCost: 12, storeCost: 0.3, sievePrice: 8, checkoutCost: 1.5 }

const PERIOD = 30
type Fee = NonNullable<CostDetail['list']>[number]
const fee = (expenseCategoryName: string, count: number, price: number, days = 1): Fee => ({
  expenseCategoryName,
  count,
  price,
  amount: roundToCents(mul(count, price, days)),
})

function bill(
  protocol: Protocol,
  list: Fee[],
  fields: Pick<Statement, 'type' | 'state' | 'date'> & Partial<Statement>,
  from = fields.date,
  adjustList: CostDetail['adjustList'] = [],
): Statement {
  const aggregateAmount = roundToCents(add(0, ...list.map(({ amount }) => amount), ...adjustList.map(({ adjustAmount }) => adjustAmount)))
  return {
    id: nextNumber('JS'),
    protocol,
    ...fields,
    detail: { aggregateAmount, expenseStartTime: from, expenseEndTime: fields.date, protocolNumber: protocol.code, list, adjustList },
  }
}

/** In tonnes: what came in during a period, and what lay in store on an average day of it. */
function storedIn(world: World, { code, owner }: Protocol, from: string, to: string) {
  const { receipts, loads, departures } = warehouseOf(world)
  const own = new Set(receipts.filter((one) => one.protocolCode === code && one.owner === owner).map(({ id }) => id))
  const came = loads.filter(({ receiptId }) => own.has(receiptId))
  const left = departures.filter(({ receiptId }) => own.has(receiptId))
  const daysSince = (time: string) =>
    Math.max(0, (Date.parse(to) - Math.max(Date.parse(from), Date.parse(time.slice(0, 10)))) / 86_400_000 + 1)
  const perDay = add(
    0,
    ...came.map((one) => one.kilograms * daysSince(one.arrivedAt)),
    ...left.map((one) => -one.kilograms * daysSince(one.leftAt)),
  )
  const isNew = ({ arrivedAt }: { arrivedAt: string }) => arrivedAt.slice(0, 10) >= from && arrivedAt.slice(0, 10) <= to
  return { average: roundToCents(div(perDay, PERIOD, 1000)), brought: toTonnes(weigh(came.filter(isNew))) }
}

/** The last two months of every protocol; the earlier one is settled. */
const monthly = (world: World): Statement[] =>
  warehouseOf(world)
    .protocols.filter(isInForce)
    .flatMap((protocol, index) =>
      [0, 1].flatMap((ago) => {
        const [from, date] = [day(-2 - PERIOD * (ago + 1) + 1), day(-2 - PERIOD * ago)]
        const { average, brought } = storedIn(world, protocol, from, date)
        if (!average) return []
        const state = (ago ? ['已支付', '已关闭'] : ['待支付', '已驳回', '已提交凭证'])[index % (ago ? 2 : 3)] as State
        const list = [
          ...(brought ? [fee('代收费', brought, fees.laborCost)] : []),
          fee(`代储费（${PERIOD}天）`, average, fees.storeCost, PERIOD),
        ]
        const adjustments =
          ago && brought
            ? [{ expenseCategoryName: '代收费', adjustUserName: '张国强', adjustReason: '自带装卸设备', adjustAmount: -120 }]
            : []
        return bill(protocol, list, { type: 1, state, date }, from, adjustments)
      }),
    )

const bills = perWorldFromSignIn<Statement[]>((world) => {
  const all = monthly(world)
  for (const one of all) {
    if (one.state !== '待支付') one.payment = paid(world, one)
    if (one.state === '已提交凭证') check(world, one, 600)
  }
  return all
})

/** Grain that may go out is billed before it does; what had left before is paid for. */
function statements(world: World): Statement[] {
  const all = bills(world)
  for (const { number, receipts, kilograms, status, appliedOn: date } of outgoing(world)) {
    const protocol = protocolOf(warehouseOf(world), receipts[0]?.protocolCode)
    if (!protocol || all.some(({ order }) => order === number)) continue
    const state = status && warehouseOf(world).firstOrders.includes(number) ? '已支付' : '待支付'
    const one = bill(protocol, [fee('出库费', toTonnes(kilograms), fees.checkoutCost)], { type: 2, state, date, order: number })
    if (state === '已支付') one.payment = paid(world, one)
    all.unshift(one)
  }
  return all
}

const paid = (world: World, statement: Statement): OfflinePayment => ({
  ...paymentFor(world, statement),
  settledAmount: statement.detail.aggregateAmount,
  balanceDate: statement.date,
  transferImageList: [sampleFiles.transferSlip],
  ...(statement.state === '已驳回' && { approveReason: '凭证不清晰，请重新上传' }),
})

export const accountFor = (platformId?: string) => {
  const platform = platformOf(platformId)
  return (
    platform && {
      platformId: platform.id,
      platformName: platform.name,
      accountName: platform.name,
      bankDetailInfo: `中国农业银行股份有限公司${platform.name.replace(/^Varrow|公司$/g, '')}分行营业部`,
      accountNumber: `08 150 101 040 0${String(30_000 + Number(platformId) * 137)}`,
    }
  )
}

function paymentFor(world: World, { id, protocol, detail }: Statement): OfflinePayment {
  const account = accountFor(protocol.platformId)!
  // Whoever looks after the enterprise pays for it.
  const { realName } = accountOf(world).person
  return {
    grainBankSettlementId: id,
    grainBankContractNumber: protocol.code,
    customerName: findOwner(world, protocol.owner).name,
    amount: detail.aggregateAmount,
    platformId: account.platformId,
    platformName: account.platformName,
    paymentName: account.accountName,
    paymentBankName: account.bankDetailInfo,
    paymentAccount: account.accountNumber,
    paymentType: '银行转账',
    transferorName: realName,
    transferorBankName: '中国农业银行',
    transferorBankAddress: '黑龙江省绥化市',
    transferorAccount: bankAccountNumber({ type: 1, phone: world.phone }),
    transferorAccountName: realName,
    transferImageList: [],
  }
}

export const statementOf = (world: World, id: unknown) => statements(world).find((one) => one.id === String(id))

export const statementsOf = (world: World, owner: string, type?: string | number): CostStatement[] =>
  statements(world)
    .filter((one) => one.protocol.owner === owner && (!type || one.type === Number(type)))
    .sort((one, other) => (one.date < other.date ? 1 : -1))
    .map(({ id, type: kind, protocol, state, date, detail }) => ({
      id,
      settlementRecordId: id,
      settlementRecordName: kind === 1 ? `${date.slice(0, 7)}月度账单` : '出库预缴费单',
      settlementRecordStsName: state,
      protocolNumber: protocol.code,
      companyId: protocol.platformId,
      companyName: platformOf(protocol.platformId)?.name,
      customerName: findOwner(world, protocol.owner).name,
      balanceTime: date,
      aggregateAmount: detail.aggregateAmount,
    }))

/** The platform compares what was paid with what it received. */
function check(world: World, statement: Statement, seconds = 10): void {
  schedule(world, seconds, () => {
    const fits = Number(statement.payment?.settledAmount) === statement.detail.aggregateAmount
    statement.state = fits ? '已支付' : '已驳回'
    if (!fits) statement.payment!.approveReason = '付款金额与结算单金额不一致'
  })
}

export function pay(world: World, payment: OfflinePayment): string | undefined {
  const statement = statementOf(world, payment.grainBankSettlementId)
  if (!statement) return '没有找到该结算单'
  if (!['待支付', '已驳回'].includes(statement.state)) return '该结算单已提交付款凭证'
  if (!payment.transferImageList?.length) return '请上传付款凭证'
  Object.assign(statement, { payment: { ...payment, approveReason: undefined }, state: '已提交凭证' })
  check(world, statement)
  return undefined
}
