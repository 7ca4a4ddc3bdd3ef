// Deletes all data of an account when the user signs out or switches to another identity.
import { removeStorage, storedKeys } from '@/device/storage'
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

/** `resetAccount` keeps these stored keys: phone settings, menus, the page to open after a sign-in, submissions without a response. */
const keysToKeep = /_permission$|^(launch_day|launcher-ready|loginMobile|menus|activityLogin|financeBaffle|farmingOrder|submissions)$/

export function resetAccount(): void {
  for (const reset of resetFunctions) reset()
  forgetClosedPages()
  for (const key of storedKeys()) {
    if (!keysToKeep.test(key)) removeStorage(key)
  }
}
