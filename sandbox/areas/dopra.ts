// Grain in the group's warehouses: what the gateway forwards to their platform, and what it answers beside that.
import type { IntakeRegistration, PlatformDepot } from '@/api/dopra'
import { accountOf, currentIdentity } from '../account'
import { RawResponse, ok, paged, refuse, requireSignIn } from '../core'
import type { RouteTable, Call, World } from '../core'
import { createSigningAddress } from '../esign'
import { getDocument, createPdf, findStoredDocument } from '../pages/documents'
import { getWarehouse } from '../warehouse'
import '../warehouse/storageDeliveries'
import { getIntakes } from '../warehouse/intake'
import { operations } from '../warehouse/operations'
import { isLoadUnsigned, getWeighingSheet, signLoad } from '../warehouse/outbound'
import { findPlatform } from '../warehouse/sites'
import { grainNames } from '../warehouse/qualityConfirmations'
import { deliveredKilograms, isInForce, hasHold, findProtocol, findReceipt } from '../warehouse/store'
import { listLetters, listLettersToSign, findLetter, startSigningLetter } from '../warehouse/transfers'

/** Nobody is told about the grain of others: the number that a call names is the person's or that of their enterprise. */
function asksForOthers(call: Call, named: Record<string, unknown>): boolean {
  const own = [accountOf(call.world).person.idCardNum, currentIdentity(call).idNumber]
  const { licenseNum, customerId, idCardNum, consigneeIdentityCardNo, idCardNo, idCard, firstPartyNumber } = named
  // Of a contact it is the contact's.
  const asked = [
    named.appointCode ? undefined : licenseNum,
    customerId,
    idCardNum,
    consigneeIdentityCardNo,
    idCardNo,
    idCard,
    firstPartyNumber,
  ]
  return asked.some((number) => number && !own.includes(String(number)))
}
const notYours = () => refuse('只能查看和办理本人的粮食业务')

/** An enterprise's bookings and quality papers are found by the person who sees to them. */
function byOwner(call: Call, named: Record<string, unknown>) {
  const { enterprise, idNumber } = currentIdentity(call)
  const isContact = !!enterprise && named.customerId === enterprise.contact.idCardNum
  return isContact ? { ...named, customerId: idNumber } : named
}

function forward(call: Call<{ url: number; data: string }>) {
  const parameters = byOwner(call, JSON.parse(call.body.data))
  if (asksForOthers(call, parameters)) return notYours()
  const answer = operations[call.body.url]?.(call.world, parameters)
  if (answer === undefined) return refuse('仓储平台不支持该操作')
  const isReply = typeof answer === 'object' && answer !== null && 'code' in answer
  return isReply ? answer : ok(JSON.stringify(answer))
}

/** A truck's grain, from the gate on. */
function registration(world: World, code: string): IntakeRegistration | undefined {
  const warehouse = getWarehouse(world)
  const load = warehouse.loads.find((one) => one.code === code)
  const receipt = findReceipt(warehouse, load?.receiptId)
  if (load && receipt) {
    const { category, product } = grainNames[receipt.grain]
    return {
      code,
      salePersonnelCph: load.plate,
      goodstypename: category,
      goodsname: product,
      weightCz: load.kilograms,
      datePjrq: load.arrivedAt,
      companypurchaseplacename: receipt.site.name,
      stockhouselocationname: receipt.bin,
      ...receipt.findings,
    }
  }
  const intake = getIntakes(world).find(({ trucks }) => trucks.some((truck) => truck.code === code))
  const truck = intake?.trucks.find((one) => one.code === code)
  const grain = findProtocol(warehouse, intake?.protocolCode)?.grain
  if (!intake || !truck || !grain) return undefined
  const { category, product } = grainNames[grain]
  return {
    code,
    salePersonnelCph: truck.plate,
    goodstypename: category,
    goodsname: product,
    companypurchaseplacename: intake.site.name,
    stockhouselocationname: truck.bin,
  }
}

