/*
 * Checks the references in the sample content: picture addresses in menus and articles must match
 * files, and linked article ids must lead to a text.
 */
import { expect, it } from 'vitest'
import { listAllArticles, findArticle } from './articles'
import { enterpriseMenuTree, menuTree } from './menus'

it('refers only to pictures that exist', () => {
  const existing = Object.keys(import.meta.glob('../pictures/**/*.svg'))
  const named = JSON.stringify([menuTree, enterpriseMenuTree, listAllArticles()]).match(/\/pictures\/[^"\\]+/g) ?? []
  // An empty list would let the next check pass without testing anything.
  expect(named).not.toEqual([])
  expect(named.filter((picture) => !existing.includes(`..${picture}`))).toEqual([])
})

it('links only to articles that have a text', () => {
  const links = listAllArticles().flatMap((article) => article.linkInfoId ?? [])
  expect(links).not.toEqual([])
  expect(links.filter((id) => !findArticle(id)?.jumpNewText)).toEqual([])
})
