// Planting loans (种植贷) of the finance platform, from the offer to the last repayment.
import { add, sub } from '@/utils/decimal'
import { financeOk, financeRefuse } from '../core'
import type { RouteTable, ApiRequest } from '../core'
import { isPaidOut, calculateOwedCapital, calculateRemainingDebt } from '../warehouse/finance/records'
import { listOffers, findPlantingLoan, getPlantingLoans } from '../warehouse/planting'
import type { PlantingOffer } from '../warehouse/planting/products'
import {
  applyForPlantingLoan,
  startSigning,
  requestGuaranteeFee,
  scheduleRepayment,
  listUnsignedContracts,
  cancelApplication,
  createNextContract,
} from '../warehouse/planting/steps'
import type { PlantingLoan } from '../warehouse/planting/steps'
import { toApplication, toLoanDetail, countDaysUntilDue, toProductCard } from '../warehouse/planting/views'

/**
 * Options for the app's selection fields, keyed by the `:type` in the address. A type without an
 * entry gets an empty list, not a refusal.
 */
const dictionaries: Record<string, { value: string; label: string }[]> = {
  GUARANTEE_TYPE: [
    { value: 'PROMISE', label: '保证' },
    { value: 'CREDIT', label: '信用' },
  ],
}

/**
 * The keys are the field names that the app sends to sort the offers, and they also decide which
 * fields count as a sort at all. A new sort order needs only an entry here, as long as its value
 * is a number.
 */
const sortValues: Record<string, (product: PlantingOffer) => number> = {
  sortByPrice: ({ maxLoanAmount }) => maxLoanAmount,
  sortByTerm: ({ loanPeriod }) => loanPeriod,
  sortByRate: ({ minInterestRate }) => minInterestRate,
}

/**
 * The leading 0 gives `add` a number to return when there are no loans, so an empty list sums to
 * 0.
 */
const sumDebts = (loans: PlantingLoan[]) => add(0, ...loans.map(calculateRemainingDebt))
/**
 * The id in this reply is the `creditId`, not the loan's `id`. Applying and checking the risk both
 * answer in this shape.
 */
const toLoanStatus = ({ status, creditId }: PlantingLoan) => ({ dataStatus: status, dataId: creditId })

/**
 * `getData` runs only if the loan was found, so the callbacks need no check of their own. Some of
 * them also change the loan before they describe it, for example by scheduling a repayment.
 */
function respondWithLoan(request: ApiRequest, id: unknown, getData: (loan: PlantingLoan) => unknown) {
  const loan = findPlantingLoan(request, id)
  return loan ? financeOk(getData(loan)) : financeRefuse('没有找到该借款')
}
/** Runs a step on a planting loan, such as cancelling it. `runStep` returns a reason if it refuses the step. */
function changeLoan(request: ApiRequest, id: unknown, runStep: (loan: PlantingLoan) => string | undefined) {
  const loan = findPlantingLoan(request, id)
  // A missing loan and a refused step both end up as a reason, so one test below covers them. A
  // step that succeeds must return `undefined`, because any text that isn't empty is taken as a
  // refusal.
  const refusalReason = loan ? runStep(loan) : '没有找到该借款'
  return refusalReason ? financeRefuse(refusalReason) : financeOk()
}

/**
 * Routes that return a loan's data go through `respondWithLoan`, and those that only report
 * success go through `changeLoan`. The address of `getLoanPurpose` also fits the pattern
 * `plantLoan/:loanId`, so the fixed path has to win over the pattern. In `replyCalculate` the
 * interest is derived: a remaining debt of 10300 with 10000 of owed capital gives 300.
 */
