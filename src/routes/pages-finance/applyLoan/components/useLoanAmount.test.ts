import { expect, test } from 'vitest'
import { nextTick, reactive, ref } from 'vue'
import type { LoanDetail } from '@/api/finance'
import { loanForm } from './loanForm'
import type { LoanProduct } from './loanProduct'
import { useLoanAmount } from './useLoanAmount'

test.each([
  ['what is left of the credit line', { canLoanAmount: 120_000 }, 120_000],
  ['the whole line where nobody tells what is left', {}, 300_000],
  ['no more of it than hasn’t been lent', { loanAmount: 90_000 }, 210_000],
  ['the product where there is no line', { creditType: 0 }, 5_000_000],
  ['whole cents of what is left', { canLoanAmount: 61_575.276 }, 61_575.27],
  ['and of what nobody has told', { loanAmount: 238_424.724 }, 61_575.27],
])('the most that can be borrowed: %s', (_case, more, most) => {
  const product = { creditType: 1, passCreditLimit: 300_000, maxLoanAmount: 5_000_000, ...more } as LoanProduct
  const collateral = { isChosen: false, itemList: ref([]), loanable: ref(0) } as never
  expect(useLoanAmount(product, reactive(loanForm(12)), collateral).maxCapital.value).toBe(most)
})

/** The form of an application over 50,000 yuan that came back, before it is known what its collateral brings. */
function edit(product: Partial<LoanProduct> = {}) {
  const form = reactive(loanForm(12, { capital: 50_000 } as LoanDetail))
  const loanable = ref<number>()
  const collateral = { isChosen: true, itemList: ref([{}]), loanable } as never
  const amount = useLoanAmount({ creditType: 0, ...product } as LoanProduct, form, collateral)
  const brings = async (yuan: number) => {
    loanable.value = yuan
    await nextTick()
  }
  return { form, brings, ...amount }
}

test('what is being typed stays, whatever an answer brings meanwhile', async () => {
  const { form, brings, leaveAmount, refused } = edit()
  form.capital = '45000'
  await brings(70_000)
  expect(form.capital).toBe('45000')
  leaveAmount()
  await brings(80_000)
  expect(form.capital).toBe('45000.00')
  await brings(30_000.009)
  expect([form.capital, refused.value]).toEqual(['30000.00', 45_000])
})

test('nothing is proposed in a field that was emptied, or is about to be filled', async () => {
  const { form, brings, enterAmount, leaveAmount } = edit()
  enterAmount()
  await brings(30_000)
  expect(form.capital).toBe('50000.00')
  form.capital = ''
  leaveAmount()
  await brings(70_000)
  expect(form.capital).toBe('')
})

test('where the lender fixes the amount, what is proposed isn’t too much', async () => {
  const { form, brings, maxCapital } = edit({ entFlag: 0 })
  await brings(61_575.276)
  expect([form.capital, maxCapital.value]).toEqual(['61575.27', 61_575.27])
})

test('an amount for which there is too little land is the customer’s to lower', async () => {
  const { form, brings } = edit({ productType: 'PLANTING_LOAN' })
  await brings(66_500)
  await brings(30_000)
  expect(form.capital).toBe('50000.00')
})
