// The rules for choosing delivered loads, see `LoadChoice.vue`. The chosen group is derived from the chosen loads, so it is also
// correct after the list was reloaded in another order.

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
  date?: string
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

export const findChosenGroup = <Group extends LoadGroup>(groups: Group[], chosen: string[]): Group | undefined =>
  chosen.length ? groups.find((group) => hasAnyLoad(group, chosen)) : undefined

/** Removes the loads that can't be chosen any more. */
export function keepSelectable(groups: LoadGroup[], chosen: string[]): string[] {
  const selectableCodes = new Set(findChosenGroup(groups, chosen)?.loads.flatMap(({ code, isDisabled }) => (isDisabled ? [] : code)))
  return chosen.filter((code) => selectableCodes.has(code))
}

export function toggleLoad(groups: LoadGroup[], { code, isDisabled }: SelectableLoad, chosen: string[]): string[] {
  if (chosen.includes(code)) return chosen.filter((chosenCode) => chosenCode !== code)
  const chosenGroup = findChosenGroup(groups, chosen)
  return isDisabled || (chosenGroup && !hasAnyLoad(chosenGroup, [code])) ? chosen : [...chosen, code]
}

/** Chooses all loads of a group, or none if all are chosen. While another group has chosen loads, only `replaceSelection` allows this. */
export function toggleGroup(groups: LoadGroup[], group: LoadGroup, chosen: string[], replaceSelection = false): string[] {
  const chosenGroup = findChosenGroup(groups, chosen)
  if (chosenGroup && chosenGroup !== group && !replaceSelection) return chosen
  const selectableCodes = group.loads.filter(({ isDisabled }) => !isDisabled).map(({ code }) => code)
  return selectableCodes.every((code) => chosen.includes(code)) ? [] : selectableCodes
}