export default {
  'GET finance-platform/api/dictionaries/:type/list': ({ params }) => financeOk(dictionaries[params.type] ?? []),
  'GET finance-platform/api/finCredit/getProcessNode/:codes': financeOk({
    APPLY_GUARANTEE_LOAN: {
      LOAN_APPLY: '借款申请',
      LOAN_CONTRACT: '借款签约',
      GUARANTEE_CONTRACT: '担保签约',
      GUARANTEE_PAYMENT: '担保支付',
    },
    APPLY_CREDIT_LOAN: { APPLY_LOAN: '申请借款', LOAN_CONTRACT: '借款签约' },
  }),
  'GET finance-platform/api/plantLoan/getLoanPurpose': financeOk([
    { id: '1', text: '土地流转' },
    { id: '2', text: '农资采购' },
    { id: '3', text: '土地流转 + 农资采购' },
  ]),

  'POST finance-platform/api/plantLoan/index': (request) => {
    // `indexShow` is taken out first, so that `sorts` holds just the candidates for sorting.
    const { indexShow, ...sorts } = request.body as Record<string, number | boolean>
    const rows = listOffers(getPlantingLoans(request))
    // The first known field with a truthy value wins, and further ones are ignored. A field sent
    // as 0 or false means unsorted. If none is left, `?? []` leaves both names undefined and the
    // offers keep their order.
    const [sortKey, sortOrder] = Object.entries(sorts).find(([name, value]) => name in sortValues && value) ?? []
    // The value 1 sorts upwards and any other value downwards. With `sortByPrice: 1`, limits of
    // 50000 and 80000 give -30000, so 50000 comes first. With 2 the sign flips and 80000 comes
    // first.
    if (sortKey)
      rows.sort((first, second) => (sortValues[sortKey](first.product) - sortValues[sortKey](second.product)) * (sortOrder === 1 ? 1 : -1))
    // Cut after sorting, so that the short list holds the first eight of the sorted offers.
    // Without `indexShow` the end is `undefined`, which keeps them all.
    return financeOk(rows.slice(0, indexShow ? 8 : undefined).map(({ product, loan }) => toProductCard(product, loan)))
  },
  'POST finance-platform/api/plantLoan/creditApply/:userId': (request) => {
    const loan = applyForPlantingLoan(request.user, getPlantingLoans(request), request.body)
    // `applyForPlantingLoan` returns either the new loan or the reason for its refusal as text, so
    // the type tells the two apart.
    return typeof loan === 'string' ? financeRefuse(loan) : financeOk(toLoanStatus(loan))
  },
  'GET finance-platform/api/plantLoan/checkRisk/:userId/:creditId': (request) =>
    respondWithLoan(request, request.params.creditId, toLoanStatus),
  'GET finance-platform/api/plantLoan/applyHistory/:customerId': (request) => financeOk(getPlantingLoans(request).map(toApplication)),
  'GET finance-platform/api/plantLoan/credit/:creditId': (request) => respondWithLoan(request, request.params.creditId, toLoanDetail),
  'GET finance-platform/api/plantLoan/giveUp/:loanId/:type': (request) =>
    changeLoan(request, request.params.loanId, (loan) => cancelApplication(loan, request.params.type)),

  'GET finance-platform/api/plantLoan/:loanId': (request) =>
    respondWithLoan(request, request.params.loanId, (loan) => {
      // Some sample loans wait for their guarantee fee. Simulate its payment when the user opens such a loan.
      if (loan.status === 'GUARANTEEPAY' && !loan.isFeeRequested) requestGuaranteeFee(request.user, loan)
      // Built after the fee request, so the reply shows the loan as that step left it.
      return toLoanDetail(loan)
    }),
  'GET finance-platform/api/plantLoan/getTotalRemainAmount/:customerId': (request) =>
    financeOk(sumDebts(getPlantingLoans(request).filter(isPaidOut))),
  'GET finance-platform/api/plantLoan/myPlantLoanDetail/:customerId': (request) => {
    const loans = getPlantingLoans(request)
    // Compare with `null` and not for truthiness: a loan with 0 days left would otherwise drop out
    // of the loans due soon.
    const [overdueLoans, loansDueSoon] = [
      loans.filter(({ status }) => status === 'OVERDUE'),
      loans.filter((loan) => countDaysUntilDue(loan) !== null),
    ]
    return financeOk({
      overdueNum: overdueLoans.length,
      overdueAmount: sumDebts(overdueLoans),
      soonExpireNum: loansDueSoon.length,
      soonExpireAmount: sumDebts(loansDueSoon),
    })
  },
  'GET finance-platform/api/plantLoan/repay/:loanId': (request) =>
    respondWithLoan(request, request.params.loanId, (loan) => {
      // Although this is a GET route, opening the repayment details already schedules the
      // repayment.
      scheduleRepayment(request.user, loan)
      const {
        id: loanId,
        product: { funderName: entName, bankOfDeposit, bankOfDepositNum },
      } = loan
      return { loanId, entName, bankOfDeposit, bankOfDepositNum }
    }),
  'GET finance-platform/api/plantLoan/replyCalculate/:loanId': (request) =>
    respondWithLoan(request, request.params.loanId, (loan) => ({
      loanId: loan.id,
      planRepayDate: loan.dueOn,
      planRepayTotal: calculateRemainingDebt(loan),
      planRepayAmount: calculateOwedCapital(loan),
      planRepayInterest: sub(calculateRemainingDebt(loan), calculateOwedCapital(loan)),
    })),

  'POST finance-platform/finance/finLoan/getContractByStatus': (request) =>
    respondWithLoan(request, request.body.id, listUnsignedContracts),
  'POST finance-platform/finance/finLoan/plantContractSign': (request) =>
    changeLoan(request, request.body.id, (loan) => createNextContract(request.user, loan)),
  'POST finance-platform/finance/finLoan/getContractSignUrl': (request) => {
    const loan = findPlantingLoan(request, request.body.id)
    // An unknown loan and a loan with nothing to sign both leave `address` empty, so they share
    // one refusal.
    const address = loan && startSigning(request.user, loan)
    // The reply carries an extra `successful` flag next to the usual finance fields, and both
    // outcomes have to set it.
    return address ? { ...financeOk(address), successful: true } : { ...financeRefuse('没有需要签署的合同'), successful: false }
  },
} satisfies RouteTable
