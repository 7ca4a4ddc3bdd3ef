// Contracts of credit lines and loans.
import { add } from '@/utils/decimal'
import { formatAmount } from '@/utils/format'
import { getDateFromToday } from '../../core'
import { findStoredDocument, storeDocument } from '../../pages/documents'
import { toTonnes } from '../store'
import type { Receipt } from '../store'
import { calculateTotalInterest } from './records'
import type { CreditLine, FinanceLoan, LoanContract } from './records'

/**
 * Turns loans and credit lines into contract clauses, stores the text as documents and tracks the
 * signing. The clause writers return plain lines, which createContract takes as terms and puts
 * after the contract number and the two parties. The record it returns carries the id of the
 * stored document, and signContracts follows that id to date the document.
 */
export const formatYuan = (value = 0) => `人民币${formatAmount(value)}元`

export const writeLoanTerms = (loan: FinanceLoan, purposeText: string) => {
  // When replyCapital is undefined, the clauses fall back to capital. A sum of 10,000 with 435
  // interest makes the third clause state 10,435 as the total to repay.
  const { product, rate, months, replyCapital = loan.capital } = loan
  return [
    `一、甲方借给乙方${formatYuan(replyCapital)}，${purposeText}，不得挪作他用。`,
    `二、借款年利率${rate}%，期限${months}个月，自放款之日起算。`,
    `三、利息${formatYuan(calculateTotalInterest(loan))}，${product.repaymentTypeDesc}，应还${formatYuan(add(replyCapital, calculateTotalInterest(loan)))}。`,
    `四、逾期未还的部分，按年利率${product.pastDueRate}%计收利息。`,
    `五、还款账户：${product.bankOfDeposit}，${product.bankOfDepositNum}。`,
  ]
}
export const writePledgeTerms = ({ number, replyCapital }: FinanceLoan, receipts: Receipt[]) => [
  `一、乙方以下列仓单项下的粮食，为借款${number}（${formatYuan(replyCapital)}）提供质押担保：`,
  ...receipts.map((receipt) => `仓单${receipt.number}，${receipt.site.name}${receipt.grain}${toTonnes(receipt.kilograms)}吨。`),
  '二、借款还清前，未经甲方同意，上述粮食不得出库或转让；还清后仓单自动解押。',
]
export const writeCreditTerms = ({ product, limit, endsOn }: CreditLine) => [
  `一、甲方给予乙方授信额度${formatYuan(limit)}，用于${product.productName}，有效期至${endsOn}。`,
  '二、乙方可以在额度和有效期内多次借款，每笔借款另行签订借款合同，还款后额度恢复。',
]

export function createContract(
  { product, number }: Pick<FinanceLoan, 'product' | 'number'>,
  kind: string,
  signer: string,
  terms: string[],
  bizStatus: LoanContract['bizStatus'],
  signedOn = getDateFromToday(),
): LoanContract {
  // Only a contract created as signed gets a date here. For other states the spread of false adds
  // no field, so signedOn is ignored.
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

export function signContracts({ contracts }: CreditLine | FinanceLoan): void {
  for (const contract of contracts) {
    contract.bizStatus = 'SIGNATURE_COMPLETED'
    // A date that is already there stays, so signing twice doesn't move it. The document must
    // exist, because the assertion leaves a missing one to throw here.
    findStoredDocument(contract.id)!.signedOn ??= getDateFromToday()
  }
}

/** Rejects the unsigned contracts of an application that has ended. */
export function rejectUnsignedContracts({ contracts }: CreditLine | FinanceLoan): void {
  for (const contract of contracts) if (contract.bizStatus !== 'SIGNATURE_COMPLETED') contract.bizStatus = 'REFUSAL_TO_SIGN'
}
