// Whom the booking form is told to book for, once a contract or a special right has been chosen.
import type { PlantingEntry } from '@/api/grainControl'
import { formatQuantity, grainTypeOfKind } from './returnContracts'
import { identityOf, modeOfCard } from './contentCards'
import type { ContractCard, SpecialGreenCard } from './contentCards'
import type { Seller } from './selectContext'
import { platformText } from './sellerContext'

export interface Choice {
  /** The first season that the contracts belong to. */
  farmer: Partial<PlantingEntry>
  /** Whom the page before has named. */
  seller: Seller
  /** Where an enterprise books for itself. */
  company?: Seller
}

const isHadrell = ({ seller, farmer }: Choice) => ('isHadrell' in seller ? seller.isHadrell : farmer.isHadrell)

export function contractSeller(card: ContractCard, choice: Choice): Seller {
  const { farmer, seller, company } = choice
  const { displayName, displayNo, quota } = card
  const name = company?.name || farmer.farmerName || card.customerName || displayName
  const companyName = company?.companyName || card.companyName || displayName
  const grainCollectionTime = company?.grainCollectionTime || card.grainCollectionTime || ''
  return {
    id: card.id,
    code: displayNo,
    seasonDeliveryCode: company?.seasonDeliveryCode || card.seasonDeliveryCode || '',
    contractNo: card.orderNo || '',
    contractTitle: displayName,
    name,
    realName: company?.realName || name,
    phone: company?.phone || farmer.mobile || '',
    partnersLicenseNum: company?.partnersLicenseNum || identityOf(farmer),
    platform: company ? platformText(companyName, grainCollectionTime) : displayNo === '--' ? displayName : displayNo,
    companyId: company?.companyId || card.companyId || card.platformId || '',
    companyName,
    grainCollectionTime,
    variety: card.typeKey === 'farmerOders' ? '' : seller.variety || farmer.variety || '',
    isHadrell: isHadrell(choice),
    quota,
    available: formatQuantity(card.remaining),
    returnRemainingTon: seller.returnRemainingTon,
    greenQuota: quota,
    greenLimitType: modeOfCard(card) === 'autumnGreen' ? 0 : 1,
    grainType: grainTypeOfKind[card.typeKey],
    farmerType: company ? 2 : 1,
    consultantIdCardNum: seller.consultantIdCardNum || '',
    consultantName: seller.consultantName || '',
    ...(company && {
      companyRole: company.companyRole || '企业客户',
      // Tonnes of farm-input right are no grain.
      ...(card.typeKey !== 'farmerOders' && { contractAmount: formatQuantity(card.limit), deliveredAmount: formatQuantity(card.delivered) }),
    }),
  }
}

export function specialGreenSeller(card: SpecialGreenCard, choice: Choice): Seller {
  const { seller, company } = choice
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
    variety: seller.variety || farmer.variety || '',
    isHadrell: isHadrell({ ...choice, farmer }),
    quota: formatQuantity(card.remaining),
    quotaUnit: unit,
    returnRemainingTon: seller.returnRemainingTon,
    greenQuota: formatQuantity(card.remaining),
    greenLimitType: card.greenLimitType,
    farmerType: company ? 2 : Number(farmer.farmerType) || 1,
    consultantIdCardNum: seller.consultantIdCardNum || '',
    consultantName: seller.consultantName || '',
    greenEffectiveStartTime: card.startTime,
    greenEffectiveEndTime: card.endTime,
  }
}
