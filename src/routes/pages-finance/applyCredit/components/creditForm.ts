// The application for a credit line: what a product asks for, what is still missing, and what is sent.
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

/** The group's own lender wants a protocol about the grain in store. */
export const needsAgreement = ({ productType, bankProductType }: Product): boolean =>
  productType === 'WAREHOSEE_RECEIP' && bankProductType === 'KTLM'
/** A person who borrows for transports does so as a business. */
export const needsLicence = ({ productName }: Product, isEnterprise: boolean): boolean => !isEnterprise && !!productName?.includes('Pellin')

/** The first thing that is missing; the consent to the agreement comes after it. */
export function missingIn(product: Product, form: CreditForm, isEnterprise: boolean): string | undefined {
  if (needsLicence(product, isEnterprise) && !form.businessLicenseType) return '请选择营业执照类型'
  if (product.productType === 'DYNAMIC_PLEDGE') return form.receipts.length ? undefined : '请选择仓单'
  if (product.productType === 'PLANTING_LOAN') return undefined
  return product.bankProductType === 'KTLM' && !form.agreement ? '请选择合作协议' : undefined
}

export const totalAppraisalPrice = (receipts: CollateralReceipt[]) => sumIfAllKnown(receipts.map(({ appraisalPrice }) => appraisalPrice))

/** What can be borrowed on a receipt. Of one that is pledged already only the share that is still free counts. */
function creditOn({ appraisalPrice, pledgeRate, warehouseReceiptStatus }: CollateralReceipt, productRate = 0): number | undefined {
  const share = warehouseReceiptStatus === 'NORMAL' ? productRate : Math.max(0, sub(productRate, pledgeRate))
  return div(mul(appraisalPrice, share), 100)
}

export function creditRequest(
  product: FinanceProduct,
  customer: CustomerRecord,
  form: CreditForm,
  { permu, isEnterprise }: { /** Yuan for each mu. */ permu?: string | number; isEnterprise: boolean },
): CreditApplication {
  const { customerId, customerName, customerPhone } = customer
  const { productType, productId, productName, funderId, funderName, pledgeRate, maxLoanAmount, creditLimit } = product
  const agreement = needsAgreement(product) ? form.agreement : undefined
  const common: CreditApplication = {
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
      ...common,
      pledgeNum: add(0, ...receipts.map(({ amount }) => amount)),
      estimatedVal: totalAppraisalPrice(receipts),
      warehouseReceiptList: receipts.map(({ id }) => ({ id })),
      // At a rate that nobody tells it isn't nothing either.
      maxCreditAmount: hasValue(pledgeRate) ? sumIfAllKnown(receipts.map((receipt) => creditOn(receipt, pledgeRate))) : undefined,
    }
  }
  if (productType === 'PLANTING_LOAN') {
    const totalMu = sumIfAllKnown(form.orders.map(({ totalGroundArea }) => totalGroundArea))
    return { ...common, totalMu, pledgeNum: form.orders.length, orderList: form.orders, maxCreditAmount: mul(totalMu, permu) }
  }
  return common
}
