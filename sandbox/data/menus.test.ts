import { expect, it } from 'vitest'
import { enterpriseRoutes } from '@/flows/routerChange'
import { enterpriseMenuTree } from './menus'

it('offers an enterprise all functions that the app opens to it, and no others', () => {
  const routes = enterpriseMenuTree.flatMap(({ menuUrl, children }) => [menuUrl, ...children!.map((entry) => entry.menuUrl)])
  expect(routes.filter(Boolean).sort()).toEqual([...enterpriseRoutes].sort())
})
