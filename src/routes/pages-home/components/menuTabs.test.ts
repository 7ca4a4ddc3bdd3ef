import { expect, test } from 'vitest'
import type { MenuItem } from '@/api/home'
import { menuTabs } from './menuTabs'

const item = (menuId: string, menuName: string, parentId = '', children: MenuItem[] = []) =>
  ({ menuId, menuName, parentId, children }) as MenuItem

const menus = [
  item('90001', '常用'),
  item('1', '卖粮', '', [item('11', '预约售粮', '1')]),
  item('2', 'Corvyn', '', [item('21', '种植贷', '2')]),
  item('3', '服务'),
  item('31', '消息中心', '3'),
]
const shown = (financeSwitch: boolean) =>
  menuTabs(menus, financeSwitch).map(({ name, entries }) => [name, ...entries.map(({ menuName }) => menuName)])

test('each group has its entries, wherever the backend puts them', () => {
  expect(shown(true)).toEqual([
    ['卖粮', '预约售粮'],
    ['Corvyn', '种植贷'],
    ['服务', '消息中心'],
  ])
})

test('without the finance services the other groups keep their own entries', () => {
  expect(shown(false)).toEqual([
    ['卖粮', '预约售粮'],
    ['服务', '消息中心'],
  ])
})
