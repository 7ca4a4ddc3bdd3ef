// Cooperation protocols (合作协议) from the application to the signature, and later changes to their quantity.
import type { Cooperation, CooperationDetail, CooperationForm, ProtocolChange, ServiceKey } from '@/api/grainBank'
import { findOwner } from '../../account'
import { dateFromToday, schedule, timestamp, newId, perUserFromSignIn } from '../../core'
import type { User } from '../../core'
import type { Grain } from '../../data/depots'
import { createSigningAddress } from '../../esign'
import { createContractText, storeDocument, findStoredDocument } from '../../pages/documents'
import { getWarehouse } from '..'
import { findPlatform } from '../sites'
import { grainNames } from '../qualityConfirmations'
import { deliveredKilograms, isInForce, hasHold, createProtocolCode, currentReceipts, sumKilograms } from '../store'
import type { Protocol } from '../store'
import { storageFees } from './statements'

const STEP_SECONDS = 8

interface Change extends ProtocolChange {
  protocol: Protocol
  /** Tonnes before the change. */
  previousTonnes: number
  /** Tonnes after the change. */
  newTonnes: number
  fileId: string
}
interface AgreementData {
  forms: Map<string, CooperationForm & { refusedReason?: string; approvalTime?: string }>
  files: Map<string, string>
  changes: Change[]
  /** Codes of protocols and changes whose signing has started. Only these have a signing address. */
  startedCodes: Set<string>
}

const getAgreementData = perUserFromSignIn<AgreementData>((user) => {
  const data: AgreementData = { forms: new Map(), files: new Map(), changes: [], startedCodes: new Set() }
  // Sample data: the quantity of two protocols was changed, and one of the changes isn't signed yet.
  const [first, second] = getWarehouse(user).protocols.filter(isInForce)
  if (first) data.changes.push(createChange(user, first, 7, first.plannedTonnes, first.plannedTonnes + 200))
  if (second) data.changes.push(createChange(user, second, 10, second.plannedTonnes - 200, second.plannedTonnes))
  // Process the sample applications too, but only after 10 minutes, so that the user can see them first.
  for (const protocol of getWarehouse(user).protocols) scheduleNextStatus(user, protocol, 600)
  return data
})

/** Services that a customer can choose in the application. */
const serviceNames: Record<ServiceKey, string> = { collection: '代收', drying: '代烘干', storge: '代储', sieve: '代过筛' }

const getSignerName = (user: User, { owner }: Protocol) => findOwner(user, owner).name

function createChange(user: User, protocol: Protocol, contractStatus: number, previousTonnes: number, newTonnes: number): Change {
  const document = {
    ...createContractText('合作协议变更协议', getSignerName(user, protocol)),
    paragraphs: [`原协议编号：${protocol.code}`, `计划合作数量由${previousTonnes}吨变更为${newTonnes}吨，其余条款不变。`],
    ...(contractStatus === 10 && { signedOn: dateFromToday(-9) }),
  }
  return {
    id: newId(),
    protocol,
    previousTonnes,
    newTonnes,
    originProtocolCode: protocol.code,
    modifyProtocolCode: `${protocol.code}-1`,
    contractStatus,
    signDeadLine: dateFromToday(7),
    fileId: storeDocument(document),
  }
}

/** Returns the file id of the protocol's document. The file stays the same after the signature. */
function getDocumentId(user: User, protocol: Protocol): string {
  const { files, changes } = getAgreementData(user)
  let file = files.get(protocol.id)
  if (!file) {
    const signer = getSignerName(user, protocol)
    const terms = getCooperationDetail(user, protocol)
    const chosenServices = Object.keys(serviceNames)
      .filter((key) => terms[key as ServiceKey])
      .map((key) => serviceNames[key as ServiceKey])
    const { laborCost, storeCost, sievePrice, checkoutCost } = storageFees
    const planned =
      changes.find((change) => change.protocol === protocol && change.contractStatus === 10)?.previousTonnes ?? protocol.plannedTonnes
    file = storeDocument({
      ...createContractText('粮食仓储合作协议', signer),
      party: '甲方',
      paragraphs: [
        `协议编号：${protocol.code}`,
        `甲方：${signer}`,
        `乙方：${findPlatform(protocol.platformId)?.name ?? ''}`,
        `粮食品种：${protocol.grain}　计划合作数量：${planned}吨`,
        `委托期限：${terms.delegateStartDate}至${terms.delegateEndDate}　进粮期限：${terms.enterDate}至${terms.outerDate}`,
        `一、甲方委托乙方开展下列工作：${chosenServices.join('、')}。乙方按入库的粮食出具仓单，粮食所有权归甲方。`,
        `二、收费标准：代收作业费${laborCost}元/吨，代储费${storeCost}元/吨/天，过筛费${sievePrice}元/吨，出库费${checkoutCost}元/吨。`,
      ],
      ...(protocol.signedOn && { signedOn: protocol.signedOn }),
    })
    files.set(protocol.id, file)
  }
  return file
}

