// Cooperation protocols from the application to the signature, and changes to them.
import type { Cooperation, CooperationDetail, CooperationForm, ProtocolChange, ServiceKey } from '@/api/grainBank'
import { findOwner } from '../../account'
import { day, schedule, timestamp, newId, perWorldFromSignIn } from '../../core'
import type { World } from '../../core'
import type { Grain } from '../../data/depots'
import { createSigningAddress } from '../../esign'
import { createContractText, storeDocument, findStoredDocument } from '../../pages/documents'
import { warehouseOf } from '..'
import { platformOf } from '../places'
import { varieties } from '../qualityPapers'
import { broughtUnder, isInForce, isTied, protocolCode, receiptsOf, weigh } from '../store'
import type { Protocol } from '../store'
import { fees } from './statements'

const SOON = 8

interface Change extends ProtocolChange {
  protocol: Protocol
  /** Tonnes, before and with it. */
  from: number
  to: number
  fileId: string
}
interface Desk {
  forms: Map<string, CooperationForm & { refusedReason?: string; approvalTime?: string }>
  files: Map<string, string>
  changes: Change[]
  /** Codes whose signature has been started: only then there is an address. */
  started: Set<string>
}

const desks = perWorldFromSignIn<Desk>((world) => {
  const desk: Desk = { forms: new Map(), files: new Map(), changes: [], started: new Set() }
  // The quantity of two protocols was changed in the meantime; one change waits for its signature.
  const [first, second] = warehouseOf(world).protocols.filter(isInForce)
  if (first) desk.changes.push(changeOf(world, first, 7, first.planned, first.planned + 200))
  if (second) desk.changes.push(changeOf(world, second, 10, second.planned - 200, second.planned))
  // What old customers have applied for moves on as well, once they have had a look at it.
  for (const protocol of warehouseOf(world).protocols) moveOn(world, protocol, 600)
  return desk
})

/** What a platform does for a customer, as the application names it. */
const services: Record<ServiceKey, string> = { collection: '代收', drying: '代烘干', storge: '代储', sieve: '代过筛' }

const signerOf = (world: World, { owner }: Protocol) => findOwner(world, owner).name

function changeOf(world: World, protocol: Protocol, contractStatus: number, from: number, to: number): Change {
  const document = {
    ...createContractText('合作协议变更协议', signerOf(world, protocol)),
    paragraphs: [`原协议编号：${protocol.code}`, `计划合作数量由${from}吨变更为${to}吨，其余条款不变。`],
    ...(contractStatus === 10 && { signedOn: day(-9) }),
  }
  return {
    id: newId(),
    protocol,
    from,
    to,
    originProtocolCode: protocol.code,
    modifyProtocolCode: `${protocol.code}-1`,
    contractStatus,
    signDeadLine: day(7),
    fileId: storeDocument(document),
  }
}

/** The paper of a protocol; the same one before and after its signature. */
function fileOf(world: World, protocol: Protocol): string {
  const { files, changes } = desks(world)
  let file = files.get(protocol.id)
  if (!file) {
    const signer = signerOf(world, protocol)
    const terms = detailOf(world, protocol)
    const work = Object.keys(services)
      .filter((key) => terms[key as ServiceKey])
      .map((key) => services[key as ServiceKey])
    const { laborCost, storeCost, sievePrice, checkoutCost } = fees
    const planned = changes.find((change) => change.protocol === protocol && change.contractStatus === 10)?.from ?? protocol.planned
    file = storeDocument({
      ...createContractText('粮食仓储合作协议', signer),
      party: '甲方',
      paragraphs: [
        `协议编号：${protocol.code}`,
        `甲方：${signer}`,
        `乙方：${platformOf(protocol.platformId)?.name ?? ''}`,
        `粮食品种：${protocol.grain}　计划合作数量：${planned}吨`,
        `委托期限：${terms.delegateStartDate}至${terms.delegateEndDate}　进粮期限：${terms.enterDate}至${terms.outerDate}`,
        `一、甲方委托乙方开展下列工作：${work.join('、')}。乙方按入库的粮食出具仓单，粮食所有权归甲方。`,
        `二、收费标准：代收作业费${laborCost}元/吨，代储费${storeCost}元/吨/天，过筛费${sievePrice}元/吨，出库费${checkoutCost}元/吨。`,
      ],
      ...(protocol.signedOn && { signedOn: protocol.signedOn }),
    })
    files.set(protocol.id, file)
  }
  return file
}

