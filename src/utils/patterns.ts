// Patterns for number inputs. Not used yet: the current fields remove invalid characters instead of rejecting the input.

export const INTEGER = /^(0|-?[1-9]\d*)$/

/** For `replace`, not for `test`: it matches the characters that a positive integer can't contain. */
export const POSITIVE_INTEGER = /^0+|\D/g

export const NON_NEGATIVE_INTEGER = /^(0|[1-9]\d*)$/

export const POSITIVE_NUMBER_WITH_TWO_DECIMALS = /^(?!0+(\.0+)?$)\d+(\.\d{1,2})?$/

export const POSITIVE_PERCENTAGE_WITH_TWO_DECIMALS = /^(100(\.0{1,2})?|[1-9]\d?(\.\d{1,2})?|0\.([1-9]\d?|0[1-9]))$/
