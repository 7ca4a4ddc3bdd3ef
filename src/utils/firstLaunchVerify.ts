import { getStorage, setStorage } from '@/device/storage'

type Day = [year: number, month: number, date: number]

const KEY = 'launch_day'
const order = ([year, month, date]: Day) => year * 10_000 + month * 100 + date

function today(): Day {
  const now = new Date()
  return [now.getFullYear(), now.getMonth() + 1, now.getDate()]
}

/** Is it the first time today? It stays so until the prompt that asked for it calls `rememberLaunchPrompt`. */
export async function firstLaunchVerify(): Promise<boolean> {
  const last = getStorage<Day | ''>(KEY)
  if (Array.isArray(last)) return order(last) < order(today())
  const [year, month, date] = today()
  setStorage(KEY, [year, month, date - 1])
  return true
}

export const rememberLaunchPrompt = () => setStorage(KEY, today())
