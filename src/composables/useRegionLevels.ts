import { computed, reactive, shallowRef } from 'vue'
import type { Region } from '@/api/basics'
import { noRegion, fetchSubregions } from '@/api/common/regions'

export interface RegionLevel {
  entries: Region[]
  /** An empty region while none is chosen. */
  chosen: Region
}

/** A region's code or its name. */
export type WantedRegion = string | number | null | undefined

/** The regions under one of the level above; those of the top level (0) without a code. */
export type LoadRegions = (code: string, level: number) => Promise<Region[]>

interface Options {
  load?: LoadRegions
  /** Choose the first place of every level, as wheels do; otherwise a level waits until one is chosen. */
  preselect?: boolean
}

/**
 * Linked regions, loaded from the top: each level lists what lies in the place chosen above it. Where a place has fewer
 * levels, the lists end with an empty one.
 */
export function useRegionLevels(depth: number, { load = fetchSubregions, preselect = true }: Options = {}) {
  const start = (levels: RegionLevel[], wanted: WantedRegion[], loading = true) =>
    reactive({ levels, wanted, loading, error: undefined as unknown })
  const current = shallowRef(start([], [], false))

  async function descend(levels: RegionLevel[], wanted: WantedRegion[]): Promise<void> {
    // Every choice fills levels of its own, so what an earlier one still waits for changes nothing.
    const own = (current.value = start(levels, wanted))
    try {
      while (own.levels.length < depth) {
        const level = own.levels.length
        const above = own.levels.at(-1)?.chosen.code
        if (level && !above) break
        const entries = await load(above ?? '', level)
        const want = String(wanted[level] ?? '')
        const found = entries.find(({ code, name }) => code === want || name === want)
        own.levels.push({ entries, chosen: found ?? ((preselect && entries[0]) || noRegion) })
      }
    } catch (reason) {
      own.error = reason
    }
    own.loading = false
  }

  return {
    /** As far as they are loaded. */
    levels: computed(() => current.value.levels),
    /** One for every level. */
    chosen: computed(() => Array.from({ length: depth }, (_, level) => current.value.levels[level]?.chosen ?? noRegion)),
    loading: computed(() => current.value.loading),
    /** Why a level didn't load. */
    error: computed(() => current.value.error),

    open: (wanted: WantedRegion[] = []) => descend([], wanted),
    /** Goes on where a level didn't load. */
    retry: () => descend([...current.value.levels], current.value.wanted),
    async choose(level: number, code: string): Promise<void> {
      const { levels } = current.value
      const chosen = levels[level]?.entries.find((region) => region.code === code)
      if (chosen) await descend([...levels.slice(0, level), { ...levels[level], chosen }], [])
    },
  }
}
