// What the pages of one application share: why it was refused, and giving it up.
import { getApplyRecords, getCreditRecentlyAuditRecord, getFinLoanDetail, getLoanRecentlyAuditRecord, giveUpLoan } from '@/api/finance'
import type { ApplicationRecord } from '@/api/finance'
import { useCommitment } from '@/composables/useCommitment'
import { useFinanceCustomer } from '@/composables/useFinanceSession'
import { useLeaveAfter } from '@/composables/useLeaveAfter'
import { useLoad } from '@/composables/useLoad'
import { navigateBack, onShow, redirectTo, stack, usePage, useQuery } from '@/navigation'
import { agreed } from '@/utils/agreed'
import { Cancelled } from '@/utils/cancelled'
import { confirm } from '@/utils/feedback'
import { formatYuan } from '@/utils/format'
import { optionalRecord, rowsToShow, okRows } from '@/utils/replies'
import { parseJson } from '@/utils/parseJson'
import { sameId } from '@/utils/sameId'
import { presentationOf } from './states'
import type { Presentation } from './states'

const LIST = '/pages-finance/applist/index'

/**
 * The application that an outcome page was opened with. Anybody can write such an address: it
 * says which application it is, and the platform how that stands. One that ended otherwise has its own page.
 */
export function useApplication(outcome: Presentation['type']) {
  const named = parseJson<Partial<ApplicationRecord>>(useQuery().production, {})
  const title = usePage()?.title
  const { awaitCustomer } = useFinanceCustomer()
  const { result, error, load } = useLoad(async () => {
    const { customerId } = await awaitCustomer()
    const records = rowsToShow(await getApplyRecords(customerId, 1, 50, named.applyNo ?? '', '', ''))
    const application = records.find(({ id, busiType }) => sameId(id, named.id) && busiType === (named.busiType ?? busiType))
    if (!application) return undefined
    if (presentationOf(application)?.type !== outcome) {
      await redirectTo('/pages-finance/applist/record-tobereview', { production: application })
      throw new Cancelled()
    }
    const isLoan = application.busiType === 'LOAN'
    if (title && outcome !== 'bohui') title.value = isLoan ? '产品借款申请' : '产品授信申请'
    return { application, isLoan, steps: isLoan ? ['申请借款', '借款签约'] : ['授信申请', '授信签约'] }
  }, '没有找到该申请')
  // It may have been applied for anew on the page that lay on top.
  onShow(load)
  return { result, error, load }
}

/** The reviewers' last words, for which the platform has three places. Without them the way on is still there. */
export async function latestOpinion({ busiType, id }: Pick<ApplicationRecord, 'busiType' | 'id'>): Promise<string> {
  if (busiType !== 'LOAN') return (await optionalRecord(getCreditRecentlyAuditRecord(id)))?.finCreditAuditInfo?.auditIdea ?? ''
  const audit = await optionalRecord(getLoanRecentlyAuditRecord(id))
  return audit?.loanAuditOpinion || audit?.finCreditAuditInfo?.auditIdea || audit?.finLoanAuditList?.[0]?.auditIdea || ''
}

/** Gives up a loan application that has come back, after a question, and leads to the list of applications. */
export function useWithdrawal() {
  const leaveAfter = useLeaveAfter()
  const { awaitCustomer } = useFinanceCustomer()

  const toList = () => (stack.at(-2)?.route === LIST ? navigateBack() : redirectTo(LIST))

  const giveUp = useCommitment({
    key: 'giveUpLoan',
    action: '放弃申请',
    resultPage: '申请记录',
    subjectId: (id) => id,
    send: (id: string) => giveUpLoan(id),
    findResult: async (id) => {
      const { customerId } = await awaitCustomer()
      const givenUp = okRows(await getApplyRecords(customerId, 1, 50, '', 'NOTHING', 'GIVEUP'))
      return givenUp.some((record) => sameId(record.id, id))
    },
    onSuccess: () => leaveAfter('操作成功', 3000, toList),
  })

  return async function withdrawLoan({ id, applyAmount }: ApplicationRecord): Promise<void> {
    let capital = applyAmount
    const terms = await agreed({
      // It only says which one is given up: without an answer what was told last stands.
      ask: async () => {
        capital = (await optionalRecord(getFinLoanDetail(id)))?.capital || capital
        return { capital }
      },
      names: ({ capital }) => (capital ? formatYuan(capital) : ''),
      question: ({ capital }, changed) =>
        confirm({
          content: `${changed}放弃后需要重新申请。确定放弃这笔${capital ? formatYuan(capital) : ''}借款申请吗？`,
          confirmText: '放弃申请',
          careful: true,
        }),
    })
    if (terms) await giveUp(id)
  }
}
