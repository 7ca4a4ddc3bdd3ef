// Converts warehouse receipts and quality confirmations to the format of the app's grain bank pages.
import type { QualityConclusion, QualityRecord, WarehouseReceipt } from '@/api/grainBank'
import { findOwner } from '../../account'
import { getDateFromToday, schedule, createOncePerUser } from '../../core'
import type { User } from '../../core'
import { getWarehouse } from '..'
import { getPricePerTonne, calculateReceiptValue } from '../finance/records'
import { grainNames } from '../qualityConfirmations'
import { listReceiptDepartures, isReservedFor, findAgreement, findReceipt, signConfirmation, sumKilograms } from '../store'
import type { Confirmation, Receipt } from '../store'
import { schedulePurchaseOffer } from '../transfers'

/**
 * Turns stored receipts and quality confirmations into the rows that the pages show, and handles
 * the signing of a confirmation. Rows are built afresh at each call, so they reflect the current
 * reservations and state of a receipt. Signing has two steps: `confirmQuality` records the
 * customer's conclusion at once, and a timer then completes the confirmation and schedules a
 * purchase offer. In between, `toQualityRow` reads the per-user map of signatures to show that the
 * receipt is still pending.
 */
const grainTypes = { 玉米: 1, 水稻: 2, 黄大豆: 3 }

/**
 * Also serves as the key by which receipts are grouped in applications to take out grain, so
 * receipts in the same bin of a site fall under one point.
 */
export const getStoragePoint = ({ site, bin }: Receipt) => `${site.name}${bin}`

/** The receipt's status: 2 available, 3 pledged, 4 leaving or being sold, 5 closed. */
const getStatus = (receipt: Receipt) =>
  receipt.state === 'gone'
    ? 5
    : isReservedFor(receipt, 'outbound') || isReservedFor(receipt, 'transfer')
      ? 4
      : isReservedFor(receipt, 'pledge')
        ? 3
        : 2
export const isClosed = (receipt: Receipt) => receipt.state === 'gone'

/**
 * For a closed receipt this adds up the departures, so the page shows the weight that left the
 * store.
 */
export const getReceiptKilograms = (user: User, receipt: Receipt) =>
  isClosed(receipt) ? sumKilograms(listReceiptDepartures(getWarehouse(user), receipt)) : receipt.kilograms

/**
 * A receipt without a number hasn't been issued yet and is left out.
 */
export const listIssuedReceipts = (user: User, ownerId: string) =>
  getWarehouse(user).receipts.filter((receipt) => receipt.ownerId === ownerId && !!receipt.number)

/**
 * The laboratory results are spread first, so a field named below wins if both have it.
 * `kilograms` replaces the receipt's own weight in the estimate too, which keeps value and weight
 * consistent for closed receipts. A pledge covers the whole receipt: `pledgeAmount` is either the
 * full weight or 0.
 */
export function toReceiptRow(user: User, receipt: Receipt): WarehouseReceipt {
  const owner = findOwner(user, receipt.ownerId)
  const kilograms = getReceiptKilograms(user, receipt)
  return {
    ...receipt.laboratoryResults,
    id: receipt.id,
    warehouseOrderNumber: receipt.number,
    status: getStatus(receipt),
    grainVariety: receipt.grain,
    grainName: grainNames[receipt.grain].product,
    grainType: grainTypes[receipt.grain],
    warehouseAmount: kilograms,
    pledgeAmount: isReservedFor(receipt, 'pledge') ? kilograms : 0,
    testDatetime: receipt.issuedAt,
    clientName: owner.name,
    clientAddress: owner.address,
    identity: receipt.ownerId,
    phone: owner.phone,
    contractNum: receipt.protocolCode,
    type: '标准仓单',
    storeType: '散储',
    referenceValue: getPricePerTonne(receipt),
    estimateValue: calculateReceiptValue({ ...receipt, kilograms }),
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
/**
 * Keyed by the confirmation's id. Confirmations that were signed without `confirmQuality` have no
 * entry, so readers must allow for undefined.
 */
const getSignedConfirmations = createOncePerUser(() => new Map<string, SignedConfirmation>())

/**
 * Ownership is decided by the agreement and not by the receipt's present owner, so a confirmation
 * stays with the holder of the agreement under which the grain came in.
 */
export const listIntakeConfirmations = (user: User, ownerId: string) => {
  const warehouse = getWarehouse(user)
  return warehouse.confirmations.filter(
    ({ receiptId, direction }) =>
      direction === 'in' && findAgreement(warehouse, findReceipt(warehouse, receiptId)?.protocolCode)?.ownerId === ownerId,
  )
}

/**
 * The confirmation's receipt must exist. The pending check has to come before `signedOn`, which is
 * already set during the wait: 3 means pending, 7 signed and 6 unsigned. The customer's conclusion
 * is spread late so that it overrides the fields above it, and an empty `confirmDate` in it falls
 * back to the day of signing.
 */
export function toQualityRow(user: User, confirmation: Confirmation): QualityRecord {
  const receipt = findReceipt(getWarehouse(user), confirmation.receiptId)!
  const signature = getSignedConfirmations(user).get(confirmation.id)
  const { name } = findOwner(user, receipt.ownerId)
  return {
    ...receipt.laboratoryResults,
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
    level: confirmation.grade,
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
  // Also stops a second signature during the wait, which would start another timer for the same
  // receipt.
  if (confirmation.signedOn) return '该确认单已签字，请勿重复签字'
  // The map and the timer share this object, so clearing the flag in the timer changes what
  // `toQualityRow` reads.
  const signedConfirmation = { conclusion, isReceiptPending: true }
  getSignedConfirmations(user).set(confirmation.id, signedConfirmation)
  confirmation.signedOn = getDateFromToday()
  // The offer comes last, after `signConfirmation` has dealt with the receipt, and is skipped if
  // no receipt is found.
  schedule(user, 8, () => {
    signedConfirmation.isReceiptPending = false
    signConfirmation(getWarehouse(user), confirmation)
    const receipt = findReceipt(getWarehouse(user), confirmation.receiptId)
    if (receipt) schedulePurchaseOffer(user, receipt)
  })
  return undefined
}
