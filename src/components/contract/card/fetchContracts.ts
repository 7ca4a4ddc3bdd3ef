import { getSummerOrderList, getSystemDate, getTodayLastTradeTime } from '@/api/summerOrder'
import { normalizeContracts } from '@/flows/contractSign'
import { ignoreFailure } from '@/utils/cancelled'
import { date, readMoment } from '@/utils/format'
import { recordToShow } from '@/utils/replies'
import type { ContractListItem } from './contractCard'

/** Fetches all contracts of the seller. Adds the server's time and the end of today's trading to each. */
export async function fetchContracts(): Promise<ContractListItem[]> {
  const [orders, serverTime, lastTrade] = await Promise.all([
    getSummerOrderList(),
    getSystemDate(),
    getTodayLastTradeTime().catch(ignoreFailure),
  ])
  return normalizeContracts(recordToShow(orders)).map((contract) => ({
    ...contract,
    systemTime: serverTime.data.newDate,
    lastTradeTime: lastTrade?.data ?? undefined,
    deliveryDeadlineStr: date(contract.deliveryDeadline, 'YYYY.MM.DD'),
  }))
}

/** Converts a time of the server's clock to the phone's clock, which may be wrong. */
export const toPhoneTime = (moment: string, serverNow: string): number =>
  Date.now() + readMoment(moment).getTime() - readMoment(serverNow).getTime()
