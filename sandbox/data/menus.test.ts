/*
 * Compares the enterprise menus with the `enterpriseRoutes` list, so a page that is in only one of
 * them fails the test.
 */
import { expect, it } from 'vitest'
import { enterpriseRoutes } from '@/flows/routerChange'
import { enterpriseMenuTree } from './menus'

it('contains exactly the functions that the app allows for enterprises', () => {
  const routes = enterpriseMenuTree.flatMap(({ menuUrl, children }) => [menuUrl, ...children!.map((entry) => entry.menuUrl)])
  // Groups without a page of their own have an empty address, which is dropped here.
  expect(routes.filter(Boolean).sort()).toEqual([...enterpriseRoutes].sort())
})
