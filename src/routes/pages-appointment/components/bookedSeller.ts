// Whom the booking form is told to book for, once a contract or a special right has been chosen.
import type { SeasonEntry } from '@/api/grainControl'
import { formatQuantity } from '@/utils/quantity'
import { grainTypeOfKind } from './returnContracts'
import { identityOf, modeOfCard } from './contentCards'
import type { ContractCard, SpecialGreenCard } from './contentCards'
import { depotOf, seasonLeft } from './seasons'
import { platformText } from './sellerContext'
import type { Seller } from './sellerContext'
import { sameId } from '@/utils/sameId'

export interface Choice {
  /** The seller's season at the depot that the grain goes to, or whatever is known of the seller. */
  farmer: Partial<SeasonEntry>
  /** Whom the page before has named. */
  seller: Seller
  /** Where an enterprise books for itself. */
  company?: Seller
}

/** What a contract's depot has registered the seller for: each has a season, a code and a limit of its own. */
export function seasonAt(farmers: Partial<SeasonEntry>[], card: ContractCard): Partial<SeasonEntry> | undefined {
  const depot = depotOf(card)
  const own = depot ? farmers.filter((farmer) => depotOf(farmer) === depot) : farmers
  return own.find(({ seasonDeliveryCode: code }) => code && code === card.seasonDeliveryCode) ?? own[0]
}

/** The same seller, of whose season at a depot nothing is known. */
export const withoutSeason = ({ farmerName, mobile, partnersLicenseNum, licenseNum, isHadrell }: Partial<SeasonEntry>) => ({
  farmerName,
  mobile,
  partnersLicenseNum,
  licenseNum,
  isHadrell,
})

/** The page before knows the season that was tapped there, and no other. */
const knownAt = (depot: string, seller: Seller): Seller => (!depot || sameId(depot, seller.companyId) ? seller : {})

/** What holds for the seller's season at that depot. */
function seasonFacts(depot: string, { farmer, seller }: Pick<Choice, 'seller' | 'farmer'>): Seller {
  const known = knownAt(depot, seller)
  return {
    returnRemainingTon: seasonLeft(farmer) ?? known.returnRemainingTon,
    isHadrell: 'isHadrell' in known ? known.isHadrell : farmer.isHadrell,
    variety: known.variety || farmer.variety || '',
  }
}

export function contractSeller(card: ContractCard, choice: Choice): Seller {
  const { farmer, seller, company } = choice
  const { displayName, displayNo, quota } = card
  const name = company?.name || farmer.farmerName || card.customerName || displayName
  const depot = depotOf(card)
  // What an enterprise says of itself holds for its first depot, but for the season, which is the same everywhere.
  const first = company && (!depot || sameId(depot, company.companyId)) ? company : undefined
  const companyName = card.companyName || first?.companyName || displayName
  const grainCollectionTime = card.grainCollectionTime || farmer.grainCollectionTime || company?.grainCollectionTime || ''
  const season = seasonFacts(depot, choice)
  return {
    id: card.id,
    seasonDeliveryCode: card.seasonDeliveryCode || farmer.seasonDeliveryCode || first?.seasonDeliveryCode || '',
    contractNo: card.orderNo || '',
    contractTitle: displayName,
    name,
    realName: company?.realName || name,
    phone: company?.phone || farmer.mobile || '',
    partnersLicenseNum: company?.partnersLicenseNum || identityOf(farmer),
    platform: company ? platformText(companyName, grainCollectionTime) : displayNo === '--' ? displayName : displayNo,
    companyId: depot || first?.companyId || '',
    companyName,
    grainCollectionTime,
    ...season,
    // The right of farm inputs is open to any grain. Few contracts name their own.
    variety: card.typeKey === 'farmerOders' ? '' : card.grainCategoryName || season.variety,
    quota,
    available: formatQuantity(card.remaining),
    greenQuota: quota,
    greenLimitType: modeOfCard(card) === 'autumnGreen' ? 0 : 1,
    grainType: grainTypeOfKind[card.typeKey],
    farmerType: company ? 2 : 1,
    consultantIdCardNum: seller.consultantIdCardNum || '',
    consultantName: seller.consultantName || '',
    ...(company && {
      companyRole: company.companyRole || '企业客户',
      // Tonnes of farm-input right are no grain.
      ...(card.typeKey !== 'farmerOders' && {
        contractAmount: formatQuantity(card.limit),
        deliveredAmount: formatQuantity(card.delivered),
      }),
    }),
  }
}

export function specialGreenSeller(card: SpecialGreenCard, { seller, company }: Omit<Choice, 'farmer'>): Seller {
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
    partnersLicenseNum: company?.partnersLicenseNum || identityOf(farmer) || seller.partnersLicenseNum || '',
    platform: platformText(companyName, grainCollectionTime) || seller.platform || '',
    companyId: farmer.companyId || seller.companyId || company?.companyId || '',
    companyName,
    grainCollectionTime,
    ...seasonFacts(depotOf(farmer), { seller, farmer }),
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
