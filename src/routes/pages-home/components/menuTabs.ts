import type { MenuItem } from '@/api/home'
import { sameId } from '@/utils/sameId'

/** Id of the menu group "常用" (frequently used), which gets no tab. */
const FREQUENTLY_USED_GROUP = '90001'

/**
 * Converts the menu groups to tabs. A group's entries are its `children`, or the items of `menus` whose `parentId` is the group's id.
 * If `financeSwitch` is false, the group with financial services gets no tab.
 */
export function toMenuTabs(menus: MenuItem[], financeSwitch: boolean) {
  const groups = menus.filter((menu) => menu && !menu.parentId && menu.menuId !== FREQUENTLY_USED_GROUP)
  const hiddenGroup = financeSwitch ? undefined : groups.find(({ menuName }) => menuName === 'Corvyn')
  return groups
    .filter((group) => group !== hiddenGroup)
    .map(({ menuId, menuName: name, children }) => ({
      name,
      entries: children?.length ? children : menus.filter((menu) => sameId(menu?.parentId, menuId)),
    }))
}
