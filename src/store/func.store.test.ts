/*
 * Checks that the function menu and its search follow the switches in the global store. With the
 * switches at their initial values the optional entries are missing, and they appear once the test
 * turns the switches on.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { useFuncStore } from './func.store'
import { useGlobalStore } from './global.store'

test('disabled functions are neither listed nor found by the search', () => {
  setActivePinia(createPinia())
  const func = useFuncStore()
  const global = useGlobalStore()
  const getListedKeys = (group: string) => func.usefulMenus[group].map(({ menus }) => menus.map(({ key }) => key))

  expect(getListedKeys('baseInfo')[1]).toEqual(['consultant', 'evaluate'])
  expect(getListedKeys('dopra')).toEqual([[]])
  func.setSearchKey('合同')
  expect(func.searchMenus).toEqual([])

  // The stores aren't created again and the search key stays set, so the lists and the search
  // result must update by themselves.
  global.adviserConfig = { signFlag: '1', adviserFlag: '1' }
  global.config.openDopra = '1'
  expect(getListedKeys('baseInfo')[1]).toEqual(['consultant', 'evaluate', 'resourceDeclare', 'adviserSign'])
  expect(getListedKeys('dopra')).toEqual([['dopra1']])
  expect(func.searchMenus.map(({ label }) => label)).toEqual(['合同签署'])
})
