// The rules of choosing delivered loads, see `LoadChoice.vue`. Which group is locked follows from what is chosen, so it is
// right also after the list came anew in another order.

/** A delivered load, whatever its fields are called in the reply it came with. */
export interface SelectableLoad {
  code: string
  plate: string
  /** Tonnes. */
  pureWeight: number
  /** Yuan per kilogram. */
  price?: number | string
  /** Yuan. */
  penalty?: number
  date?: string
  /** Can be seen, not chosen. */
  held?: boolean
}

export interface LoadGroup<One extends SelectableLoad = SelectableLoad> {
  /** Depot and grain; no two groups have the same. */
  title: string
  note?: string
  loads: One[]
}

const holds = ({ loads }: LoadGroup, codes: string[]) => loads.some(({ code }) => codes.includes(code))

export const findSelectedGroup = <Group extends LoadGroup>(groups: Group[], chosen: string[]): Group | undefined =>
  chosen.length ? groups.find((group) => holds(group, chosen)) : undefined

/** What of a choice can still be chosen. */
export function keepSelectable(groups: LoadGroup[], chosen: string[]): string[] {
  const offered = new Set(findSelectedGroup(groups, chosen)?.loads.flatMap(({ code, held }) => (held ? [] : code)))
  return chosen.filter((code) => offered.has(code))
}

export function toggleLoad(groups: LoadGroup[], { code, held }: SelectableLoad, chosen: string[]): string[] {
  if (chosen.includes(code)) return chosen.filter((one) => one !== code)
  const locked = findSelectedGroup(groups, chosen)
  return held || (locked && !holds(locked, [code])) ? chosen : [...chosen, code]
}

/** All of a group, or none when all are chosen. */
export function toggleGroup(groups: LoadGroup[], group: LoadGroup, chosen: string[], takesOver = false): string[] {
  const locked = findSelectedGroup(groups, chosen)
  if (locked && locked !== group && !takesOver) return chosen
  const open = group.loads.filter(({ held }) => !held).map(({ code }) => code)
  return open.every((code) => chosen.includes(code)) ? [] : open
}
