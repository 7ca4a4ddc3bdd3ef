import type { Enquiry, ExpiryOption, OptionQuery } from '@/api/kestrova'
import { date } from '@/utils/format'

/** Creates the request for a quote. The fields of the expiry option are sent back unchanged. */
export const createEnquiry = (
  query: OptionQuery,
  { underlyingCode, endDate, configCode, volumeVersion, optionPricingType, bsDirection, exchangeCode }: ExpiryOption,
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
