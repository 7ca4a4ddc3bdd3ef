// What sellers registered at a depot for a season, and how they may bring grain on it.
import type { GrainControlInit, SeasonEntry } from '@/api/grainControl'
import type { PageRoute } from '@/navigation'
import { add, sub } from '@/utils/decimal'
import { formatQuantity, toDecimal } from '@/utils/quantity'
import { toTrimmedText } from '@/utils/toTrimmedText'
import { bookable, buildAppointmentContracts, isGreenContract, usageOf } from './returnContracts'
import type { Usage } from './returnContracts'
import type { Seller } from './sellerContext'

type Entry = Partial<SeasonEntry>

export interface Season extends Usage {
  renderKey: string
  hasGreenPassConfig: boolean
  /** As the content choice and the form want to know them. */
  seller: Seller
}

/** The depot's company, under either of its names. */
export const depotOf = ({ companyId, platformId }: { companyId?: string; platformId?: string }) => companyId || platformId || ''

export const farmersOf = ({ plantingInfo }: GrainControlInit): Entry[] =>
  Array.isArray(plantingInfo?.farmerInfoList) ? plantingInfo.farmerInfoList : []

/** The seasons of one seller, by their code or the seller's identity number. */
export function farmersOfSeller(init: GrainControlInit, seller: Seller): Entry[] {
  const fits = (own?: string, theirs?: string) => !!toTrimmedText(own) && toTrimmedText(own) === toTrimmedText(theirs)
  return farmersOf(init).filter(
    ({ seasonDeliveryCode, partnersLicenseNum }) =>
      fits(seller.seasonDeliveryCode, seasonDeliveryCode) || fits(seller.partnersLicenseNum, partnersLicenseNum),
  )
}

/** What may still be brought in a season; nothing where no limit is known. */
export const seasonLeft = ({ recycleLimit, recycledTonnage }: Entry): string | undefined =>
  recycleLimit === undefined || recycleLimit === null
    ? undefined
    : formatQuantity(Math.max(0, bookable(sub(toDecimal(recycleLimit), toDecimal(recycledTonnage)))!))

export function formatSeason(entry: Entry, index: number): Season {
  const { seasonDeliveryCode: code = '', grainCollectionTime = '', companyName, farmerName, mobile } = entry
  const limit = toDecimal(entry.recycleLimit)
  const delivered = toDecimal(entry.recycledTonnage)
  const usage = usageOf(delivered, limit, toDecimal(seasonLeft(entry)))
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
      companyId: depotOf(entry),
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

/** Where someone belongs who isn't a seller with a registered season. */
export function otherEntry(init: GrainControlInit): PageRoute | undefined {
  const isConsultant = Number(init.plantingInfo?.isConsultant)
  if (isConsultant === 1) return '/pages-appointment/intermediary'
  const isRegistered = farmersOf(init).some(({ seasonDeliveryCode }) => toTrimmedText(seasonDeliveryCode))
  if (isConsultant !== 0 || isRegistered) return undefined
  return buildAppointmentContracts(init, Object).length ? '/pages-appointment/hasContract' : '/pages-appointment/noContract'
}

export interface SellerSeason extends Season {
  showGreenAction: boolean
  showContractAction: boolean
}

/** A seller's seasons, each with the ways that the contracts with its depot's company open. */
export function sellerSeasons(init: GrainControlInit): SellerSeason[] {
  const contracts = buildAppointmentContracts(init, ({ companyName, fastTrack }, kind) => ({
    kind,
    company: companyName?.trim(),
    isAgreement: kind === 'cooperationProtocols' || kind === 'loanProtocols',
    isGreen: isGreenContract({ fastTrack }, kind),
  }))
  const hasFarmInput = contracts.some(({ kind }) => kind === 'farmerOders')
  return farmersOf(init).map((entry, index) => {
    const season = formatSeason(entry, index)
    const company = entry.companyName?.trim()
    const own = contracts.filter((contract) => company && contract.company === company)
    const isGreen = season.hasGreenPassConfig || own.some((contract) => contract.isGreen && !contract.isAgreement)
    return {
      ...season,
      showGreenAction: isGreen || hasFarmInput,
      showContractAction: !isGreen && own.some(({ isAgreement }) => isAgreement),
    }
  })
}

export interface SellerInCare extends Season {
  /** Has something to bring through the green channel, as far as the season tells. */
  isGreen: boolean
}

/** An intermediary with the sellers in their care. Enterprises book for themselves. */
export function sellersInCare(init: GrainControlInit) {
  const { consultantName: name = '', consultantIdCardNum: idCardNum = '' } = init.plantingInfo ?? {}
  const entries = farmersOf(init).filter(({ farmerType }) => Number(farmerType) !== 2)
  const sellers = entries.map((entry, index): SellerInCare => {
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
