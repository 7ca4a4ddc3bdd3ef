import type { Page } from '@playwright/test'
import { build } from 'vite'
import type { Rollup } from 'vite'

/** Loads one module of the app into an empty page, as the global variable `testedModule`. For code that needs a real browser. */
export async function loadModule(page: Page, path: string): Promise<void> {
  const [{ output }] = (await build({
    configFile: false,
    logLevel: 'error',
    resolve: { alias: { '@': `${process.cwd()}/src` } },
    define: { 'process.env.NODE_ENV': '"production"' },
    build: { write: false, minify: false, lib: { entry: path, formats: ['iife'], name: 'testedModule' } },
  })) as Rollup.RollupOutput[]
  await page.route('/empty', (route) => route.fulfill({ contentType: 'text/html', body: '' }))
  await page.goto('/empty')
  await page.addScriptTag({ content: output[0].code })
}
