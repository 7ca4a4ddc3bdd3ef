// Creates the seller data for the booking form after the user has chosen a contract or a special permit.
import type { SeasonEntry } from '@/api/grainControl'
import { formatQuantity } from '@/utils/quantity'
import { grainTypeCodes } from './returnContracts'
import { getIdentityNumber, getCardMode } from './contentCards'
import type { ContractCard, SpecialGreenCard } from './contentCards'
import { getDepotId, getRemainingTonnes } from './seasons'
import { formatPlatform } from './sellerContext'
import type { Seller } from './sellerContext'
import { sameId } from '@/utils/sameId'

export interface SellerSources {
  /** The seller's season at the depot that receives the grain, or other data that is known about the seller. */
  farmer: Partial<SeasonEntry>
  /** The seller that the previous page passed on. */
  seller: Seller
  /** The enterprise's data, if an enterprise is booking for itself. */
  company?: Seller
}

/** Finds the season for which the contract's depot has registered the seller. Each season has its own code and limit. */
export function findSeasonAtDepot(farmers: Partial<SeasonEntry>[], card: ContractCard): Partial<SeasonEntry> | undefined {
  const depot = getDepotId(card)
  const seasonsAtDepot = depot ? farmers.filter((farmer) => getDepotId(farmer) === depot) : farmers
  return seasonsAtDepot.find(({ seasonDeliveryCode: code }) => code && code === card.seasonDeliveryCode) ?? seasonsAtDepot[0]
}

/** Removes the season's data, for a depot at which the seller has no registered season. */
export const removeSeasonData = ({ farmerName, mobile, partnersLicenseNum, licenseNum, isHadrell }: Partial<SeasonEntry>) => ({
  farmerName,
  mobile,
  partnersLicenseNum,
  licenseNum,
  isHadrell,
})

/** Returns the previous page's seller data only if they belong to this depot, because limits differ between depots. */
const getPassedSeller = (depot: string, seller: Seller): Seller => (!depot || sameId(depot, seller.companyId) ? seller : {})

/** The limit, certification and variety of the seller's season at a depot. */
function getSeasonFields(depot: string, { farmer, seller }: Pick<SellerSources, 'seller' | 'farmer'>): Seller {
  const passedSeller = getPassedSeller(depot, seller)
  return {
    returnRemainingTon: getRemainingTonnes(farmer) ?? passedSeller.returnRemainingTon,
    isHadrell: 'isHadrell' in passedSeller ? passedSeller.isHadrell : farmer.isHadrell,
    variety: passedSeller.variety || farmer.variety || '',
  }
}

export function createContractSeller(card: ContractCard, choice: SellerSources): Seller {
  const { farmer, seller, company } = choice
  const { displayName, displayNo, quota } = card
  const name = company?.name || farmer.farmerName || card.customerName || displayName
  const depot = getDepotId(card)
  // `company` has the data of the enterprise's first depot. For other depots, only its harvest season is correct.
  const companyAtDepot = company && (!depot || sameId(depot, company.companyId)) ? company : undefined
  const companyName = card.companyName || companyAtDepot?.companyName || displayName
  const grainCollectionTime = card.grainCollectionTime || farmer.grainCollectionTime || company?.grainCollectionTime || ''
  const seasonFields = getSeasonFields(depot, choice)
  return {
    id: card.id,
    seasonDeliveryCode: card.seasonDeliveryCode || farmer.seasonDeliveryCode || companyAtDepot?.seasonDeliveryCode || '',
    contractNo: card.orderNo || '',
    contractTitle: displayName,
    name,
    realName: company?.realName || name,
    phone: company?.phone || farmer.mobile || '',
    partnersLicenseNum: company?.partnersLicenseNum || getIdentityNumber(farmer),
    platform: company ? formatPlatform(companyName, grainCollectionTime) : displayNo === '--' ? displayName : displayNo,
    companyId: depot || companyAtDepot?.companyId || '',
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

export function createSpecialGreenSeller(card: SpecialGreenCard, { seller, company }: Omit<SellerSources, 'farmer'>): Seller {
  const { farmer, unit } = card
  const name = company?.name || company?.realName || farmer.farmerName || seller.name || '--'
  const companyName = farmer.companyName || seller.companyName || company?.companyName || ''
  const grainCollectionTime = farmer.grainCollectionTime || seller.grainCollectionTime || ''
  return {
    id: seller.id || '',
    code: seller.code || farmer.seasonDeliveryCode || '--',
    seasonDeliveryCode: farmer.seasonDeliveryCode || seller.seasonDeliveryCode || '',
    contractNo: card.contractNo,
    contractTitle: '特殊绿通',
    name,
    phone: company?.phone || farmer.mobile || seller.phone || '',
    partnersLicenseNum: company?.partnersLicenseNum || getIdentityNumber(farmer) || seller.partnersLicenseNum || '',
    platform: formatPlatform(companyName, grainCollectionTime) || seller.platform || '',
    companyId: farmer.companyId || seller.companyId || company?.companyId || '',
    companyName,
    grainCollectionTime,
    ...getSeasonFields(getDepotId(farmer), { seller, farmer }),
    quota: formatQuantity(card.remaining),
    quotaUnit: unit,
    greenQuota: formatQuantity(card.remaining),
    greenLimitType: card.greenLimitType,
    farmerType: company ? 2 : Number(farmer.farmerType) || 1,
    consultantIdCardNum: seller.consultantIdCardNum || '',
    consultantName: seller.consultantName || '',
    greenEffectiveStartTime: card.startTime,
    greenEffectiveEndTime: card.endTime,
  }
}
