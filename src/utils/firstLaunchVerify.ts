import { getStorage, setStorage } from '@/device/storage'

type Day = [year: number, month: number, date: number]

const KEY = 'launch_day'
const order = ([year, month, date]: Day) => year * 10_000 + month * 100 + date

/** Is it the first time today? It stays so until the prompt that asked for it writes today's date. */
export async function firstLaunchVerify(): Promise<boolean> {
  const now = new Date()
  const today: Day = [now.getFullYear(), now.getMonth() + 1, now.getDate()]
  const last = getStorage<Day | ''>(KEY)
  if (Array.isArray(last)) return order(last) < order(today)
  setStorage(KEY, [today[0], today[1], today[2] - 1])
  return true
}
