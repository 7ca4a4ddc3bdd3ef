import type { TruckRegistration } from '@/api/sellInfo'
import type { CardLine } from '@/components/CardItems.vue'

/** Creates the lines with the bank account that receives the payment for a load. */
export const createPayeeLines = (registration?: TruckRegistration): CardLine[] => [
  { name: '银行卡号', value: registration?.salePersonnelYhkh },
  { name: '开户行', value: registration?.salePersonnelYhkhOpenbank },
  { name: '开户名', value: registration?.salePersonnelYhkhUser },
]
