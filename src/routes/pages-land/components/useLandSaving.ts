// Saves a land record with its photos and proofs, then loads the plots of its contract.
import { ref } from 'vue'
import { toRegionFields } from '@/api/common/regions'
import {
  addLandInfoBySeason,
  addProofMarterialUsage,
  deleteProofMarterialUsage,
  getContractInfo,
  getLandInfo,
  getLandInfoDetail,
  getPlotInfo,
  updateLandInfoBySeason,
} from '@/api/land'
import type { LandDetail, LandRecord, Plot } from '@/api/land'
import { useCommitment } from '@/composables/useCommitment'
import { storePictures } from '@/composables/usePictures'
import { useIsOnTop } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { Cancelled } from '@/utils/cancelled'
import { confirm, toast, withSpinner } from '@/utils/feedback'
import { requireFound, recordOrNull, okRecord } from '@/utils/replies'
import { isSuccess } from '@/utils/isOk'
import { logFailure } from '@/utils/logFailure'
import { UserError } from '@/utils/userError'
import { CERTIFIED, OTHER_MODE } from './landKinds'
import { markDraftSaved } from './landForm'
import type { LandForm } from './landForm'
import { dataOrThrow } from './dataOrThrow'
import type { AttachedProof } from './proofs'

/** The response's `code` if a new record was created. */
const CREATED = '0000'

/** The land code already exists in another record or season. The user can import its contract. */
class ExistingLandError extends Error {
  constructor(readonly contractId: string) {
    super('This land code already exists')
  }
}

/**
 * Ids of uploaded pictures and proofs. Pictures get new ids with every upload, so
 * these ids are left out when submissions are compared.
 */
type AttachmentIds = Pick<LandRecord, 'imageIds' | 'proofMaterialUsageIds'>

interface NewLand {
  record: Omit<LandRecord, keyof AttachmentIds>
  /** Whether the backend checks that the land code doesn't exist yet. */
  verify: boolean
}

type StoredRecord = LandRecord & { farmerLandId: string }

// prettier-ignore
const comparedFields = [
  'villageCode', 'operationMode', 'operationDes', 'contractor', 'idCardNum', 'landContractManagementCode', 'totalArea', 'totalPlotCnt',
] as const

/** Returns whether the stored record equals the submitted one. */
function matchesSubmission(submitted: StoredRecord, stored: LandDetail): boolean {
  const storedUsageIds = (stored.proofMarterialUsages ?? []).map(({ id }) => String(id))
  return (
    comparedFields.every((field) => String(stored[field] ?? '') === String(submitted[field] ?? '')) &&
    String(stored.imageIds ?? []) === String(submitted.imageIds) &&
    storedUsageIds.length === submitted.proofMaterialUsageIds.length &&
    submitted.proofMaterialUsageIds.every((id) => storedUsageIds.includes(String(id)))
  )
}

