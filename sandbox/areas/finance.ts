// The endpoints of the finance platform: sign-in, credit lines, loans, pledged grain and repayments.
import { createDecipheriv, randomBytes } from 'node:crypto'
import { loadEnv } from 'vite'
import type { CreditApplication, FinanceCustomer, LoanApplication, openFinance, PlantingOrder } from '@/api/finance'
import { getAccount, getCurrentIdentity, isExistingCustomer } from '../account'
import { add, mul } from '@/utils/decimal'
import {
  RawResponse,
  getDateFromToday,
  emptyFinanceReplies,
  financeOk,
  financeRefuse,
  createId,
  createOncePerUser,
  readToken,
  refuseWithoutSignIn,
} from '../core'
import type { RouteTable, ApiRequest } from '../core'
import { banks, listBranches } from '../bankCards'
import { createPdf, findStoredDocument } from '../pages/documents'
import { isInForce, isOrder } from '../trade/find'
import { calculatePlantedArea, getListedPrice } from '../trade/market'
import { getSalesData } from '../trade/salesData'
import {
  findCreditLine,
  calculateInterest,
  calculateMaxLoanAmountOn,
  findLoan,
  calculateMissingCollateralValue,
  calculatePledgeableTonnes,
  listPledgedReceipts,
  listUsedCollateralIds,
} from '../warehouse/finance/records'
import type { FinanceLoan } from '../warehouse/finance/records'
import { getFinanceRecords, getOwnerId } from '../warehouse/finance'
import { findProduct, products } from '../warehouse/finance/products'
import { listAvailableShippingContracts } from '../warehouse/finance/shipping'
import { faqHtml, serviceAgreementHtml } from '../warehouse/finance/texts'
import {
  addPledge,
  applyForCredit,
  applyForLoan,
  resubmitLoanApplication,
  cancelLoanApplication,
  scheduleRepayment,
  releasePledge,
} from '../warehouse/finance/steps'
import * as view from '../warehouse/finance/views'
import { listReservableReceipts, isReservedFor, findAgreement, listCurrentReceipts, toTonnes, sumKilograms } from '../warehouse/store'
import type { Receipt } from '../warehouse/store'
import { getWarehouse } from '../warehouse'
import { listActiveProtections } from '../warehouse/kestrova'

/** The app's credentials for the finance platform. Vite replaces these variables only in the app's code, so read the .env files here. */
const { VITE_FINANCE_CLIENT, VITE_FINANCE_KEY, VITE_FINANCE_VECTOR } = loadEnv('', process.cwd())

const { emptyList, emptyRecord, emptyResponse } = emptyFinanceReplies

/** Checks that the password is the user name, encrypted with the app's key. */
function isPasswordValid(username: string, password: string): boolean {
  // Decryption throws for a key or vector of the wrong length, and `final` throws when the padding
  // is wrong. Each of these counts as a wrong password, so the caller gets an ordinary refusal and
  // not a server error.
  try {
    const cipher = createDecipheriv('aes-128-cbc', VITE_FINANCE_KEY, VITE_FINANCE_VECTOR)
    // `update` holds back the last block until `final` has checked its padding, so both parts are
    // needed for the full text. `+` binds more tightly than `===`, so the joined text is compared
    // with the user name.
    return cipher.update(password, 'base64', 'utf8') + cipher.final('utf8') === username
  } catch {
    return false
  }
}

/**
 * Taken from the parameters of the app's own function, so a change to what the app sends shows up
 * here as a type error.
 */
type NewCustomer = Parameters<typeof openFinance>[0]['finCustomer']

/**
 * The new `id` is the platform's own and differs from the `userId` under which the record is
 * stored. The grades are the same for every customer, and each `customerType` is a natural person,
 * also for enterprises.
 */
const createCustomer = (customer: Pick<NewCustomer, 'customerName' | 'customerPhone' | 'customerNumber'>): FinanceCustomer => ({
  ...customer,
  id: createId(),
  customerType: 'NATURAL_PERSON',
  foodBankLoanGrade: 'B',
  selvaneMallGrade: 'C',
  orderFarmingGrade: 'A',
  plantationLoanGrade: 'B',
  compreGrade: 'B',
})

