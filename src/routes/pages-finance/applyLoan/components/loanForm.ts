// What a borrower fills in: what is wrong with it, and how it is sent.
import type { FinanceFile, LoanApplication, LoanDetail, PlantingOrder, ProtectedGrain, TrusteeType, UploadedFile } from '@/api/finance'
import type { Picture } from '@/composables/usePictures'
import type { CustomerRecord } from '@/store/finance.store'
import { mul } from '@/utils/decimal'
import { isCreditUsedUp, CREDIT_USED_UP } from '@/utils/loans'
import { contractPledge } from './collateralOf'
import type { Collateral } from './collateralOf'
import { areaOf, asAmount, collateralKind, isCreditFree, needsBranch, tonnesOf, valueOf } from './loanProduct'
import type { LoanProduct } from './loanProduct'

/** To whom the lender pays the money in the borrower's place, and the contract that says so. */
export interface Trustee {
  trusteePayType: TrusteeType
  trusteeName: string
  trusteeAccount: string
  /** Identity number of a person. */
  fdcrPymtIdentNo: string
  depositBank: string
  bankLiaisonNumber: string
  fileList: Picture[]
}

export interface LoanForm {
  capital: string
  /** Months; without it the lender decides. */
  loanLife?: number
  remark: string
  guaranteeModel?: string
  trustee: Trustee
  pledgeProofList: FinanceFile[]
  /** The lender's branch that handles it. */
  mainNo?: string
}

// ---- files ----

type StoredFile = Partial<UploadedFile & FinanceFile & { fileFullPath: string }>

/** Where a file lies, without what only opened the address for a while. */
const placeOf = ({ fullUrl, fileFullPath, filePath }: StoredFile) => (fullUrl || fileFullPath || filePath || '').split('?')[0]
const nameOf = ({ originName, fileName }: StoredFile) => originName || fileName || ''

export const proofOf = (file: StoredFile): FinanceFile => ({
  filePath: placeOf(file),
  fileName: nameOf(file),
  type: 'LOAN_PELLIN_PLEDGE_FILE',
  refId: null,
})
export const materialOf = (file: StoredFile): Picture => ({
  path: file.fullUrl || file.fileFullPath || file.filePath || '',
  id: placeOf(file),
  name: nameOf(file),
})

const CONTRACT = 'LOAN_PELLIN_CONTRACT_FILE'
const PROOFS = ['pdf', 'jpg', 'jpeg', 'png']
export const isProof = (name: string) => PROOFS.includes(name.split('.').at(-1)!.toLowerCase())

// ---- the form ----

/** Of an application that came back: as it was sent. */
export function loanForm(months: number, application?: LoanDetail): LoanForm {
  const {
    trusteePayType,
    trusteeType,
    entrustedPaymentType,
    pledgeProofList,
    pledgeMaterialList,
    fileList,
    ...before
  }: Partial<LoanDetail> = application ?? {}
  const materials = (fileList ?? []).filter(({ type }) => type !== 'LOAN_PELLIN_PLEDGE_FILE')
  return {
    capital: before.capital ? asAmount(before.capital) : '',
    loanLife: Number(before.loanLife) || months || undefined,
    remark: before.remark ?? '',
    guaranteeModel: before.guaranteeModel,
    trustee: {
      trusteePayType: trusteePayType || trusteeType || entrustedPaymentType || 'PERSONAL',
      trusteeName: before.trusteeName ?? '',
      trusteeAccount: before.trusteeAccount ?? '',
      fdcrPymtIdentNo: before.fdcrPymtIdentNo ?? '',
      depositBank: before.depositBank ?? '',
      bankLiaisonNumber: before.bankLiaisonNumber ?? '',
      fileList: materials.map(materialOf),
    },
    pledgeProofList: (pledgeProofList ?? pledgeMaterialList ?? []).map(proofOf),
  }
}

type Thresholds = Pick<LoanProduct, 'productType' | 'isOnlineProduct' | 'entrustedPaymentAmount' | 'entrustedPaymentAmountPerson'>

/** From which amount on the money goes to somebody else. */
const thresholdOf = (product: Thresholds, isEnterprise: boolean) =>
  isEnterprise ? product.entrustedPaymentAmount : product.entrustedPaymentAmountPerson