export function toCooperationRow(user: User, protocol: Protocol): Cooperation {
  const warehouse = getWarehouse(user)
  const platform = findPlatform(protocol.platformId)
  // Grain that has left or was sold doesn't count as pledged or unpledged.
  const receiptsInStore = currentReceipts(warehouse, protocol.owner).filter((receipt) => receipt.protocolCode === protocol.code)
  const pledged = sumKilograms(receiptsInStore.filter((receipt) => hasHold(receipt, 'pledge')))
  const file = getDocumentId(user, protocol)
  return {
    id: protocol.id,
    protocolCode: protocol.code,
    contractStatus: protocol.status,
    applyDate: protocol.appliedAt,
    signingDate: protocol.signedOn,
    signDeadline: protocol.signDeadline,
    grainVariety: protocol.grain,
    grainSub: protocol.grain,
    grainThird: grainNames[protocol.grain].product,
    planAmount: protocol.plannedTonnes,
    secondParty: platform?.name,
    platformId: protocol.platformId,
    secondPartyContactTrustee: platform?.contactName,
    allAmount: deliveredKilograms(warehouse, protocol.code),
    pledgeAmount: pledged,
    unpledgeAmount: sumKilograms(receiptsInStore) - pledged,
    originalOssId: file,
    latestOssId: file,
  }
}

/** A change is listed like a protocol of its own. */
export const toChangeRow = (user: User, change: Change): Cooperation => ({
  ...toCooperationRow(user, change.protocol),
  id: change.id,
  protocolCode: change.modifyProtocolCode,
  contractStatus: change.contractStatus,
  planAmount: change.newTonnes,
  signDeadline: change.signDeadLine,
  originalModifyOssId: change.fileId,
  latestModifyOssId: change.fileId,
})

export const listChanges = (user: User, owner: string) => getAgreementData(user).changes.filter(({ protocol }) => protocol.owner === owner)

