// What storage costs, month by month, and how it is paid outside the app.
import type { CostDetail, CostStatement, OfflinePayment } from '@/api/grainBank'
import { add, fixed, mul } from '../../../src/utils/decimal'
import { accountOf } from '../../account'
import { day, later, part } from '../../core'
import type { World } from '../../core'
import { specimens } from '../../files'
import { warehouseOf } from '..'
import { platformOf } from '../places'
import { broughtUnder, isInForce, nextNumber, toTonnes } from '../store'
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
}

const cents = (value: number) => Number(fixed(value, 2))
const rates = { storage: 0.3, handling: 12, testing: 1.5 }

function bill(protocol: Protocol, tonnes: number, monthsAgo: number, state: State, type: 1 | 2 = 1): Statement {
  const days = 30
  const lines = type === 1
    ? [['仓储费', mul(tonnes, days), rates.storage], ['装卸费', tonnes, rates.handling], ['化验费', tonnes, rates.testing]] as const
    : [['出库装卸费', tonnes, rates.handling]] as const
  const list = lines.map(([expenseCategoryName, count, price]) => ({ expenseCategoryName, count, price, amount: cents(mul(count, price)) }))
  const adjustList = monthsAgo === 2 ? [{ expenseCategoryName: '装卸费', adjustUserName: '张国强', adjustReason: '自带装卸设备', adjustAmount: -120 }] : []
  const date = day(-30 * monthsAgo - 2)
  return {
    id: nextNumber('JS'), type, protocol, state, date,
    detail: {
      aggregateAmount: cents(add(0, ...list.map(({ amount }) => amount), ...adjustList.map(({ adjustAmount }) => adjustAmount))),
      expenseStartTime: day(-30 * monthsAgo - 32),
      expenseEndTime: date,
      protocolNumber: protocol.code,
      list,
      adjustList,
    },
  }
}

const statements = part<Statement[]>((world) => {
  const states: State[] = ['待支付', '已驳回', '已支付', '已提交凭证', '已关闭']
  const protocols = warehouseOf(world).protocols.filter(isInForce)
  const bills = protocols.flatMap((protocol, index) => {
    const tonnes = toTonnes(broughtUnder(warehouseOf(world), protocol.code))
    if (!tonnes) return []
    return [bill(protocol, tonnes, index % 3, states[index % 5]), ...(index % 2 ? [] : [bill(protocol, tonnes, 0, states[(index + 2) % 5], 2)])]
  })
  for (const statement of bills) {
    if (statement.state === '待支付' || statement.state === '已关闭') continue
    statement.payment = {
      ...paymentFor(world, statement),
      settledAmount: statement.detail.aggregateAmount,
      balanceDate: day(-3),
      transferImageList: [specimens.bankCard],
      ...(statement.state === '已驳回' && { approveReason: '凭证不清晰，请重新上传' }),
    }
  }
  return bills
})

export const accountFor = (platformId: string) => {
  const platform = platformOf(platformId)
  return platform && {
    platformId,
    platformName: platform.name,
    accountName: platform.name,
    bankDetailInfo: `中国农业银行股份有限公司${platform.name.replace(/^Varrow|公司$/g, '')}分行营业部`,
    accountNumber: `08 150 101 040 0${String(30_000 + Number(platformId) * 137)}`,
  }
}

function paymentFor(world: World, { id, protocol, detail }: Statement): OfflinePayment {
  const account = accountFor(protocol.platformId)!
  const { person } = accountOf(world)
  return {
    grainBankSettlementId: id,
    grainBankContractNumber: protocol.code,
    customerName: person.realName,
    amount: detail.aggregateAmount,
    platformId: account.platformId,
    platformName: account.platformName,
    paymentName: account.accountName,
    paymentBankName: account.bankDetailInfo,
    paymentAccount: account.accountNumber,
    paymentType: '银行转账',
    transferorName: person.realName,
    transferorBankName: '中国农业银行',
    transferorBankAddress: '黑龙江省绥化市',
    transferorAccount: '6228480017352016418',
    transferorAccountName: person.realName,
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
      customerName: accountOf(world).person.realName,
      balanceTime: date,
      aggregateAmount: detail.aggregateAmount,
    }))

/** The platform compares what was paid with what it received. */
export function pay(world: World, payment: OfflinePayment): string | undefined {
  const statement = statementOf(world, payment.grainBankSettlementId)
  if (!statement) return '没有找到该结算单'
  if (!['待支付', '已驳回'].includes(statement.state)) return '该结算单已提交付款凭证'
  if (!payment.transferImageList?.length) return '请上传付款凭证'
  Object.assign(statement, { payment: { ...payment, approveReason: undefined }, state: '已提交凭证' })
  later(world, 10, () => {
    const fits = Number(payment.settledAmount) === statement.detail.aggregateAmount
    statement.state = fits ? '已支付' : '已驳回'
    if (!fits) statement.payment!.approveReason = '付款金额与结算单金额不一致'
  })
  return undefined
}
