import { computed } from 'vue'
import { useQuery } from '@/navigation'
import { useFarmerStore } from '@/store/farmer.store'
import { seasonLabel } from '@/utils/seasonLabel'
import { sameId } from '@/utils/sameId'

/** Returns the season in the page's query. If the query has only the season's id, finds the label in the list of seasons. */
export function useSeason() {
  const { seasonId = '', label: labelFromQuery = '' } = useQuery()
  const farmer = useFarmerStore()
  if (seasonId && !labelFromQuery && !farmer.seasonsList.length) farmer.getSeasons().catch(() => undefined)
  const label = computed(() => {
    const season = farmer.seasonsList.find(({ id }) => sameId(id, seasonId))
    return labelFromQuery || (season ? seasonLabel(season) : '')
  })
  return { seasonId, label }
}
