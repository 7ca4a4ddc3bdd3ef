// The finance platform: it signs users in and opens its service to them. Nobody has a credit or a loan yet.
import { createDecipheriv, randomBytes } from 'node:crypto'
import { loadEnv } from 'vite'
import type { FinanceCustomer, openFinance } from '@/api/finance'
import { accountOf, isOldCustomer } from '../account'
import { Content, financeEmpty, financeOk, financeRefuse, newId, part, readToken } from '../core'
import type { Area } from '../core'

/** The app's own settings; the sandbox isn't built, so it reads them itself. */
const { VITE_FINANCE_CLIENT, VITE_FINANCE_KEY, VITE_FINANCE_VECTOR } = loadEnv('', process.cwd())

const { emptyPage, emptyList, emptyRecord, nothing } = financeEmpty

/** The user name comes again as the password, encrypted: only the app has the key. */
function passwordFits(username: string, password: string): boolean {
  try {
    const cipher = createDecipheriv('aes-128-cbc', VITE_FINANCE_KEY, VITE_FINANCE_VECTOR)
    return cipher.update(password, 'base64', 'utf8') + cipher.final('utf8') === username
  } catch {
    return false
  }
}

type NewCustomer = Parameters<typeof openFinance>[0]['finCustomer']

const customerOf = (customer: Pick<NewCustomer, 'customerName' | 'customerPhone' | 'customerNumber'>): FinanceCustomer => ({
  ...customer,
  id: newId(),
  customerType: 'NATURAL_PERSON',
  foodBankLoanGrade: 'B',
  selvaneMallGrade: 'C',
  orderFarmingGrade: 'A',
  plantationLoanGrade: 'B',
  compreGrade: 'B',
})

/** Customers by the user they belong to: old customers and their enterprises. */
const customers = part((world) => {
  const { person, enterprises } = accountOf(world)
  const known = new Map<string, FinanceCustomer>()
  if (!isOldCustomer(world.phone)) return known
  const own = { customerName: person.realName ?? '', customerPhone: world.phone, customerNumber: person.idCardNum ?? '' }
  known.set(person.userId, customerOf(own))
  for (const { identity, company } of enterprises) {
    const { companyName: customerName, account: customerPhone } = identity
    known.set(identity.customerId, customerOf({ customerName, customerPhone, customerNumber: company.socialCreditCode ?? '' }))
  }
  return known
})

