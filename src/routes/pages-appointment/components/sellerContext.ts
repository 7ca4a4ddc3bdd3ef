// For whom, on what right and to which depot grain is booked. Whoever opens the form writes it, and the form reads it.
import { getStorage, setStorage } from '@/device/storage'
import { navigateTo } from '@/navigation'

/** On the seller's own limit, under a contract, or on one of the green channel's rights. */
export type AppointmentMode = 'normal' | 'ordinaryContract' | 'summerGreen' | 'dopraGreen' | 'autumnGreen' | 'agriGreen'

/** Quantities are texts as `formatQuantity` writes them, or "--" and "♾️" where there is none. */
export interface AppointmentSeller {
  /** Of the appointment that is changed. */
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
  /** 2: an enterprise. */
  farmerType: number
  companyRole: string
  isHadrell: string | number | boolean | null
  hadrellNumber: string
  consultantIdCardNum: string
  consultantName: string

  /** The season delivery code as it is shown, and as it is sent. */
  code: string
  seasonDeliveryCode: string
  grainCollectionTime: string
  /** The depot's company, and the line under the seller's name. */
  companyId: string
  companyName: string
  platform: string
  /** Can't be chosen any more when it is given. */
  variety: string

  grainType: string
  contractNo: string | null
  contractTitle: string
  contractAmount: string
  deliveredAmount: string

  /** What the card shows, what the contract or limit still takes, and what the seller's own limit does. */
  quota: string | number
  quotaUnit: string
  available: string
  availableUnit: string
  returnRemainingTon: string | number
  greenQuota: string
  greenQuotaUnit: string
  /** 1 tonnes, 2 trips, otherwise without a limit of its own. */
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
  /** The appointment exists, and only its driver changes. */
  submitType?: 'update'
  skipNormalQuotaCheck?: boolean
  drivers?: AppointmentDriver[]
  seller: Seller
}

const KEY = 'appointment_seller_context'

const grainTypes: Record<AppointmentMode, string> = {
  normal: '1',
  ordinaryContract: '1',
  summerGreen: '4',
  autumnGreen: '5',
  agriGreen: '8',
  dopraGreen: '9',
}

/** "Varrow哈尔滨公司 · 2026产季" */
export const platformText = (companyName: string, season: string): string =>
  [companyName, season && `${season}产季`].filter(Boolean).join(' · ')

/** What a seller's fields say by themselves; whoever books gives only what differs. */
export function sellerOf(mode: AppointmentMode, fields: Seller): Seller {
  const { name = '', companyName = '', grainCollectionTime = '', seasonDeliveryCode, quota = '0', quotaUnit = '吨' } = fields
  return {
    realName: name,
    code: seasonDeliveryCode || '--',
    platform: platformText(companyName, grainCollectionTime),
    quotaUnit,
    available: String(quota),
    availableUnit: quotaUnit,
    greenQuotaUnit: quotaUnit,
    grainType: grainTypes[mode],
    ...fields,
  }
}

export function openAppointmentForm({ seller, ...context }: SellerContext): Promise<unknown> {
  setStorage(KEY, { ...context, seller: sellerOf(context.mode, seller) })
  return navigateTo('/pages-appointment/appointment', { mode: context.mode })
}

export function readSellerContext(): Partial<SellerContext> {
  const context = getStorage<unknown>(KEY)
  return typeof context === 'object' && context ? context : {}
}

// ---- the page that chooses a contract or right before the form opens ----

const CHOICE_SELLER = 'appointment_contract_select_context'
const CHOICE_COMPANY = 'appointment_company_select_context'

/** Opens the choice for one seller: the user, or a seller whom an intermediary looks after. */
export function chooseForSeller(source: 'grainSellerIndex' | 'intermediary', seller: Seller): Promise<unknown> {
  setStorage(CHOICE_SELLER, { source, seller: sellerOf('dopraGreen', seller) })
  return navigateTo('/pages-appointment/selectContent', { launchMode: 'contractSelect' })
}

export function chooseForCompany(company: Seller): Promise<unknown> {
  setStorage(CHOICE_COMPANY, company)
  return navigateTo('/pages-appointment/selectContent', { source: 'company' })
}

export const readSelectContext = () =>
  ({
    seller: Object(getStorage<{ seller?: Seller }>(CHOICE_SELLER)).seller ?? {},
    company: Object(getStorage(CHOICE_COMPANY)),
  }) as { seller: Seller; company: Seller }

const aliases: Record<AppointmentMode, string[]> = {
  normal: ['1'],
  ordinaryContract: ['ordinary_contract'],
  summerGreen: ['2', 'green', 'summer_green', 'greenSeason'],
  dopraGreen: ['dopra_green'],
  autumnGreen: ['autumn_green'],
  agriGreen: ['3', 'agri', 'agri_green'],
}

/** Links and older records call the modes by other names too. */
export function normalizeMode(value: unknown): AppointmentMode {
  const name = String(value ?? '').trim()
  const modes = Object.keys(aliases) as AppointmentMode[]
  return modes.find((mode) => mode === name || aliases[mode].includes(name)) ?? 'summerGreen'
}
