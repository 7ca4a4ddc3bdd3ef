import { computed, reactive, shallowRef } from 'vue'
import type { Region } from '@/api/basics'
import { noRegion, fetchSubregions } from '@/api/common/regions'

export interface RegionLevel {
  entries: Region[]
  /** An empty region while none is chosen. */
  chosen: Region
}

/** The code or name of a region that is selected when the lists open. */
export type InitialRegion = string | number | null | undefined

/** Returns the regions of a level that belong to the parent region. For the top level (0), `parentCode` is empty. */
export type LoadRegions = (parentCode: string, level: number) => Promise<Region[]>

interface Options {
  load?: LoadRegions
  /** Choose the first region of every level automatically. Otherwise the next level is only loaded after the user's choice. */
  preselect?: boolean
}

/**
 * Linked lists of regions, such as province, city and district. Each level lists the regions within the one that is chosen above it. If a
 * region has no further levels, the last list is empty.
 */
export function useRegionLevels(levelCount: number, { load = fetchSubregions, preselect = true }: Options = {}) {
  const createState = (levels: RegionLevel[], initialRegions: InitialRegion[], loading = true) =>
    reactive({ levels, initialRegions, loading, error: undefined as unknown })
  const currentLists = shallowRef(createState([], [], false))

  async function loadLevels(levels: RegionLevel[], initialRegions: InitialRegion[]): Promise<void> {
    // Each call fills a new object, so a late response to an earlier call doesn't change the current lists.
    const state = (currentLists.value = createState(levels, initialRegions))
    try {
      while (state.levels.length < levelCount) {
        const level = state.levels.length
        const parentCode = state.levels.at(-1)?.chosen.code
        if (level && !parentCode) break
        const entries = await load(parentCode ?? '', level)
        const initialRegion = String(initialRegions[level] ?? '')
        const found = entries.find(({ code, name }) => code === initialRegion || name === initialRegion)
        state.levels.push({ entries, chosen: found ?? ((preselect && entries[0]) || noRegion) })
      }
    } catch (reason) {
      state.error = reason
    }
    state.loading = false
  }

  return {
    /** The levels that are loaded so far. */
    levels: computed(() => currentLists.value.levels),
    /** The chosen region of every level; an empty region if none is chosen. */
    chosen: computed(() => Array.from({ length: levelCount }, (_, level) => currentLists.value.levels[level]?.chosen ?? noRegion)),
    loading: computed(() => currentLists.value.loading),
    /** Why a level failed to load. */
    error: computed(() => currentLists.value.error),

    open: (initialRegions: InitialRegion[] = []) => loadLevels([], initialRegions),
    /** Continues with the level that failed to load. */
    retry: () => loadLevels([...currentLists.value.levels], currentLists.value.initialRegions),
    async choose(level: number, code: string): Promise<void> {
      const { levels } = currentLists.value
      const chosen = levels[level]?.entries.find((region) => region.code === code)
      if (chosen) await loadLevels([...levels.slice(0, level), { ...levels[level], chosen }], [])
    },
  }
}
