/** Returns a season's name with its dates: "2025-2026产季（2025-10-01-2026-04-30）" */
export const seasonLabel = ({ startDate = '', endDate = '' }: { startDate?: string; endDate?: string }): string =>
  `${startDate.slice(0, 4)}-${endDate.slice(0, 4)}产季（${startDate}-${endDate}）`