export function useLandSaving(form: LandForm, seasonId: string) {
  const isOnTop = useIsOnTop()
  /** The plots of the contract that was saved last. The farmer completes them in a sheet. */
  const plots = ref<Plot[]>()
  /** The land was imported, so the next save skips the check for existing land. */
  let isImported = false

  const farmerId = async () => (await useUserStore().awaitUserInfo()).userId ?? ''

  /**
   * Reserves the new parts of proofs. Their area is only deducted when a record
   * contains them, so an unused reservation does no harm.
   */
  async function reserveProofParts(): Promise<string[]> {
    for (const usage of form.usages) {
      const { id, pendingId, proofMaterialId = '', ...rest } = usage
      if (!id && !pendingId) usage.pendingId = dataOrThrow(await addProofMarterialUsage({ ...rest, proofMaterialId }))
    }
    return form.usages.flatMap(({ id, pendingId }) => id ?? pendingId ?? [])
  }

  async function buildRecord(): Promise<LandRecord> {
    const imageIds = await storePictures(form.pictures)
    const region = await toRegionFields(form.region)
    return {
      contractType: form.contractType,
      seasonId,
      farmerId: await farmerId(),
      provinceCode: region.provinceCode,
      cityCode: region.cityCode,
      districtCode: region.districtCode,
      streetCode: region.streetCode,
      villageCode: region.villageCode,
      village: region.villageName || form.village,
      operationMode: form.operationMode,
      operationDes: form.operationMode === OTHER_MODE ? form.operationDes : '',
      imageIds,
      idCardNum: form.idCardNum,
      contractor: form.contractor,
      landContractManagementCode: form.landContractManagementCode,
      totalArea: parseFloat(form.totalArea),
      totalPlotCnt: parseInt(form.totalPlotCnt, 10),
      proofMaterialUsageIds: await reserveProofParts(),
    }
  }

  async function openPlots(): Promise<void> {
    await removedProofsDeletion
    const reply = await getPlotInfo({ farmerId: await farmerId(), contractId: form.contractId, seasonId })
    // Saving the plots replaces all of them, so an empty list would delete them.
    plots.value = requireFound(isSuccess(reply) ? reply.data?.plotInfos : undefined, '获取列表失败')
  }

  const fetchLands = async () => okRecord(await getLandInfo({ farmerId: await farmerId(), seasonId, contractor: '' }))?.landInfos ?? []

  /**
   * Deletes the proofs that the user removed, which releases their area. If that fails, the next save tries again. It
   * ignores refusals, because the first attempt may have succeeded.
   */
  async function deleteRemovedProofs(removed: AttachedProof[]): Promise<void> {
    try {
      await Promise.all(
        removed.map(async ({ id, deletionTried }) => {
          const reply = await deleteProofMarterialUsage(id!)
          if (!deletionTried) dataOrThrow(reply)
        }),
      )
    } catch (cause) {
      form.removed = removed.map((usage) => ({ ...usage, deletionTried: true }))
      throw new UserError('您去掉的证明材料还没有删除成功，请再点一次“下一步”', { cause })
    }
  }
  let removedProofsDeletion: Promise<void> | undefined

  /** From now on the form edits the stored record, even if its plots fail to load or the user has left the page. */
  function markSaved<Ids extends Pick<LandForm, 'farmerLandId' | 'contractId'>>(ids: Ids): Ids {
    Object.assign(form, { farmerLandId: ids.farmerLandId, contractId: ids.contractId })
    removedProofsDeletion = deleteRemovedProofs(form.removed)
    removedProofsDeletion.catch(logFailure)
    markDraftSaved(form)
    return ids
  }

  let attachmentIds: AttachmentIds
  const create = useCommitment({
    key: 'createLand',
    action: '保存土地信息',
    resultPage: '土地信息',
    async send({ record, verify }: NewLand) {
      const reply = await addLandInfoBySeason({ ...record, ...attachmentIds }, verify)
      const land = dataOrThrow(reply)
      // The record is stored, but the response doesn't contain its ids. `findResult` then
      // looks for it in the list, as after a lost response.
      if (!land) throw new Cancelled(true)
      if ((land.code || CREATED) !== CREATED) throw new ExistingLandError(land.contractId)
      markSaved(land)
      return reply
    },
    accepts: isSuccess,
    existing: async () => (await fetchLands()).map(({ id }) => id),
    async findResult({ record }, existingIds: string[]) {
      const created = (await fetchLands()).find(
        ({ id, contractType, contractor }) =>
          !existingIds.includes(id) && String(contractType) === record.contractType && contractor === record.contractor,
      )
      if (!created) return undefined
      const { contractId } = requireFound(okRecord(await getLandInfoDetail(created.id)))
      return markSaved({ farmerLandId: created.id, contractId })
    },
    async onSuccess() {
      toast('创建成功', 2500, 'success')
      await withSpinner(openPlots)
    },
  })

  const change = useCommitment({
    key: 'changeLand',
    action: '保存土地信息',
    resultPage: '土地信息',
    subjectId: ({ farmerLandId }) => farmerLandId,
    async send(record: StoredRecord) {
      const reply = await updateLandInfoBySeason(record)
      markSaved({ farmerLandId: record.farmerLandId, contractId: dataOrThrow(reply) || form.contractId })
      return reply
    },
    accepts: isSuccess,
    async findResult(record) {
      const stored = requireFound(okRecord(await getLandInfoDetail(record.farmerLandId)))
      return matchesSubmission(record, stored) && markSaved({ farmerLandId: record.farmerLandId, contractId: stored.contractId })
    },
    async onSuccess() {
      toast('更新成功', 2500, 'success')
      await withSpinner(openPlots)
    },
  })

  async function offerImport(contractId: string): Promise<void> {
    if (!isOnTop() || !(await confirm({ content: '土地经营代码已存在,是否直接导入' }))) return
    const land = await withSpinner(async () => requireFound(recordOrNull(await getContractInfo(contractId)), '导入失败,请重新导入'))
    form.contractType = String(land.contractType || CERTIFIED)
    form.operationMode = String(land.operationMode ?? '')
    form.operationDes = land.operationDes ?? ''
    form.contractor = land.contractor ?? ''
    form.idCardNum = land.idCardNum ?? ''
    form.landContractManagementCode = land.landContractManagementCode ?? ''
    form.totalArea = String(land.totalArea ?? '')
    form.totalPlotCnt = String(land.totalPlotCnt ?? '')
    isImported = true
    toast('导入成功', 2500, 'success')
  }

  async function save(): Promise<void> {
    const record = await withSpinner(buildRecord)
    const { farmerLandId } = form
    if (farmerLandId) return change({ ...record, farmerLandId })
    const verify = !isImported
    isImported = false
    const { imageIds, proofMaterialUsageIds, ...land } = record
    attachmentIds = { imageIds, proofMaterialUsageIds }
    try {
      await create({ record: land, verify })
    } catch (failure) {
      if (!(failure instanceof ExistingLandError)) throw failure
      await offerImport(failure.contractId)
    }
  }

  return { plots, save }
}
