// Quality confirmations (质量确认单): the platform's list, and the documents that the owner signs.
import type { QualityConfirmation } from '@/api/dopra'
import { getGrainType } from '@/utils/grain'
import { getAccount } from '../account'
import { createOncePerUser } from '../core'
import type { User } from '../core'
import type { Grain } from '../data/depots'
import { createSigningAddress } from '../esign'
import { storeDocument, findStoredDocument } from '../pages/documents'
import { getWarehouse } from './index'
import { findConfirmation, findAgreement, findReceipt, signConfirmation, toTonnes } from './store'
import type { Confirmation } from './store'
import { schedulePurchaseOffer } from './transfers'

/** Category and product name for each grain, as responses use them. */
export const grainNames: Record<Grain, { category: string; product: string }> = {
  玉米: { category: '玉米', product: '黄玉米' },
  黄大豆: { category: '黄大豆', product: '非转基因黄大豆' },
  水稻: { category: '粳稻', product: '圆粒粳稻' },
}

const getDocumentIds = createOncePerUser(() => new Map<string, string>())

function getDocumentId(user: User, { id, code, direction, receiptId, kilograms, grade, createdOn, signedOn }: Confirmation): string {
  const existingId = getDocumentIds(user).get(id)
  if (existingId) {
    // The owner may have signed on the app's grain bank pages, which don't update this document.
    findStoredDocument(existingId)!.signedOn ??= signedOn
    return existingId
  }
  const { grain, site, bin, laboratoryResults } = findReceipt(getWarehouse(user), receiptId)!
  const file = storeDocument({
    title: `${direction === 'in' ? '入库' : '出库'}综合质量确认单`,
    signer: getAccount(user).person.realName ?? '',
    signedOn,
    paragraphs: [
      `编号：${code}　日期：${createdOn}`,
      `库点：${site.name}　货位：${bin}`,
      `粮食名称：${grain}　等级：${grade}　数量：${toTonnes(kilograms)}吨`,
      getGrainType(grain)
        .filter(({ prop }) => prop in laboratoryResults)
        .map(({ label, prop }) => `${label} ${laboratoryResults[prop]}`)
        .join('　'),
      '以上结果由库点化验室检验。签字即确认粮食的数量和质量无异议。',
    ],
  })
  getDocumentIds(user).set(id, file)
  return file
}

/** Checks whether this owner delivered the grain, even if it was sold later. */
const isDeliveredBy = (user: User, { receiptId }: Confirmation, ownerId: string) => {
  const warehouse = getWarehouse(user)
  return findAgreement(warehouse, findReceipt(warehouse, receiptId)?.protocolCode)?.ownerId === ownerId
}

export function listConfirmations(user: User, ownerId: string, receiptNumber = ''): QualityConfirmation[] {
  const warehouse = getWarehouse(user)
  // A warehouse receipt that was split off shares the quality confirmation of the original receipt.
  const { id, originalReceiptId = id } = findReceipt(warehouse, receiptNumber) ?? {}
  return warehouse.confirmations
    .filter((confirmation) => isDeliveredBy(user, confirmation, ownerId))
    .filter(({ receiptId, direction }) => !receiptNumber || (direction === 'in' && receiptId === originalReceiptId))
    .reverse()
    .map((confirmation) => {
      const { grain } = findReceipt(warehouse, confirmation.receiptId)!
      return {
        code: confirmation.code,
        type: confirmation.direction === 'in' ? 1 : 2,
        status: confirmation.signedOn ? 3 : 5,
        productCategoriesName: grain,
        productName: grainNames[grain].product,
        grainQuality: '商品粮',
        grainLevelName: confirmation.grade,
        ...(!confirmation.isSignedOnPaper && { ossPath: `quality/${getDocumentId(user, confirmation)}.pdf` }),
      }
    })
}

/** Returns the address for signing a quality confirmation. Undefined if it is signed already or belongs to another owner. */
export function getSigningUrl(user: User, code: unknown, ownerId: string): string | undefined {
  const warehouse = getWarehouse(user)
  const confirmation = findConfirmation(warehouse, code)
  if (!confirmation || confirmation.signedOn || !isDeliveredBy(user, confirmation, ownerId)) return undefined
  const document = findStoredDocument(getDocumentId(user, confirmation))
  return createSigningAddress(
    user,
    document?.title ?? '',
    () => {
      if (confirmation.signedOn) return '该确认单已签署，请返回后刷新'
      signConfirmation(warehouse, confirmation)
      const receipt = findReceipt(warehouse, confirmation.receiptId)
      if (receipt && confirmation.direction === 'in') schedulePurchaseOffer(user, receipt)
      return undefined
    },
    document,
  )
}
