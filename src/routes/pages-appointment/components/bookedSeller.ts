// Creates the seller data for the booking form after the user has chosen a contract or a green channel permit.
import type { SeasonQuota } from '@/api/grainControl'
import { formatQuantity } from '@/utils/quantity'
import { grainTypeCodes } from './deliveryContracts'
import { getIdentityNumber, getCardMode } from './quotaCards'
import type { ContractCard, GreenPermitCard } from './quotaCards'
import { getDepotId, getRemainingTonnes } from './seasons'
import { formatCompanyAndSeason } from './sellerContext'
import type { Seller } from './sellerContext'
import { sameId } from '@/utils/sameId'

export interface SellerSources {
  /** The seller's season at the depot that receives the grain. Without such a season, only the seller's personal data. */
  season: Partial<SeasonQuota>
  /** The seller's data from the previous page. */
  seller: Seller
  /** The enterprise's data, if an enterprise is booking for itself. */
  company?: Seller
}

/** Finds the season for which the contract's depot has registered the seller. Each season has its own code and limit. */
export function findSeasonAtDepot(seasons: Partial<SeasonQuota>[], card: ContractCard): Partial<SeasonQuota> | undefined {
  const depotId = getDepotId(card)
  const seasonsAtDepot = depotId ? seasons.filter((season) => getDepotId(season) === depotId) : seasons
  return seasonsAtDepot.find(({ seasonDeliveryCode: code }) => code && code === card.seasonDeliveryCode) ?? seasonsAtDepot[0]
}

/** Keeps only the seller's personal data, for a depot at which the seller has no registered season. */
export const removeSeasonData = ({ farmerName, mobile, partnersLicenseNum, licenseNum, isHadrell }: Partial<SeasonQuota>) => ({
  farmerName,
  mobile,
  partnersLicenseNum,
  licenseNum,
  isHadrell,
})

/** Returns the previous page's seller data only if they belong to this depot, because limits differ between depots. */
const getSellerAtDepot = (depotId: string, seller: Seller): Seller => (!depotId || sameId(depotId, seller.companyId) ? seller : {})

/** The limit, certification and variety of the seller's season at a depot. */
function getSeasonFields(depotId: string, { season, seller }: Pick<SellerSources, 'seller' | 'season'>): Seller {
  const sellerAtDepot = getSellerAtDepot(depotId, seller)
  return {
    returnRemainingTon: getRemainingTonnes(season) ?? sellerAtDepot.returnRemainingTon,
    isHadrell: 'isHadrell' in sellerAtDepot ? sellerAtDepot.isHadrell : season.isHadrell,
    variety: sellerAtDepot.variety || season.variety || '',
  }
}

export function createContractSeller(card: ContractCard, sources: SellerSources): Seller {
  const { season, seller, company } = sources
  const { displayName, displayNo, quota } = card
  const name = company?.name || season.farmerName || card.customerName || displayName
  const depotId = getDepotId(card)
  // The depot and the season code in `company` belong to the enterprise's first depot, so don't use them for another depot.
  const companyAtDepot = company && (!depotId || sameId(depotId, company.companyId)) ? company : undefined
  const companyName = card.companyName || companyAtDepot?.companyName || displayName
  const grainCollectionTime = card.grainCollectionTime || season.grainCollectionTime || company?.grainCollectionTime || ''
  const seasonFields = getSeasonFields(depotId, sources)
  return {
    id: card.id,
    seasonDeliveryCode: card.seasonDeliveryCode || season.seasonDeliveryCode || companyAtDepot?.seasonDeliveryCode || '',
    contractNo: card.orderNo || '',
    contractTitle: displayName,
    name,
    realName: company?.realName || name,
    phone: company?.phone || season.mobile || '',
    partnersLicenseNum: company?.partnersLicenseNum || getIdentityNumber(season),
    platform: company ? formatCompanyAndSeason(companyName, grainCollectionTime) : displayNo === '--' ? displayName : displayNo,
    companyId: depotId || companyAtDepot?.companyId || '',
    companyName,
    grainCollectionTime,
    ...seasonFields,
    // A farm-input permit covers any grain. Few contracts specify a variety; for the others, the season's variety applies.
    variety: card.typeKey === 'farmerOders' ? '' : card.grainCategoryName || seasonFields.variety,
    quota,
    available: formatQuantity(card.remaining),
    greenQuota: quota,
    greenLimitType: getCardMode(card) === 'autumnGreen' ? 0 : 1,
    grainType: grainTypeCodes[card.typeKey],
    farmerType: company ? 2 : 1,
    consultantIdCardNum: seller.consultantIdCardNum || '',
    consultantName: seller.consultantName || '',
    ...(company && {
      companyRole: company.companyRole || '企业客户',
      // Leave out the amounts of a farm-input permit, because they aren't tonnes of grain.
      ...(card.typeKey !== 'farmerOders' && {
        contractAmount: formatQuantity(card.limit),
        deliveredAmount: formatQuantity(card.delivered),
      }),
    }),
  }
}

export function createPermitSeller(card: GreenPermitCard, { seller, company }: Omit<SellerSources, 'season'>): Seller {
  const { season, unit } = card
  const name = company?.name || company?.realName || season.farmerName || seller.name || '--'
  const companyName = season.companyName || seller.companyName || company?.companyName || ''
  const grainCollectionTime = season.grainCollectionTime || seller.grainCollectionTime || ''
  return {
    id: seller.id || '',
    code: seller.code || season.seasonDeliveryCode || '--',
    seasonDeliveryCode: season.seasonDeliveryCode || seller.seasonDeliveryCode || '',
    contractNo: card.contractNo,
    contractTitle: '特殊绿通',
    name,
    phone: company?.phone || season.mobile || seller.phone || '',
    partnersLicenseNum: company?.partnersLicenseNum || getIdentityNumber(season) || seller.partnersLicenseNum || '',
    platform: formatCompanyAndSeason(companyName, grainCollectionTime) || seller.platform || '',
    companyId: season.companyId || seller.companyId || company?.companyId || '',
    companyName,
    grainCollectionTime,
    ...getSeasonFields(getDepotId(season), { seller, season }),
    quota: formatQuantity(card.remaining),
    quotaUnit: unit,
    greenQuota: formatQuantity(card.remaining),
    greenLimitType: card.greenLimitType,
    farmerType: company ? 2 : Number(season.farmerType) || 1,
    consultantIdCardNum: seller.consultantIdCardNum || '',
    consultantName: seller.consultantName || '',
    greenEffectiveStartTime: card.startTime,
    greenEffectiveEndTime: card.endTime,
  }
}
