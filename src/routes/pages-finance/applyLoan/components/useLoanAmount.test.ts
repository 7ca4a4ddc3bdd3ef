/*
 * Checks how the maximum loan is derived from the product and its collateral, and how the amount
 * field reacts when that maximum changes. The table reads the maximum directly, while the later
 * tests share a helper that opens an edit form and sets the loanable amount by hand.
 */
import { expect, test } from 'vitest'
import { nextTick, reactive, ref } from 'vue'
import type { LoanDetail } from '@/api/finance'
import { createLoanForm } from './loanForm'
import type { LoanProduct } from './loanProduct'
import { useLoanAmount } from './useLoanAmount'

// The last row works out 300,000 − 238,424.724 = 61,575.276. Rounding to the nearest cent would
// give 61,575.28, which is above the limit.
test.each([
  ['the remaining credit', { canLoanAmount: 120_000 }, 120_000],
  ['the whole credit line if the remaining credit is unknown', {}, 300_000],
  ['the credit line minus the current loans', { loanAmount: 90_000 }, 210_000],
  ['the maximum of the product if there is no credit line', { creditType: 0 }, 5_000_000],
  ['the remaining credit, rounded down to cents', { canLoanAmount: 61_575.276 }, 61_575.27],
  ['the calculated remaining credit, rounded down to cents', { loanAmount: 238_424.724 }, 61_575.27],
])('limits the loan to %s', (_case, fields, expected) => {
  const product = { creditType: 1, passCreditLimit: 300_000, maxLoanAmount: 5_000_000, ...fields } as LoanProduct
  // With `isSelectable` false the loanable amount is ignored. Otherwise its 0 would turn every
  // expected maximum into 0.
  const collateral = { isSelectable: false, itemList: ref([]), loanableAmount: ref(0) } as never
  expect(useLoanAmount(product, reactive(createLoanForm(12)), collateral).maxCapital.value).toBe(expected)
})

/** Opens the form to edit an application for 50,000 yuan, before the loanable amount of its collateral is known. */
function openExistingApplication(product: Partial<LoanProduct> = {}) {
  const form = reactive(createLoanForm(12, { capital: 50_000 } as LoanDetail))
  // Starts undefined, so the maximum is unknown and the immediate run of the watcher leaves the
  // field alone.
  const loanableAmount = ref<number>()
  const collateral = { isSelectable: true, itemList: ref([{}]), loanableAmount } as never
  const amount = useLoanAmount({ creditType: 0, ...product } as LoanProduct, form, collateral)
  const setLoanable = async (yuan: number) => {
    loanableAmount.value = yuan
    // The field is refilled by a watcher, which runs only after the current code, so an assertion
    // without this wait would see the old text.
    await nextTick()
  }
  return { form, setLoanable, ...amount }
}

test('keeps the typed amount if a response changes the maximum', async () => {
  const { form, setLoanable, onAmountBlur, amountBeforeLowering } = openExistingApplication()
  form.capital = '45000'
  await setLoanable(70_000)
  expect(form.capital).toBe('45000')
  // Blur stores 45,000 as the requested amount and marks the formatted text as automatic, so later
  // maximums may replace it.
  onAmountBlur()
  await setLoanable(80_000)
  expect(form.capital).toBe('45000.00')
  await setLoanable(30_000.009)
  expect([form.capital, amountBeforeLowering.value]).toEqual(['30000.00', 45_000])
})

test('fills in no amount while the field has the focus, or after the user cleared it', async () => {
  const { form, setLoanable, onAmountFocus, onAmountBlur } = openExistingApplication()
  onAmountFocus()
  await setLoanable(30_000)
  expect(form.capital).toBe('50000.00')
  form.capital = ''
  // The empty text still differs from the last automatic text, so the next maximum doesn't refill
  // the field.
  onAmountBlur()
  await setLoanable(70_000)
  expect(form.capital).toBe('')
})

test('rounds an amount that the lender fixes down to cents', async () => {
  const { form, setLoanable, maxCapital } = openExistingApplication({ entFlag: 0 })
  await setLoanable(61_575.276)
  expect([form.capital, maxCapital.value]).toEqual(['61575.27', 61_575.27])
})

test('doesn’t lower the amount of a planting loan by itself', async () => {
  const { form, setLoanable } = openExistingApplication({ productType: 'PLANTING_LOAN' })
  await setLoanable(66_500)
  await setLoanable(30_000)
  expect(form.capital).toBe('50000.00')
})
