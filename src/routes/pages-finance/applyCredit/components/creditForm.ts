// Checks the form in which users apply for a credit line, and converts the form to the request.
import type { CollateralReceipt, CreditApplication, FinanceProduct, PlantingOrder, ProtocolbyPhone, UploadedFile } from '@/api/finance'
import type { CustomerRecord } from '@/store/finance.store'
import { add, div, mul, sub, sumIfAllKnown } from '@/utils/decimal'
import { hasValue } from '@/utils/hasValue'

export type Agreement = NonNullable<Awaited<ReturnType<typeof ProtocolbyPhone>>['data']>[number]

export interface CreditForm {
  receipts: CollateralReceipt[]
  orders: PlantingOrder[]
  agreement?: Agreement
  businessLicenseType: '' | '1' | '2'
  fileList: UploadedFile[]
}

type Product = Pick<FinanceProduct, 'productType' | 'bankProductType' | 'productName'>

/** The group's own lender ("KTLM") requires a cooperation agreement for loans on warehouse receipts. */
export const needsAgreement = ({ productType, bankProductType }: Product): boolean =>
  productType === 'WAREHOSEE_RECEIP' && bankProductType === 'KTLM'
/** Transport loans ("Pellin") are business loans, so an individual needs a business licence. */
export const needsLicence = ({ productName }: Product, isEnterprise: boolean): boolean => !isEnterprise && !!productName?.includes('Pellin')

/** Returns the error text for the first missing input. The form itself checks whether the customer has agreed to the terms. */
export function getMissingInputError(product: Product, form: CreditForm, isEnterprise: boolean): string | undefined {
  if (needsLicence(product, isEnterprise) && !form.businessLicenseType) return '请选择营业执照类型'
  if (product.productType === 'DYNAMIC_PLEDGE') return form.receipts.length ? undefined : '请选择仓单'
  if (product.productType === 'PLANTING_LOAN') return undefined
  return product.bankProductType === 'KTLM' && !form.agreement ? '请选择合作协议' : undefined
}

export const totalAppraisalPrice = (receipts: CollateralReceipt[]) => sumIfAllKnown(receipts.map(({ appraisalPrice }) => appraisalPrice))

/** Returns the credit in yuan for a warehouse receipt. If the receipt is already pledged, only the rest of its value counts. */
function getReceiptCredit({ appraisalPrice, pledgeRate, warehouseReceiptStatus }: CollateralReceipt, productRate = 0): number | undefined {
  const loanPercent = warehouseReceiptStatus === 'NORMAL' ? productRate : Math.max(0, sub(productRate, pledgeRate))
  return div(mul(appraisalPrice, loanPercent), 100)
}

export function createCreditApplication(
  product: FinanceProduct,
  customer: CustomerRecord,
  form: CreditForm,
  { creditPerMu, isEnterprise }: { /** Yuan of credit per mu of land. */ creditPerMu?: string | number; isEnterprise: boolean },
): CreditApplication {
  const { customerId, customerName, customerPhone } = customer
  const { productType, productId, productName, funderId, funderName, pledgeRate, maxLoanAmount, creditLimit } = product
  const agreement = needsAgreement(product) ? form.agreement : undefined
  const commonFields: CreditApplication = {
    customerId,
    customerName,
    customerPhone,
    productType,
    productId,
    productName,
    funderId,
    funderName,
    pledgeRate: pledgeRate ?? null,
    creditLimit: maxLoanAmount || creditLimit,
    agreementSn: agreement?.protocolCode ?? '',
    creditEndTime: agreement?.delegateEndDate ?? '',
    businessLicenseType: needsLicence(product, isEnterprise) ? form.businessLicenseType : '',
    fileList: form.fileList.map(({ targetName, originName }) => ({ filePath: targetName, fileName: originName })),
  }
  if (productType === 'DYNAMIC_PLEDGE') {
    const { receipts } = form
    return {
      ...commonFields,
      pledgeNum: add(0, ...receipts.map(({ amount }) => amount)),
      estimatedVal: totalAppraisalPrice(receipts),
      warehouseReceiptList: receipts.map(({ id }) => ({ id })),
      // If the pledge rate is unknown, the amount is unknown too, not 0.
      maxCreditAmount: hasValue(pledgeRate) ? sumIfAllKnown(receipts.map((receipt) => getReceiptCredit(receipt, pledgeRate))) : undefined,
    }
  }
  if (productType === 'PLANTING_LOAN') {
    const totalMu = sumIfAllKnown(form.orders.map(({ totalGroundArea }) => totalGroundArea))
    return { ...commonFields, totalMu, pledgeNum: form.orders.length, orderList: form.orders, maxCreditAmount: mul(totalMu, creditPerMu) }
  }
  return commonFields
}
