// Loan products for owners of grain. Amounts are in yuan, rates in percent per year, terms in months.
import type { FinanceProduct } from '@/api/finance'
import { mul } from '@/utils/decimal'

/**
 * Defines the loan products and finds one by its id. Each product is put together by spreading
 * shared defaults, the data of a lender and a set of rates, followed by its own fields, so a later
 * value replaces an earlier one. Contracts print the repayment account and the overdue rate
 * straight from here, and the sample loans look up several products by id.
 */
export interface Product extends FinanceProduct {
  /** Only for lenders that take applications outside the app: "HXYH" in a mini-program; for "OTHER" the app shows a picture guide. */
  funderCode?: string
  /** Bank and number of the account for repayments. */
  bankOfDeposit: string
  bankOfDepositNum: string
  /** Percent. The app warns when the debt exceeds this share of the pledged grain's value. */
  warningLine: number
}

/**
 * Defaults for the whole list, so a change here reaches each product that doesn't set the field
 * itself. The term of 12 months, for instance, is cut to 3 for product 7005. On grain worth
 * 100,000, a pledgeRate of 70 allows a loan of 70,000, and the warningLine of 80 is passed once
 * the debt is above 80,000.
 */
const commonFields = {
  productVersion: '1',
  creditType: 0,
  hasCredit: 0,
  entFlag: 1,
  creditPeriod: 12,
  loanPeriod: 12,
  loanLife: 12,
  repaymentType: 'ONCE_REPAYMENT',
  repaymentTypeDesc: '到期一次还款付息',
  repaymentDay: 20,
  guaranteeType: 'PLEDGE',
  guaranteeTypeDesc: '质押',
  firstApproveStep: 'FIRSTAUDITING',
  isSupple: 1,
  customerTypeCheck: true,
  completeDataCheck: true,
  psbcFlag: 'N',
  isPortfolioLoans: false,
  isOnlineProduct: 1,
  isAssociationKestrova: false,
  pledgeRate: 70,
  warningLine: 80,
  minLoanAmount: 1000,
  agreementUrl: 'agreement/personal-information.html',
}

/**
 * The regular rate starts at the lower bound, while the overdue rate is one and a half times the
 * upper bound. For 4.35 and 5.6 this gives a productRate of 4.35 and a pastDueRate of 8.4, which
 * the test of overdue loans counts on.
 */
const createRates = (from: number, to: number) => ({
  minLoanRate: from,
  maxLoanRate: to,
  minInterestRate: from,
  maxInterestRate: to,
  productRate: from,
  pastDueRateMin: mul(from, 1.5),
  pastDueRate: mul(to, 1.5),
})

/**
 * Shared by products 7001, 7003 and 7005, so a new account number changes the repayment clause in
 * future contracts of all three. The number is text and is printed with its spaces.
 */
const suiheBank = {
  funderId: '301',
  entLogoUrl: '/pictures/static/finance/lender/suihe.svg',
  funderName: '绥禾农村商业银行',
  bankOfDeposit: '绥禾农村商业银行北林支行',
  bankOfDepositNum: '6217 0800 3026 1180 452',
}
const nenyuanBank = {
  funderId: '302',
  entLogoUrl: '/pictures/static/finance/lender/nenyuan.svg',
  funderName: '嫩源村镇银行',
  bankOfDeposit: '嫩源村镇银行营业部',
  bankOfDepositNum: '6229 1004 5508 7731 206',
}
const postalBank = {
  funderId: '303',
  entLogoUrl: '/pictures/static/finance/lender/postal.svg',
  funderName: '中国邮政储蓄银行',
  bankOfDeposit: '中国邮政储蓄银行绥化市分行',
  bankOfDepositNum: '6221 8026 1000 3347 915',
}
/**
 * This lender's repayment account is held at a bank, so the contract names one party as lender and
 * another as the place to pay.
 */
const groupLender = {
  funderId: '304',
  entLogoUrl: '/pictures/static/finance/lender/group.svg',
  funderName: 'Varrow小额贷款公司',
  bankOfDeposit: '绥禾农村商业银行总行营业部',
  bankOfDepositNum: '6217 0800 1190 5526 038',
}
/**
 * The funderCode sits in the lender's data and reaches whichever product spreads it. Product 7006
 * sets its code itself, so postalBank has none.
 */
