// Quality confirmations as the warehouse platform shows them and as files to be signed.
import type { QualityConfirmation } from '@/api/dopra'
import { getGrainType } from '@/utils/grain'
import { accountOf } from '../account'
import { perWorld } from '../core'
import type { World } from '../core'
import type { Grain } from '../data/depots'
import { createSigningAddress } from '../esign'
import { storeDocument, findStoredDocument } from '../pages/documents'
import { getWarehouse } from './index'
import { findConfirmation, findProtocol, findReceipt, signConfirmation, toTonnes } from './store'
import type { Confirmation } from './store'
import { schedulePurchaseOffer } from './transfers'

/** What the trade calls the grain that is grown here. */
export const grainNames: Record<Grain, { category: string; product: string }> = {
  玉米: { category: '玉米', product: '黄玉米' },
  黄大豆: { category: '黄大豆', product: '非转基因黄大豆' },
  水稻: { category: '粳稻', product: '圆粒粳稻' },
}

const files = perWorld(() => new Map<string, string>())

function fileOf(world: World, { id, code, direction, receiptId, kilograms, level, createdOn, signedOn }: Confirmation): string {
  const known = files(world).get(id)
  if (known) {
    // The quality may have been confirmed elsewhere than on the paper.
    findStoredDocument(known)!.signedOn ??= signedOn
    return known
  }
  const { grain, site, bin, findings } = findReceipt(getWarehouse(world), receiptId)!
  const file = storeDocument({
    title: `${direction === 'in' ? '入库' : '出库'}综合质量确认单`,
    signer: accountOf(world).person.realName ?? '',
    signedOn,
    paragraphs: [
      `编号：${code}　日期：${createdOn}`,
      `库点：${site.name}　货位：${bin}`,
      `粮食名称：${grain}　等级：${level}　数量：${toTonnes(kilograms)}吨`,
      getGrainType(grain)
        .filter(({ prop }) => prop in findings)
        .map(({ label, prop }) => `${label} ${findings[prop]}`)
        .join('　'),
      '以上结果由库点化验室检验。签字即确认粮食的数量和质量无异议。',
    ],
  })
  files(world).set(id, file)
  return file
}

/** Also of grain that its owner has since handed on: they signed for it. */
const isOf = (world: World, { receiptId }: Confirmation, owner: string) => {
  const warehouse = getWarehouse(world)
  return findProtocol(warehouse, findReceipt(warehouse, receiptId)?.protocolCode)?.owner === owner
}

export function listConfirmations(world: World, owner: string, receiptNumber = ''): QualityConfirmation[] {
  const warehouse = getWarehouse(world)
  // The grain of a receipt that was divided has been examined whole.
  const { id, originalReceiptId: originalReceiptId = id } = findReceipt(warehouse, receiptNumber) ?? {}
  return warehouse.confirmations
    .filter((one) => isOf(world, one, owner))
    .filter(({ receiptId, direction }) => !receiptNumber || (direction === 'in' && receiptId === originalReceiptId))
    .reverse()
    .map((one) => {
      const { grain } = findReceipt(warehouse, one.receiptId)!
      return {
        code: one.code,
        type: one.direction === 'in' ? 1 : 2,
        status: one.signedOn ? 3 : 5,
        productCategoriesName: grain,
        productName: grainNames[grain].product,
        grainQuality: '商品粮',
        grainLevelName: one.level,
        ...(!one.isSignedOnPaper && { ossPath: `quality/${fileOf(world, one)}.pdf` }),
      }
    })
}

/** Where it is signed; nothing when there is nothing to sign. */
export function getSigningUrl(world: World, code: unknown, owner: string): string | undefined {
  const warehouse = getWarehouse(world)
  const confirmation = findConfirmation(warehouse, code)
  if (!confirmation || confirmation.signedOn || !isOf(world, confirmation, owner)) return undefined
  const document = findStoredDocument(fileOf(world, confirmation))
  return createSigningAddress(
    world,
    document?.title ?? '',
    () => {
      if (confirmation.signedOn) return '该确认单已签署，请返回后刷新'
      signConfirmation(warehouse, confirmation)
      const receipt = findReceipt(warehouse, confirmation.receiptId)
      if (receipt && confirmation.direction === 'in') schedulePurchaseOffer(world, receipt)
      return undefined
    },
    document,
  )
}
