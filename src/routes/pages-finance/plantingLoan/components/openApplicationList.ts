import { navigateTo } from '@/navigation'
import { SOON_DUE, stateFilters } from './planting'

/** Opens the list of applications, filtered by a status such as "已逾期". If no status has this name, the list shows all applications. */
export function openApplicationList(statusName: string): Promise<void> {
  const isSoonDue = statusName === SOON_DUE
  const auditStatus = isSoonDue ? 'SUCCESS' : (stateFilters.find(({ title }) => title === statusName)?.value ?? '')
  return navigateTo('/pages-finance/plantingLoan/applyRecord/index', { title: statusName, auditStatus, dueDay: isSoonDue ? 10 : '' })
}