/** Whether the lender wants to know whom to pay. */
export function isEntrusted(product: Thresholds, capital: string | number, isEnterprise: boolean): boolean {
  const amount = Number(capital)
  if (product.productType === 'GRAINA_TRANSPORT') {
    const threshold = thresholdOf(product, isEnterprise) ?? ''
    return String(threshold) !== '' && amount >= Number(threshold)
  }
  const { productType, isOnlineProduct, entrustedPaymentAmount } = product
  return (
    productType === 'WAREHOSEE_RECEIP' &&
    !!Number(isOnlineProduct) &&
    !!Number(entrustedPaymentAmount) &&
    amount > Number(entrustedPaymentAmount)
  )
}

/** Whom the receipts name as the one who gets the money. */
export const namedPayee = ({ productType }: Pick<LoanProduct, 'productType'>, [first]: Collateral[]): string =>
  (productType === 'AGENCY_PROCUREMENT' && first?.secondPartyContactTrustee) || ''

/** Whether the money goes to the borrower's own account. Whoever borrows on grain under way has it with the lender. */
export const isPaidToBorrower = (
  product: LoanProduct,
  { capital }: Pick<LoanForm, 'capital'>,
  { itemList, isEnterprise }: Pick<LoanFacts, 'itemList' | 'isEnterprise'>,
) =>
  product.productType !== 'GRAINA_TRANSPORT' &&
  !isEntrusted(product, capital, isEnterprise) &&
  !namedPayee(product, itemList) &&
  (product.productType !== 'AGENCY_PROCUREMENT' || itemList.length > 0)

/** All that the rules look at beside the form. */
export interface LoanFacts {
  product: LoanProduct
  isEnterprise: boolean
  itemList: Collateral[]
  /** The borrower's own. */
  account: { accountPayee: string; accountName: string; accountBank: string }
  /** The most that can be borrowed, in yuan. */
  maxCapital: number
}

const LEAST = 1000
const AMOUNT = /^(0|[1-9]\d*)(\.\d{1,2})?$/
const nothingChosen = { receipts: '请选择仓单', contracts: '请选择质押合同', orders: '请选择订单' }

function amountError(capital: string, { product, maxCapital }: LoanFacts): string | false {
  if (!isCreditFree(product) && isCreditUsedUp(product)) return CREDIT_USED_UP
  if (!capital) return '请填写借款金额'
  if (!AMOUNT.test(capital)) return '请填写正确的申请金额'
  if (Number(capital) < LEAST) return `借款金额不能小于${LEAST}`
  if (Number(capital) <= maxCapital) return false
  return product.productType === 'PLANTING_LOAN' ? `申请金额最多${maxCapital}` : `借款金额最多${asAmount(maxCapital)}`
}

function materialsError(files: Picture[]): string | false {
  if (!files.length) return '请选择受托支付合同材料'
  if (files.some(({ failed }) => failed)) return '有合同材料上传失败，请点击图片重试'
  // A picture that is still on its way would be missing.
  return !files.every(({ id }) => id) && '合同材料正在上传，请稍候'
}

function trusteeErrors({ trustee, mainNo }: LoanForm, product: LoanProduct) {
  const isPerson = product.productType === 'GRAINA_TRANSPORT' && trustee.trusteePayType === 'PERSONAL'
  return {
    trusteeName: !trustee.trusteeName.trim() && '请填写受托支付账户名',
    trusteeAccount: !trustee.trusteeAccount && '请填写受托支付账号',
    fdcrPymtIdentNo: isPerson && !trustee.fdcrPymtIdentNo && '请填写受托支付收款人证件号码',
    depositBank: !(trustee.depositBank && trustee.bankLiaisonNumber) && '请选择开户行',
    fileList: materialsError(trustee.fileList),
    mainNo: needsBranch(product) && !mainNo && '请选择经办网点',
  }
}

/** What is wrong, field by field. */
export function loanErrors(form: LoanForm, facts: LoanFacts): Partial<Record<string, string | false>> {
  const { product, itemList, isEnterprise, account } = facts
  const kind = collateralKind(product)
  return {
    itemList: kind in nothingChosen && !itemList.length && nothingChosen[kind as keyof typeof nothingChosen],
    // Before anything is chosen there is no limit to tell.
    capital: amountError(form.capital, kind in nothingChosen && !itemList.length ? { ...facts, maxCapital: Infinity } : facts),
    guaranteeModel: product.productType === 'PLANTING_LOAN' && !form.guaranteeModel && '请选择担保方式',
    remark: !form.remark.trim() && '请填借款用途',
    pledgeProofList: kind === 'contracts' && !form.pledgeProofList.length && '请上传质押物证明材料',
    ...(isEntrusted(product, form.capital, isEnterprise) && trusteeErrors(form, product)),
    payee: isPaidToBorrower(product, form, facts) && !account.accountPayee && '请先绑定银行卡，借款会付到这张卡上',
  }
}

