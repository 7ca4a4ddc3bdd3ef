// Saves a land record with its photos and proofs, then loads its plots.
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
import { uploadPictures } from '@/composables/usePictures'
import { useUserStore } from '@/store/user.store'
import { confirm, toast, withSpinner } from '@/utils/feedback'
import { prepareSubmission } from '@/utils/prepareSubmission'
import { requireFound, recordOrNull, okRecord } from '@/utils/replies'
import { isSuccess } from '@/utils/isOk'
import { logFailure } from '@/utils/logFailure'
import { NoResponse } from '@/utils/noResponse'
import { UserError } from '@/utils/userError'
import { CERTIFIED_LAND, OTHER_MODE } from './landKinds'
import { markDraftSaved } from './landForm'
import type { LandForm } from './landForm'
import { dataOrThrow } from './dataOrThrow'
import type { AttachedProof } from './proofs'

/** The `code` in a reply's data if the backend has created a new land record. */
const CREATED_CODE = '0000'

/** Another record or season already has this land code. The user can import its data into the form. */
class ExistingLandError extends UserError {
  constructor(readonly contractId: string) {
    super('土地经营代码已存在')
  }
}

interface NewLand {
  record: LandRecord
  /** True if the backend should refuse a land code that already exists. */
  refusesExistingCode: boolean
}

type StoredRecord = LandRecord & { farmerLandId: string }

