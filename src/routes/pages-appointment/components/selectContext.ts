// Whose contracts and rights the content choice shows. The entries write it, the choice reads it.
import { getStorage, setStorage } from '@/device/storage'
import { navigateTo } from '@/navigation'
import { sellerOf } from './sellerContext'
import type { AppointmentSeller } from './sellerContext'

export type Seller = Partial<AppointmentSeller>

const SELLER = 'appointment_contract_select_context'
const COMPANY = 'appointment_company_select_context'

/** For one seller: themselves, or one whom an intermediary looks after. */
export function chooseForSeller(source: 'grainSellerIndex' | 'intermediary', seller: Seller): Promise<unknown> {
  setStorage(SELLER, { source, seller: sellerOf('dopraGreen', seller) })
  return navigateTo('/pages-appointment/selectContent', { launchMode: 'contractSelect' })
}

export function chooseForCompany(company: Seller): Promise<unknown> {
  setStorage(COMPANY, company)
  return navigateTo('/pages-appointment/selectContent', { source: 'company' })
}

export const readSelectContext = () =>
  ({
    seller: Object(getStorage<{ seller?: Seller }>(SELLER)).seller ?? {},
    company: Object(getStorage(COMPANY)),
  }) as { seller: Seller; company: Seller }
