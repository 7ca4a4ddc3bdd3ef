// The group's warehouse platform, with nothing in store yet.
import { emptyList, emptyPage, nothing, ok, signedIn } from '../core'
import type { Area } from '../core'

const page = { records: [], total: 0 }

/** What the platform's numbered operations answer; the others give a list. */
const answers: Record<number, unknown> = {
  2: page,
  4: { canCancle: 1 },
  5: true,
  8: page,
  13: true,
  15: page,
  16: {},
  21: [{ dictValue: '[]' }],
}

export default signedIn({
  'POST order-center/admin/grainBank/dopra/forward': ({ body: { url } }) => ok(JSON.stringify(answers[url] ?? [])),

  'POST order-center/api/grainBank/cooperationProtocol/queryCooperationProtocolForDopra': ok({ list: [], total: 0, empty: true }),
  'POST product-center/admin/grain/vq-warehouse/dopraWarehouses': emptyPage,
  'POST order-center/api/grainBank/cooperationProtocol/getWeightJz/:protocolCode': ok(0),
  'POST order-center/api/grainBank/warehouseReceipt/getWeightJz': ok({}),
  'POST order-center/api/grainBank/warehouseReceipt/getIntoRegistDetail/:code': nothing,

  'POST order-center/admin/goodsOwnershipTransfer/getSigndCountByCardNum': ok(0),
  'POST order-center/admin/goodsOwnershipTransfer/getSigndByCardNumList': emptyList,
  'POST order-center/admin/goodsOwnershipTransfer/firstSigndByid': nothing,
  'POST order-center/api/dopra/outboundConfirm/launchOutboundConfirmOrder': nothing,
} satisfies Area)
