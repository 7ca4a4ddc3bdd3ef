// The contracts of credits and loans, each naming its lender, its sum and its terms.
import { add } from '@/utils/decimal'
import { formatAmount } from '@/utils/format'
import { day } from '../../core'
import { findStoredDocument, storeDocument } from '../../pages/documents'
import { toTonnes } from '../store'
import type { Receipt } from '../store'
import { loanInterest } from './book'
import type { Credit, FinLoan, Paper } from './book'

/**
 * Words the agreements between lender and borrower, files them as stored documents and records
 * whether they were signed. The terms functions supply the clauses, paper adds the number and both
 * parties and returns a record, and signAll or refuseAll later changes such records in place.
 * Record and document are tied by the id that storeDocument returns.
 */
export const yuan = (value = 0) => `人民币${formatAmount(value)}元`

export const loanTerms = (loan: FinLoan, use: string) => {
  // An undefined replyCapital gives way to the capital of the loan, so the terms can be worded
  // before it is set.
  const { product, rate, months, replyCapital = loan.capital } = loan
  return [
    `一、甲方借给乙方${yuan(replyCapital)}，${use}，不得挪作他用。`,
    `二、借款年利率${rate}%，期限${months}个月，自放款之日起算。`,
    `三、利息${yuan(loanInterest(loan))}，${product.repaymentTypeDesc}，应还${yuan(add(replyCapital, loanInterest(loan)))}。`,
    `四、逾期未还的部分，按年利率${product.pastDueRate}%计收利息。`,
    `五、还款账户：${product.bankOfDeposit}，${product.bankOfDepositNum}。`,
  ]
}
export const pledgeTerms = ({ number, replyCapital }: FinLoan, receipts: Receipt[]) => [
  `一、乙方以下列仓单项下的粮食，为借款${number}（${yuan(replyCapital)}）提供质押担保：`,
  ...receipts.map((one) => `仓单${one.number}，${one.place.name}${one.grain}${toTonnes(one.kilograms)}吨。`),
  '二、借款还清前，未经甲方同意，上述粮食不得出库或转让；还清后仓单自动解押。',
]
export const creditTerms = ({ product, limit, endsOn }: Credit) => [
  `一、甲方给予乙方授信额度${yuan(limit)}，用于${product.productName}，有效期至${endsOn}。`,
  '二、乙方可以在额度和有效期内多次借款，每笔借款另行签订借款合同，还款后额度恢复。',
]

/**
 * The signedOn date counts only together with SIGNATURE_COMPLETED. A caller can pass a past date
 * for a paper signed earlier, and the default is worked out anew at each call.
 */
export function paper(
  { product, number }: Pick<FinLoan, 'product' | 'number'>,
  kind: string,
  signer: string,
  terms: string[],
  bizStatus: Paper['bizStatus'],
  signedOn = day(),
): Paper {
  const id = storeDocument({
    title: kind,
    signer,
    paragraphs: [`合同编号：${number}`, `甲方（出借人）：${product.funderName}`, `乙方（借款人）：${signer}`, ...terms],
    ...(bizStatus === 'SIGNATURE_COMPLETED' && { signedOn }),
  })
  return {
    id,
    contractTypeDesc: kind,
    contractName: `${kind}${number}.pdf`,
    contractFullPath: `/gw/user-center/api/common/download/file/id?ossUrlId=${id}`,
    bizStatus,
  }
}

export function signAll({ papers }: Credit | FinLoan): void {
  for (const one of papers) {
    one.bizStatus = 'SIGNATURE_COMPLETED'
    // Fills in a missing date only, so a paper that was created as signed keeps its own.
    findStoredDocument(one.id)!.signedOn ??= day()
  }
}

/** What isn't signed by now never will be. */
export function refuseAll({ papers }: Credit | FinLoan): void {
  // Signed papers are skipped, so calling this after signAll changes nothing. Any other state is
  // overwritten.
  for (const one of papers) if (one.bizStatus !== 'SIGNATURE_COMPLETED') one.bizStatus = 'REFUSAL_TO_SIGN'
}
