import { expect, test } from 'vitest'
import { reactive, ref } from 'vue'
import { loanForm } from './loanForm'
import type { LoanProduct } from './loanProduct'
import { useLoanAmount } from './useLoanAmount'

test.each([
  ['what is left of the credit line', { canLoanAmount: 120_000 }, 120_000],
  ['the whole line where nobody tells what is left', {}, 300_000],
  ['no more of it than hasn’t been lent', { loanAmount: 90_000 }, 210_000],
  ['the product where there is no line', { creditType: 0 }, 5_000_000],
])('the most that can be borrowed: %s', (_case, more, most) => {
  const product = { creditType: 1, passCreditLimit: 300_000, maxLoanAmount: 5_000_000, ...more } as LoanProduct
  const collateral = { isChosen: false, itemList: ref([]), loanable: ref(0) } as never
  expect(useLoanAmount(product, reactive(loanForm(12)), collateral).maxCapital.value).toBe(most)
})
