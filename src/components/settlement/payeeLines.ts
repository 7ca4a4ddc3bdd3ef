import type { TruckRegistration } from '@/api/sellInfo'
import type { CardLine } from '@/components/CardItems.vue'

/** Creates the lines with the bank account that receives the payment for a load. */
export const createPayeeLines = (card?: TruckRegistration): CardLine[] => [
  { name: '银行卡号', value: card?.salePersonnelYhkh },
  { name: '开户行', value: card?.salePersonnelYhkhOpenbank },
  { name: '开户名', value: card?.salePersonnelYhkhUser },
]