/** The platform's customer records of a person and their enterprises, by `userId`. New users have none. */
const getFinanceCustomers = createOncePerUser((user) => {
  const { person, enterprises } = getAccount(user)
  const customersById = new Map<string, FinanceCustomer>()
  // The empty map is still the stored one. `user/open` adds to it, after which `isOpend` finds the
  // customer.
  if (!isExistingCustomer(user)) return customersById
  const personData = { customerName: person.realName ?? '', customerPhone: user.phone, customerNumber: person.idCardNum ?? '' }
  // A person is stored under their user id and an enterprise, below, under its customer id. The
  // person goes in first, which matters for the search by phone number in `isOpend`.
  customersById.set(person.userId, createCustomer(personData))
  for (const { identity, company } of enterprises) {
    const { companyName: customerName, account: customerPhone } = identity
    customersById.set(identity.customerId, createCustomer({ customerName, customerPhone, customerNumber: company.socialCreditCode ?? '' }))
  }
  return customersById
})

/** Converts a grain's name to the code in the records of Kestrova, the price protection. */
const toKestrovaGrainCode = (grain = '') => ({ 玉米: '1', 黄大豆: '2' })[grain]

/**
 * These statuses block a second application for the same product in `canCredit/page` and decide
 * between the two replies of `qryCreditStep`.
 */
const isApplicationPending = (status: string) => ['FUNDERAUDITING', 'FIRSTAUDITING', 'SECONDAUDITING', 'TOBE_SIGNED'].includes(status)
/**
 * Turns `A, B,,` into `A` and `B`. An empty or missing list gives an empty array, and the handlers
 * that filter by status take that to mean no filter or no match, so check which one applies before
 * reusing it.
 */
const splitList = (list = '') =>
  list
    .split(',')
    .map((item) => item.trim())
    .filter(Boolean)

function createPage<Row>(rows: Row[], { query }: { query: { current?: number | string; size?: number | string } }) {
  // The values come from the address as text. Missing values, 0 and text that isn't a number fall
  // back to page 1 and 10 rows.
  const [current, size] = [Number(query.current) || 1, Number(query.size) || 10]
  // `total` counts the rows before the page is cut out. With 23 rows, page 3 of size 10 has the
  // last 3 rows and `total` is still 23.
  return financeOk({ records: rows.slice((current - 1) * size, current * size), total: rows.length })
}

/**
 * The steps return a reason when they refuse and nothing when they succeed. So a step that returns
 * any text is reported to the user as a failure, with that text as the message.
 */
const toResponse = (refusalReason?: string) => (refusalReason ? financeRefuse(refusalReason) : { ...financeOk(), message: '提交成功' })

/**
 * Looks for the loan only in the records that belong to this request, and runs the step only if it
 * is there. The routes that add or release a pledge, resubmit or cancel all go through here, so
 * they answer an unknown id in the same way.
 */
function changeLoanById(request: ApiRequest, id: unknown, applyStep: (loan: FinanceLoan) => string | undefined) {
  const loan = findLoan(getFinanceRecords(request), id)
  return toResponse(loan ? applyStep(loan) : '没有找到该借款')
}

/**
 * Makes a handler for each of the two pages that show one loan. They differ only in the function
 * that formats it, so both also schedule a repayment.
 */
const createLoanHandler = (formatLoan: typeof view.toLoanDetail) => (request: ApiRequest) => {
  const records = getFinanceRecords(request)
  const loan = findLoan(records, request.params.loanId)
  // Must come before the repayment is scheduled, which needs a loan.
  if (!loan) return financeRefuse('没有找到该借款')
  // The loan's page shows the bank account for repayments, so simulate a repayment some time later.
  scheduleRepayment(request.user, loan)
  return financeOk(formatLoan(request.user, records, loan))
}