const huaxiaBank = {
  funderId: '305',
  entLogoUrl: '/pictures/static/finance/lender/huaxia.svg',
  funderName: '华夏银行',
  funderCode: 'HXYH',
  bankOfDeposit: '华夏银行哈尔滨分行',
  bankOfDepositNum: '6226 3100 4471 9023 518',
}

/**
 * The order of the spreads matters. Product 7003 replaces the default pledgeRate of 70 with 0, and
 * 7004 has to clear productRate after createRates, or the lower bound would come back.
 */
export const products: Product[] = [
  {
    ...commonFields,
    ...suiheBank,
    ...createRates(4.35, 5.6),
    productId: '7001',
    productName: '仓单质押贷',
    productType: 'WAREHOSEE_RECEIP',
    productNo: 'P30100010001',
    maxLoanAmount: 3_000_000,
    isAssociationKestrova: true,
    entrustedPaymentAmount: 100_000,
    entrustedPaymentAmountPerson: 100_000,
  },
  {
    ...commonFields,
    ...nenyuanBank,
    ...createRates(4.05, 5.2),
    productId: '7002',
    productName: '动态库存贷',
    productType: 'DYNAMIC_PLEDGE',
    productNo: 'P30200010002',
    creditType: 1,
    maxLoanAmount: 5_000_000,
    repaymentType: 'INTEREST_BEFORE_CAPITAL',
    repaymentTypeDesc: '先息后本',
  },
  {
    ...commonFields,
    ...suiheBank,
    ...createRates(3.85, 4.9),
    productId: '7003',
    productName: '种植贷',
    productType: 'PLANTING_LOAN',
    productNo: 'P30300010003',
    maxLoanAmount: 500_000,
    guaranteeType: 'CREDIT',
    guaranteeTypeDesc: '信用',
    pledgeRate: 0,
  },
  {
    ...commonFields,
    ...nenyuanBank,
    ...createRates(4.2, 5.4),
    // No fixed rate, because it depends on the customer's credit rating.
    productRate: undefined,
    productId: '7004',
    productName: '粮食代采贷',
    productType: 'AGENCY_PROCUREMENT',
    productNo: 'P30400010004',
    maxLoanAmount: 8_000_000,
    entrustedPaymentAmount: 500_000,
    entrustedPaymentAmountPerson: 300_000,
  },
  {
    ...commonFields,
    ...suiheBank,
    ...createRates(4.5, 5.8),
    productId: '7005',
    productName: '在途运粮贷',
    productType: 'GRAINA_TRANSPORT',
    productNo: 'P30500010005',
    maxLoanAmount: 2_000_000,
    loanPeriod: 3,
    loanLife: 3,
    entrustedPaymentAmount: 0,
    entrustedPaymentAmountPerson: 0,
  },
  {
    ...commonFields,
    ...postalBank,
    ...createRates(3.65, 4.6),
    productId: '7006',
    productName: '邮储粮仓贷',
    productType: 'WAREHOSEE_RECEIP',
    productNo: 'P30101060006',
    maxLoanAmount: 1_000_000,
    bankProductType: 'PSBC',
    funderCode: 'OTHER',
    psbcFlag: 'Y',
    firstApproveStep: 'ADMITTENCE,FIRSTAUDITING',
    isSupple: 0,
  },
  {
    ...commonFields,
    ...groupLender,
    ...createRates(4.15, 5.3),
    productId: '7007',
    productName: '惠农额度贷',
    productType: 'WAREHOSEE_RECEIP',
    bankProductType: 'KTLM',
    productNo: 'P30700010007',
    creditType: 1,
    maxLoanAmount: 2_000_000,
  },
  {
    ...commonFields,
    ...huaxiaBank,
    ...createRates(4.6, 5.9),
    productId: '7008',
    productName: 'Pellin运粮贷',
    productType: 'GRAINA_TRANSPORT',
    productNo: 'P30800010008',
    creditType: 1,
    maxLoanAmount: 1_500_000,
    loanPeriod: 6,
    loanLife: 6,
  },
]

/**
 * The id is turned into text first, so 7001 works as a number or a string. An unknown or missing
 * id gives undefined. The sample data asserts that its products exist, so removing one of those
 * ids would break the setup of existing customers.
 */
export const findProduct = (id: unknown) => products.find(({ productId }) => productId === String(id))