export function getCooperationDetail(user: User, protocol: Protocol): CooperationDetail {
  const submittedForm = getAgreementData(user).forms.get(protocol.id)
  if (submittedForm) return { ...submittedForm, delegateEndDate: protocol.endsOn }
  const owner = findOwner(user, protocol.owner)
  const platform = findPlatform(protocol.platformId)
  const [from, to] = [protocol.appliedAt.slice(0, 10), protocol.endsOn]
  return {
    platformId: protocol.platformId,
    secondParty: platform?.name ?? '',
    grainSubId: protocol.grain,
    grainSub: protocol.grain,
    grainThirdId: `${protocol.grain}1`,
    grainThird: grainNames[protocol.grain].product,
    planAmount: protocol.plannedTonnes,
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
export const grainCategories = grains.map((name) => ({ id: name as string, name: name as string }))
export const listGrainProducts = (grain: string) =>
  grain in grainNames ? [{ id: `${grain}1`, name: grainNames[grain as Grain].product }] : []

/** Most tonnes that a platform accepts in one application. */
const MAX_PLANNED_TONNES = 5000

/** Creates or changes an application. Returns the reason if it is refused. */
export function applyForCooperation(user: User, owner: string, form: CooperationForm): string | undefined {
  const warehouse = getWarehouse(user)
  const { forms, files } = getAgreementData(user)
  const grain = grains.find((name) => name === form.grainSub || name === form.grainSubId)
  if (!grain || !findPlatform(form.platformId) || !(Number(form.planAmount) > 0)) return '申请信息不完整，请检查后重新提交'
  const plannedTonnes = Number(form.planAmount)
  const endsOn = form.delegateEndDate || dateFromToday(365)
  let protocol = warehouse.protocols.find(({ id }) => id === form.id)
  if (form.id && protocol?.status !== 0) return '该申请已在处理中，不能修改'
  if (protocol) Object.assign(protocol, { grain, plannedTonnes, endsOn, platformId: form.platformId })
  else {
    protocol = {
      id: newId(),
      code: createProtocolCode(),
      owner,
      platformId: form.platformId,
      grain,
      plannedTonnes,
      status: 0,
      appliedAt: timestamp(),
      endsOn,
    }
    warehouse.protocols.push(protocol)
    scheduleNextStatus(user, protocol)
  }
  forms.set(protocol.id, form)
  // The document has the old terms: create it again when it is requested.
  files.delete(protocol.id)
  return undefined
}

/** The status that the platform's staff give after each status. In all others the customer has to act, or the protocol has ended. */
const nextStatuses: Record<number, number | undefined> = { 0: 6, 1: 6, 5: 6, 6: 7, 8: 9, 9: 10 }

function scheduleNextStatus(user: User, protocol: Protocol, seconds = STEP_SECONDS): void {
  const { status } = protocol
  const nextStatus = nextStatuses[status]
  if (nextStatus === undefined) return
  schedule(user, seconds, () => {
    // The application may have been withdrawn in the meantime.
    if (protocol.status !== status) return
    if (nextStatus === 6 && protocol.plannedTonnes > MAX_PLANNED_TONNES) {
      const form = getAgreementData(user).forms.get(protocol.id)
      if (form) Object.assign(form, { refusedReason: `单个客户最多可合作${MAX_PLANNED_TONNES}吨`, approvalTime: timestamp() })
      protocol.status = 2
      return
    }
    Object.assign(protocol, { status: nextStatus }, nextStatus === 7 && { signDeadline: dateFromToday(7) })
    scheduleNextStatus(user, protocol)
  })
}

export function withdrawApplication(protocol: Protocol): string | undefined {
  if (![0, 1, 6].includes(protocol.status)) return '该申请已不能撤销'
  protocol.status = 3
  return undefined
}

// ---- signing ----

export const findChange = (user: User, code: unknown) =>
  getAgreementData(user).changes.find(({ modifyProtocolCode, id }) => [modifyProtocolCode, id].includes(String(code)))

function signingRefusal(document: Protocol | Change): string | undefined {
  const status = 'protocol' in document ? document.contractStatus : document.status
  if ([7, 8].includes(status)) return undefined
  return [9, 10].includes(status) ? '该协议已签署，请勿重复签署' : '该协议不能签署，请返回刷新'
}

export function startSigning(user: User, document: Protocol | Change | undefined): string | undefined {
  const refusal = document ? signingRefusal(document) : '没有找到该协议'
  if (document && !refusal) getAgreementData(user).startedCodes.add('protocol' in document ? document.modifyProtocolCode : document.code)
  return refusal
}

/** Returns the address where a protocol or change is signed. Undefined until `startSigning` was called for it. */
export function getSigningUrl(user: User, code: string): string | undefined {
  if (!getAgreementData(user).startedCodes.has(code)) return undefined
  const change = findChange(user, code)
  const protocol = getWarehouse(user).protocols.find((candidate) => candidate.code === code)
  const file = change ? change.fileId : protocol && getDocumentId(user, protocol)
  if (!file) return undefined
  const document = findStoredDocument(file)
  return createSigningAddress(
    user,
    document?.title ?? '',
    () => {
      const refusal = signingRefusal(change ?? protocol!)
      if (refusal) return refusal
      if (change) {
        change.contractStatus = 9
        schedule(user, STEP_SECONDS, () => {
          change.contractStatus = 10
          change.protocol.plannedTonnes = change.newTonnes
        })
      } else if (protocol) {
        Object.assign(protocol, { status: 9, signedOn: dateFromToday() })
        scheduleNextStatus(user, protocol)
      }
      return undefined
    },
    document,
  )
}
