// What a price is asked for: the question, and until when it may be protected.
import type { Enquiry, ExpiryOption, OptionQuery } from '@/api/kestrova'
import { date } from '@/utils/format'

/** The attributes of the option go back as they came. */
export const enquiryOf = (
  query: OptionQuery,
  { underlyingCode, endDate, configCode, volumeVersion, optionPricingType, bsDirection, exchangeCode }: ExpiryOption,
  rest: Pick<Enquiry, 'subscribePrice' | 'subscribeAreaName' | 'subscribeType'>,
): Enquiry => ({
  ...query,
  ...rest,
  contract: underlyingCode,
  contractExpireDate: date(endDate),
  contractConfigCode: configCode,
  contractVolumeVersion: volumeVersion,
  optionPricingType,
  bsDirection,
  exchangeCode,
})
