import type { SigningProgress } from '@/api/summerOrder'

/**
 * The status that the signing result page shows: 1 to be signed; 2 to be signed, with an add-on to buy afterwards; 3 the deposit
 * is due; 4 the add-on can be bought; 5 the signing service hasn't reported the signature yet; 6 signed; 0 unknown.
 */
export function resultStatus(progress?: SigningProgress): 0 | 1 | 2 | 3 | 4 | 5 | 6 {
  const { status = '', buyIncrease, needPayDepositAmount = 0, paidDepositAmount = 0 } = progress ?? {}
  switch (String(status)) {
    case '1':
      return 5
    case '0':
      return buyIncrease ? 2 : 1
    case '2':
      if (!buyIncrease) return 6
      return Number(needPayDepositAmount) > Number(paidDepositAmount) ? 3 : 4
    default:
      return 0
  }
}
