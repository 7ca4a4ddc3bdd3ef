// The loan application form: its fields, their validation, and the request that is sent.
import type { FinanceFile, LoanApplication, LoanDetail, PlantingOrder, GrainProtection, TrusteeType, UploadedFile } from '@/api/finance'
import type { Picture } from '@/composables/usePictures'
import type { CustomerRecord } from '@/store/finance.store'
import { mul } from '@/utils/decimal'
import { isCreditUsedUp, CREDIT_USED_UP } from '@/utils/loans'
import { toPledgedContract } from './loanCollateral'
import type { Collateral } from './loanCollateral'
import { getTotalArea, toAmountText, getCollateralKind, needsCreditLine, needsBranch, getTotalTonnes, getTotalValue } from './loanProduct'
import type { LoanProduct } from './loanProduct'

/** An entrusted payment (受托支付): the lender pays this third party instead of the borrower. */
export interface Trustee {
  trusteePayType: TrusteeType
  trusteeName: string
  trusteeAccount: string
  /** Identity number of the payee, if it is an individual. */
  fdcrPymtIdentNo: string
  depositBank: string
  /** Number of the bank branch `depositBank`. */
  bankLiaisonNumber: string
  /** Pictures of the contract with the payee. */
  fileList: Picture[]
}

export interface LoanForm {
  /** The amount in yuan, as typed. */
  capital: string
  /** Term in months; if missing, the lender decides. */
  loanLife?: number
  /** Purpose of the loan. */
  remark: string
  guaranteeModel?: string
  trustee: Trustee
  pledgeProofList: FinanceFile[]
  /** Number of the lender's branch that handles the loan. */
  mainNo?: string
}

// ---- files that the user uploads for the application ----

type StoredFile = Partial<UploadedFile & FinanceFile & { fileFullPath: string }>

/** Returns the URL of a file without its query, because the query contains an access key that expires. */
const getPermanentUrl = ({ fullUrl, fileFullPath, filePath }: StoredFile) => (fullUrl || fileFullPath || filePath || '').split('?')[0]
const getOriginalName = ({ originName, fileName }: StoredFile) => originName || fileName || ''

export const toProofFile = (file: StoredFile): FinanceFile => ({
  filePath: getPermanentUrl(file),
  fileName: getOriginalName(file),
  type: 'LOAN_PELLIN_PLEDGE_FILE',
  refId: null,
})
export const toContractPicture = (file: StoredFile): Picture => ({
  path: file.fullUrl || file.fileFullPath || file.filePath || '',
  id: getPermanentUrl(file),
  name: getOriginalName(file),
})

const CONTRACT_FILE_TYPE = 'LOAN_PELLIN_CONTRACT_FILE'
const PROOF_EXTENSIONS = ['pdf', 'jpg', 'jpeg', 'png']
export const isAllowedFile = (name: string) => PROOF_EXTENSIONS.includes(name.split('.').at(-1)!.toLowerCase())

// ---- form and validation ----

/** Creates the form. If an application is edited, the form contains its submitted values. */
export function createLoanForm(months: number, application?: LoanDetail): LoanForm {
  const { trusteePayType, trusteeType, entrustedPaymentType, pledgeProofList, pledgeMaterialList, fileList, ...loan }: Partial<LoanDetail> =
    application ?? {}
  const materials = (fileList ?? []).filter(({ type }) => type !== 'LOAN_PELLIN_PLEDGE_FILE')
  return {
    capital: loan.capital ? toAmountText(loan.capital) : '',
    loanLife: Number(loan.loanLife) || months || undefined,
    remark: loan.remark ?? '',
    guaranteeModel: loan.guaranteeModel,
    trustee: {
      trusteePayType: trusteePayType || trusteeType || entrustedPaymentType || 'PERSONAL',
      trusteeName: loan.trusteeName ?? '',
      trusteeAccount: loan.trusteeAccount ?? '',
      fdcrPymtIdentNo: loan.fdcrPymtIdentNo ?? '',
      depositBank: loan.depositBank ?? '',
      bankLiaisonNumber: loan.bankLiaisonNumber ?? '',
      fileList: materials.map(toContractPicture),
    },
    pledgeProofList: ((pledgeProofList?.length ? pledgeProofList : pledgeMaterialList) ?? []).map(toProofFile),
  }
}

type PaymentRules = Pick<LoanProduct, 'productType' | 'isOnlineProduct' | 'entrustedPaymentAmount' | 'entrustedPaymentAmountPerson'>

/** Returns the threshold in yuan: the lender pays larger loans to a third party instead of the borrower. */
const getEntrustedPaymentThreshold = (product: PaymentRules, isEnterprise: boolean) =>
  isEnterprise ? product.entrustedPaymentAmount : product.entrustedPaymentAmountPerson

