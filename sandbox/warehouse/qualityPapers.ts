// Quality confirmations as the warehouse platform shows them and as files to be signed.
import type { QualityConfirmation } from '@/api/dopra'
import { getGrainType } from '@/utils/grain'
import { accountOf } from '../account'
import { perWorld } from '../core'
import type { World } from '../core'
import type { Grain } from '../data/depots'
import { createSigningAddress } from '../esign'
import { storeDocument, findStoredDocument } from '../pages/documents'
import { warehouseOf } from './index'
import { confirmationOf, protocolOf, receiptOf, signConfirmation, toTonnes } from './store'
import type { Confirmation } from './store'
import { offerToBuy } from './transfers'

/** What the trade calls the grain that is grown here. */
export const varieties: Record<Grain, { kind: string; goods: string }> = {
  玉米: { kind: '玉米', goods: '黄玉米' },
  黄大豆: { kind: '黄大豆', goods: '非转基因黄大豆' },
  水稻: { kind: '粳稻', goods: '圆粒粳稻' },
}

const files = perWorld(() => new Map<string, string>())

function fileOf(world: World, { id, code, direction, receiptId, kilograms, level, drawnUpOn, signedOn }: Confirmation): string {
  const known = files(world).get(id)
  if (known) {
    // The quality may have been confirmed elsewhere than on the paper.
    findStoredDocument(known)!.signedOn ??= signedOn
    return known
  }
  const { grain, place, cell, findings } = receiptOf(warehouseOf(world), receiptId)!
  const file = storeDocument({
    title: `${direction === 'in' ? '入库' : '出库'}综合质量确认单`,
    signer: accountOf(world).person.realName ?? '',
    signedOn,
    paragraphs: [
      `编号：${code}　日期：${drawnUpOn}`,
      `库点：${place.name}　货位：${cell}`,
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
  const warehouse = warehouseOf(world)
  return protocolOf(warehouse, receiptOf(warehouse, receiptId)?.protocolCode)?.owner === owner
}

export function confirmationsFor(world: World, owner: string, receiptNumber = ''): QualityConfirmation[] {
  const warehouse = warehouseOf(world)
  // The grain of a receipt that was divided has been examined whole.
  const { id, partOf = id } = receiptOf(warehouse, receiptNumber) ?? {}
  return warehouse.confirmations
    .filter((one) => isOf(world, one, owner))
    .filter(({ receiptId, direction }) => !receiptNumber || (direction === 'in' && receiptId === partOf))
    .reverse()
    .map((one) => {
      const { grain } = receiptOf(warehouse, one.receiptId)!
      return {
        code: one.code,
        type: one.direction === 'in' ? 1 : 2,
        status: one.signedOn ? 3 : 5,
        productCategoriesName: grain,
        productName: varieties[grain].goods,
        grainQuality: '商品粮',
        grainLevelName: one.level,
        ...(!one.onPaper && { ossPath: `quality/${fileOf(world, one)}.pdf` }),
      }
    })
}

/** Where it is signed; nothing when there is nothing to sign. */
export function signingOf(world: World, code: unknown, owner: string): string | undefined {
  const warehouse = warehouseOf(world)
  const confirmation = confirmationOf(warehouse, code)
  if (!confirmation || confirmation.signedOn || !isOf(world, confirmation, owner)) return undefined
  const document = findStoredDocument(fileOf(world, confirmation))
  return createSigningAddress(
    world,
    document?.title ?? '',
    () => {
      if (confirmation.signedOn) return '该确认单已签署，请返回后刷新'
      signConfirmation(warehouse, confirmation)
      const receipt = receiptOf(warehouse, confirmation.receiptId)
      if (receipt && confirmation.direction === 'in') offerToBuy(world, receipt)
      return undefined
    },
    document,
  )
}
