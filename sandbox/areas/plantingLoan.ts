// Planting loans of the finance platform: the choices of its forms, and a customer without any loan.
import { financeEmpty, financeOk, newId } from '../core'
import type { Area } from '../core'

const { emptyList, emptyRecord, nothing } = financeEmpty

const dictionaries: Record<string, { value: string; label: string }[]> = {
  GUARANTEE_TYPE: [
    { value: 'PROMISE', label: '保证' },
    { value: 'CREDIT', label: '信用' },
  ],
}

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

  'POST finance-platform/api/plantLoan/index': emptyList,
  'POST finance-platform/api/plantLoan/creditApply/:userId': () => financeOk({ dataStatus: 'FIRSTAUDITING', dataId: newId() }),
  'GET finance-platform/api/plantLoan/checkRisk/:userId/:creditId': ({ params }) =>
    financeOk({ dataStatus: 'FIRSTAUDITING', dataId: params.creditId }),
  'GET finance-platform/api/plantLoan/applyHistory/:customerId': emptyList,
  'GET finance-platform/api/plantLoan/credit/:creditId': emptyRecord,
  'GET finance-platform/api/plantLoan/giveUp/:loanId/:type': nothing,

  'GET finance-platform/api/plantLoan/:loanId': emptyRecord,
  'GET finance-platform/api/plantLoan/getTotalRemainAmount/:customerId': financeOk(0),
  'GET finance-platform/api/plantLoan/myPlantLoanDetail/:customerId': financeOk({
    overdueNum: 0,
    overdueAmount: 0,
    soonExpireNum: 0,
    soonExpireAmount: 0,
  }),
  'GET finance-platform/api/plantLoan/repay/:loanId': emptyRecord,
  'GET finance-platform/api/plantLoan/replyCalculate/:loanId': emptyRecord,

  'POST finance-platform/finance/finLoan/getContractByStatus': emptyList,
  'POST finance-platform/finance/finLoan/plantContractSign': nothing,
  'POST finance-platform/finance/finLoan/getContractSignUrl': { ...financeOk(''), successful: true },
} satisfies Area
