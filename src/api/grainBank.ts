// The grain bank, which stores grain for its owners: cooperation agreements (the backend calls them protocols), warehouse receipts,
// quality, storage costs and withdrawals. Also the lender's notices about loans on stored grain.
import { numericIdIfSafe } from '@/utils/numericIdIfSafe'
import { path } from './common/request'
import { createClient } from './common/createClient'
import type { PagedList, PageRequest } from './common/page'

const request = createClient({
  // prettier-ignore
  numbers: [
    'contractStatus', 'planAmount', 'unpledgeAmount', 'allAmount', 'pledgeAmount', 'total', 'laborCost', 'storeCost',
    'sievePrice', 'checkoutCost', 'grainType', 'warehouseAmount', 'referenceValue', 'estimateValue', 'doingAmount',
    'closeAmount', 'aggregateAmount', 'count', 'price', 'amount', 'adjustAmount', 'applyOutCount', 'pledgePrice',
    'pledgeRate', 'pledgeBorrowAmount', 'loanMoney', 'releasePledgeAmount', 'finAmount', 'repaidMoney',
    'repaymentMoney', 'sellAmount', 'sellPrice', 'sellMoney',
  ],
  flags: ['isHypoth', 'checked', 'disabled'],
  // prettier-ignore
  lists: [
    'list', 'priceDTOS', 'adjustList', 'transferImageList', 'warehouseReceiptDTOList', 'records', 'snList',
    'closeoutList',
  ],
})

/** Some endpoints nest the page in a second `data` object. */
export interface NestedPage<Row> {
  data: { records: Row[]; total: number } | null
}

// ---- cooperation agreements ----

/** Services that the owner of the grain can order in a cooperation agreement. "storge" is the backend's spelling of storage. */
export type ServiceKey = 'collection' | 'drying' | 'storge' | 'sieve'

/** A cooperation agreement, from the owner's application to the signed contract. */
export interface CooperationAgreement {
  id: string
  /** The code of an original agreement has three parts joined by "-". Any other code belongs to a change of an agreement. */
  protocolCode: string
  /** Status from 0 to 12. 7: to be signed; 10: in force. */
  contractStatus: number
  applyDate?: string
  signingDate?: string
  signDeadline?: string
  grainVariety?: string
  grainSub?: string
  grainSubId?: string
  grainThird?: string
  grainThirdId?: string
  /** Tonnes. */
  planAmount?: number
  /** The company that stores the grain. */
  secondParty?: string
  platformId?: string
  secondPartyContactTrustee?: string
  /** Kilograms. */
  unpledgeAmount?: number
  allAmount?: number
  pledgeAmount?: number
  /** File ids: the agreement's first and latest version, then the first and latest version of a change to the agreement. */
  originalOssId?: string
  latestOssId?: string
  originalModifyOssId?: string
  latestModifyOssId?: string
}

export interface CooperationAgreementForm extends Partial<Record<ServiceKey, 1>> {
  /** Sent only when an existing application is edited. */
  id?: string | number
  platformId: string
  secondParty: string
  grainSubId: string
  grainSub: string
  grainThirdId?: string
  grainThird?: string
  /** Tonnes. */
  planAmount: string | number
  applyName: string
  applyId: string
  partyaPhone: string
  partyaEmail?: string
  partyaIdentity: string
  partyaAddress?: string
  /** `food` (delivery period) and `delegateDate` (storage period) are texts for the user. The next four fields have the dates. */
  food: string
  delegateDate: string
  delegateStartDate: string
  delegateEndDate: string
  enterDate: string
  outerDate: string
  /** Whether the owner wants a loan on the grain. */
  isHypoth: boolean
  check: ServiceKey[]
}

export interface CooperationAgreementDetail
  extends Omit<CooperationAgreementForm, 'check' | ServiceKey>, Partial<Record<ServiceKey, unknown>> {
  refusedReason?: string
  approvalTime?: string
}

interface CooperationQuery extends PageRequest {
  contractStatus: string | number
  sortValue: { applyDate: number }
}

export const addCooperationProtocol = (form: CooperationAgreementForm) =>
  request.post('order-center/api/grainBank/cooperationProtocol/addOrSave', form)