export function cooperationRow(world: World, protocol: Protocol): Cooperation {
  const warehouse = warehouseOf(world)
  const platform = platformOf(protocol.platformId)
  // What has left or was handed on can't be pledged any more.
  const here = receiptsOf(warehouse, protocol.owner).filter((one) => one.protocolCode === protocol.code)
  const pledged = weigh(here.filter((one) => isTied(one, 'pledge')))
  const file = fileOf(world, protocol)
  return {
    id: protocol.id,
    protocolCode: protocol.code,
    contractStatus: protocol.status,
    applyDate: protocol.appliedAt,
    signingDate: protocol.signedOn,
    signDeadline: protocol.signBy,
    grainVariety: protocol.grain,
    grainSub: protocol.grain,
    grainThird: varieties[protocol.grain].goods,
    planAmount: protocol.planned,
    secondParty: platform?.name,
    platformId: protocol.platformId,
    secondPartyContactTrustee: platform?.contactName,
    allAmount: broughtUnder(warehouse, protocol.code),
    pledgeAmount: pledged,
    unpledgeAmount: weigh(here) - pledged,
    originalOssId: file,
    latestOssId: file,
  }
}

/** What a change shows beside its protocol in the lists. */
export const changeRow = (world: World, change: Change): Cooperation => ({
  ...cooperationRow(world, change.protocol),
  id: change.id,
  protocolCode: change.modifyProtocolCode,
  contractStatus: change.contractStatus,
  planAmount: change.to,
  signDeadline: change.signDeadLine,
  originalModifyOssId: change.fileId,
  latestModifyOssId: change.fileId,
})

export const changesOf = (world: World, owner: string) => desks(world).changes.filter(({ protocol }) => protocol.owner === owner)

export function detailOf(world: World, protocol: Protocol): CooperationDetail {
  const sent = desks(world).forms.get(protocol.id)
  if (sent) return { ...sent, delegateEndDate: protocol.endsOn }
  const owner = findOwner(world, protocol.owner)
  const platform = platformOf(protocol.platformId)
  const [from, to] = [protocol.appliedAt.slice(0, 10), protocol.endsOn]
  return {
    platformId: protocol.platformId,
    secondParty: platform?.name ?? '',
    grainSubId: protocol.grain,
    grainSub: protocol.grain,
    grainThirdId: `${protocol.grain}1`,
    grainThird: varieties[protocol.grain].goods,
    planAmount: protocol.planned,
    applyName: owner.name,
    applyId: protocol.owner,
    partyaPhone: owner.phone,
    partyaIdentity: protocol.owner,
    partyaAddress: owner.address,
    delegateDate: `${from} 至 ${to}`,
    delegateStartDate: from,
    delegateEndDate: to,
    food: `${from} 至 ${to}`,
    enterDate: from,
    outerDate: to,
    isHypoth: true,
    collection: 1,
    storge: 1,
    ...(protocol.status === 2 && { refusedReason: '库点仓容已满，请选择其他平台', approvalTime: protocol.appliedAt }),
  }
}

const grains: Grain[] = ['玉米', '黄大豆', '水稻']
export const categories = grains.map((name) => ({ id: name as string, name: name as string }))
export const goodsOf = (grain: string) => (grain in varieties ? [{ id: `${grain}1`, name: varieties[grain as Grain].goods }] : [])

/** What a platform can take of one customer. */
const MOST = 5000

