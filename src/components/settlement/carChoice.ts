// The rules of choosing delivered loads, see `CarChoice.vue`. Which group is locked follows from what is chosen, so it is
// right also after the list came anew in another order.

/** A delivered load, whatever its fields are called in the reply it came with. */
export interface ChoiceLoad {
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

export interface ChoiceGroup<One extends ChoiceLoad = ChoiceLoad> {
  /** Depot and grain; no two groups have the same. */
  title: string
  note?: string
  loads: One[]
}

const holds = ({ loads }: ChoiceGroup, codes: string[]) => loads.some(({ code }) => codes.includes(code))

export const lockedGroup = <Group extends ChoiceGroup>(groups: Group[], chosen: string[]): Group | undefined =>
  chosen.length ? groups.find((group) => holds(group, chosen)) : undefined

/** What of a choice can still be chosen. */
export function keepOffered(groups: ChoiceGroup[], chosen: string[]): string[] {
  const offered = new Set(lockedGroup(groups, chosen)?.loads.flatMap(({ code, held }) => (held ? [] : code)))
  return chosen.filter((code) => offered.has(code))
}

export function loadToggled(groups: ChoiceGroup[], { code, held }: ChoiceLoad, chosen: string[]): string[] {
  if (chosen.includes(code)) return chosen.filter((one) => one !== code)
  const locked = lockedGroup(groups, chosen)
  return held || (locked && !holds(locked, [code])) ? chosen : [...chosen, code]
}

/** All of a group, or none when all are chosen. */
export function allToggled(groups: ChoiceGroup[], group: ChoiceGroup, chosen: string[], takesOver = false): string[] {
  const locked = lockedGroup(groups, chosen)
  if (locked && locked !== group && !takesOver) return chosen
  const open = group.loads.filter(({ held }) => !held).map(({ code }) => code)
  return open.every((code) => chosen.includes(code)) ? [] : open
}
