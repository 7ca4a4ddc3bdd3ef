import { navigateTo } from '@/navigation'
import { SOON_DUE, stateFilters } from './planting'

/** Opens the list of applications, filtered by the status `title`, such as "已逾期". "审批状态" lists all. */
export function openRecords(title: string): Promise<void> {
  const auditStatus = title === SOON_DUE ? 'SUCCESS' : (stateFilters.find((filter) => filter.title === title)?.value ?? '')
  return navigateTo('/pages-finance/plantingLoan/applyRecord/index', { title, auditStatus, dueDay: title === SOON_DUE ? 10 : '' })
}