// prettier-ignore
const comparedFields = [
  'provinceCode', 'cityCode', 'districtCode', 'streetCode', 'villageCode',
  'operationMode', 'operationDes', 'contractor', 'idCardNum', 'landContractManagementCode', 'totalArea', 'totalPlotCnt',
] as const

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
  /** The plots of the saved land record. Setting them opens the sheet in which the farmer selects the planted plots. */
  const plots = ref<Plot[]>()
  /** True after the form has been saved, even if the farmer hasn't selected the plots. */
  const isSaved = ref(false)
  /** True after the user imported existing land. The next save then accepts its land code, although it already exists. */
  let isImported = false

  const getFarmerId = async () => (await useUserStore().awaitUserInfo()).userId ?? ''

  /**
   * Reserves area of the newly attached proofs and returns the ids of all attachments. The backend only deducts the area when a
   * land record is saved with the ids, so an unused reservation does no harm.
   */
  async function reserveProofParts(): Promise<string[]> {
    for (const usage of form.attachedProofs) {
      const { id, reservationId, proofMaterialId = '', ...rest } = usage
      if (!id && !reservationId) usage.reservationId = dataOrThrow(await addProofMarterialUsage({ ...rest, proofMaterialId }))
    }
    return form.attachedProofs.flatMap(({ id, reservationId }) => id ?? reservationId ?? [])
  }

  async function buildRecord(): Promise<LandRecord> {
    const imageIds = await uploadPictures(form.pictures)
    const region = await toRegionFields(form.region)
    /** After the user has chosen a region, the names follow the five codes. */
    const isRegionChanged = form.region.length > 5
    return {
      contractType: form.contractType,
      seasonId,
      farmerId: await getFarmerId(),
      provinceCode: region.provinceCode,
      cityCode: region.cityCode,
      districtCode: region.districtCode,
      streetCode: region.streetCode,
      villageCode: region.villageCode,
      // Some towns have no villages. Then the name of the old village must not stay.
      village: region.villageName || (isRegionChanged ? '' : form.village),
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
    const reply = await getPlotInfo({ farmerId: await getFarmerId(), contractId: form.contractId, seasonId })
    // Saving replaces all plots. If they failed to load, show an error, because saving an empty list would delete them.
    plots.value = requireFound(isSuccess(reply) ? reply.data?.plotInfos : undefined, '获取列表失败')
  }

  const fetchLands = async () => okRecord(await getLandInfo({ farmerId: await getFarmerId(), seasonId, contractor: '' }))?.landInfos ?? []

  /**
   * Deletes the proofs that the user removed, which makes their area available again. If that fails, the next save retries
   * and ignores refusals, because the first attempt may have succeeded.
   */
  async function deleteRemovedProofs(removed: AttachedProof[]): Promise<void> {
    try {
      await Promise.all(
        removed.map(async ({ id, hasDeletionFailed }) => {
          const reply = await deleteProofMarterialUsage(id!)
          if (!hasDeletionFailed) dataOrThrow(reply)
        }),
      )
    } catch (cause) {
      form.removedProofs = removed.map((usage) => ({ ...usage, hasDeletionFailed: true }))
      throw new UserError('您去掉的证明材料还没有删除成功，请再点一次“下一步”', { cause })
    }
  }
  let removedProofsDeletion: Promise<void> | undefined

  /**
   * Makes the form edit the stored record from now on, so that saving again doesn't create a second record. `send` and `findResult` call
   * this, because `onSuccess` isn't called if the user has left the page, and they can open the form again.
   */
  function switchToStoredRecord<Ids extends Pick<LandForm, 'farmerLandId' | 'contractId'>>(ids: Ids): Ids {
    Object.assign(form, { farmerLandId: ids.farmerLandId, contractId: ids.contractId })
    removedProofsDeletion = deleteRemovedProofs(form.removedProofs)
    removedProofsDeletion.catch(logFailure)
    markDraftSaved(form)
    isSaved.value = true
    return ids
  }

  const createLand = useCommitment({
    key: 'createLand',
    action: '保存土地信息',
    resultPageTitle: '土地信息',
    // Compare only the land data. If the user submits the same land again, the ids of pictures and proofs and `refusesExistingCode` can
    // differ.
    getInputToCompare: ({ record }) => ({ ...record, imageIds: [], proofMaterialUsageIds: [] }),
    async send({ record, refusesExistingCode }: NewLand) {
      const reply = await addLandInfoBySeason(record, refusesExistingCode)
      const land = dataOrThrow(reply)
      if (land?.code && land.code !== CREATED_CODE) throw new ExistingLandError(land.contractId)
      // Without the ids of the new record, the response counts as lost: `findResult` then finds them in the list of lands.
      if (!land?.farmerLandId || !land.contractId) throw new NoResponse('backendFailed')
      switchToStoredRecord(land)
      return reply
    },
    isAccepted: isSuccess,
    fetchExisting: async () => (await fetchLands()).map(({ id }) => id),
    async findResult({ record }, existingIds: string[]) {
      const created = (await fetchLands()).find(
        ({ id, contractType, contractor }) =>
          !existingIds.includes(id) && String(contractType) === record.contractType && contractor === record.contractor,
      )
      if (!created) return undefined
      const { contractId } = requireFound(okRecord(await getLandInfoDetail(created.id)))
      return switchToStoredRecord({ farmerLandId: created.id, contractId })
    },
    async onSuccess() {
      toast('创建成功', 2500, 'success')
      await withSpinner(openPlots)
    },
  })

  const updateLand = useCommitment({
    key: 'changeLand',
    action: '保存土地信息',
    resultPageTitle: '土地信息',
    subjectId: ({ farmerLandId }) => farmerLandId,
    async send(record: StoredRecord) {
      const reply = await updateLandInfoBySeason(record)
      switchToStoredRecord({ farmerLandId: record.farmerLandId, contractId: dataOrThrow(reply) || form.contractId })
      return reply
    },
    isAccepted: isSuccess,
    async findResult(record) {
      const stored = requireFound(okRecord(await getLandInfoDetail(record.farmerLandId)))
      return matchesSubmission(record, stored) && switchToStoredRecord({ farmerLandId: record.farmerLandId, contractId: stored.contractId })
    },
    async onSuccess() {
      toast('更新成功', 2500, 'success')
      await withSpinner(openPlots)
    },
  })

  async function offerImport(contractId: string): Promise<void> {
    if (!(await confirm({ content: '土地经营代码已存在,是否直接导入' }))) return
    const land = await withSpinner(async () => requireFound(recordOrNull(await getContractInfo(contractId)), '导入失败,请重新导入'))
    form.contractType = String(land.contractType || CERTIFIED_LAND)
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
    const record = await prepareSubmission(buildRecord)
    const { farmerLandId } = form
    if (farmerLandId) return updateLand({ ...record, farmerLandId })
    const refusesExistingCode = !isImported
    isImported = false
    try {
      await createLand({ record, refusesExistingCode })
    } catch (failure) {
      if (!(failure instanceof ExistingLandError)) throw failure
      await offerImport(failure.contractId)
    }
  }

  return { plots, isSaved, save }
}