// ---- what is sent ----

export interface LoanParts extends LoanFacts {
  form: LoanForm
  /** As it stood before; what isn't asked for now stays as it was. */
  before: LoanForm
  customer: CustomerRecord
  endRate: number
  interest: number | ''
  /** What the chosen things bring, in yuan, as far as it is known. */
  loanable?: number
  /** The agreement, contract or price protection that the choice was made under. */
  selectCompanyName: string
  kestrova?: ProtectedGrain
  mainName: string
  /** Yuan for each mu of planting. */
  permu?: number
}

export function applicationFrom(parts: LoanParts): LoanApplication {
  const { product, form, before, customer, itemList, loanable, kestrova, isEnterprise } = parts
  const { fileList, ...trustee } = isEntrusted(product, form.capital, isEnterprise) ? form.trustee : before.trustee
  const materials = fileList.map(({ id = '', name = '' }): FinanceFile => ({ filePath: id, fileName: name, type: null, refId: null }))
  const amount = Number(form.capital)
  const common: LoanApplication = {
    creditId: product.id ?? null,
    creditUnused: product.creditAmount,
    customerId: customer.customerId,
    customerName: customer.customerName,
    customerPhone: customer.customerPhone,
    productId: product.productId,
    productName: product.productName,
    productType: product.productType,
    productVersion: product.productVersion,
    funderId: product.funderId,
    funderName: product.funderName,
    maxCreditAmount: itemList.length ? loanable && Math.min(Number(product.maxLoanAmount) || Infinity, loanable) : 0,
    capital: form.capital,
    interestRate: parts.endRate,
    loanLife: form.loanLife,
    interest: parts.interest,
    ...parts.account,
    accountabilityFlag: amount > Number(product.entrustedPaymentAmount ?? Infinity),
    ...trustee,
    trusteeType: trustee.trusteePayType,
    entrustedPaymentType: trustee.trusteePayType,
    ...(form.mainNo && { mainNo: form.mainNo, mainName: parts.mainName }),
    remark: form.remark.trim(),
    pledgeProofList: [],
    pledgeMaterialList: [],
    fileList: materials,
    isSigned: 'Y',
    pledgeRate: product.pledgeRate,
    agreementSn: parts.selectCompanyName,
    allAmount: tonnesOf(itemList),
    ...(kestrova && { firstNo: kestrova.firstNo, subscribeNo: kestrova.subscribeNo }),
  }
  return { ...common, ...byType(parts, common) }
}

function byType(
  { product, form, itemList, isEnterprise, permu }: LoanParts,
  { fileList, capital }: LoanApplication,
): Partial<LoanApplication> {
  const proofs = form.pledgeProofList
  const pledge = {
    accountabilityFlag: Number(capital) > Number(thresholdOf(product, isEnterprise) ?? Infinity),
    pledgeProofList: proofs,
    pledgeMaterialList: proofs,
    pledgeNum: tonnesOf(itemList),
    estimatedVal: valueOf(itemList),
  }
  switch (product.productType) {
    case 'PLANTING_LOAN': {
      const totalMu = areaOf(itemList)
      const orderList = itemList as PlantingOrder[]
      return { guaranteeModel: form.guaranteeModel, totalMu, pledgeNum: itemList.length, orderList, estimatedVal: mul(totalMu, permu) }
    }
    case 'AGENCY_PROCUREMENT':
    case 'WAREHOSEE_RECEIP':
      return { ...pledge, warehouseReceiptList: itemList.map(({ id, warehouseReceiptStatus }) => ({ warehouseReceiptStatus, id })) }
    case 'GRAINA_TRANSPORT': {
      const contracts = itemList.map(contractPledge)
      const { pledgeLevel = null, contractId = null, pledgeConfirmNo: pledgeContractNo = null } = contracts[0] ?? {}
      return {
        ...pledge,
        fileList: [...proofs, ...fileList.map((file) => ({ ...file, type: CONTRACT }))],
        warehouseReceiptList: contracts,
        consignorId: String(itemList[0]?.consignorId ?? ''),
        pledgeLevel,
        contractId,
        pledgeContractNo,
        productNo: product.productNo ?? null,
        bizContractList: null,
        orderList: null,
        finLoanRegisterList: null,
      }
    }
    default:
      return { creditId: product.creditId ?? null, warehouseReceiptList: isCreditFree(product) ? itemList.map(({ id }) => ({ id })) : [] }
  }
}
