// Receipts and quality confirmations in the format of the bank's pages.
import type { QualityConclusion, QualityRecord, WarehouseReceipt } from '@/api/grainBank'
import { findOwner } from '../../account'
import { getDateFromToday, schedule, createOncePerUser } from '../../core'
import type { User } from '../../core'
import { getWarehouse } from '..'
import { pricePerTonne, receiptValue } from '../finance/records'
import { grainNames } from '../qualityConfirmations'
import { listReceiptDepartures, hasHold, findAgreement, findReceipt, signConfirmation, sumKilograms } from '../store'
import type { Confirmation, Receipt } from '../store'
import { schedulePurchaseOffer } from '../transfers'

const grainTypes = { 玉米: 1, 水稻: 2, 黄大豆: 3 }

export const getStoragePoint = ({ site, bin }: Receipt) => `${site.name}${bin}`

/** The receipt's status: 2 available, 3 pledged, 4 leaving or being sold, 5 closed. */
const getStatus = (receipt: Receipt) =>
  receipt.state === 'gone' ? 5 : hasHold(receipt, 'outbound') || hasHold(receipt, 'transfer') ? 4 : hasHold(receipt, 'pledge') ? 3 : 2
export const isClosed = (receipt: Receipt) => receipt.state === 'gone'

export const getReceiptKilograms = (user: User, receipt: Receipt) =>
  isClosed(receipt) ? sumKilograms(listReceiptDepartures(getWarehouse(user), receipt)) : receipt.kilograms

export const issuedReceipts = (user: User, owner: string) =>
  getWarehouse(user).receipts.filter((receipt) => receipt.owner === owner && !!receipt.number)

export function toReceiptRow(user: User, receipt: Receipt): WarehouseReceipt {
  const owner = findOwner(user, receipt.owner)
  const kilograms = getReceiptKilograms(user, receipt)
  return {
    ...receipt.findings,
    id: receipt.id,
    warehouseOrderNumber: receipt.number,
    status: getStatus(receipt),
    grainVariety: receipt.grain,
    grainName: grainNames[receipt.grain].product,
    grainType: grainTypes[receipt.grain],
    warehouseAmount: kilograms,
    pledgeAmount: hasHold(receipt, 'pledge') ? kilograms : 0,
    testDatetime: receipt.issuedAt,
    clientName: owner.name,
    clientAddress: owner.address,
    identity: receipt.owner,
    phone: owner.phone,
    contractNum: receipt.protocolCode,
    type: '标准仓单',
    storeType: '散储',
    referenceValue: pricePerTonne(receipt),
    estimateValue: receiptValue({ ...receipt, kilograms }),
    warehousePoint: getStoragePoint(receipt),
    stockhouseLocation: '1号货位',
    companyPurchasePlaceCode: receipt.site.id,
    companyPurchasePlaceName: receipt.site.name,
    typePeople: '李海燕',
    purchasePeople: '张国强',
    financialPeople: '赵立新',
    comment: '无',
  }
}

interface SignedConfirmation {
  conclusion: QualityConclusion
  /** The confirmation is signed, but its receipt isn't issued yet. */
  isReceiptPending: boolean
}
const getSignedConfirmations = createOncePerUser(() => new Map<string, SignedConfirmation>())

export const listIntakeConfirmations = (user: User, owner: string) => {
  const warehouse = getWarehouse(user)
  return warehouse.confirmations.filter(
    ({ receiptId, direction }) =>
      direction === 'in' && findAgreement(warehouse, findReceipt(warehouse, receiptId)?.protocolCode)?.owner === owner,
  )
}

export function toQualityRow(user: User, confirmation: Confirmation): QualityRecord {
  const receipt = findReceipt(getWarehouse(user), confirmation.receiptId)!
  const signature = getSignedConfirmations(user).get(confirmation.id)
  const { name } = findOwner(user, receipt.owner)
  return {
    ...receipt.findings,
    id: confirmation.id,
    identityConfirmCode: confirmation.code,
    status: signature?.isReceiptPending ? 3 : confirmation.signedOn ? 7 : 6,
    clientName: name,
    grainVariety: receipt.grain,
    grainProperty: '商品粮',
    // The page shows this text as it is, so it needs the unit.
    qualityAmount: `${confirmation.kilograms}KG`,
    packaging: '散装',
    harvestYear: receipt.openedAt.slice(0, 4),
    warehousePoint: getStoragePoint(receipt),
    level: confirmation.level,
    ...(confirmation.signedOn && {
      grainBankClient: name,
      warehouseDepartment: '李海燕',
      qualityTestDepartment: '孙海燕',
      tradeDepartment: '张国强',
    }),
    ...signature?.conclusion,
    confirmDate: signature?.conclusion.confirmDate || confirmation.signedOn,
  }
}

export const getAgreementCode = (user: User, { receiptId }: Confirmation) => findReceipt(getWarehouse(user), receiptId)?.protocolCode

/** Signs a quality confirmation. The warehouse receipt is issued some seconds later. */
export function confirmQuality(user: User, confirmation: Confirmation, conclusion: QualityConclusion): string | undefined {
  if (confirmation.signedOn) return '该确认单已签字，请勿重复签字'
  const entry = { conclusion, isReceiptPending: true }
  getSignedConfirmations(user).set(confirmation.id, entry)
  confirmation.signedOn = getDateFromToday()
  schedule(user, 8, () => {
    entry.isReceiptPending = false
    signConfirmation(getWarehouse(user), confirmation)
    const receipt = findReceipt(getWarehouse(user), confirmation.receiptId)
    if (receipt) schedulePurchaseOffer(user, receipt)
  })
  return undefined
}