export default {
  'GET finance-platform/oauth/token': ({ headers, query: { username, password } }) => {
    if (headers.authorization !== `Basic ${VITE_FINANCE_CLIENT}`) return financeRefuse('客户端认证失败', 401)
    // The user name is the app's sign-in token, so it must be readable as one, and the password
    // must be the same token in encrypted form. Either failure gives the same refusal.
    if (!readToken(username) || !isPasswordValid(username, password)) return financeRefuse('登录信息已失效，请重新登录')
    // 24 random bytes become 32 characters of base64url. Every call makes a new token, and this
    // handler doesn't keep it.
    return { code: 200, message: '成功', access_token: randomBytes(24).toString('base64url') }
  },
  // `userId` can be a user's id, an enterprise's id or a phone number.
  'GET finance-platform/api/user/isOpend': ({ user, query: { userId } }) => {
    const customersById = getFinanceCustomers(user)
    // The id is tried first, and only then the phone number. If a person and an enterprise share a
    // phone number, the record that was added first wins. Without a match the reply is still a
    // success, but has no customer in it.
    return financeOk(customersById.get(userId) ?? [...customersById.values()].find(({ customerPhone }) => customerPhone === userId))
  },
  // For an enterprise, the app sends the name and number of the signed-in person. Replace them with those of the enterprise.
  'POST finance-platform/api/user/open': (request) => {
    // `userId` is separated because it becomes the key in the map, while the rest goes into the
    // customer record.
    const { userId, ...customer } = request.body.finCustomer as NewCustomer
    if (!userId || !customer.customerNumber) return financeRefuse('请先完成实名认证')
    const { type, name: customerName, idNumber: customerNumber } = getCurrentIdentity(request)
    const customersById = getFinanceCustomers(request.user)
    // An existing record stays as it is. So sending the request twice doesn't give the customer a
    // new id, and the reply is the same both times.
    if (!customersById.has(userId))
      customersById.set(userId, createCustomer(type === 2 ? { ...customer, customerName, customerNumber } : customer))
    return emptyResponse
  },

  'GET finance-platform/api/finance/hasCredit/page': (request) => {
    const records = getFinanceRecords(request)
    const creditLines = records.creditLines
      .filter(({ status }) => status === 'EFFECTIVE')
      .map((creditLine) => view.toCreditProduct(records, creditLine))
    // For an empty list, the app shows an introduction to loans.
    if (!records.creditLines.length && !records.loans.length) return emptyFinanceReplies.emptyPage
    // A product with an effective credit line is already in the first list, so it is left out here
    // to avoid showing it twice. Planting loans appear only once they have such a credit line.
    const otherProducts = products
      .filter(({ productType, productId }) => productType !== 'PLANTING_LOAN' && !creditLines.some((line) => line.productId === productId))
      // For these products, `hasCredit` says whether a loan requires a credit line, not whether the user has one.
      .map((product) => ({
        ...product,
        hasCredit: product.creditType,
        creditStatus: records.creditLines.find((creditLine) => creditLine.product === product)?.status,
      }))
    // The user's own credit lines come first. The two lists are joined before paging, so a page
    // can contain rows of both.
    return createPage([...creditLines, ...otherProducts], request)
  },
  // Lists the products for which the user has neither a credit line nor a pending application.
  'GET finance-platform/api/finance/canCredit/page': (request) => {
    const currentProducts = getFinanceRecords(request)
      .creditLines.filter(({ status }) => status === 'EFFECTIVE' || isApplicationPending(status))
      .map(({ product }) => product)
    // `includes` compares objects by identity. This works only while a credit line's `product` is
    // the very object from `products`; a copy would make the product appear available again. The
    // `===` in `hasCredit/page` depends on the same rule.
    const availableProducts = products.filter((product) => !currentProducts.includes(product))
    // Without `productType` in the request, all available products are listed.
    return createPage(
      availableProducts.filter(({ productType }) => !request.query.productType || productType === request.query.productType),
      request,
    )
  },
  'GET finance-platform/api/finance/allProductInfo/page': (request) =>
    createPage(
      products.map((product) => ({ ...product, name: product.productName })),
      request,
    ),
  'GET finance-platform/api/portal': financeOk([
    {
      loanType: 'WAREHOSEE_RECEIP',
      loanAmount: 3_000_000,
      interestRate: 4.35,
      property: '粮食不动,随借随还,最快当天放款',
      content: '用存在Varrow仓库里的粮食借款，还清后仓单自动解押。',
    },
    {
      loanType: 'DYNAMIC_PLEDGE',
      loanAmount: 5_000_000,
      interestRate: 4.05,
      property: '一次授信,循环使用',
      content: '以库存粮食取得额度，在额度内多次借款。',
    },
    {
      loanType: 'PLANTING_LOAN',
      loanAmount: 500_000,
      interestRate: 3.85,
      property: '信用贷款,秋后还款',
      content: '凭订单农业面积借款，买种子、化肥和农药。',
    },
  ]),
  'GET finance-platform/api/finance/product/rate/:productId': ({ params }) => {
    const { minLoanRate } = findProduct(params.productId) ?? {}
    // Each grade below A adds 0.4 to the product's lowest rate. With a lowest rate of 4, the
    // comprehensive grades give 4, 4.4 and 4.8. The second set has a surcharge of 0.1 and gives
    // 4.1, 4.5 and 4.9.
    const createRates = (gradeType: string, surcharge: number) =>
      ['A', 'B', 'C'].map((grade, index) => ({ gradeType, grade, minInterestRate: add(minLoanRate, mul(index, 0.4), surcharge) }))
    return financeOk([...createRates('COMPREHENSIVE', 0), ...createRates('GRAIN_BANK_RATING', 0.1)])
  },
  'PUT finance-platform/finance/product/getUrl/:productId': financeOk({
    creditUrl: '/pictures/static/content/flow-credit.svg',
    loanUrl: '/pictures/static/content/flow-loan.svg',
    loanPictureUrl: '/pictures/static/finance/qrcode.svg',
  }),
  'GET finance-platform/api/dictionaries/PRODUCT_SINGLE_LEVEL/list': financeOk(['A', 'B', 'C'].map((value) => ({ value }))),

  'GET finance-platform/api/user/getAgreement': financeOk(serviceAgreementHtml),
  'GET finance-platform/api/user/getFaq': financeOk(faqHtml),
  'GET finance-platform/api/file/downloadText': () =>
    new RawResponse(
      'text/html; charset=utf-8',
      '<h3>个人信息收集协议</h3><p>为办理您申请的融资服务，我们会把您的姓名、证件号码、手机号、粮食交易和仓单信息' +
        '提供给您选择的资方，仅用于审核与放款。</p>',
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
  'POST finance-platform/api/finCredit': (request) => {
    // The result is a reason for refusal or nothing, as for the loan steps. It doesn't go through
    // `toResponse`, because the success message here names the credit application.
    const refusalReason = applyForCredit(request.user, getFinanceRecords(request), request.body as CreditApplication)
    return refusalReason ? financeRefuse(refusalReason) : { ...financeOk(), message: '授信申请已提交' }
  },
  // Code 201 means that no credit application is pending, so the user can fill in the form.
  'POST finance-platform/api/finance/credit/qryCreditStep': (request) => {
    const { creditId, productId } = request.body as { creditId?: string; productId?: string }
    const records = getFinanceRecords(request)
    // With a `creditId`, the credit line is found whatever its status. With only a `productId`,
    // just a pending application counts, so that an older credit line for the same product isn't
    // picked instead.
    const creditLine = creditId
      ? findCreditLine(records, creditId)
      : records.creditLines.find((candidate) => candidate.product.productId === productId && isApplicationPending(candidate.status))
    // The funder comes from the credit line if there is one, and otherwise from the product
    // itself. So the form can show the funder's name before the first application.
    const { funderName, funderCode } = creditLine?.product ?? findProduct(productId) ?? {}
    // The status is checked again, because a credit line found by `creditId` may already be
    // decided. Although this is a refusal in form, it carries the funder's data for the form.
    if (!creditLine || !isApplicationPending(creditLine.status))
      return { ...financeRefuse('没有进行中的授信申请', 201), data: { funderName, funderCode } }
    return financeOk({ creditStatus: creditLine.status, funderName, funderCode })
  },
  'GET finance-platform/api/finCredit/getRecentlyAuditRecord/:creditId': (request) =>
    financeOk({ finCreditAuditInfo: { auditIdea: findCreditLine(getFinanceRecords(request), request.params.creditId)?.reviewComment } }),
  'DELETE finance-platform/api/finCredit/giveUp/:creditId': emptyResponse,
  'GET finance-platform/api/finCredit/warehouse/list': (request) => {
    const { agreementSn, firstNo, productId } = request.query
    // Starts from the receipts that this owner can still pledge. Both filters are optional:
    // `agreementSn` keeps the receipts of one agreement, and `firstNo` those with a reservation
    // under that document number.
    const freeReceipts = listReservableReceipts('pledge', getWarehouse(request.user), getOwnerId(request)).filter(
      ({ protocolCode, reservations }) =>
        (!agreementSn || protocolCode === agreementSn) &&
        (!firstNo || reservations.some(({ documentNumber }) => documentNumber === firstNo)),
    )
    // The loan amount is calculated for each receipt on its own. `buildWarehouseKestrova`
    // calculates it for a whole selection.
    return createPage(
      freeReceipts.map((receipt) => ({
        ...view.toCollateralReceipt(receipt),
        expectedLoanAmount: calculateMaxLoanAmountOn([receipt], findProduct(productId), firstNo),
      })),
      request,
    )
  },
  'POST finance-platform/api/finCredit/catchUpSn': (request) => {
    const { businessId, idList = [] } = request.body as { businessId?: string; idList?: string[] }
    // The id of the loan arrives as `businessId`. Without `idList`, the step gets an empty list
    // and decides itself how to answer.
    return changeLoanById(request, businessId, (loan) => addPledge(request.user, getFinanceRecords(request), loan, idList))
  },
  'GET finance-platform/api/finCredit/getCreditUnused': (request) =>
    financeOk(view.calculateTotalAvailableCredit(getFinanceRecords(request))),
  'GET finance-platform/api/finCredit/getCreditRecord': (request) => {
    const records = getFinanceRecords(request)
    // The default limits are chosen for comparing text: every date sorts at or after the empty
    // text, and a year such as 2030 sorts before `9999`. So a missing limit filters nothing out.
    const { creditStatusList = '', createdStartTime = '', createdEndTime = '9999' } = request.query
    const states = splitList(creditStatusList)
    // The start time is included and the end time isn't. A record made exactly at `createdEndTime`
    // therefore falls into the next period.
    const rows = records.creditLines.filter(
      ({ status, appliedAt }) => (!states.length || states.includes(status)) && appliedAt >= createdStartTime && appliedAt < createdEndTime,
    )
    return createPage(
      rows.map((creditLine) => view.toCreditRecord(records, creditLine)),
      request,
    )
  },
  'GET finance-platform/api/finCredit/stockWarning': (request) => {
    // A missing value of 0 is falsy, so loans with enough collateral are dropped. The list isn't
    // paged, and `total` is simply its length.
    const loansWithShortage = getFinanceRecords(request).loans.filter((loan) => calculateMissingCollateralValue(request.user, loan))
    return financeOk({
      records: loansWithShortage.map((loan) => view.toCollateralWarning(request.user, loan)),
      total: loansWithShortage.length,
    })
  },
  'POST finance-platform/api/finCredit/selectWarehouseKestrova': (request) =>
    financeOk(
      listActiveProtections(request)
        .filter(({ firstNo }) => calculatePledgeableTonnes(request.user, getFinanceRecords(request), firstNo))
        .map(({ firstNo }) => ({ firstNo })),
    ),
  'GET finance-platform/api/finCredit/:creditId': (request) => {
    const records = getFinanceRecords(request)
    const creditLine = findCreditLine(records, request.params.creditId)
    // Only a missing credit line is refused. Its status isn't checked, so the details of pending
    // or refused applications can be opened too.
    if (!creditLine) return financeRefuse('没有找到该授信')
    return financeOk({
      product: view.toCreditProduct(records, creditLine),
      productType: creditLine.product.productType,
      warehouseReceiptList: listPledgedReceipts(request.user, creditLine).map(view.toCreditReceipt),
    })
  },

  'POST finance-platform/api/finLoan': (request) =>
    toResponse(applyForLoan(request.user, getFinanceRecords(request), request.body as LoanApplication)),
  'POST finance-platform/api/finLoan/savePellin': (request) =>
    toResponse(applyForLoan(request.user, getFinanceRecords(request), request.body as LoanApplication)),
  'PUT finance-platform/api/finLoan/:loanId': (request) =>
    changeLoanById(request, request.params.loanId, (loan) =>
      resubmitLoanApplication(request.user, getFinanceRecords(request), loan, request.body as LoanApplication),
    ),
  'GET finance-platform/api/finLoan/getRecentlyAuditRecord/:loanId': (request) => {
    const auditIdea = findLoan(getFinanceRecords(request), request.params.loanId)?.reviewComment
    // The same comment is returned in three places of the reply. If the loan isn't found or has no
    // comment, the reply is still a success and the text is undefined.
    return financeOk({ loanAuditOpinion: auditIdea, finLoanAuditList: [{ auditIdea }], finCreditAuditInfo: { auditIdea } })
  },
  'GET finance-platform/api/finLoan/giveUp/:loanId': (request) =>
    changeLoanById(request, request.params.loanId, (loan) => cancelLoanApplication(request.user, loan)),
  'GET finance-platform/api/finLoan/applyRecords': (request) => {
    const records = getFinanceRecords(request)
    const { creditStatusList = '', loanStatusList = '', applyNo = '', creditId } = request.query
    // Both lists go through the same function, in the order of the names on the left. Swapping one
    // side alone would apply credit statuses to loans.
    const [creditStates, loanStates] = [creditStatusList, loanStatusList].map(splitList)
    // The two status filters must be looked at together. If only credit statuses are chosen, the
    // list of loan statuses is empty, and the loans should then disappear instead of all being
    // shown.
    const isUnfiltered = !creditStates.length && !loanStates.length
    const creditLines = records.creditLines.filter(
      ({ id, status }) => (isUnfiltered || creditStates.includes(status)) && (!creditId || creditId === id),
    )
    // `creditId` keeps one credit line together with the loans taken under it. Above it is
    // compared with the credit line's own id, here with the loan's `creditId`.
    const loans = records.loans.filter(
      (loan) => (isUnfiltered || loanStates.includes(loan.status)) && (!creditId || creditId === loan.creditId),
    )
    // Credit lines and loans are converted to rows with the same fields first, so that they can be
    // searched and sorted as one list.
    const rows = [...creditLines.map(view.toCreditApplication), ...loans.map((loan) => view.toLoanApplication(records, loan))]
    // An empty `applyNo` is contained in every number, so it filters nothing. The newest rows come
    // first. `filter` makes a new array, so sorting doesn't change the order of anything stored.
    return createPage(
      rows.filter((row) => row.applyNo.includes(applyNo)).sort((first, second) => (first.createdTime < second.createdTime ? 1 : -1)),
      request,
    )
  },
  'GET finance-platform/api/finLoan/getFinLoanPageByStatus': (request) => {
    const { loanStatus = '', loanNo = '' } = request.query
    const states = splitList(loanStatus)
    // `loanNo` matches any part of the loan's number. An empty status list means all statuses
    // here, unlike in `applyRecords`, where it depends on the other list.
    return createPage(
      getFinanceRecords(request)
        .loans.filter(({ status, number }) => (!states.length || states.includes(status)) && number.includes(loanNo))
        .map(view.toLoanRow),
      request,
    )
  },
  'GET finance-platform/api/finLoan/myLoan': (request) => {
    const { loans, creditLines } = getFinanceRecords(request)
    // Counts the loans whose status is one of those given. No status is passed in two of the calls
    // below, so a loan is never counted twice, while a loan with a status that isn't named there
    // is in none of the counts.
    const count = (...states: string[]) => loans.filter(({ status }) => states.includes(status)).length
    return financeOk({
      // Each count covers the same statuses as the corresponding filter in the app's loan list.
      auditingNum: count('SECONDAUDITING', 'FIRSTAUDITING', 'NEEDSIGN', 'SIGNED', 'REJECT'),
      effectiveNum: count('EFFECTIVE'),
      successNum: count('SUCCESS', 'OVERDUE', 'PARTCLOSEOFF'),
      closeoffNum: count('CLOSEOFF'),
      rejectNum: count('REFUSED', 'GIVEUP', 'FAILED'),
      contractCount: [...loans, ...creditLines].flatMap(({ contracts }) => contracts).length,
    })
  },
  'POST finance-platform/api/finLoan/myLoanDetail': (request) => {
    // The second sum uses a limit of 0 days, which `finRepaymentExpired/statistics` also uses for
    // overdue loans.
    const records = getFinanceRecords(request)
    // Both sums exclude interest, because the page lists the loans below them without interest.
    return financeOk({
      remainNeedPay: view.calculateTotalOwedCapital(records.loans),
      overdueCapital: view.calculateTotalOwedCapital(view.listLoansDueWithin(records, 0)),
    })
  },
  'POST finance-platform/api/finLoan/getLoansForMobile': (request) => {
    const { year, type, loanStatus = '' } = request.body as { year?: string; type?: number; loanStatus?: string }
    const states = splitList(loanStatus)
    // Type 1 asks for loans that have been paid out, and any other or missing type for those that
    // haven't. For a loan with `paidOutOn`, the left side is true, so it is kept only if the type
    // is 1. The year is compared with the start of the application date, not with the date of
    // payment.
    const rows = getFinanceRecords(request).loans.filter(
      (loan) =>
        !!loan.paidOutOn === (Number(type) === 1) &&
        (!year || loan.appliedAt.startsWith(String(year))) &&
        (!states.length || states.includes(loan.status)),
    )
    // This route sends the page number and size in the body, while `createPage` reads them from
    // `query`. So the body is passed under that name.
    return createPage(rows.map(view.toPortalLoan), { query: request.body })
  },
  // Returns the text about the pledge fee in `message`, as URL-encoded HTML. It is empty for products that need no pledge.
  'GET finance-platform/api/finance/pledgeFeeText/:productId': ({ params }) => {
    const { guaranteeType, funderName = '' } = findProduct(params.productId) ?? {}
    // An unknown product also ends up here, because it has no `guaranteeType`.
    if (guaranteeType !== 'PLEDGE') return { ...financeOk(), message: '' }
    const terms = `${funderName}委托仓库保管质押粮食，按质押物评估价值每年收取0.3%的服务费，放款时一次收取。`
    // The text is in Chinese and contains tags, so it is encoded as a whole, tags included. Code
    // that changes the terms must do so before this step.
    return { ...financeOk(), message: encodeURIComponent(`<ones-editor-doc><p><b>质押服务费</b></p><p>${terms}</p></ones-editor-doc>`) }
  },
  'POST finance-platform/api/finLoan/loanPermit': financeOk(true),
  'GET finance-platform/api/finLoan/exportWarehouseReceipt/:loanId': ({ params }) => {
    // The list of receipts is stored under the loan's id. If there is no such document, the reply
    // is the same as for a user who isn't signed in.
    const receiptList = findStoredDocument(params.loanId)
    return receiptList ? new RawResponse('application/pdf', createPdf(receiptList)) : refuseWithoutSignIn()
  },
  'GET finance-platform/api/finLoan/:loanId': createLoanHandler(view.toLoanDetail),
  'GET finance-platform/finance/finLoan/calcInterest': ({ query }) =>
    financeOk(
      calculateInterest({
        capital: Number(query.capital),
        rate: Number(query.interestRate),
        months: Number(query.periodMonthNum),
        repaymentType: query.repaymentType,
      }),
    ),
  'GET finance-platform/finance/finLoan/:loanId': createLoanHandler(view.toPortalDetail),

  'GET finance-platform/api/finRepaymentExpired/nearExpiredRecords': (request) =>
    createPage(view.listLoansDueWithin(getFinanceRecords(request), Number(request.query.nearDay)).map(view.toLoanRow), request),
  'GET finance-platform/api/finRepaymentExpired/statistics': (request) => {
    // The same function is called with limits of 0 and 10 days, and the order of the results must
    // match the names on the left. The totals below use `calculateTotalDebt`, not the sum of
    // capital that `myLoanDetail` shows.
    const [overdueLoans, loansDueSoon] = [0, 10].map((days) => view.listLoansDueWithin(getFinanceRecords(request), days))
    return financeOk({
      expiredNum: overdueLoans.length,
      expiredTotal: view.calculateTotalDebt(overdueLoans),
      tenDayNum: loansDueSoon.length,
      tenDayExpiredTotal: view.calculateTotalDebt(loansDueSoon),
    })
  },
  'GET finance-platform/api/finRepaymentRegister/getWarehouseReceiptList/:loanId': (request) => {
    const loan = findLoan(getFinanceRecords(request), request.params.loanId)
    // An unknown loan gives an empty list here, not a refusal as in the routes that change a loan.
    return financeOk(loan ? listPledgedReceipts(request.user, loan).map(view.toPledgedReceipt) : [])
  },
  'GET finance-platform/api/finRepaymentRegister/appReleasePledge': (request) =>
    changeLoanById(request, request.query.loanId, (loan) => releasePledge(request.user, loan, splitList(request.query.fwrIds))),
  'POST finance-platform/finance/finRepaymentRegister/getRepaymentList': (request) => {
    const { year, loanId } = request.body as { year?: string; loanId?: string }
    // Gives one row for each repayment, not for each loan. A loan with three repayments gives
    // three rows that repeat its product, and a loan without repayments gives none.
    const rows = getFinanceRecords(request)
      .loans.filter(({ id }) => !loanId || id === loanId)
      .flatMap(({ id, product, repayments }) =>
        repayments.map(({ repaymentDate, repaymentCapital }) => ({
          loanId: id,
          repayUrl: product.entLogoUrl,
          productName: product.productName,
          shortName: product.funderName,
          repaymentDate,
          repaymentCapital,
        })),
      )
    // The year is compared with the start of the repayment date, so it is converted to text in
    // case the app sends a number. The latest repayment comes first, and the list isn't paged.
    return financeOk(
      rows
        .filter(({ repaymentDate }) => !year || repaymentDate.startsWith(String(year)))
        .sort((first, second) => (first.repaymentDate < second.repaymentDate ? 1 : -1)),
    )
  },

  // Lists the orders that can still secure a loan: orders in force that don't secure one yet.
  'GET finance-platform/api/order': (request) =>
    createPage(
      getSalesData(request)
        .contracts.filter(
          (contract) =>
            isOrder(contract) && isInForce(contract) && !listUsedCollateralIds(getFinanceRecords(request)).includes(contract.id),
        )
        .map(({ id, number, grain, quantity, depot, confirmedAt }): PlantingOrder => ({
          id,
          orderNo: number,
          grainCategoryName: grain,
          ownerSignTime: confirmedAt ?? getDateFromToday(-45),
          totalGroundArea: calculatePlantedArea({ grain, quantity }),
          totalGroundYield: quantity,
          grainReturn: mul(quantity, getListedPrice(depot, grain, 14), 1000),
        })),
      request,
    ),
  'GET finance-platform/api/contract': (request) => {
    const { loans, creditLines } = getFinanceRecords(request)
    // `bizId` can be the id of a loan or of a credit line, because the two lists are searched
    // together. Without it, the contracts of both are returned.
    const contracts = [...loans, ...creditLines]
      .filter(({ id }) => !request.query.bizId || id === request.query.bizId)
      .flatMap((loanOrCredit) => loanOrCredit.contracts)
    return financeOk(contracts.map(view.toContractRow))
  },
  'GET finance-platform/api/finance/getAllCoopProtocolbyPhone': (request) =>
    financeOk(
      getWarehouse(request.user)
        .agreements.filter(({ ownerId, status }) => ownerId === getOwnerId(request) && status === 10)
        .map(({ code, endsOn }) => ({ protocolCode: code, delegateEndDate: endsOn })),
    ),
  // `customerNumber` is a person's identity number or an enterprise's social credit code.
  'GET finance-platform/api/warehouseReceipt/pledgeCount/:customerNumber': ({ user, params }) => {
    // The receipts are looked up by the number in the address, not by the identity that is
    // currently chosen in the app.
    const pledged = listCurrentReceipts(getWarehouse(user), params.customerNumber).filter((receipt) => isReservedFor(receipt, 'pledge'))
    const freeReceipts = listReservableReceipts('pledge', getWarehouse(user), params.customerNumber)
    // The kilograms are added up first and converted to tonnes once, at the end. A grain without
    // receipts still gets a row below, since the list of grains is fixed.
    const sumGrainTonnes = (receipts: Receipt[], grain: string) =>
      toTonnes(sumKilograms(receipts.filter((receipt) => receipt.grain === grain)))
    return financeOk(
      ['玉米', '黄大豆', '水稻'].map((grain) => ({
        grainName: grain,
        pledged: sumGrainTonnes(pledged, grain),
        noPledge: sumGrainTonnes(freeReceipts, grain),
      })),
    )
  },
  'POST finance-platform/finance/finShippingContract/effective/list': (request) => financeOk(listAvailableShippingContracts(request)),
  'POST finance-platform/financeApi/finWarehouseReceipt/getKestrovaInfo': (request) => {
    const { allAmount = 0, protocol } = request.body as { allAmount?: number; protocol?: string }
    // The agreement names the grain in words and a protection has a code, so the name is converted
    // before they are compared. Rice has no code in the conversion, so the result is undefined and
    // a protection for another grain isn't offered.
    const grain = toKestrovaGrainCode(findAgreement(getWarehouse(request.user), protocol)?.grain)
    const protections = listActiveProtections(request).map((protection) => {
      const ableAmount = calculatePledgeableTonnes(request.user, getFinanceRecords(request), protection.firstNo)
      // The grain is checked first, so a protection for the wrong grain gets that reason even if
      // its amount is also too small. With 50 tonnes selected, 30 available gives the second
      // reason, while exactly 50 is enough and gives no message.
      const message =
        protection.grainName !== grain
          ? '与所选仓单的粮食品种不同'
          : ableAmount < Number(allAmount)
            ? '可关联数量少于所选仓单数量'
            : undefined
      return { ...protection, ableAmount, message }
    })
    // The message alone decides the list, so a protection is in exactly one of them. A new reason
    // added above therefore moves protections to the second list without a change here.
    return financeOk({
      ableKestrova: protections.filter(({ message }) => !message),
      disableKestrova: protections.filter(({ message }) => message),
    })
  },
  'POST finance-platform/finance/finWarehouseReceipt/getMainNoInfo': financeOk([
    { label: '北林支行', value: '23120001', description: '绥化市北林区支行' },
    { label: '望奎支行', value: '23120002', description: '绥化市望奎县支行' },
  ]),
  'POST finance-platform/finance/finWarehouseReceipt/buildWarehouseKestrova': (request) => {
    const { ids = [], productId, firstNo } = request.body as { ids?: string[]; productId?: string; firstNo?: string }
    // Ids that don't belong to a current receipt of this owner are ignored, and no error is given.
    // Without `ids`, the amount is calculated for an empty selection.
    const receipts = listCurrentReceipts(getWarehouse(request.user), getOwnerId(request)).filter(({ id }) => ids.includes(id))
    return financeOk({ expectedLoanAmountAll: calculateMaxLoanAmountOn(receipts, findProduct(productId), firstNo) })
  },

  'GET finance-platform/api/bank': financeOk(banks.map(({ bankNo, bankName }) => ({ id: bankNo, bankName }))),
  'GET finance-platform/api/bank/branch': (request) => createPage(listBranches(request.query.bankCode, request.query.opBankName), request),
  'GET finance-platform/finance/ent/detail/:id': emptyRecord,
} satisfies RouteTable
