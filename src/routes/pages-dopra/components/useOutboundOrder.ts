// One order to take grain out, with the trucks that its consignee sends.
import { computed, ref } from 'vue'
import { getDopraDictionary, getOutboundDrivers, getOutboundSummary } from '@/api/dopraOutbound'
import type { Consignee, DopraDictionaryEntry, OutboundDriver, OutboundSummary } from '@/api/dopraOutbound'
import { useLoad } from '@/composables/useLoad'
import { recordToShow } from '@/utils/replies'
import { UserError } from '@/utils/userError'
import { driverState } from './outbound'
import { usePlatformList } from './usePlatformList'

/** A phone that may sign, and whose it is. */
export interface Signer {
  phone: string
  name: string
}

const signersOf = (consignees?: Consignee[]): Signer[] =>
  (Array.isArray(consignees) ? consignees : [])
    .map(({ consigneePhone, phone, name = '' }) => ({ phone: consigneePhone || phone || '', name }))
    .filter(({ phone }) => phone)

/** At some places the consignee may choose how to sign; the entry has to be of the same kind as the place's id. */
const mayChoose = (ways: DopraDictionaryEntry[], siteId?: string | number) =>
  ways.some(({ key, value }) => siteId !== undefined && key === siteId && Number(value) === 0)

export function useOutboundOrder({ warehouseOrderConsigneeId = '', commandId = '' }: Record<string, string | undefined>) {
  const currentStatus = ref('')

  const summary = useLoad<OutboundSummary>(async () => {
    const order = recordToShow(await getOutboundSummary(warehouseOrderConsigneeId))
    if (!order) throw new UserError('没有查到这个出库单，请稍后再试')
    return order
  })
  const ways = useLoad(() => getDopraDictionary('consignee_outbound_confirm_way'))

  const drivers = usePlatformList<OutboundDriver>(() =>
    getOutboundDrivers({ warehouseOrderConsigneeId, commandId, inHouseStatus: currentStatus.value }),
  )
  const driverList = computed(() =>
    (drivers.result.value ?? []).filter((driver) => !currentStatus.value || driverState(driver).text === currentStatus.value),
  )

  /** Without an order there is nothing to ask about. */
  const refreshPageData = async () => {
    if (warehouseOrderConsigneeId) await Promise.all([summary.load(), drivers.load(), ways.load()])
  }

  return {
    warehouseOrderConsigneeId,
    commandId,
    summary,
    order: computed<OutboundSummary>(() => summary.result.value ?? {}),
    signers: computed(() => signersOf(summary.result.value?.consigneeDTOList)),
    drivers,
    driverList,
    currentStatus,
    ways,
    canSwitchConfirmMethod: computed(() => mayChoose(ways.result.value ?? [], summary.result.value?.siteId)),
    refreshPageData,
  }
}
