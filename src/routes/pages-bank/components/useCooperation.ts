// Loads, submits and withdraws an application for a cooperation agreement.
import { reactive, ref, watch } from 'vue'
import {
  addCooperationProtocol,
  cancelApplication,
  findCooperationProtocol,
  queryApplication,
  queryApplicationCooperationProtocol,
} from '@/api/grainBank'
import type { CooperationAgreementForm } from '@/api/grainBank'
import { getCompanyInfo } from '@/api/order'
import { useCommitment } from '@/composables/useCommitment'
import { navigateTo, redirectTo } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { toast } from '@/utils/feedback'
import { requireFound, optionalRecord, recordToShow, okRecord } from '@/utils/replies'
import { sameAmount } from '@/utils/sameAmount'
import { toApplication, canBeDried, createEmptyApplication, isSaved } from './cooperationForm'
import { getRecentDateRange } from './periods'
import { findApplication } from './protocols'

const RESULT_PAGE_TITLE = '服务协议'
/** The `contractStatus` of a withdrawn application. */
const WITHDRAWN = 3

/** The applicant is the enterprise if the user is signed in for one, otherwise the user. */
async function fetchApplicant() {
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

const ALL_APPLICATIONS = 0
/** Value of the filter `contractStatus` for applications that were neither withdrawn nor refused. */
const IN_PROGRESS = 1

/** Fetches the newest applications, to check whether the backend has received an application whose response was lost. */
async function fetchNewestApplications(contractStatus: number) {
  const [applyDateStart, applyDateEnd] = getRecentDateRange()
  const query = { contractStatus, sortValue: { applyDate: 1 }, applyDateStart, applyDateEnd }
  return okRecord(await queryApplication({ page: { pageNo: 1, pageSize: 50 }, ...query })).list
}

export function useCooperation(id?: string) {
  async function load() {
    const detail = id ? requireFound(recordToShow(await findCooperationProtocol(id))) : undefined
    const form = reactive(detail ? toApplication(detail) : { ...createEmptyApplication(), ...(await fetchApplicant()) })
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
    resultPageTitle: RESULT_PAGE_TITLE,
    subjectId: () => id,
    send: (request: CooperationAgreementForm) => addCooperationProtocol(request),
    fetchExisting: async () => (id ? [] : (await fetchNewestApplications(ALL_APPLICATIONS)).map((application) => application.id)),
    findResult: async (request, existingIds) => {
      if (id) {
        const savedApplication = okRecord(await findCooperationProtocol(id))
        return !!savedApplication && isSaved(savedApplication, request)
      }
      return (await fetchNewestApplications(IN_PROGRESS)).some(
        (application) => !existingIds.includes(application.id) && sameAmount(application.planAmount, request.planAmount),
      )
    },
    onSuccess: (_, { platformId }) => redirectTo('/pages-bank/cooperation/success', { id: platformId }),
    refresh: async (failure) => {
      if (!id || !failure || failure instanceof Error) return
      // The backend may have refused the change because the application is being processed or was withdrawn, so check its status.
      const page = { pageNo: 1, pageSize: 50 }
      const protocolList = await optionalRecord(queryApplicationCooperationProtocol({ page, contractStatus: '' }))
      const application = protocolList && findApplication(protocolList.list, id)
      isApplicationClosed.value = !!application && Number(application.contractStatus) !== 0
    },
  })

  /** Whether the application can no longer be changed. The page then becomes read-only and shows the stored data. */
  const isApplicationClosed = ref(false)
  const withdraw = useCommitment({
    key: 'revokeCooperation',
    action: '撤销申请',
    resultPageTitle: RESULT_PAGE_TITLE,
    subjectId: (application) => application.id,
    send: (application: { id: string }) => cancelApplication(application),
    findResult: async (application) => {
      const endedProtocols = okRecord(
        await queryApplicationCooperationProtocol({ page: { pageNo: 1, pageSize: 50 }, contractStatus: 4 }),
      ).list
      return Number(findApplication(endedProtocols, application.id)?.contractStatus) === WITHDRAWN
    },
    onSuccess: () => {
      isApplicationClosed.value = true
      toast('撤销申请成功', 2500, 'success')
      return navigateTo('/pages-bank/cooperation/cancel-success')
    },
  })

  return { load, submit, withdraw, isApplicationClosed }
}
