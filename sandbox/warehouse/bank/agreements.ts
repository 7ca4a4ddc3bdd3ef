// Cooperation agreements (合作协议) about storing grain: application, signature, and later changes of their quantity.
import type {
  CooperationAgreement,
  CooperationAgreementDetail,
  CooperationAgreementForm,
  ChangedAgreement,
  ServiceKey,
} from '@/api/grainBank'
import { findOwner } from '../../account'
import { getDateFromToday, schedule, getTimestamp, createId, createDataAtSignIn } from '../../core'
import type { User } from '../../core'
import type { Grain } from '../../data/depots'
import { createSigningAddress } from '../../esign'
import { createContractText, storeDocument, findStoredDocument } from '../../pages/documents'
import { getWarehouse } from '..'
import { findPlatform } from '../sites'
import { grainNames } from '../qualityConfirmations'
import { calculateDeliveredKilograms, isInForce, isReservedFor, createAgreementCode, listCurrentReceipts, sumKilograms } from '../store'
import type { StorageAgreement } from '../store'
import { storageFees } from './statements'

/**
 * Seconds handed to schedule between two status steps. The sample applications pass 600 for their
 * first step and then come back to this value, because scheduleNextStatus passes no delay when it
 * calls itself.
 */
const STEP_SECONDS = 8

/**
 * Holds a reference to the agreement itself, so that completing the signature can write the new
 * quantity into it. The property name agreement also matters at runtime: getSigningRefusal and
 * startSigning check for it to tell a change from an agreement, so StorageAgreement must not get a
 * property of that name.
 */
interface AgreementChange extends ChangedAgreement {
  agreement: StorageAgreement
  previousTonnes: number
  newTonnes: number
  fileId: string
}
interface AgreementData {
  /**
   * Keyed by agreement id, like documentIds. An entry exists only for applications that went
   * through applyForCooperation; the details of the others are derived from the agreement.
   */
  submittedForms: Map<string, CooperationAgreementForm & { refusedReason?: string; approvalTime?: string }>
  documentIds: Map<string, string>
  changes: AgreementChange[]
  /** Codes of agreements and changes whose signing has started. Only these have a signing address. */
  codesInSigning: Set<string>
}

/**
 * The builder must not need getAgreementData while it runs, because its result isn't available
 * yet. That is why createAgreementChange works without it, and scheduleNextStatus reads it only
 * inside the scheduled callback.
 */
const getAgreementData = createDataAtSignIn<AgreementData>((user) => {
  const data: AgreementData = { submittedForms: new Map(), documentIds: new Map(), changes: [], codesInSigning: new Set() }
  // Sample data: the quantity of two agreements was changed, and one of these changes isn't signed yet.
  const [first, second] = getWarehouse(user).agreements.filter(isInForce)
  // Status 7 waits for the signature, so the agreement still has the old quantity: with 300
  // planned tonnes the change reads 300 to 500, and plannedTonnes stays 300 until it is signed.
  if (first) data.changes.push(createAgreementChange(user, first, 7, first.plannedTonnes, first.plannedTonnes + 200))
  // Status 10 is complete, so plannedTonnes already is the new quantity and the old one is
  // calculated back: an agreement of 500 tonnes gets a change from 300 to 500.
  if (second) data.changes.push(createAgreementChange(user, second, 10, second.plannedTonnes - 200, second.plannedTonnes))
  // Process the sample applications too, but only after 10 minutes, so that the user can see them first.
  for (const agreement of getWarehouse(user).agreements) scheduleNextStatus(user, agreement, 600)
  return data
})

/** Services that a customer can choose when applying for a storage agreement. */
const serviceNames: Record<ServiceKey, string> = { collection: '代收', drying: '代烘干', storge: '代储', sieve: '代过筛' }

const getSignerName = (user: User, { ownerId }: StorageAgreement) => findOwner(user, ownerId).name

/**
 * Stores the document at once and keeps only its file id. The code gets the fixed suffix -1, which
 * is unique as long as an agreement has a single change, as in the sample data.
 */
