// The data of an account. It is deleted when the user signs out, or when another account signs in.
import { getStorage, removeStorage, setStorage, setStorageExpansion, storedKeys } from '@/device/storage'
import { forgetClosedPages } from '@/navigation'

const resetFunctions: (() => void)[] = []

/**
 * Registers a function that deletes the account's data in a store or module:
 *   onResetAccount(() => useOrderStore().$reset())
 * Values in localStorage need no such function: they are all removed, except the keys below.
 */
export function onResetAccount(reset: () => void): void {
  resetFunctions.push(reset)
}

/**
 * These stored keys don't belong to the account: phone settings, menus, the page to open after a sign-in, submissions without a response,
 * and the session, which the user store changes.
 */
const otherKeys =
  /_permission$|^(launch_day|launcher-ready|loginMobile|menus|activityLogin|financeBaffle|farmingOrder|submissions|token|authorizedToken|authorizedInfo|expireTime|externalUserTypeCode|actingAs)$/
/** `hideAccount` moves the account's values to this key, where guests don't see them. */
const HIDDEN_VALUES_KEY = 'hiddenValues'

const accountKeys = () => storedKeys().filter((key) => !otherKeys.test(key) && key !== HIDDEN_VALUES_KEY)

export function resetAccount(): void {
  for (const reset of resetFunctions) reset()
  forgetClosedPages()
  for (const key of [...accountKeys(), HIDDEN_VALUES_KEY]) removeStorage(key)
}

/** Hides the account's stored values until it signs in again. */
export function hideAccount(): void {
  forgetClosedPages()
  const values = Object.fromEntries(accountKeys().map((key) => [key, getStorage(key)]))
  Object.keys(values).forEach(removeStorage)
  setStorage(HIDDEN_VALUES_KEY, { ...getStorage<object>(HIDDEN_VALUES_KEY), ...values })
}

/** Restores the hidden values after the same account has signed in again. Values that were stored since then stay. */
export function restoreAccount(): void {
  const newerKeys = accountKeys()
  const hiddenValues = Object.entries(getStorage<object>(HIDDEN_VALUES_KEY))
  setStorageExpansion(Object.fromEntries(hiddenValues.filter(([key]) => !newerKeys.includes(key))))
  removeStorage(HIDDEN_VALUES_KEY)
}
