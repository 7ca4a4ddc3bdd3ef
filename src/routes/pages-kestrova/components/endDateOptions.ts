import type { Enquiry, EndDateOption, EndDateQuery } from '@/api/kestrova'
import { date } from '@/utils/format'

/** Creates the request for a quote. Copies the fields of the selected expiry date unchanged, because the backend needs them. */
export const createEnquiry = (
  query: EndDateQuery,
  { underlyingCode, endDate, configCode, volumeVersion, optionPricingType, bsDirection, exchangeCode }: EndDateOption,
  priceTerms: Pick<Enquiry, 'subscribePrice' | 'subscribeAreaName' | 'subscribeType'>,
): Enquiry => ({
  ...query,
  ...priceTerms,
  contract: underlyingCode,
  contractExpireDate: date(endDate),
  contractConfigCode: configCode,
  contractVolumeVersion: volumeVersion,
  optionPricingType,
  bsDirection,
  exchangeCode,
})