/** Whether the lender pays a third party instead of the borrower, so that the form asks for the payee. */
export function isEntrustedPayment(product: PaymentRules, capital: string | number, isEnterprise: boolean): boolean {
  const amount = Number(capital)
  if (product.productType === 'GRAINA_TRANSPORT') {
    const threshold = getEntrustedPaymentThreshold(product, isEnterprise) ?? ''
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

/** Returns the payee that is named in the receipts of a purchase loan, or an empty text. */
export const getPayeeFromReceipts = ({ productType }: Pick<LoanProduct, 'productType'>, [first]: Collateral[]): string =>
  (productType === 'AGENCY_PROCUREMENT' && first?.secondPartyContactTrustee) || ''

/** Whether the loan is paid to the borrower's bank card. Loans on grain in transit are paid to an account at the lender. */
export const isPaidToBorrower = (
  product: LoanProduct,
  { capital }: Pick<LoanForm, 'capital'>,
  { itemList, isEnterprise }: Pick<LoanValidationData, 'itemList' | 'isEnterprise'>,
) =>
  product.productType !== 'GRAINA_TRANSPORT' &&
  !isEntrustedPayment(product, capital, isEnterprise) &&
  !getPayeeFromReceipts(product, itemList) &&
  (product.productType !== 'AGENCY_PROCUREMENT' || itemList.length > 0)

/** The data that the validation needs in addition to the form. */
export interface LoanValidationData {
  product: LoanProduct
  isEnterprise: boolean
  itemList: Collateral[]
  /** The borrower's bank account. */
  account: { accountPayee: string; accountName: string; accountBank: string }
  /** Maximum amount of the loan in yuan. */
  maxCapital: number
}

const MIN_AMOUNT = 1000
const AMOUNT_PATTERN = /^(0|[1-9]\d*)(\.\d{1,2})?$/
const missingCollateralTexts = { receipts: '请选择仓单', contracts: '请选择质押合同', orders: '请选择订单' }

function getAmountError(capital: string, { product, maxCapital }: LoanValidationData): string | false {
  if (needsCreditLine(product) && isCreditUsedUp(product)) return CREDIT_USED_UP
  if (!capital) return '请填写借款金额'
  if (!AMOUNT_PATTERN.test(capital)) return '请填写正确的申请金额'
  if (Number(capital) < MIN_AMOUNT) return `借款金额不能小于${MIN_AMOUNT}`
  if (Number(capital) <= maxCapital) return false
  return product.productType === 'PLANTING_LOAN' ? `申请金额最多${maxCapital}` : `借款金额最多${toAmountText(maxCapital)}`
}

function getMaterialsError(files: Picture[]): string | false {
  if (!files.length) return '请选择受托支付合同材料'
  if (files.some(({ failed }) => failed)) return '有合同材料上传失败，请点击图片重试'
  // A picture without an id isn't uploaded yet, so the application would lack the picture.
  return !files.every(({ id }) => id) && '合同材料正在上传，请稍候'
}

function getTrusteeErrors({ trustee, mainNo }: LoanForm, product: LoanProduct) {
  const isPerson = product.productType === 'GRAINA_TRANSPORT' && trustee.trusteePayType === 'PERSONAL'
  return {
    trusteeName: !trustee.trusteeName.trim() && '请填写受托支付账户名',
    trusteeAccount: !trustee.trusteeAccount && '请填写受托支付账号',
    fdcrPymtIdentNo: isPerson && !trustee.fdcrPymtIdentNo && '请填写受托支付收款人证件号码',
    depositBank: !(trustee.depositBank && trustee.bankLiaisonNumber) && '请选择开户行',
    fileList: getMaterialsError(trustee.fileList),
    mainNo: needsBranch(product) && !mainNo && '请选择经办网点',
  }
}

/** Returns the error text of each field. */
export function getLoanErrors(form: LoanForm, validationData: LoanValidationData): Partial<Record<string, string | false>> {
  const { product, itemList, isEnterprise, account } = validationData
  const collateralKind = getCollateralKind(product)
  const isCollateralMissing = collateralKind in missingCollateralTexts && !itemList.length
  return {
    itemList: isCollateralMissing && missingCollateralTexts[collateralKind as keyof typeof missingCollateralTexts],
    // The maximum depends on the collateral, so don't check it until collateral is selected.
    capital: getAmountError(form.capital, isCollateralMissing ? { ...validationData, maxCapital: Infinity } : validationData),
    guaranteeModel: product.productType === 'PLANTING_LOAN' && !form.guaranteeModel && '请选择担保方式',
    remark: !form.remark.trim() && '请填借款用途',
    pledgeProofList: collateralKind === 'contracts' && !form.pledgeProofList.length && '请上传质押物证明材料',
    ...(isEntrustedPayment(product, form.capital, isEnterprise) && getTrusteeErrors(form, product)),
    payee: isPaidToBorrower(product, form, validationData) && !account.accountPayee && '请先绑定银行卡，借款会付到这张卡上',
  }
}

// ---- request that submits the application ----

export interface ApplicationInput extends LoanValidationData {
  form: LoanForm
  /** The form's initial values. While the form hides the payee and the contract files, the request contains the initial files. */
  originalForm: LoanForm
  customer: CustomerRecord
  /** Interest rate in percent per year. */
  endRate: number
  /** Estimated interest in yuan; empty if unknown. */
  interest: number | ''
  /** The amount in yuan that can be borrowed on the collateral. Missing if unknown. */
  loanableAmount?: number
  /** Number of the agreement, contract or price protection to which the collateral belongs. */
  selectCompanyName: string
  /** The price protection that is linked to the loan. */
  kestrova?: GrainProtection
  /** Name of the lender's branch that handles the loan. */
  mainName: string
  /** Credit in yuan for each mu (667 m²) of land. */
  creditPerMu?: number
}

export function createLoanApplication(input: ApplicationInput): LoanApplication {
  const { product, form, originalForm, customer, itemList, loanableAmount, kestrova, isEnterprise } = input
  const { fileList, ...trustee } = isEntrustedPayment(product, form.capital, isEnterprise)
    ? form.trustee
    : { ...createLoanForm(0).trustee, fileList: originalForm.trustee.fileList }
  const materials = fileList.map(({ id = '', name = '' }): FinanceFile => ({ filePath: id, fileName: name, type: null, refId: null }))
  const amount = Number(form.capital)
  const commonFields: LoanApplication = {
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
    maxCreditAmount: itemList.length ? loanableAmount && Math.min(Number(product.maxLoanAmount) || Infinity, loanableAmount) : 0,
    capital: form.capital,
    interestRate: input.endRate,
    loanLife: form.loanLife,
    interest: input.interest,
    ...input.account,
    accountabilityFlag: amount > Number(product.entrustedPaymentAmount ?? Infinity),
    ...trustee,
    trusteeType: trustee.trusteePayType,
    entrustedPaymentType: trustee.trusteePayType,
    ...(form.mainNo && { mainNo: form.mainNo, mainName: input.mainName }),
    remark: form.remark.trim(),
    pledgeProofList: [],
    pledgeMaterialList: [],
    fileList: materials,
    isSigned: 'Y',
    pledgeRate: product.pledgeRate,
    agreementSn: input.selectCompanyName,
    allAmount: getTotalTonnes(itemList),
    ...(kestrova && { firstNo: kestrova.firstNo, subscribeNo: kestrova.subscribeNo }),
  }
  return { ...commonFields, ...getTypeSpecificFields(input, commonFields) }
}

function getTypeSpecificFields(
  { product, form, itemList, isEnterprise, creditPerMu }: ApplicationInput,
  { fileList, capital }: LoanApplication,
): Partial<LoanApplication> {
  const proofs = form.pledgeProofList
  const pledge = {
    accountabilityFlag: Number(capital) > Number(getEntrustedPaymentThreshold(product, isEnterprise) ?? Infinity),
    pledgeProofList: proofs,
    pledgeMaterialList: proofs,
    pledgeNum: getTotalTonnes(itemList),
    estimatedVal: getTotalValue(itemList),
  }
  switch (product.productType) {
    case 'PLANTING_LOAN': {
      const totalMu = getTotalArea(itemList)
      const orderList = itemList as PlantingOrder[]
      const estimatedVal = mul(totalMu, creditPerMu)
      return { guaranteeModel: form.guaranteeModel, totalMu, pledgeNum: itemList.length, orderList, estimatedVal }
    }
    case 'AGENCY_PROCUREMENT':
    case 'WAREHOSEE_RECEIP':
      return { ...pledge, warehouseReceiptList: itemList.map(({ id, warehouseReceiptStatus }) => ({ warehouseReceiptStatus, id })) }
    case 'GRAINA_TRANSPORT': {
      const contracts = itemList.map(toPledgedContract)
      const { pledgeLevel = null, contractId = null, pledgeConfirmNo: pledgeContractNo = null } = contracts[0] ?? {}
      return {
        ...pledge,
        fileList: [...proofs, ...fileList.map((file) => ({ ...file, type: CONTRACT_FILE_TYPE }))],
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
      return {
        creditId: product.creditId ?? null,
        warehouseReceiptList: needsCreditLine(product) ? [] : itemList.map(({ id }) => ({ id })),
      }
  }
}