function createAgreementChange(
  user: User,
  agreement: StorageAgreement,
  contractStatus: number,
  previousTonnes: number,
  newTonnes: number,
): AgreementChange {
  // Spreading false adds no property, so only a change with status 10 gets a signing date in its
  // document.
  const document = {
    ...createContractText('合作协议变更协议', getSignerName(user, agreement)),
    paragraphs: [`原协议编号：${agreement.code}`, `计划合作数量由${previousTonnes}吨变更为${newTonnes}吨，其余条款不变。`],
    ...(contractStatus === 10 && { signedOn: getDateFromToday(-9) }),
  }
  return {
    id: createId(),
    agreement,
    previousTonnes,
    newTonnes,
    originProtocolCode: agreement.code,
    modifyProtocolCode: `${agreement.code}-1`,
    contractStatus,
    signDeadLine: getDateFromToday(7),
    fileId: storeDocument(document),
  }
}

/** Returns the file id of an agreement's document. The file stays the same after the signature. */
function getDocumentId(user: User, agreement: StorageAgreement): string {
  const { documentIds, changes } = getAgreementData(user)
  let file = documentIds.get(agreement.id)
  // Created on the first request and then reused, so later changes of the agreement don't alter
  // the text. Only applyForCooperation drops the entry, when the terms are submitted again.
  if (!file) {
    const signer = getSignerName(user, agreement)
    const terms = getCooperationDetail(user, agreement)
    // The order of serviceNames decides the order in the text, whatever order the form has. An
    // application with only drying set to 1 gives 代烘干; sample agreements give 代收、代储.
    const chosenServices = Object.keys(serviceNames)
      .filter((key) => terms[key as ServiceKey])
      .map((key) => serviceNames[key as ServiceKey])
    const { laborCost, storeCost, sievePrice, checkoutCost } = storageFees
    // The document states the quantity that was agreed first. After a completed change from 300 to
    // 500, plannedTonnes is 500, so 300 is taken from the change. A change that isn't complete
    // hasn't touched plannedTonnes yet and is ignored here.
    const planned =
      changes.find((change) => change.agreement === agreement && change.contractStatus === 10)?.previousTonnes ?? agreement.plannedTonnes
    file = storeDocument({
      ...createContractText('粮食仓储合作协议', signer),
      party: '甲方',
      paragraphs: [
        `协议编号：${agreement.code}`,
        `甲方：${signer}`,
        `乙方：${findPlatform(agreement.platformId)?.name ?? ''}`,
        `粮食品种：${agreement.grain}　计划合作数量：${planned}吨`,
        `委托期限：${terms.delegateStartDate}至${terms.delegateEndDate}　进粮期限：${terms.enterDate}至${terms.outerDate}`,
        `一、甲方委托乙方开展下列工作：${chosenServices.join('、')}。乙方按入库的粮食出具仓单，粮食所有权归甲方。`,
        `二、收费标准：代收作业费${laborCost}元/吨，代储费${storeCost}元/吨/天，过筛费${sievePrice}元/吨，出库费${checkoutCost}元/吨。`,
      ],
      ...(agreement.signedOn && { signedOn: agreement.signedOn }),
    })
    documentIds.set(agreement.id, file)
  }
  return file
}

/**
 * Building a row also creates the agreement's document if there is none yet. The planned quantity
 * is in tonnes, whereas the delivered, pledged and unpledged quantities are in kilograms.
 */
export function toCooperationRow(user: User, agreement: StorageAgreement): CooperationAgreement {
  const warehouse = getWarehouse(user)
  const platform = findPlatform(agreement.platformId)
  // Grain that has left or was sold doesn't count as pledged or unpledged.
  const receiptsInStore = listCurrentReceipts(warehouse, agreement.ownerId).filter((receipt) => receipt.protocolCode === agreement.code)
  // The unpledged quantity below is the rest of the same receipts, so both add up to what is in
  // store: of 10,000 kg with 4,000 kg pledged, 6,000 kg remain.
  const pledged = sumKilograms(receiptsInStore.filter((receipt) => isReservedFor(receipt, 'pledge')))
  const file = getDocumentId(user, agreement)
  return {
    id: agreement.id,
    protocolCode: agreement.code,
    contractStatus: agreement.status,
    applyDate: agreement.appliedAt,
    signingDate: agreement.signedOn,
    signDeadline: agreement.signDeadline,
    grainVariety: agreement.grain,
    grainSub: agreement.grain,
    grainThird: grainNames[agreement.grain].product,
    planAmount: agreement.plannedTonnes,
    secondParty: platform?.name,
    platformId: agreement.platformId,
    secondPartyContactTrustee: platform?.contactName,
    allAmount: calculateDeliveredKilograms(warehouse, agreement.code),
    pledgeAmount: pledged,
    unpledgeAmount: sumKilograms(receiptsInStore) - pledged,
    originalOssId: file,
    latestOssId: file,
  }
}