/** `contractStatus` selects applications: 0 all, 1 in progress, 2 finished. */
export const queryApplication = (query: CooperationQuery & { applyDateStart: string; applyDateEnd: string }) =>
  request.read<PagedList<CooperationAgreement>>('order-center/api/grainBank/cooperationProtocol/queryApplication', query)

export const findCooperationProtocol = (id: string) =>
  request.read<CooperationAgreementDetail | null>('order-center/api/grainBank/cooperationProtocol/find', { id })

export const cancelApplication = (application: { id: string }) =>
  request.post('order-center/api/grainBank/cooperationProtocol/cancelApplication', application)

/** `contractStatus` selects agreements: 0 to be signed, 1 signed, 2 in force. */
export const queryList = (query: CooperationQuery & { platformId?: string }) =>
  request.read<PagedList<CooperationAgreement>>('order-center/api/grainBank/cooperationProtocol/queryList', query)

/** `contractStatus` selects agreements: empty for all, 1 in review, 2 to be signed, 3 in force, 4 ended. */
export const queryApplicationCooperationProtocol = (query: PageRequest & { contractStatus: string | number }) =>
  request.read<PagedList<CooperationAgreement>>('order-center/api/grainBank/cooperationProtocol/queryApplicationCooperationProtocol', query)

/** Contact data and prices of a company that stores grain, in yuan per tonne (storage: per tonne and day). */
export interface StorageOffer {
  contactName?: string
  contactPhone?: string
  contactAddress?: string
  comment?: string
  priceDTOS?: {
    id: string
    grainSub: string
    laborCost?: number
    storeCost?: number
    sievePrice?: number
    checkoutCost?: number
  }[]
}

export const platformList = (platformId: string) =>
  request.read<StorageOffer | null>('order-center/api/grainBank/cooperationProtocol/platformList', {
    platformId: numericIdIfSafe(platformId),
  })

/** Prepares the agreement for signing. Then `getContractSignUrl` returns the URL where the user signs. */
export const signContract = (id: string) => request.post('order-center/api/grainBank/cooperationProtocol/signContract', { id })

export interface ChangedAgreement {
  id: string
  originProtocolCode: string
  modifyProtocolCode: string
  contractStatus: number
  signDeadLine?: string
}

export const getProtocolModifyList = (originProtocolCode: string) =>
  request.read<ChangedAgreement[] | null>('order-center/api/grain_bank/protocol_modify/getProtocolModifyList', {
    originProtocolCode,
  })

/** Returns the file id of the document about a changed agreement. */
export const getPreviewOssId = (protocolCode: string) =>
  request.read<string | null>('order-center/api/grain_bank/protocol_modify/getPreviewOssId', { protocolCode })

export const signChangeContract = (protocolCode: string) =>
  request.post('order-center/api/grain_bank/protocol_modify/signChangeContract', { protocolCode })

// ---- quality of delivered grain ----

/** What the owner enters when confirming a quality test: names of the customer and of the depot's departments, date, comment. */
export interface QualityConclusion {
  grainBankClient?: string
  warehouseDepartment?: string
  qualityTestDepartment?: string
  tradeDepartment?: string
  confirmDate?: string
  comment?: string
}

export interface QualityRecord extends QualityConclusion {
  id: string
  identityConfirmCode?: string
  /** 3: no warehouse receipt yet; 6: the owner has to sign. */
  status?: number
  clientName?: string
  grainVariety?: string
  grainProperty?: string
  qualityAmount?: string | number
  packaging?: string
  harvestYear?: string
  warehousePoint?: string
  level?: string
  /** Measured quality values; they depend on the grain. */
  [quality: string]: string | number | undefined
}

interface TestDateQuery extends PageRequest {
  /** 1 newest first, 0 oldest first. */
  sortValue: { testDatetime: number }
  testDatetimeStartTime: string
  testDatetimeEndTime: string
}

export const syntheticalEnterQuality = (query: TestDateQuery & { status?: string; protocolCode?: string }) =>
  request.read<PagedList<QualityRecord>>('order-center/api/grainBank/syntheticalEnterQuality/page', query)

export const syntheticalEnterQualityQueryById = (id: string | number) =>
  request.read<QualityRecord | null>('order-center/api/grainBank/syntheticalEnterQuality/queryById', { id: numericIdIfSafe(id) })

