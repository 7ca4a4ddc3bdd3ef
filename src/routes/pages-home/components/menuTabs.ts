import type { MenuItem } from '@/api/home'
import { sameId } from '@/utils/sameId'

/** The id of the group "常用" (frequently used), which gets no tab. */
const FREQUENTLY_USED = '90001'

/**
 * Converts the menu groups to tabs. The entries of a group are its `children`, or separate items with its id as their `parentId`.
 * If `financeSwitch` is off, the finance group is left out.
 */
export function toMenuTabs(menus: MenuItem[], financeSwitch: boolean) {
  const groups = menus.filter((menu) => menu && !menu.parentId && menu.menuId !== FREQUENTLY_USED)
  const hiddenGroup = financeSwitch ? undefined : groups.find(({ menuName }) => menuName === 'Corvyn')
  return groups
    .filter((group) => group !== hiddenGroup)
    .map(({ menuId, menuName: name, children }) => ({
      name,
      entries: children?.length ? children : menus.filter((menu) => sameId(menu?.parentId, menuId)),
    }))
}
