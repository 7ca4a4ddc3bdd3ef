/*
 * Runs the HTML helpers inside a real browser page and compares their exact output. loadModule has
 * to come first, since it provides the module that the evaluated functions use.
 */
import { expect, test } from '@playwright/test'
import { loadModule } from './loadModule'

/**
 * Only a type for the compiler. The value exists in the page, so use it only inside `evaluate`.
 */
declare const testedModule: typeof import('../src/utils/cleanHtml')

test('the HTML of an article loses its scripts and fits the screen', async ({ page }) => {
  await loadModule(page, 'src/utils/cleanHtml.ts')

  const cleaned = await page.evaluate(() =>
    testedModule.cleanHtml(
      '<p onclick="steal()">玉米<script>steal()</script><img src="a.png" onerror="steal()"><a href="javascript:steal()">上涨</a></p>' +
        '<iframe src="https://evil.example"></iframe><form><input name="pwd"></form><style>p{display:none}</style>',
    ),
  )
  expect(cleaned).toBe('<p>玉米<img src="a.png"><a target="_blank" rel="noopener noreferrer">上涨</a></p>')

  // The negative top margin goes along with the positioning, while the other margins stay and are
  // written out one by one.
  const unpositioned = await page.evaluate(() =>
    testedModule.cleanHtml(
      '<div style="position:fixed;inset:0;z-index:9999;margin:-900px 0 4px;transform:scale(9);color:red">请付款</div>',
    ),
  )
  expect(unpositioned).toBe('<div style="margin-right: 0px; margin-bottom: 4px; margin-left: 0px; color: red;">请付款</div>')

  // `border-width` must survive although its name contains `width`, and the fixed size of the
  // image gives way to the screen's.
  const fitted = await page.evaluate(() =>
    testedModule.formatRichText(
      '<p style="width: 800px; color: red">价格</p><p style="border-width: 1px">表</p>' +
        '<img src="a.png" alt="走势" width="1200" height="600" style="width:1200px">',
    ),
  )
  expect(fitted).toBe(
    '<p style="color: red; max-width: 100%;">价格</p><p style="border-width: 1px">表</p>' +
      '<img src="a.png" alt="走势" style="max-width:100%;height:auto;display:block;margin-top:0;margin-bottom:10px;">',
  )
  expect(await page.evaluate(() => [testedModule.cleanHtml(null), testedModule.formatRichText('没有格式')])).toEqual(['', '没有格式'])
})
