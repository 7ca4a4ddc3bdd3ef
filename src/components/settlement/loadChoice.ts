// The rules for choosing delivered loads, see `LoadChoice.vue`. Only the chosen loads are stored, not their group, because a reloaded
// list may have the groups in another order.

/** A delivered load. Each backend response has other field names, so pages convert their loads to this type. */
export interface SelectableLoad {
  code: string
  plate: string
  /** Tonnes. */
  pureWeight: number
  /** Yuan per kilogram. */
  price?: number | string
  /** Yuan. */
  penalty?: number
  deliveryDate?: string
  /** The load is visible, but can't be chosen. */
  isDisabled?: boolean
}

export interface LoadGroup<Load extends SelectableLoad = SelectableLoad> {
  /** Depot and grain. Each group has a different title. */
  title: string
  note?: string
  loads: Load[]
}

const hasAnyLoad = ({ loads }: LoadGroup, codes: string[]) => loads.some(({ code }) => codes.includes(code))

export const findChosenGroup = <Group extends LoadGroup>(groups: Group[], chosenCodes: string[]): Group | undefined =>
  chosenCodes.length ? groups.find((group) => hasAnyLoad(group, chosenCodes)) : undefined

/** Removes the loads that can't be chosen any more. */
export function keepSelectable(groups: LoadGroup[], chosenCodes: string[]): string[] {
  const selectableCodes = new Set(findChosenGroup(groups, chosenCodes)?.loads.flatMap(({ code, isDisabled }) => (isDisabled ? [] : code)))
  return chosenCodes.filter((code) => selectableCodes.has(code))
}

/** Returns sorted codes, so that the same loads count as the same submission, in whatever order the seller chose them. */
export function toggleLoad(groups: LoadGroup[], { code, isDisabled }: SelectableLoad, chosenCodes: string[]): string[] {
  if (chosenCodes.includes(code)) return chosenCodes.filter((chosenCode) => chosenCode !== code)
  const chosenGroup = findChosenGroup(groups, chosenCodes)
  return isDisabled || (chosenGroup && !hasAnyLoad(chosenGroup, [code])) ? chosenCodes : [...chosenCodes, code].sort()
}

/** Chooses all loads of a group, or none if all are chosen. If loads of another group are chosen, this needs `replaceSelection`. */
export function toggleGroup(groups: LoadGroup[], group: LoadGroup, chosenCodes: string[], replaceSelection = false): string[] {
  const chosenGroup = findChosenGroup(groups, chosenCodes)
  if (chosenGroup && chosenGroup !== group && !replaceSelection) return chosenCodes
  const selectableCodes = group.loads
    .filter(({ isDisabled }) => !isDisabled)
    .map(({ code }) => code)
    .sort()
  return selectableCodes.every((code) => chosenCodes.includes(code)) ? [] : selectableCodes
}
