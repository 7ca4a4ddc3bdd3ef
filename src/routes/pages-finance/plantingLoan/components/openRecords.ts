import { navigateTo } from '@/navigation'
import { SOON_DUE, stateFilters } from './planting'

/** The records of one state, by its name on the screen; "审批状态" opens all of them. */
export function openRecords(title: string): Promise<void> {
  const auditStatus = title === SOON_DUE ? 'SUCCESS' : (stateFilters.find((filter) => filter.title === title)?.value ?? '')
  return navigateTo('/pages-finance/plantingLoan/applyRecord/index', { title, auditStatus, dueDay: title === SOON_DUE ? 10 : '' })
}
