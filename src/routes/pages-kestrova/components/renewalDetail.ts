import type { SubscribeDetail } from '@/api/kestrova'
import { navigateTo } from '@/navigation'

/** Opens what a renewal has come to: the locked price, the new subscription, or both. */
export function showRenewal({ isXqsj, isXqsg, lockNo, subscribeNo }: SubscribeDetail): void {
  if (Number(isXqsj) === 1) navigateTo('/pages-kestrova/renewal/detail', { lockNo })
  if (Number(isXqsg) === 1) navigateTo('/pages-kestrova/renewal/detail', { subscribeNo })
}
