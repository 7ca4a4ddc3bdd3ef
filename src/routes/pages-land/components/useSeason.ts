import { computed } from 'vue'
import { useQuery } from '@/navigation'
import { useFarmerStore } from '@/store/farmer.store'
import { seasonLabel } from '@/utils/seasonLabel'
import { sameId } from '@/utils/sameId'

/** The season that a page was opened for. Who comes by a menu brings only its number; its name is looked up. */
export function useSeason() {
  const { seasonId = '', label: known = '' } = useQuery()
  const farmer = useFarmerStore()
  if (seasonId && !known && !farmer.seasonsList.length) farmer.getSeasons().catch(() => undefined)
  const label = computed(() => {
    const season = farmer.seasonsList.find(({ id }) => sameId(id, seasonId))
    return known || (season ? seasonLabel(season) : '')
  })
  return { seasonId, label }
}
