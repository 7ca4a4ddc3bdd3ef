import { computed } from 'vue'
import { useQuery } from '@/navigation'
import { useFarmerStore } from '@/store/farmer.store'
import { seasonLabel } from '@/utils/seasonLabel'
import { sameId } from '@/utils/sameId'

/** The season that a page was opened for. Links from menus only contain the season's id, so its label is looked up. */
export function useSeason() {
  const { seasonId = '', label: givenLabel = '' } = useQuery()
  const farmer = useFarmerStore()
  if (seasonId && !givenLabel && !farmer.seasonsList.length) farmer.getSeasons().catch(() => undefined)
  const label = computed(() => {
    const season = farmer.seasonsList.find(({ id }) => sameId(id, seasonId))
    return givenLabel || (season ? seasonLabel(season) : '')
  })
  return { seasonId, label }
}
