// Where an application for cooperation comes from, and how it is sent or withdrawn.
import { reactive, ref, watch } from 'vue'
import {
  addCooperationProtocol,
  cancelApplication,
  findCooperationProtocol,
  queryApplication,
  queryApplicationCooperationProtocol,
} from '@/api/grainBank'
import type { CooperationForm } from '@/api/grainBank'
import { getCompanyInfo } from '@/api/order'
import { useCommitment } from '@/composables/useCommitment'
import { navigateTo, redirectTo } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { toast } from '@/utils/feedback'
import { requireFound, optionalRecord, recordToShow, okRecord } from '@/utils/replies'
import { sameAmount } from '@/utils/sameAmount'
import { applicationFrom, canBeDried, emptyApplication, isSaved } from './cooperationForm'
import { theseDays } from './periods'
import { findApplication } from './protocols'

const place = '服务协议'
/** Among those that have ended, as refused ones have too. */
const REVOKED = 3

/** A person, or the enterprise that is signed in. */
async function applicant() {
  const user = useUserStore()
  if (user.hasCrop) {
    const { companyDTO: company, companyContactsInfoDTO: contact } = recordToShow(await getCompanyInfo()) ?? {}
    return {
      applyName: company?.companyName ?? '',
      partyaIdentity: company?.socialCreditCode ?? '',
      applyId: company?.id ?? '',
      partyaPhone: contact?.phone ?? '',
    }
  }
  const { realName = '', mobile = '', idCardNum = '', userId = '' } = await user.awaitUserInfo()
  return { applyName: realName, partyaPhone: mobile, partyaIdentity: idCardNum, applyId: userId }
}

const ALL = 0
/** Neither withdrawn nor refused. */
const IN_PROGRESS = 1

/** The newest applications, by which one whose answer was lost is found. */
async function newest(contractStatus: number) {
  const [applyDateStart, applyDateEnd] = theseDays()
  const query = { contractStatus, sortValue: { applyDate: 1 }, applyDateStart, applyDateEnd }
  return okRecord(await queryApplication({ page: { pageNo: 1, pageSize: 50 }, ...query })).list
}

export function useCooperation(id?: string) {
  async function load() {
    const detail = id ? requireFound(recordToShow(await findCooperationProtocol(id))) : undefined
    const form = reactive(detail ? applicationFrom(detail) : { ...emptyApplication(), ...(await applicant()) })
    watch(
      () => form.grainSub,
      (grain) => canBeDried(grain) || (form.check = form.check.filter((key) => key !== 'drying')),
      { immediate: true },
    )
    return { form, refusal: detail?.refusedReason && { reason: detail.refusedReason, time: detail.approvalTime } }
  }

  const submit = useCommitment({
    key: id ? 'changeCooperation' : 'applyForCooperation',
    action: id ? '修改申请' : '提交申请',
    resultPage: place,
    subjectId: () => id,
    send: (request: CooperationForm) => addCooperationProtocol(request),
    existing: async () => (id ? [] : (await newest(ALL)).map((one) => one.id)),
    findResult: async (request, before) => {
      if (id) {
        const now = okRecord(await findCooperationProtocol(id))
        return !!now && isSaved(now, request)
      }
      return (await newest(IN_PROGRESS)).some((one) => !before.includes(one.id) && sameAmount(one.planAmount, request.planAmount))
    },
    onSuccess: (_, { platformId }) => redirectTo('/pages-bank/cooperation/success', { id: platformId }),
    refresh: async (failure) => {
      if (!id || !failure || failure instanceof Error) return
      // The platform has begun to look at it, or it was withdrawn elsewhere.
      const page = { pageNo: 1, pageSize: 50 }
      const listed = await optionalRecord(queryApplicationCooperationProtocol({ page, contractStatus: '' }))
      const application = listed && findApplication(listed.list, id)
      isClosed.value = !!application && Number(application.contractStatus) !== 0
    },
  })

  /** Nothing can be changed any more. The form stays below the page that tells it, and shows what is stored. */
  const isClosed = ref(false)
  const revoke = useCommitment({
    key: 'revokeCooperation',
    action: '撤销申请',
    resultPage: place,
    subjectId: (application) => application.id,
    send: (application: { id: string }) => cancelApplication(application),
    findResult: async (application) => {
      const ended = okRecord(await queryApplicationCooperationProtocol({ page: { pageNo: 1, pageSize: 50 }, contractStatus: 4 })).list
      return Number(findApplication(ended, application.id)?.contractStatus) === REVOKED
    },
    onSuccess: () => {
      isClosed.value = true
      toast('撤销申请成功', 2500, 'success')
      return navigateTo('/pages-bank/cooperation/cancel-success')
    },
  })

  return { load, submit, revoke, isClosed }
}
