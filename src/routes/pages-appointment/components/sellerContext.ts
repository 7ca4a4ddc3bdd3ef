// The seller, depot and permit for which grain is booked. The page that opens the booking form stores them, and the form reads them.
import { getStorage, setStorage } from '@/device/storage'
import { navigateTo } from '@/navigation'

/** `normal`: within the seller's own limit; `ordinaryContract`: under a contract; the others use a green channel permit. */
export type AppointmentMode = 'normal' | 'ordinaryContract' | 'summerGreen' | 'dopraGreen' | 'autumnGreen' | 'agriGreen'

/** Quantities are texts from `formatQuantity`, or "--" (unknown) or "♾️" (unlimited). */
export interface AppointmentSeller {
  // `id` to `sendDate` are set only when an existing appointment is changed.
  id: string
  bookId: string
  userId: string
  cardNo: string
  status: string
  sendDate: string

  name: string
  realName: string
  phone: string
  partnersLicenseNum: string
  /** 2 means an enterprise. */
  farmerType: number
  companyRole: string
  isHadrell: string | number | boolean | null
  hadrellNumber: string
  consultantIdCardNum: string
  consultantName: string

  /** `seasonDeliveryCode` for display; "--" if missing. */
  code: string
  seasonDeliveryCode: string
  /** The year of the season. */
  grainCollectionTime: string
  /** Id of the depot's company. */
  companyId: string
  companyName: string
  /** The line below the seller's name, usually the depot's company and the season. */
  platform: string
  /** The registered grain variety. If present, the user can't choose another one. */
  variety: string

  grainType: string
  contractNo: string | null
  contractTitle: string
  contractAmount: string
  deliveredAmount: string

  /** Remaining amounts: `quota` for the seller's card, `available` under the contract, `returnRemainingTon` in the season. */
  quota: string | number
  quotaUnit: string
  available: string
  availableUnit: string
  returnRemainingTon: string | number
  greenQuota: string
  greenQuotaUnit: string
  /** 1: counts tonnes, 2: counts trips, otherwise: no limit of its own. */
  greenLimitType: number
  greenEffectiveStartTime: string
  greenEffectiveEndTime: string
}

export type Seller = Partial<AppointmentSeller>

export interface AppointmentDriver {
  id?: string | number
  phone: string
  name: string
  tonnage: string
}

export interface SellerContext {
  mode: AppointmentMode
  /** Set if an existing appointment is changed. Only its driver can be replaced. */
  submitType?: 'update'
  skipNormalQuotaCheck?: boolean
  drivers?: AppointmentDriver[]
  seller: Seller
}

const SELLER_CONTEXT_KEY = 'appointment_seller_context'

const grainTypes: Record<AppointmentMode, string> = {
  normal: '1',
  ordinaryContract: '1',
  summerGreen: '4',
  autumnGreen: '5',
  agriGreen: '8',
  dopraGreen: '9',
}

/** For example "Varrow哈尔滨公司 · 2026产季". */
export const formatCompanyAndSeason = (companyName: string, season: string): string =>
  [companyName, season && `${season}产季`].filter(Boolean).join(' · ')

/** Adds the fields that can be derived from the given ones. */
export function createSeller(mode: AppointmentMode, fields: Seller): Seller {
  const { name = '', companyName = '', grainCollectionTime = '', seasonDeliveryCode, quota = '0', quotaUnit = '吨' } = fields
  return {
    realName: name,
    code: seasonDeliveryCode || '--',
    platform: formatCompanyAndSeason(companyName, grainCollectionTime),
    quotaUnit,
    available: String(quota),
    availableUnit: quotaUnit,
    greenQuotaUnit: quotaUnit,
    grainType: grainTypes[mode],
    ...fields,
  }
}

export function openAppointmentForm({ seller, ...context }: SellerContext): Promise<unknown> {
  setStorage(SELLER_CONTEXT_KEY, { ...context, seller: createSeller(context.mode, seller) })
  return navigateTo('/pages-appointment/appointment', { mode: context.mode })
}

export function readSellerContext(): Partial<SellerContext> {
  const context = getStorage<unknown>(SELLER_CONTEXT_KEY)
  return typeof context === 'object' && context ? context : {}
}

// ---- the page that chooses a contract or permit before the form opens ----

const SELLER_CHOICE_KEY = 'appointment_contract_select_context'
const COMPANY_CHOICE_KEY = 'appointment_company_select_context'

/** Opens the choice of a contract for one seller: the user, or a seller whom an intermediary manages. */
export function openContractChoiceForSeller(source: 'grainSellerIndex' | 'intermediary', seller: Seller): Promise<unknown> {
  setStorage(SELLER_CHOICE_KEY, { source, seller: createSeller('dopraGreen', seller) })
  return navigateTo('/pages-appointment/selectContent', { launchMode: 'contractSelect' })
}

export function openContractChoiceForCompany(company: Seller): Promise<unknown> {
  setStorage(COMPANY_CHOICE_KEY, company)
  return navigateTo('/pages-appointment/selectContent', { source: 'company' })
}

export const readSelectContext = () =>
  ({
    seller: Object(getStorage<{ seller?: Seller }>(SELLER_CHOICE_KEY)).seller ?? {},
    company: Object(getStorage(COMPANY_CHOICE_KEY)),
  }) as { seller: Seller; company: Seller }

const modeAliases: Record<AppointmentMode, string[]> = {
  normal: ['1'],
  ordinaryContract: ['ordinary_contract'],
  summerGreen: ['2', 'green', 'summer_green', 'greenSeason'],
  dopraGreen: ['dopra_green'],
  autumnGreen: ['autumn_green'],
  agriGreen: ['3', 'agri', 'agri_green'],
}

/** Links and older records use other names for the modes. */
export function normalizeMode(value: unknown): AppointmentMode {
  const name = String(value ?? '').trim()
  const modes = Object.keys(modeAliases) as AppointmentMode[]
  return modes.find((mode) => mode === name || modeAliases[mode].includes(name)) ?? 'summerGreen'
}