/** The loads in one bin, under the receipts that they became. */
function loadsInCell({ world, body: { idCard, warehouseName, stockName } }: Call<Record<string, string>>) {
  const warehouse = getWarehouse(world)
  const groups: Record<string, object[]> = {}
  for (const { receiptId, code, kilograms } of [...warehouse.loads].reverse()) {
    const receipt = findReceipt(warehouse, receiptId)
    if (receipt?.owner !== idCard || receipt.state === 'gone' || receipt.site.name !== warehouseName || receipt.bin !== stockName) continue
    const waitsForOwner = warehouse.confirmations.some((one) => one.receiptId === receipt.id && !one.signedOn)
    const toSign = '待您签署综合质量确认单：请打开“仓储服务”，在“我的待办”中点“综合质量”'
    const title = receipt.number ? `仓单${receipt.number}` : waitsForOwner ? toSign : '待生成仓单'
    ;(groups[title] ??= []).push({ code, status: hasHold(receipt, 'pledge') ? 1 : 0, weightJz: kilograms })
  }
  return ok(groups)
}

const numbers = (text = '') => text.split(',').filter(Boolean).map(Number)

/** Answers about the caller's own grain only. */
const own = (answer: (call: Call<Record<string, string>>) => unknown) => (call: Call<Record<string, string>>) =>
  asksForOthers(call, call.body) ? notYours() : answer(call)

const protocols = 'order-center/api/grainBank/cooperationProtocol'
const receipts = 'order-center/api/grainBank/warehouseReceipt'
const transfers = 'order-center/admin/goodsOwnershipTransfer'

export default {
  // The viewer asks for the text; everybody else gets the PDF. Whoever knows where a file is kept may read it.
  'GET order-center/admin/grainBank/cooperationProtocol/viewPdf': ({ query }) => {
    const document = getDocument(/(\d+)\.pdf$/.exec(query.url)?.[1] ?? '', '')
    return query.as === 'text' ? ok(document) : new RawResponse('application/pdf', createPdf(document))
  },
  'GET /weighing-sheets/:id': ({ params }) => new RawResponse('application/pdf', createPdf(getDocument(params.id, ''))),

  ...requireSignIn({
    'POST order-center/admin/grainBank/dopra/forward': forward,

    [`POST ${protocols}/queryCooperationProtocolForDopra`]: (call) => {
      if (asksForOthers(call, call.body)) return notYours()
      const inForce = getWarehouse(call.world).protocols.filter((one) => one.owner === call.body.idCardNo && isInForce(one))
      const rows = inForce.map(({ code, grain, plannedTonnes, platformId }) => ({
        protocolCode: code,
        grainSub: grain,
        planAmount: plannedTonnes,
        secondParty: findPlatform(platformId)?.name,
        platformId,
      }))
      const page = paged(rows, call.body)
      return { ...page, data: { ...(page.data as object), empty: !rows.length } }
    },
    'POST product-center/admin/grain/vq-warehouse/dopraWarehouses': ({ body }) =>
      paged<PlatformDepot>(findPlatform(body.platformId)?.sites ?? [], body),
    [`POST ${protocols}/getWeightJz/:protocolCode`]: ({ world, params }) =>
      ok(deliveredKilograms(getWarehouse(world), params.protocolCode)),
    [`POST ${receipts}/getWeightJz`]: own(loadsInCell),
    [`POST ${receipts}/getIntoRegistDetail/:code`]: ({ world, params }) => ok(registration(world, params.code) ?? null),

    [`POST ${transfers}/getSigndCountByCardNum`]: own(({ world, body }) => ok(listLettersToSign(world, body.firstPartyNumber).length)),
    [`POST ${transfers}/getSigndByCardNumList`]: own(({ world, body }) =>
      ok(listLetters(world, body.firstPartyNumber, numbers(body.status), numbers(body.signStatus))),
    ),
    [`POST ${transfers}/firstSigndByid`]: own(({ world, body }) => {
      const letter = findLetter(world, body.id, body.firstPartyNumber)
      const { address, refusal = '没有找到这份转移函，请刷新后再试' } = letter ? startSigningLetter(world, letter) : {}
      return address ? ok(address) : refuse(refusal)
    }),

    'POST order-center/api/dopra/outboundConfirm/launchOutboundConfirmOrder': ({ world, body: { checkWeighingCode, ossId } }) => {
      if (!ossId || !isLoadUnsigned(world, checkWeighingCode)) return refuse('该车粮食已确认，请刷新后查看')
      const sheet = findStoredDocument(getWeighingSheet(world, checkWeighingCode) ?? '')
      return ok(createSigningAddress(world, '出库确认单', () => signLoad(world, checkWeighingCode), sheet))
    },
  }),
} satisfies RouteTable
