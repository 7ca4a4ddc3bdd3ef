// Forgets everything that belongs to one account, wherever it is kept: on sign-out, and when another identity is taken.
import { removeStorage, storedKeys } from '@/device/storage'
import { forgetClosedPages } from '@/navigation'

const resets: (() => void)[] = []

/**
 * Adds what a store or a module remembers of the account:
 *   onResetAccount(() => useOrderStore().$reset())
 * Stored keys need no such line: they all go, except those that belong to the phone.
 */
export function onResetAccount(reset: () => void): void {
  resets.push(reset)
}

/** Settings of the phone, the last menus, where a sign-in that is under way leads to, and what has no answer yet. */
const staysOnPhone = /_permission$|^(launch_day|launcher-ready|loginMobile|menus|activityLogin|financeBaffle|farmingOrder|submissions)$/

export function resetAccount(): void {
  for (const reset of resets) reset()
  forgetClosedPages()
  for (const key of storedKeys()) {
    if (!staysOnPhone.test(key)) removeStorage(key)
  }
}
