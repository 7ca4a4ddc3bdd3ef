import { getStorage, setStorage } from '@/device/storage'

type Day = [year: number, month: number, date: number]

const LAUNCH_DAY_KEY = 'launch_day'
const toSortableNumber = ([year, month, date]: Day) => year * 10_000 + month * 100 + date

function today(): Day {
  const now = new Date()
  return [now.getFullYear(), now.getMonth() + 1, now.getDate()]
}

/** Returns true if the daily prompt hasn't been answered today; see `markLaunchPromptAnswered`. */
export async function firstLaunchVerify(): Promise<boolean> {
  const lastPrompt = getStorage<Day | ''>(LAUNCH_DAY_KEY)
  if (Array.isArray(lastPrompt)) return toSortableNumber(lastPrompt) < toSortableNumber(today())
  const [year, month, date] = today()
  setStorage(LAUNCH_DAY_KEY, [year, month, date - 1])
  return true
}

/** Remembers that the user has answered today's prompt, so that it isn't shown again today. */
export const markLaunchPromptAnswered = () => setStorage(LAUNCH_DAY_KEY, today())
