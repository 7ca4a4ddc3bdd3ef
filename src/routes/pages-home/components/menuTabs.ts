import type { MenuItem } from '@/api/home'
import { sameId } from '@/utils/sameId'

/** The group that other pages show in a place of their own. */
const ELSEWHERE = '90001'

/**
 * The menu groups as tabs. The backend sends a group's entries within it, or beside it with its id. Where the finance
 * services may not be offered, their group is left out.
 */
export function menuTabs(menus: MenuItem[], financeSwitch: boolean) {
  const groups = menus.filter((menu) => menu && !menu.parentId && menu.menuId !== ELSEWHERE)
  const hidden = financeSwitch ? undefined : groups.find(({ menuName }) => menuName === 'Corvyn')
  return groups
    .filter((group) => group !== hidden)
    .map(({ menuId, menuName: name, children }) => ({
      name,
      entries: children?.length ? children : menus.filter((menu) => sameId(menu?.parentId, menuId)),
    }))
}
