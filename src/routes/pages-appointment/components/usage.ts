import { completion, formatPercent } from './returnContracts'

/** How far a limit, a contract or a right is used up: tonnes or trips, and the completion that the bar beside them shows. */
export interface Usage {
  delivered: number
  limit: number
  remaining: number
  percent: number
  progress: string
}

export function usageOf(delivered: number, limit: number, remaining: number): Usage {
  const percent = completion(delivered, limit)
  return { delivered, limit, remaining, percent, progress: `${formatPercent(percent)}%` }
}
