/*
 * Builds a small menu in which one group lists its entries as children and another is only
 * referred to by its item's `parentId`, then compares the resulting tabs as rows of names.
 */
import { expect, test } from 'vitest'
import type { MenuItem } from '@/api/home'
import { toMenuTabs } from './menuTabs'

const createItem = (menuId: string, menuName: string, parentId = '', children: MenuItem[] = []) =>
  ({ menuId, menuName, parentId, children }) as MenuItem

/**
 * "常用" must yield no tab, and "消息中心" has a parent, so it must appear only as an entry.
 */
const menus = [
  createItem('90001', '常用'),
  createItem('1', '卖粮', '', [createItem('11', '预约售粮', '1')]),
  createItem('2', 'Corvyn', '', [createItem('21', '种植贷', '2')]),
  createItem('3', '服务'),
  createItem('31', '消息中心', '3'),
]
const getTabs = (financeSwitch: boolean) =>
  toMenuTabs(menus, financeSwitch).map(({ name, entries }) => [name, ...entries.map(({ menuName }) => menuName)])

test('finds the entries of a group in `children` and by `parentId`', () => {
  expect(getTabs(true)).toEqual([
    ['卖粮', '预约售粮'],
    ['Corvyn', '种植贷'],
    ['服务', '消息中心'],
  ])
})

test('leaves out the finance group if its services are switched off', () => {
  expect(getTabs(false)).toEqual([
    ['卖粮', '预约售粮'],
    ['服务', '消息中心'],
  ])
})
