// Loads an outbound order, and the trucks that its consignee (the receiver of the grain) sends.
import { computed, ref } from 'vue'
import { getDopraDictionary, getOutboundDrivers, getOutboundSummary } from '@/api/dopraOutbound'
import type { Consignee, DopraDictionaryEntry, OutboundDriver, OutboundSummary } from '@/api/dopraOutbound'
import { useLoad } from '@/composables/useLoad'
import { recordToShow } from '@/utils/replies'
import { UserError } from '@/utils/userError'
import { getDriverState } from './outbound'
import { usePlatformList } from './usePlatformList'

/** A person who may sign for the fetched grain. The signing service identifies people by their phone number. */
export interface Signer {
  phone: string
  name: string
}

const toSigners = (consignees?: Consignee[]): Signer[] =>
  (Array.isArray(consignees) ? consignees : [])
    .map(({ consigneePhone, phone, name = '' }) => ({ phone: consigneePhone || phone || '', name }))
    .filter(({ phone }) => phone)

/** Whether the depot lets the consignee switch the signing method. `siteId` must have the type of `key`, text or number. */
const allowsSwitch = (confirmMethods: DopraDictionaryEntry[], siteId?: string | number) =>
  confirmMethods.some(({ key, value }) => siteId !== undefined && key === siteId && Number(value) === 0)

export function useOutboundOrder({ warehouseOrderConsigneeId = '', commandId = '' }: Record<string, string | undefined>) {
  const currentStatus = ref('')

  const orderSummary = useLoad<OutboundSummary>(async () => {
    const order = recordToShow(await getOutboundSummary(warehouseOrderConsigneeId))
    if (!order) throw new UserError('没有查到这个出库单，请稍后再试')
    return order
  })
  const confirmMethods = useLoad(() => getDopraDictionary('consignee_outbound_confirm_way'))

  const drivers = usePlatformList<OutboundDriver>(() =>
    getOutboundDrivers({ warehouseOrderConsigneeId, commandId, inHouseStatus: currentStatus.value }),
  )
  const driverList = computed(() =>
    (drivers.result.value ?? []).filter((driver) => !currentStatus.value || getDriverState(driver).text === currentStatus.value),
  )

  /** Does nothing if the page was opened without an order. */
  const refreshPageData = async () => {
    if (warehouseOrderConsigneeId) await Promise.all([orderSummary.load(), drivers.load(), confirmMethods.load()])
  }

  return {
    warehouseOrderConsigneeId,
    commandId,
    orderSummary,
    order: computed<OutboundSummary>(() => orderSummary.result.value ?? {}),
    signers: computed(() => toSigners(orderSummary.result.value?.consigneeDTOList)),
    drivers,
    driverList,
    currentStatus,
    confirmMethods,
    canSwitchConfirmMethod: computed(() => allowsSwitch(confirmMethods.result.value ?? [], orderSummary.result.value?.siteId)),
    refreshPageData,
  }
}