export const getByWarehousePoint = (warehousePoint: string) =>
  request.read<QualityRecord | null>('order-center/api/grainBank/syntheticalEnterQuality/queryByWarehousePoint', {
    warehousePoint,
  })

export const signConfirm = (record: QualityRecord) => request.post('order-center/api/grainBank/syntheticalEnterQuality/signConfirm', record)

// ---- warehouse receipts ----

export interface WarehouseReceipt {
  id: string
  warehouseOrderNumber: string
  /** 1 being processed, 2 free, 3 pledged, 4 being withdrawn, 5 closed. */
  status: number
  grainVariety?: string
  grainName?: string
  /** 1 corn, 2 rice, 3 soybeans. It determines which quality values the receipt has. */
  grainType?: number
  /** Kilograms, like `pledgeAmount`. */
  warehouseAmount?: number
  pledgeAmount?: number
  testDatetime?: string
  clientName?: string
  clientAddress?: string
  identity?: string
  phone?: string
  contractNum?: string
  type?: string
  storeType?: string
  /** Yuan. */
  referenceValue?: number
  estimateValue?: number
  warehousePoint?: string
  stockhouseLocation?: string
  companyPurchasePlaceCode?: string
  companyPurchasePlaceName?: string
  typePeople?: string
  purchasePeople?: string
  financialPeople?: string
  comment?: string
  [quality: string]: string | number | undefined
}

/** `status` selects receipts: 0 all, 1 in progress, 2 finished. */
export const warehouseReceipt = (query: TestDateQuery & { status: number; contractNum?: string }) =>
  request.read<PagedList<WarehouseReceipt>>('order-center/api/grainBank/warehouseReceipt/pageForApp', query)

export const warehouseReceiptQueryById = (id: string | number) =>
  request.read<WarehouseReceipt | null>('order-center/api/grainBank/warehouseReceipt/queryById', { warehouseId: numericIdIfSafe(id) })

/** Returns total kilograms: of all receipts, of those in progress, and of the closed ones. */
export const getStatusAmount = (query: {
  phone: string
  contractNum: string
  testDatetimeStartTime: string
  testDatetimeEndTime: string
}) =>
  request.read<{ allAmount?: number; doingAmount?: number; closeAmount?: number } | null>(
    'order-center/api/grainBank/warehouseReceipt/getStatusAmount',
    query,
  )

// ---- storage costs ----

export interface CostStatement {
  id: string
  settlementRecordId: string
  settlementRecordName?: string
  /** Status text for the user. */
  settlementRecordStsName: string
  protocolNumber?: string
  companyId?: string
  companyName?: string
  customerName?: string
  balanceTime: string
  /** Yuan. */
  aggregateAmount: number
}

export interface CostDetail {
  aggregateAmount: number
  expenseStartTime: string
  expenseEndTime: string
  protocolNumber?: string
  list?: { expenseCategoryName: string; count: number; price: number; amount: number }[]
  adjustList?: { expenseCategoryName: string; adjustUserName: string; adjustReason: string; adjustAmount: number }[]
}

/** `settlementRecordType` selects statements: empty for all, 1 monthly bills, 2 payments before grain is withdrawn. */
export const getCostList = (query: { settlementRecordType: string | number; submitUserId: string }) =>
  request.read<CostStatement[] | null>('order-center/api/grainBank/settlementRecord/settlementRecordList', query)

export const getCostDetail = (query: { settlementRecordId: string }) =>
  request.read<CostDetail | null>('order-center/api/grainBank/settlementRecord/settlementDetailById', query)

/** Bank account to which the owner pays the storage costs. */
export interface ReceivingAccount {
  platformId: string
  platformName: string
  accountName: string
  bankDetailInfo: string
  accountNumber: string
}

export const getByPlatformId = (query: { platformId: string }) =>
  request.read<ReceivingAccount | null>('order-center/api/grainBank/platformBankInfo/queryByPlatformId', query)

