import type { SaleFilter } from '@/api/sellInfo'

export type SaleFilters = Required<
  Pick<SaleFilter, 'salePersonnelCph' | 'goodstypename' | 'companypurchaseplacename' | 'saleStartDate' | 'saleEndDate'>
>

export const noFilter = (): SaleFilters => ({
  salePersonnelCph: '',
  goodstypename: '',
  companypurchaseplacename: '',
  saleStartDate: '',
  saleEndDate: '',
})