/** Why it can't be accepted, or nothing. */
export function apply(world: World, owner: string, form: CooperationForm): string | undefined {
  const warehouse = warehouseOf(world)
  const { forms, files } = desks(world)
  const grain = grains.find((one) => one === form.grainSub || one === form.grainSubId)
  if (!grain || !platformOf(form.platformId) || !(Number(form.planAmount) > 0)) return '申请信息不完整，请检查后重新提交'
  const planned = Number(form.planAmount)
  const endsOn = form.delegateEndDate || day(365)
  let protocol = warehouse.protocols.find(({ id }) => id === form.id)
  if (form.id && protocol?.status !== 0) return '该申请已在处理中，不能修改'
  if (protocol) Object.assign(protocol, { grain, planned, endsOn, platformId: form.platformId })
  else {
    protocol = {
      id: newId(),
      code: protocolCode(),
      owner,
      platformId: form.platformId,
      grain,
      planned,
      status: 0,
      appliedAt: timestamp(),
      endsOn,
    }
    warehouse.protocols.push(protocol)
    moveOn(world, protocol)
  }
  forms.set(protocol.id, form)
  // Its paper was about the earlier terms.
  files.delete(protocol.id)
  return undefined
}

/** What the platform's people make of each state; in all others it waits for the customer, or has ended. */
const nextState: Record<number, number | undefined> = { 0: 6, 1: 6, 5: 6, 6: 7, 8: 9, 9: 10 }

function moveOn(world: World, protocol: Protocol, seconds = SOON): void {
  const { status } = protocol
  const next = nextState[status]
  if (next === undefined) return
  schedule(world, seconds, () => {
    // The application may have been withdrawn meanwhile.
    if (protocol.status !== status) return
    if (next === 6 && protocol.planned > MOST) {
      const form = desks(world).forms.get(protocol.id)
      if (form) Object.assign(form, { refusedReason: `单个客户最多可合作${MOST}吨`, approvalTime: timestamp() })
      protocol.status = 2
      return
    }
    Object.assign(protocol, { status: next }, next === 7 && { signBy: day(7) })
    moveOn(world, protocol)
  })
}

export function withdraw(protocol: Protocol): string | undefined {
  if (![0, 1, 6].includes(protocol.status)) return '该申请已不能撤销'
  protocol.status = 3
  return undefined
}

// ---- signing ----

export const changeNamed = (world: World, code: unknown) =>
  desks(world).changes.find(({ modifyProtocolCode, id }) => [modifyProtocolCode, id].includes(String(code)))

function signingRefusal(one: Protocol | Change): string | undefined {
  const status = 'protocol' in one ? one.contractStatus : one.status
  if ([7, 8].includes(status)) return undefined
  return [9, 10].includes(status) ? '该协议已签署，请勿重复签署' : '该协议不能签署，请返回刷新'
}

export function startSigning(world: World, one: Protocol | Change | undefined): string | undefined {
  const refusal = one ? signingRefusal(one) : '没有找到该协议'
  if (one && !refusal) desks(world).started.add('protocol' in one ? one.modifyProtocolCode : one.code)
  return refusal
}

/** The address where a protocol or a change is signed, once its signature was started. */
export function signingOf(world: World, code: string): string | undefined {
  if (!desks(world).started.has(code)) return undefined
  const change = changeNamed(world, code)
  const protocol = warehouseOf(world).protocols.find((one) => one.code === code)
  const file = change ? change.fileId : protocol && fileOf(world, protocol)
  if (!file) return undefined
  const document = findStoredDocument(file)
  return createSigningAddress(
    world,
    document?.title ?? '',
    () => {
      const refusal = signingRefusal(change ?? protocol!)
      if (refusal) return refusal
      if (change) {
        change.contractStatus = 9
        schedule(world, SOON, () => {
          change.contractStatus = 10
          change.protocol.planned = change.to
        })
      } else if (protocol) {
        Object.assign(protocol, { status: 9, signedOn: day() })
        moveOn(world, protocol)
      }
      return undefined
    },
    document,
  )
}
