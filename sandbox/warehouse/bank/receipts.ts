// Receipts and quality confirmations as the bank's pages read them.
import type { QualityConclusion, QualityRecord, WarehouseReceipt } from '@/api/grainBank'
import { findOwner } from '../../account'
import { day, schedule, perWorld } from '../../core'
import type { World } from '../../core'
import { warehouseOf } from '..'
import { pricePerTonne, valueOf } from '../finance/book'
import { varieties } from '../qualityPapers'
import { departuresOf, isTied, protocolOf, receiptOf, signConfirmation, weigh } from '../store'
import type { Confirmation, Receipt } from '../store'
import { offerToBuy } from '../transfers'

const kinds = { 玉米: 1, 水稻: 2, 黄大豆: 3 }

export const pointOf = ({ place, cell }: Receipt) => `${place.name}${cell}`

/** 2 free, 3 pledged, 4 going out, 5 closed. */
const statusOf = (receipt: Receipt) =>
  receipt.state === 'gone' ? 5 : isTied(receipt, 'outbound') || isTied(receipt, 'transfer') ? 4 : isTied(receipt, 'pledge') ? 3 : 2
export const isClosed = (receipt: Receipt) => receipt.state === 'gone'

export const kilogramsOf = (world: World, receipt: Receipt) =>
  isClosed(receipt) ? weigh(departuresOf(warehouseOf(world), receipt)) : receipt.kilograms

export const issuedReceipts = (world: World, owner: string) =>
  warehouseOf(world).receipts.filter((receipt) => receipt.owner === owner && !!receipt.number)

export function receiptRow(world: World, receipt: Receipt): WarehouseReceipt {
  const owner = findOwner(world, receipt.owner)
  const kilograms = kilogramsOf(world, receipt)
  return {
    ...receipt.findings,
    id: receipt.id,
    warehouseOrderNumber: receipt.number,
    status: statusOf(receipt),
    grainVariety: receipt.grain,
    grainName: varieties[receipt.grain].goods,
    grainType: kinds[receipt.grain],
    warehouseAmount: kilograms,
    pledgeAmount: isTied(receipt, 'pledge') ? kilograms : 0,
    testDatetime: receipt.issuedAt,
    clientName: owner.name,
    clientAddress: owner.address,
    identity: receipt.owner,
    phone: owner.phone,
    contractNum: receipt.protocolCode,
    type: '标准仓单',
    storeType: '散储',
    referenceValue: pricePerTonne(receipt),
    estimateValue: valueOf({ ...receipt, kilograms }),
    warehousePoint: pointOf(receipt),
    stockhouseLocation: '1号货位',
    companyPurchasePlaceCode: receipt.place.id,
    companyPurchasePlaceName: receipt.place.name,
    typePeople: '李海燕',
    purchasePeople: '张国强',
    financialPeople: '赵立新',
    comment: '无',
  }
}

interface Signed {
  conclusion: QualityConclusion
  /** Its receipt is being made out. */
  isWaiting: boolean
}
const signed = perWorld(() => new Map<string, Signed>())

export const confirmationsOf = (world: World, owner: string) => {
  const warehouse = warehouseOf(world)
  return warehouse.confirmations.filter(
    ({ receiptId, direction }) =>
      direction === 'in' && protocolOf(warehouse, receiptOf(warehouse, receiptId)?.protocolCode)?.owner === owner,
  )
}

export function qualityRow(world: World, confirmation: Confirmation): QualityRecord {
  const receipt = receiptOf(warehouseOf(world), confirmation.receiptId)!
  const own = signed(world).get(confirmation.id)
  const { name } = findOwner(world, receipt.owner)
  return {
    ...receipt.findings,
    id: confirmation.id,
    identityConfirmCode: confirmation.code,
    status: own?.isWaiting ? 3 : confirmation.signedOn ? 7 : 6,
    clientName: name,
    grainVariety: receipt.grain,
    grainProperty: '商品粮',
    // A figure to be signed for comes with its unit.
    qualityAmount: `${confirmation.kilograms}KG`,
    packaging: '散装',
    harvestYear: receipt.openedAt.slice(0, 4),
    warehousePoint: pointOf(receipt),
    level: confirmation.level,
    ...(confirmation.signedOn && {
      grainBankClient: name,
      warehouseDepartment: '李海燕',
      qualityTestDepartment: '孙海燕',
      tradeDepartment: '张国强',
    }),
    ...own?.conclusion,
    confirmDate: own?.conclusion.confirmDate || confirmation.signedOn,
  }
}

export const protocolCodeOf = (world: World, { receiptId }: Confirmation) => receiptOf(warehouseOf(world), receiptId)?.protocolCode

/** The receipt follows some seconds later. */
export function confirmQuality(world: World, confirmation: Confirmation, conclusion: QualityConclusion): string | undefined {
  if (confirmation.signedOn) return '该确认单已签字，请勿重复签字'
  const entry = { conclusion, isWaiting: true }
  signed(world).set(confirmation.id, entry)
  confirmation.signedOn = day()
  schedule(world, 8, () => {
    entry.isWaiting = false
    signConfirmation(warehouseOf(world), confirmation)
    const receipt = receiptOf(warehouseOf(world), confirmation.receiptId)
    if (receipt) offerToBuy(world, receipt)
  })
  return undefined
}