/** Converts a change of an agreement to the format of agreements, because the app lists them together. */
export const toChangeRow = (user: User, change: AgreementChange): CooperationAgreement => ({
  ...toCooperationRow(user, change.agreement),
  id: change.id,
  protocolCode: change.modifyProtocolCode,
  contractStatus: change.contractStatus,
  planAmount: change.newTonnes,
  signDeadline: change.signDeadLine,
  originalModifyOssId: change.fileId,
  latestModifyOssId: change.fileId,
})

export const listChanges = (user: User, ownerId: string) =>
  getAgreementData(user).changes.filter(({ agreement }) => agreement.ownerId === ownerId)

/**
 * A submitted form takes precedence over values derived from the agreement, because only the form
 * knows which services the customer chose.
 */
export function getCooperationDetail(user: User, agreement: StorageAgreement): CooperationAgreementDetail {
  const submittedForm = getAgreementData(user).submittedForms.get(agreement.id)
  // The form may lack an end date, in which case applyForCooperation chose one. The agreement has
  // the date that really applies, so it replaces the form's.
  if (submittedForm) return { ...submittedForm, delegateEndDate: agreement.endsOn }
  const owner = findOwner(user, agreement.ownerId)
  const platform = findPlatform(agreement.platformId)
  const [from, to] = [agreement.appliedAt.slice(0, 10), agreement.endsOn]
  // Sample agreements have no form to keep a refusal in, so the reason for status 2 is added here.
  // For submitted applications scheduleNextStatus writes it into the form.
  return {
    platformId: agreement.platformId,
    secondParty: platform?.name ?? '',
    grainSubId: agreement.grain,
    grainSub: agreement.grain,
    grainThirdId: `${agreement.grain}1`,
    grainThird: grainNames[agreement.grain].product,
    planAmount: agreement.plannedTonnes,
    applyName: owner.name,
    applyId: agreement.ownerId,
    partyaPhone: owner.phone,
    partyaIdentity: agreement.ownerId,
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
    ...(agreement.status === 2 && { refusedReason: '库点仓容已满，请选择其他平台', approvalTime: agreement.appliedAt }),
  }
}

const grains: Grain[] = ['玉米', '黄大豆', '水稻']
export const grainCategories = grains.map((name) => ({ id: name as string, name: name as string }))
export const listGrainProducts = (grain: string) =>
  grain in grainNames ? [{ id: `${grain}1`, name: grainNames[grain as Grain].product }] : []

/** Most tonnes that a platform accepts in one application. */
const MAX_PLANNED_TONNES = 5000

/** Creates or changes an application for a cooperation agreement. Returns the reason if it is refused. */
export function applyForCooperation(user: User, ownerId: string, form: CooperationAgreementForm): string | undefined {
  // All checks come before the first write, so a refused form leaves the agreement, its stored
  // form and its document as they were.
  const warehouse = getWarehouse(user)
  const { submittedForms, documentIds } = getAgreementData(user)
  const grain = grains.find((name) => name === form.grainSub || name === form.grainSubId)
  // Written as not greater than 0, so that text that isn't a number is refused too: it becomes
  // NaN, which fails every comparison. Quantities above the maximum pass here and are refused
  // later by scheduleNextStatus.
  if (!grain || !findPlatform(form.platformId) || !(Number(form.planAmount) > 0)) return '申请信息不完整，请检查后重新提交'
  const plannedTonnes = Number(form.planAmount)
  const endsOn = form.delegateEndDate || getDateFromToday(365)
  let agreement = warehouse.agreements.find(({ id }) => id === form.id)
  // An id that matches no agreement is refused as well, since undefined isn't 0. Without an id the
  // check is skipped and a new application is created.
  if (form.id && agreement?.status !== 0) return '该申请已在处理中，不能修改'
  // Changed in place, because the step that is already scheduled holds this object. It will check
  // the new quantity, and no second step must be scheduled.
  if (agreement) Object.assign(agreement, { grain, plannedTonnes, endsOn, platformId: form.platformId })
  else {
    agreement = {
      id: createId(),
      code: createAgreementCode(),
      ownerId,
      platformId: form.platformId,
      grain,
      plannedTonnes,
      status: 0,
      appliedAt: getTimestamp(),
      endsOn,
    }
    warehouse.agreements.push(agreement)
    scheduleNextStatus(user, agreement)
  }
  // Replaces the whole form instead of merging it, so a service that the customer no longer
  // chooses disappears.
  submittedForms.set(agreement.id, form)
  // The document has the old terms: create it again when it is requested.
  documentIds.delete(agreement.id)
  return undefined
}

