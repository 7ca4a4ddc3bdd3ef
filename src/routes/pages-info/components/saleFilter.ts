import type { SaleFilter } from '@/api/sellInfo'

export type SaleFilters = Required<
  Pick<SaleFilter, 'salePersonnelCph' | 'goodstypename' | 'companypurchaseplacename' | 'saleStartDate' | 'saleEndDate'>
>

export const createEmptyFilters = (): SaleFilters => ({
  salePersonnelCph: '',
  goodstypename: '',
  companypurchaseplacename: '',
  saleStartDate: '',
  saleEndDate: '',
})
