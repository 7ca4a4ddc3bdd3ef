// The seasons for which depots have registered sellers, and the kinds of bookings that each season allows.
import type { SellerQuotas, SeasonQuota } from '@/api/grainControl'
import type { PageRoute } from '@/navigation'
import { add, sub } from '@/utils/decimal'
import { formatQuantity, toDecimal } from '@/utils/quantity'
import { toTrimmedText } from '@/utils/toTrimmedText'
import { toBookableTonnes, buildAppointmentContracts, isGreenContract, createUsage } from './deliveryContracts'
import type { Usage } from './deliveryContracts'
import type { Seller } from './sellerContext'

export interface Season extends Usage {
  renderKey: string
  hasGreenPassConfig: boolean
  /** Passed to the next page: the booking form, or the page on which the user chooses a contract. */
  seller: Seller
}

/** The id of the depot's company, for which the backend uses two field names. */
export const getDepotId = ({ companyId, platformId }: { companyId?: string; platformId?: string }) => companyId || platformId || ''

export const getSeasonQuotas = ({ plantingInfo }: SellerQuotas): Partial<SeasonQuota>[] =>
  Array.isArray(plantingInfo?.farmerInfoList) ? plantingInfo.farmerInfoList : []

/** Finds the seasons of one seller by season code or identity number. */
export function findSeasonQuotas(sellerData: SellerQuotas, seller: Seller): Partial<SeasonQuota>[] {
  const isSameCode = (sellerValue?: string, entryValue?: string) =>
    !!toTrimmedText(sellerValue) && toTrimmedText(sellerValue) === toTrimmedText(entryValue)
  return getSeasonQuotas(sellerData).filter(
    ({ seasonDeliveryCode, partnersLicenseNum }) =>
      isSameCode(seller.seasonDeliveryCode, seasonDeliveryCode) || isSameCode(seller.partnersLicenseNum, partnersLicenseNum),
  )
}

/** Tonnes that can still be delivered in a season; undefined if the limit is unknown. */
export const getRemainingTonnes = ({ recycleLimit, recycledTonnage }: Partial<SeasonQuota>): string | undefined =>
  recycleLimit === undefined || recycleLimit === null
    ? undefined
    : formatQuantity(Math.max(0, toBookableTonnes(sub(toDecimal(recycleLimit), toDecimal(recycledTonnage)))!))

export function formatSeason(entry: Partial<SeasonQuota>, index: number): Season {
  const { seasonDeliveryCode: code = '', grainCollectionTime = '', companyName, farmerName, mobile } = entry
  const limit = toDecimal(entry.recycleLimit)
  const delivered = toDecimal(entry.recycledTonnage)
  const usage = createUsage(delivered, limit, toDecimal(getRemainingTonnes(entry)))
  return {
    ...usage,
    renderKey: code || `season-code-missing-${index}`,
    hasGreenPassConfig: Number(entry.hasGreenPassConfig) === 1,
    seller: {
      code: code || '--',
      seasonDeliveryCode: code || '',
      contractNo: '',
      name: farmerName || '--',
      phone: mobile || '',
      partnersLicenseNum: entry.partnersLicenseNum || '',
      companyId: getDepotId(entry),
      companyName: companyName || 'Lunmere平台',
      grainCollectionTime: grainCollectionTime || '',
      platform: `${companyName || 'Lunmere平台'} · ${grainCollectionTime || '--'}产季`,
      variety: toTrimmedText(entry.variety),
      isHadrell: Number(entry.isHadrell) === 1,
      quota: formatQuantity(usage.remaining),
      available: formatQuantity(usage.remaining),
      returnRemainingTon: formatQuantity(usage.remaining),
      greenQuota: formatQuantity(entry.remainingGreenLimit),
      greenLimitType: Number(entry.greenLimitType) || 0,
    },
  }
}

/** The start page for intermediaries and for sellers without a registered season; undefined for all other users. */
export function findSpecialStartPage(sellerData: SellerQuotas): PageRoute | undefined {
  const isConsultant = Number(sellerData.plantingInfo?.isConsultant)
  if (isConsultant === 1) return '/pages-appointment/intermediary'
  const isRegistered = getSeasonQuotas(sellerData).some(({ seasonDeliveryCode }) => toTrimmedText(seasonDeliveryCode))
  if (isConsultant !== 0 || isRegistered) return undefined
  return buildAppointmentContracts(sellerData, Object).length ? '/pages-appointment/hasContract' : '/pages-appointment/noContract'
}

export interface SellerSeason extends Season {
  showGreenAction: boolean
  showContractAction: boolean
}

/** A seller's seasons. The contracts with the depot's company decide which kinds of booking each season offers. */
export function getSellerSeasons(sellerData: SellerQuotas): SellerSeason[] {
  const contracts = buildAppointmentContracts(sellerData, ({ companyName, fastTrack }, kind) => ({
    kind,
    company: companyName?.trim(),
    isAgreement: kind === 'cooperationProtocols' || kind === 'loanProtocols',
    isGreen: isGreenContract({ fastTrack }, kind),
  }))
  const hasFarmInput = contracts.some(({ kind }) => kind === 'farmerOders')
  return getSeasonQuotas(sellerData).map((entry, index) => {
    const season = formatSeason(entry, index)
    const company = entry.companyName?.trim()
    const ownContracts = contracts.filter((contract) => company && contract.company === company)
    const isGreen = season.hasGreenPassConfig || ownContracts.some((contract) => contract.isGreen && !contract.isAgreement)
    return {
      ...season,
      showGreenAction: isGreen || hasFarmInput,
      showContractAction: !isGreen && ownContracts.some(({ isAgreement }) => isAgreement),
    }
  })
}

export interface ManagedSeller extends Season {
  /** Whether the season's data show that the seller can use the green channel. */
  isGreen: boolean
}

/** An intermediary with the sellers that they manage. Enterprises aren't included, as they book for themselves. */
export function getManagedSellers(sellerData: SellerQuotas) {
  const { consultantName: name = '', consultantIdCardNum: idCardNum = '' } = sellerData.plantingInfo ?? {}
  const entries = getSeasonQuotas(sellerData).filter(({ farmerType }) => Number(farmerType) !== 2)
  const sellers = entries.map((entry, index): ManagedSeller => {
    const season = formatSeason(entry, index)
    return {
      ...season,
      isGreen: Number(entry.hasContract) === 1 || toDecimal(entry.remainingGreenLimit) > 0,
      seller: {
        ...season.seller,
        id: season.renderKey,
        greenQuotaUnit: season.seller.greenLimitType === 2 ? '次' : '吨',
        consultantIdCardNum: idCardNum || '',
        consultantName: name || '--',
      },
    }
  })
  return {
    name: name || '--',
    sellers,
    totalDelivered: add(0, ...sellers.map(({ delivered }) => delivered)),
    totalAvailable: add(0, ...sellers.map(({ remaining }) => remaining)),
  }
}