/** The status that the platform's staff set next. A status without an entry waits for the customer, or is final. */
const nextStatuses: Record<number, number | undefined> = { 0: 6, 1: 6, 5: 6, 6: 7, 8: 9, 9: 10 }

/**
 * Moves an agreement one status on and then schedules the following one, until a status has no
 * successor. A new application goes from 0 to 6 to 7 in two steps of 8 seconds and stops there for
 * the signature; signing sets 9, and one more step leads to 10.
 */
function scheduleNextStatus(user: User, agreement: StorageAgreement, seconds = STEP_SECONDS): void {
  const { status } = agreement
  const nextStatus = nextStatuses[status]
  if (nextStatus === undefined) return
  schedule(user, seconds, () => {
    // The application may have been withdrawn in the meantime.
    if (agreement.status !== status) return
    // The quantity is read when the step runs, so edits made in the meantime count. Exactly 5000
    // tonnes are accepted, 5001 are refused.
    if (nextStatus === 6 && agreement.plannedTonnes > MAX_PLANNED_TONNES) {
      const form = getAgreementData(user).submittedForms.get(agreement.id)
      if (form) Object.assign(form, { refusedReason: `单个客户最多可合作${MAX_PLANNED_TONNES}吨`, approvalTime: getTimestamp() })
      agreement.status = 2
      return
    }
    // Object.assign ignores false, so the deadline is set only on reaching status 7, a week ahead.
    Object.assign(agreement, { status: nextStatus }, nextStatus === 7 && { signDeadline: getDateFromToday(7) })
    scheduleNextStatus(user, agreement)
  })
}

export function withdrawApplication(agreement: StorageAgreement): string | undefined {
  // Status 3 has no successor, and a step that is still pending finds a different status and does
  // nothing. From 7 on the application can't be withdrawn.
  if (![0, 1, 6].includes(agreement.status)) return '该申请已不能撤销'
  agreement.status = 3
  return undefined
}

// ---- signing ----

export const findAgreementChange = (user: User, code: unknown) =>
  getAgreementData(user).changes.find(({ modifyProtocolCode, id }) => [modifyProtocolCode, id].includes(String(code)))

function getSigningRefusal(document: StorageAgreement | AgreementChange): string | undefined {
  const status = 'agreement' in document ? document.contractStatus : document.status
  if ([7, 8].includes(status)) return undefined
  return [9, 10].includes(status) ? '该协议已签署，请勿重复签署' : '该协议不能签署，请返回刷新'
}

export function startSigning(user: User, document: StorageAgreement | AgreementChange | undefined): string | undefined {
  const refusal = document ? getSigningRefusal(document) : '没有找到该协议'
  // Remembers the same code that getSigningUrl is called with: the change's own code for a change,
  // otherwise the agreement's.
  if (document && !refusal) getAgreementData(user).codesInSigning.add('agreement' in document ? document.modifyProtocolCode : document.code)
  return refusal
}

/** Returns the URL for signing an agreement or an agreement change. Undefined until `startSigning` was called with the same code. */
export function getSigningUrl(user: User, code: string): string | undefined {
  if (!getAgreementData(user).codesInSigning.has(code)) return undefined
  const change = findAgreementChange(user, code)
  const agreement = getWarehouse(user).agreements.find((candidate) => candidate.code === code)
  const file = change ? change.fileId : agreement && getDocumentId(user, agreement)
  if (!file) return undefined
  const document = findStoredDocument(file)
  return createSigningAddress(
    user,
    document?.title ?? '',
    () => {
      // Checked again at the moment of signing, because the status may have changed since the
      // address was created, for instance by signing at another address. One of the two exists
      // here, otherwise there would be no file.
      const refusal = getSigningRefusal(change ?? agreement!)
      if (refusal) return refusal
      if (change) {
        change.contractStatus = 9
        // The agreement takes over the new quantity only when the change is complete. Until then
        // its rows show the old one.
        schedule(user, STEP_SECONDS, () => {
          change.contractStatus = 10
          change.agreement.plannedTonnes = change.newTonnes
        })
      } else if (agreement) {
        // The status must be 9 before the next step is scheduled, because scheduleNextStatus picks
        // the successor from the current status.
        Object.assign(agreement, { status: 9, signedOn: getDateFromToday() })
        scheduleNextStatus(user, agreement)
      }
      return undefined
    },
    document,
  )
}
