// Saves a land record with its photos and proofs, and then shows the plots of its contract.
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
import { draftSaved } from './landForm'
import type { LandForm } from './landForm'
import { accepted } from './landReply'
import type { AttachedProof } from './proofs'

const CREATED = '0000'

/** The land is known already, from another season or another record: its contract can be taken over. */
class KnownLand extends Error {
  constructor(readonly contractId: string) {
    super('This land code is known')
  }
}

/** Pictures have new ids with every upload, by which the same land would look like another one. */
type Papers = Pick<LandRecord, 'imageIds' | 'proofMaterialUsageIds'>

interface NewLand {
  record: Omit<LandRecord, keyof Papers>
  verify: boolean
}

type StoredRecord = LandRecord & { farmerLandId: string }

// prettier-ignore
const answers = [
  'villageCode', 'operationMode', 'operationDes', 'contractor', 'idCardNum', 'landContractManagementCode', 'totalArea', 'totalPlotCnt',
] as const

/** Whether a stored record is as it was sent. */
function readsAs(sent: StoredRecord, stored: LandDetail): boolean {
  const parts = (stored.proofMarterialUsages ?? []).map(({ id }) => String(id))
  return (
    answers.every((field) => String(stored[field] ?? '') === String(sent[field] ?? '')) &&
    String(stored.imageIds ?? []) === String(sent.imageIds) &&
    parts.length === sent.proofMaterialUsageIds.length &&
    sent.proofMaterialUsageIds.every((id) => parts.includes(String(id)))
  )
}

export function useLandSaving(form: LandForm, seasonId: string) {
  const isOnTop = useIsOnTop()
  /** Of the contract that was saved last; the farmer goes through them in a sheet. */
  const plots = ref<Plot[]>()
  /** The next save takes the known land as it is. */
  let imported = false

  const farmerId = async () => (await useUserStore().awaitUserInfo()).userId ?? ''

  /** Sets aside what is new. It counts from its paper once a record holds it, so a part nobody heard of is no loss. */
  async function takeParts(): Promise<string[]> {
    for (const usage of form.usages) {
      const { id, part, proofMaterialId = '', ...rest } = usage
      if (!id && !part) usage.part = accepted(await addProofMarterialUsage({ ...rest, proofMaterialId }))
    }
    return form.usages.flatMap(({ id, part }) => id ?? part ?? [])
  }

  async function recordToSend(): Promise<LandRecord> {
    const imageIds = await storePictures(form.pictures)
    const place = await toRegionFields(form.region)
    return {
      contractType: form.contractType,
      seasonId,
      farmerId: await farmerId(),
      provinceCode: place.provinceCode,
      cityCode: place.cityCode,
      districtCode: place.districtCode,
      streetCode: place.streetCode,
      villageCode: place.villageCode,
      village: place.villageName || form.village,
      operationMode: form.operationMode,
      operationDes: form.operationMode === OTHER_MODE ? form.operationDes : '',
      imageIds,
      idCardNum: form.idCardNum,
      contractor: form.contractor,
      landContractManagementCode: form.landContractManagementCode,
      totalArea: parseFloat(form.totalArea),
      totalPlotCnt: parseInt(form.totalPlotCnt, 10),
      proofMaterialUsageIds: await takeParts(),
    }
  }

  async function openPlots(): Promise<void> {
    await freed
    const reply = await getPlotInfo({ farmerId: await farmerId(), contractId: form.contractId, seasonId })
    // They are stored whole, so an empty list would take their place.
    plots.value = requireFound(isSuccess(reply) ? reply.data?.plotInfos : undefined, '获取列表失败')
  }

  const landList = async () => okRecord(await getLandInfo({ farmerId: await farmerId(), seasonId, contractor: '' }))?.landInfos ?? []

  /**
   * What was taken out goes on using its paper until it is deleted. Where that fails, the next save tries again; what is refused then
   * may be gone already, and keeps nobody from the plots.
   */
  async function free(removed: AttachedProof[]): Promise<void> {
    try {
      await Promise.all(
        removed.map(async ({ id, tried }) => {
          const reply = await deleteProofMarterialUsage(id!)
          if (!tried) accepted(reply)
        }),
      )
    } catch (cause) {
      form.removed = removed.map((usage) => ({ ...usage, tried: true }))
      throw new UserError('您去掉的证明材料还没有删除成功，请再点一次“下一步”', { cause })
    }
  }
  let freed: Promise<void> | undefined

  /** From now on it is changed, also when its plots don't come or the farmer has left. */
  function recorded<Ids extends Pick<LandForm, 'farmerLandId' | 'contractId'>>(ids: Ids): Ids {
    Object.assign(form, { farmerLandId: ids.farmerLandId, contractId: ids.contractId })
    freed = free(form.removed)
    freed.catch(logFailure)
    draftSaved(form)
    return ids
  }

  let papers: Papers
  const create = useCommitment({
    key: 'createLand',
    action: '保存土地信息',
    resultPage: '土地信息',
    async send({ record, verify }: NewLand) {
      const reply = await addLandInfoBySeason({ ...record, ...papers }, verify)
      const land = accepted(reply)
      // It is stored, and only the list tells as what: it is looked for there, like one whose answer was lost.
      if (!land) throw new Cancelled(true)
      if ((land.code || CREATED) !== CREATED) throw new KnownLand(land.contractId)
      recorded(land)
      return reply
    },
    accepts: isSuccess,
    existing: async () => (await landList()).map(({ id }) => id),
    async findResult({ record }, known: string[]) {
      const isNew = (await landList()).find(
        ({ id, contractType, contractor }) =>
          !known.includes(id) && String(contractType) === record.contractType && contractor === record.contractor,
      )
      if (!isNew) return undefined
      const { contractId } = requireFound(okRecord(await getLandInfoDetail(isNew.id)))
      return recorded({ farmerLandId: isNew.id, contractId })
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
      recorded({ farmerLandId: record.farmerLandId, contractId: accepted(reply) || form.contractId })
      return reply
    },
    accepts: isSuccess,
    async findResult(record) {
      const stored = requireFound(okRecord(await getLandInfoDetail(record.farmerLandId)))
      return readsAs(record, stored) && recorded({ farmerLandId: record.farmerLandId, contractId: stored.contractId })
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
    imported = true
    toast('导入成功', 2500, 'success')
  }

  async function save(): Promise<void> {
    const record = await withSpinner(recordToSend)
    const { farmerLandId } = form
    if (farmerLandId) return change({ ...record, farmerLandId })
    const verify = !imported
    imported = false
    const { imageIds, proofMaterialUsageIds, ...land } = record
    papers = { imageIds, proofMaterialUsageIds }
    try {
      await create({ record: land, verify })
    } catch (failure) {
      if (!(failure instanceof KnownLand)) throw failure
      await offerImport(failure.contractId)
    }
  }

  return { plots, save }
}