export default {
  'GET finance-platform/oauth/token': ({ headers, query: { username, password } }) => {
    if (headers.authorization !== `Basic ${VITE_FINANCE_CLIENT}`) return financeRefuse('客户端认证失败', 401)
    if (!readToken(username) || !passwordFits(username, password)) return financeRefuse('登录信息已失效，请重新登录')
    return { code: 200, message: '成功', access_token: randomBytes(24).toString('base64url') }
  },
  // Asked for by the user's id, an enterprise's id, or a phone number.
  'GET finance-platform/api/user/isOpend': ({ world, query: { userId } }) => {
    const known = customers(world)
    return financeOk(known.get(userId) ?? [...known.values()].find(({ customerPhone }) => customerPhone === userId))
  },
  'POST finance-platform/api/user/open': ({ world, body }) => {
    const { userId, ...customer } = body.finCustomer as NewCustomer
    if (!userId || !customer.customerNumber) return financeRefuse('请先完成实名认证')
    customers(world).set(userId, customerOf(customer))
    return nothing
  },

  'GET finance-platform/api/finance/hasCredit/page': emptyPage,
  'GET finance-platform/api/finance/canCredit/page': emptyPage,
  'GET finance-platform/api/finance/allProductInfo/page': emptyPage,
  'GET finance-platform/api/portal': emptyList,
  'GET finance-platform/api/finance/product/rate/:productId': emptyList,
  'PUT finance-platform/finance/product/getUrl/:productId': emptyRecord,
  'GET finance-platform/api/dictionaries/PRODUCT_SINGLE_LEVEL/list': financeOk(['A', 'B', 'C'].map((value) => ({ value }))),

  'GET finance-platform/api/user/getAgreement': nothing,
  'GET finance-platform/api/user/getFaq': emptyList,
  'GET finance-platform/api/file/downloadText': () =>
    new Content(
      'text/html; charset=utf-8',
      '<h3>个人信息收集协议</h3><p>为办理您申请的融资服务，我们会把您的姓名、证件号码、手机号、粮食交易和仓单信息' +
        '提供给您选择的资金方，仅用于审核与放款。</p>',
    ),
  'GET finance-platform/api/dictionaries/system/APP_OPEN': financeOk('1'),
  'GET finance-platform/api/dictionaries/system/CREDIT_PERMU': financeOk(500),
  'GET finance-platform/api/dictionaries/APPLAY_STATUS/list': emptyList,
  'GET finance-platform/api/dictionaries/LOAN_GUARANTEE_TYPE/list': financeOk([
    { value: 'CREDIT', label: '信用' },
    { value: 'PROMISE', label: '保证' },
    { value: 'PLEDGE', label: '质押' },
  ]),

  'POST finance-platform/api/finCredit/getCreditAccess': financeOk(1),
  'POST finance-platform/api/finCredit': nothing,
  'POST finance-platform/api/finance/credit/qryCreditStep': nothing,
  'GET finance-platform/api/finCredit/getRecentlyAuditRecord/:creditId': emptyRecord,
  'DELETE finance-platform/api/finCredit/giveUp/:creditId': nothing,
  'GET finance-platform/api/finCredit/warehouse/list': emptyPage,
  'POST finance-platform/api/finCredit/catchUpSn': nothing,
  'GET finance-platform/api/finCredit/getCreditUnused': financeOk(0),
  'GET finance-platform/api/finCredit/getCreditRecord': emptyPage,
  'GET finance-platform/api/finCredit/stockWarning': emptyPage,
  'POST finance-platform/api/finCredit/selectWarehouseKestrova': emptyList,
  'GET finance-platform/api/finCredit/:creditId': emptyRecord,

  'POST finance-platform/api/finLoan': nothing,
  'POST finance-platform/api/finLoan/savePellin': nothing,
  'PUT finance-platform/api/finLoan/:loanId': nothing,
  'GET finance-platform/api/finLoan/getRecentlyAuditRecord/:loanId': emptyRecord,
  'GET finance-platform/api/finLoan/giveUp/:loanId': nothing,
  'GET finance-platform/api/finLoan/applyRecords': emptyPage,
  'GET finance-platform/api/finLoan/getFinLoanPageByStatus': emptyPage,
  'GET finance-platform/api/finLoan/myLoan': financeOk({
    auditingNum: 0,
    effectiveNum: 0,
    successNum: 0,
    closeoffNum: 0,
    rejectNum: 0,
    contractCount: 0,
  }),
  'POST finance-platform/api/finLoan/myLoanDetail': financeOk({ remainNeedPay: 0, overdueCapital: 0 }),
  'POST finance-platform/api/finLoan/getLoansForMobile': emptyPage,
  'POST finance-platform/api/finLoan/loanPermit': nothing,
  'GET finance-platform/api/finLoan/:loanId': emptyRecord,
  'GET finance-platform/finance/finLoan/calcInterest': ({ query: { capital, interestRate, periodMonthNum } }) =>
    financeOk(Math.round((Number(capital) * Number(interestRate) * Number(periodMonthNum)) / 12) / 100),
  'GET finance-platform/finance/finLoan/:loanId': emptyRecord,

  'GET finance-platform/api/finRepaymentExpired/nearExpiredRecords': emptyPage,
  'GET finance-platform/api/finRepaymentExpired/statistics': financeOk({
    expiredNum: 0,
    expiredTotal: 0,
    tenDayNum: 0,
    tenDayExpiredTotal: 0,
  }),
  'GET finance-platform/api/finRepaymentRegister/getWarehouseReceiptList/:loanId': emptyList,
  'GET finance-platform/api/finRepaymentRegister/appReleasePledge': nothing,
  'POST finance-platform/finance/finRepaymentRegister/getRepaymentList': emptyList,

  'GET finance-platform/api/order': emptyPage,
  'GET finance-platform/api/contract': emptyList,
  'GET finance-platform/api/finance/getAllCoopProtocolbyPhone': emptyList,
  'GET finance-platform/api/warehouseReceipt/pledgeCount/:customerNumber': emptyList,
  'POST finance-platform/finance/finShippingContract/effective/list': emptyList,
  'POST finance-platform/financeApi/finWarehouseReceipt/getKestrovaInfo': financeOk({ ableKestrova: [], disableKestrova: [] }),
  'POST finance-platform/finance/finWarehouseReceipt/getMainNoInfo': emptyList,
  'POST finance-platform/finance/finWarehouseReceipt/buildWarehouseKestrova': emptyRecord,

  'GET finance-platform/api/bank': financeOk([
    { id: '102', bankName: '中国工商银行' },
    { id: '103', bankName: '中国农业银行' },
    { id: '105', bankName: '中国建设银行' },
    { id: '403', bankName: '中国邮政储蓄银行' },
  ]),
  'GET finance-platform/api/bank/branch': emptyPage,
  'GET finance-platform/finance/ent/detail/:id': emptyRecord,
} satisfies Area
