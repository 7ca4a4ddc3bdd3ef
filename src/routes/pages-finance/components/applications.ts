// Functions for the pages about an application for a credit line or loan: load it, read the reviewers' opinion, and withdraw it.
import { getApplyRecords, getCreditRecentlyAuditRecord, getFinLoanDetail, getLoanRecentlyAuditRecord, giveUpLoan } from '@/api/finance'
import type { ApplicationRecord, LoanDetail } from '@/api/finance'
import { useCommitment } from '@/composables/useCommitment'
import { useFinanceCustomer } from '@/composables/useFinanceSession'
import { useLeaveAfterSuccess } from '@/composables/useLeaveAfterSuccess'
import { useLoad } from '@/composables/useLoad'
import { navigateBack, onShow, redirectTo, pageStack, usePage, useQuery } from '@/navigation'
import { confirmCurrentTerms } from '@/utils/confirmCurrentTerms'
import { Cancelled } from '@/utils/cancelled'
import { confirm } from '@/utils/feedback'
import { formatYuan } from '@/utils/format'
import { optionalRecord, pageRowsToShow, okPageRows } from '@/utils/replies'
import { parseJson } from '@/utils/parseJson'
import { sameId } from '@/utils/sameId'
import { UserError } from '@/utils/userError'
import { applyStatusDesc, getStatusView, RETURNED } from './states'
import type { StatusView } from './states'

const LIST_PAGE = '/pages-finance/applist/index'

/** Fetches the current record of an application. Undefined if it doesn't exist. */
export async function fetchApplication(
  customerId: string,
  { id, busiType, applyNo = '' }: Partial<ApplicationRecord>,
): Promise<ApplicationRecord | undefined> {
  const records = pageRowsToShow(await getApplyRecords(customerId, 1, 50, applyNo, '', ''))
  return records.find((record) => sameId(record.id, id) && record.busiType === (busiType ?? record.busiType))
}

/**
 * Loads the application for a page that shows one outcome, such as a refusal. Uses the link only to identify the application, because
 * anyone can write a link. If the application has another outcome, opens its status page instead.
 */
export function useApplication(outcome: StatusView['type']) {
  const applicationFromLink = parseJson<Partial<ApplicationRecord>>(useQuery().production, {})
  const title = usePage()?.title
  const { awaitCustomer } = useFinanceCustomer()
  const { result, error, load } = useLoad(async () => {
    const { customerId } = await awaitCustomer()
    const application = await fetchApplication(customerId, applicationFromLink)
    if (!application) return undefined
    if (getStatusView(application)?.type !== outcome) {
      await redirectTo('/pages-finance/applist/record-tobereview', { production: application })
      throw new Cancelled()
    }
    const isLoan = application.busiType === 'LOAN'
    if (title && outcome !== RETURNED) title.value = isLoan ? '产品借款申请' : '产品授信申请'
    return { application, isLoan, steps: isLoan ? ['申请借款', '借款签约'] : ['授信申请', '授信签约'] }
  }, '没有找到该申请')
  // The user may have applied again on another page.
  onShow(load)
  return { result, error, load }
}

/** Fetches the reviewers' latest opinion, which is in one of three fields. Returns an empty text if there is none. */
export async function fetchReviewOpinion({ busiType, id }: Pick<ApplicationRecord, 'busiType' | 'id'>): Promise<string> {
  if (busiType !== 'LOAN') return (await optionalRecord(getCreditRecentlyAuditRecord(id)))?.finCreditAuditInfo?.auditIdea ?? ''
  const audit = await optionalRecord(getLoanRecentlyAuditRecord(id))
  return audit?.loanAuditOpinion || audit?.finCreditAuditInfo?.auditIdea || audit?.finLoanAuditList?.[0]?.auditIdea || ''
}

/**
 * Returns the error text if the user can no longer correct or withdraw an application, because the lender has it again. Pages can show an
 * outdated status, so check the loan's current one.
 */
export function getNotReturnedError({ loanStatus: applyStatus }: Pick<LoanDetail, 'loanStatus'>): string | false {
  const application = { busiType: 'LOAN' as const, applyStatus }
  const isReturned = !applyStatus || getStatusView(application)?.type === RETURNED
  return !isReturned && `这笔借款申请现在是“${applyStatusDesc(application) || '审核中'}”，不能再修改或放弃`
}

/**
 * Withdraws a loan application that the lender sent back, after a confirmation. Then opens the list of applications. If the application is
 * under review again, calls `reload` instead.
 */
export function useApplicationWithdrawal(reload: () => unknown) {
  const leaveAfterSuccess = useLeaveAfterSuccess()
  const { awaitCustomer } = useFinanceCustomer()

  const openList = () => (pageStack.at(-2)?.route === LIST_PAGE ? navigateBack() : redirectTo(LIST_PAGE))

  const giveUp = useCommitment({
    key: 'giveUpLoan',
    action: '放弃申请',
    resultPageTitle: '申请记录',
    subjectId: (id) => id,
    send: (id: string) => giveUpLoan(id),
    findResult: async (id) => {
      const { customerId } = await awaitCustomer()
      const withdrawnLoans = okPageRows(await getApplyRecords(customerId, 1, 50, '', 'NOTHING', 'GIVEUP'))
      return withdrawnLoans.some((record) => sameId(record.id, id))
    },
    onSuccess: () => leaveAfterSuccess('操作成功', 3000, openList),
  })

  return async function withdrawLoan({ id, applyAmount }: ApplicationRecord): Promise<void> {
    let capital = applyAmount
    const terms = await confirmCurrentTerms({
      // If the request fails, the last known status and amount are enough: the dialog shows the amount only to identify the loan.
      fetchTerms: async () => {
        const loan = await optionalRecord(getFinLoanDetail(id))
        const errorText = loan && getNotReturnedError(loan)
        if (errorText) {
          reload()
          throw new UserError(errorText)
        }
        capital = loan?.capital || capital
        return { capital }
      },
      describe: ({ capital }) => (capital ? formatYuan(capital) : ''),
      askUser: ({ capital }, changeNotice) =>
        confirm({
          content: `${changeNotice}放弃后需要重新申请。确定放弃这笔${capital ? formatYuan(capital) : ''}借款申请吗？`,
          confirmText: '放弃申请',
          highlightCancel: true,
        }),
    })
    if (terms) await giveUp(id)
  }
}
