// Patterns for numbers that are typed. None is asked for yet: the fields of today clean what is typed.

export const INTEGER = /^(0|-?[1-9]\d*)$/

/** For cleaning, not for testing: it fits all that has no place in a whole number above zero. */
export const POSITIVE_INTEGER = /^0+|\D/g

export const NON_NEGATIVE_INTEGER = /^(0|[1-9]\d*)$/

export const POSITIVE_NUMBER_WITH_TWO_DECIMALS = /^(?!0+(\.0+)?$)\d+(\.\d{1,2})?$/

/** Up to 100. */
export const POSITIVE_PERCENTAGE_WITH_TWO_DECIMALS = /^(100(\.0{1,2})?|[1-9]\d?(\.\d{1,2})?|0\.([1-9]\d?|0[1-9]))$/
