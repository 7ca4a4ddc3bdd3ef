import type { SubscribeDetail } from '@/api/kestrova'
import { navigateTo } from '@/navigation'

/** Opens the detail pages of a renewal: the price lock of the old subscription, the new subscription, or both. */
export function openRenewalDetails({ isXqsj, isXqsg, lockNo, subscribeNo }: SubscribeDetail): void {
  if (Number(isXqsj) === 1) navigateTo('/pages-kestrova/renewal/detail', { lockNo })
  if (Number(isXqsg) === 1) navigateTo('/pages-kestrova/renewal/detail', { subscribeNo })
}