/** A bank transfer that the user made outside the app, with photos as proof. */
export interface OfflinePayment {
  grainBankSettlementId: string
  grainBankContractNumber?: string
  customerName?: string
  amount?: number
  platformId: string
  platformName: string
  /** The next fields describe the account that received the payment. */
  paymentName: string
  paymentBankName: string
  paymentAccount: string
  paymentType?: string
  /** The next fields describe the payer and the payer's account. */
  transferorName?: string
  transferorBankName?: string
  transferorBankAddress?: string
  transferorAccount?: string
  transferorAccountName?: string
  settledAmount?: string | number
  balanceDate?: string
  /** File ids of the photos that prove the payment. */
  transferImageList: string[]
  /** Why the company that received the payment refused these photos. */
  approveReason?: string
}

export const getAccountInfo = (query: { settlementId: string }) =>
  request.read<OfflinePayment | null>('order-center/api/grainBank/transferAccountInfo/queryBySettlementId', query)

export const addAccountInfo = (payment: OfflinePayment) => request.post('order-center/api/grainBank/transferAccountInfo/save', payment)

// ---- withdrawing grain ----

export interface WithdrawalSummary {
  id: string
  outStorageApplyNumber: string
  /** Status text for the user. */
  outStorageStsName: string
  grainSortName?: string
  grainBreedName?: string
  /** Kilograms. */
  applyOutCount: number
  applyOutTime: string
  companyName?: string
}

export interface StoredReceipt {
  warehouseId: string
  warehouseOrderNumber: string
  /** Kilograms. */
  warehouseAmount: string | number
  /** "2" free, "4" being withdrawn. */
  status: string
  /** Whether the receipt is selected in the form; `disabled`: it can't be selected. */
  checked?: boolean
  disabled?: boolean
}

export interface StoragePoint {
  warehousePoint: string
  /** Text that the form shows for this storage point. */
  warehouseText?: string
  warehouseReceiptDTOList: StoredReceipt[]
}

export interface WithdrawalApplication {
  id?: string
  companyId: string
  companyName: string
  grainSortId: string | number
  grainSortName: string
  grainBreedId: string | number
  grainBreedName: string
  submitUserId: string
  submitUserName: string
  submitUserPhone: string
  /** Kilograms. */
  applyOutCount: string | number
  applyOutTime: string
  grainPurchasing?: string
  outStorageReason?: string
  list: StoragePoint[]
  /** "0": the application can still be changed. */
  outStorageStsType?: string
}

/** `outStorageStsType` selects applications: empty for all, 0 in progress, 1 finished. */
export const getOutList = (query: { beginDate: string; endDate: string; outStorageStsType: string | number; submitUserId: string }) =>
  request.read<WithdrawalSummary[] | null>('order-center/api/grainBank/outStorageApply/queryByUserId', query)

export const getPlatformList = () =>
  request.read<{ platformId: string; platformName: string }[] | null>('order-center/api/grainBank/outStorageApply/selectPlatformId')

export interface StoredGrain {
  grainId: string
  grainName: string
}

/** Returns the crops that a company stores. ZWMC are the Pinyin initials of 作物名称 (name of the crop). */
export const getZWMCList = (query: { platformId: string }) =>
  request.read<StoredGrain[] | null>('order-center/api/grainBank/outStorageApply/selectThreeGrain', query)

/** Returns the varieties of a crop. ZWPZ are the Pinyin initials of 作物品种 (variety of the crop). */
export const getZWPZList = (query: { platformId: string; grainThreeId: string }) =>
  request.read<StoredGrain[] | null>('order-center/api/grainBank/outStorageApply/selectFourGrain', query)

export const getWareHouseInfo = (query: {
  platformId: string
  grainSortId: string | number
  grainBreedId: string | number
  submitUserId: string
}) => request.read<StoragePoint[] | null>('order-center/api/grainBank/outStorageApply/selectWareHouseInfo', query)

export const addOutForm = (application: WithdrawalApplication) =>
  request.post('order-center/api/grainBank/outStorageApply/save', application)

export const getOutForm = (query: { outStorageApplyId: string }) =>
  request.read<WithdrawalApplication | null>('order-center/api/grainBank/outStorageApply/queryByApplyId', query)

export const updOutForm = (application: WithdrawalApplication) =>
  request.post('order-center/api/grainBank/outStorageApply/updateDetail', application)

// ---- grain categories ----

export interface NamedId {
  id: string
  name: string
}

export const getGrainSubList = () => request.read<NamedId[] | null>('product-center/api/grain/ic-category/listCategoryByCompanyId')

