import { expect, it } from 'vitest'
import { allArticles, findArticle } from './articles'
import { enterpriseMenuTree, menuTree } from './menus'

it('names only pictures that are drawn', () => {
  const drawn = Object.keys(import.meta.glob('../pictures/**/*.svg'))
  const named = JSON.stringify([menuTree, enterpriseMenuTree, allArticles()]).match(/\/pictures\/[^"\\]+/g) ?? []
  expect(named).not.toEqual([])
  expect(named.filter((picture) => !drawn.includes(`..${picture}`))).toEqual([])
})

it('has a text behind every item that stands for another article', () => {
  const links = allArticles().flatMap((article) => article.linkInfoId ?? [])
  expect(links).not.toEqual([])
  expect(links.filter((id) => !findArticle(id)?.jumpNewText)).toEqual([])
})
