import { getSummerOrderList, getSystemDate, getTodayLastTradeTime } from '@/api/summerOrder'
import { contractsIn } from '@/flows/contractSign'
import { date, readMoment } from '@/utils/format'
import { recordToShow } from '@/utils/isOk'
import type { ListedContract } from './cardFace'

/** All contracts of the seller, each with the server's time and today's last trading time. */
export async function loadContracts(): Promise<ListedContract[]> {
  const times = Promise.all([getTodayLastTradeTime(), getSystemDate()]).catch(() => [])
  const orders = await getSummerOrderList()
  const [lastTrade, now] = await times
  const systemTime = now?.data?.newDate
  const lastTradeTime = lastTrade?.data ?? undefined
  recordToShow(orders)
  return contractsIn(orders).map((contract) => ({
    ...contract,
    systemTime,
    lastTradeTime,
    deliveryDeadlineStr: date(contract.deliveryDeadline, 'YYYY.MM.DD'),
  }))
}

/** A moment of the server's clock on the phone's own, which may go wrong. */
export const onPhoneClock = (moment: string, serverNow: string): number =>
  Date.now() + readMoment(moment).getTime() - readMoment(serverNow).getTime()