export const getGrainThirdList = (query: { parentId: string }) =>
  request.read<NamedId[] | null>('product-center/api/grain/ic-category/listCategoryByParentId', query)

// ---- notices of the lender: ZY pledge (质押), JY release (解押), PC forced sale (平仓). Asc: oldest first, Desc: newest first ----

interface NoticeQuery {
  /** Page number, from 1. */
  current: number
  size: number
  customerName?: string
  customerPhone: string
}

export interface PledgeNotice {
  pledgeConfirmNo: string
  loanReceiptNo?: string
  /** Yuan per tonne. */
  pledgePrice?: number
  /** The part of the grain's value that can be borrowed, such as 0.7. */
  pledgeRate?: number
  pledgeBorrowAmount?: number
  pledgeDate?: string
  filePath?: string
  funderName?: string
  platformName?: string
  customerName?: string
  superviseContractNo?: string
  snList?: string[]
}

type PledgeQuery = NoticeQuery & {
  funderId: string
  platformId: string
  pledgeConfirmStart: string
  pledgeConfirmEnd: string
}

export const getZYListAsc = (query: PledgeQuery) =>
  request.read<NestedPage<PledgeNotice> | null>('order-center/api/finance/pledgeConfirmAsc', query)
export const getZYListDesc = (query: PledgeQuery) =>
  request.read<NestedPage<PledgeNotice> | null>('order-center/api/finance/pledgeConfirmDesc', query)

/** Notice that pledged grain is free again. Money in yuan, amounts in tonnes. */
export interface ReleaseNotice {
  contractNo: string
  customerName?: string
  loanMoney?: number
  pledgeAmount?: number
  releasePledgeAmount?: number
  finAmount?: number
  releaseDate?: string
  filePath?: string
  funderName?: string
  platformName?: string
  repaidMoney?: number
  repaymentMoney?: number
}

type ReleaseQuery = NoticeQuery & {
  funderId: string
  platformId: string
  releaseDateStart: string
  releaseDateEnd: string
}

export const getJYListAsc = (query: ReleaseQuery) =>
  request.read<NestedPage<ReleaseNotice> | null>('order-center/api/finance/releasePledgeNoticeAsc', query)
export const getJYListDesc = (query: ReleaseQuery) =>
  request.read<NestedPage<ReleaseNotice> | null>('order-center/api/finance/releasePledgeNoticeDesc', query)

/** Notice that pledged grain is sold because the loan wasn't repaid. */
export interface CloseOutNotice {
  loanReceiptNo?: string
  sellDate?: string
  /** 1 to be reviewed, 2 being sold, 3 sold, 4 distribution of the proceeds to be reviewed, 5 distributed. */
  closeoutStatus?: string | number
  closeoutList?: { amount: number; sellAmount: number; sellPrice: number; sellMoney: number }[]
  contractNo?: string
  platformName?: string
  signDate?: string
}

type CloseOutQuery = NoticeQuery & {
  closeoutStatus: string | number
  /** The capital F is the backend's spelling. */
  platFormId: string
  sellDateStart: string
  sellDateEnd: string
}

export const getPCListAsc = (query: CloseOutQuery) =>
  request.read<NestedPage<CloseOutNotice> | null>('order-center/api/finance/closeOutNoticeAsc', query)
export const getPCListDesc = (query: CloseOutQuery) =>
  request.read<NestedPage<CloseOutNotice> | null>('order-center/api/finance/closeOutNoticeDesc', query)

/** Returns the file id of a notice's document. */
export const showPdf = (filePath: string) => request.read<string | null>('order-center/api/finance/showPdf', { filePath })

export interface SupervisionContract {
  contractNo: string
  customerName?: string
  funderName?: string
  platformName?: string
  signDate?: string
  filePath?: string
}

export const superviseContract = (query: { signDateStart: string; signDateEnd: string }) =>
  request.read<NestedPage<SupervisionContract> | null>('order-center/api/finance/superviseContract', query)

// ---- tasks that staff do on farms ----

/** Returns ids with which `getFormConfig` and `getConfigRecord` fetch a task's form and its values. */
export const peripheryId = (id: string) =>
  request.read<{ taskFormContent: { formVersionId: string; entityId: string; entityDataId: string } } | null>(
    path`task-center/periphery/task/info/${id}`,
  )
