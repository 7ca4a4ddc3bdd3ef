import vue from '@vitejs/plugin-vue'
import { VantResolver } from '@vant/auto-import-resolver'
import Components from 'unplugin-vue-components/vite'
import { existsSync, readdirSync } from 'node:fs'
import { relative } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'
import { defineConfig } from 'vitest/config'
import { sandbox } from './sandbox/plugin.ts'
import { appSettings } from './scripts/settings.mjs'

const port = Number(process.env.PORT) || 5173
const projectPath = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/** The styles of Vant's components. A plugin adds their imports, so Vite doesn't find them when it prebundles dependencies. */
const vantStyles = readdirSync(projectPath('node_modules/vant/es'))
  .filter((component) => existsSync(projectPath(`node_modules/vant/es/${component}/style/index.mjs`)))
  .map((component) => `vant/es/${component}/style/index`)

/**
 * Vant's icons are characters of an icon font. The empty alternative text keeps screen readers from reading them out; older phones
 * support only the first declaration.
 */
const silentIcons: Plugin = {
  name: 'silent-icons',
  enforce: 'pre',
  transform: {
    filter: { id: /vant\/es\/icon\/index\.css/ },
    handler: (code) => code.replace(/content:("\\e\w+")/g, 'content:$1;content:$1/""'),
  },
}

/**
 * Browsers never retry a dynamic import that has failed, so a page would be unavailable until the app restarts. This plugin fetches
 * the files of a page first, with retries, and imports them afterwards from the cache.
 */
const fetchBeforeImport: Plugin = {
  name: 'fetched-first',
  transform: {
    filter: { id: /vite\/preload-helper/ },
    handler(code) {
      const link = 'const link = document.createElement("link");'
      if (!code.includes(link)) this.error('Vite has changed how it loads the files of a page.')
      return `${code.replace(link, `if (!isCss) return fetchFile(dep);${link}`)}
        ${fetchFile}`
    },
  },
}

/** Retries like any read request, but not if the server no longer has the file. */
function fetchFile(file: URL, delays = [1000, 3000]): Promise<unknown> {
  const read = (reply: Response) => (reply.ok ? reply.blob() : Promise.reject(reply.status))
  return fetch(file)
    .then(read)
    .catch(async (failure) => {
      if (failure < 500 || !delays.length || !navigator.onLine) throw failure
      await new Promise((resolve) => setTimeout(resolve, delays[0]))
      return fetchFile(file, delays.slice(1))
    })
}

export default defineConfig({
  resolve: { alias: { '@': projectPath('src') } },
  plugins: [
    vue({ features: { optionsAPI: false } }),
    // Imports Vant's components automatically, in unit tests without styles. Our own components are imported by hand.
    Components({ dirs: [], dts: false, resolvers: [VantResolver({ importStyle: !process.env.VITEST })] }),
    silentIcons,
    fetchBeforeImport,
    sandbox(),
  ],
  // Only these settings are built into the app, so that it doesn't reveal the addresses of other environments.
  envPrefix: appSettings.map(([name]) => name),
  // Each port has its own cache, so that several servers can run at the same time.
  cacheDir: `node_modules/.vite/${port}`,
  // Prebundles these dependencies at the start. Otherwise Vite would reload the app when a page first uses one, and discard the input.
  optimizeDeps: { entries: 'index.html', include: ['vant/es', ...vantStyles, 'big.js'] },
  server: {
    port,
    host: true,
    // These folders contain copies of the app's files.
    watch: { ignored: (file: string) => /^(\.cache|android|ios)\b/.test(relative(projectPath('.'), file)) },
  },
  preview: { port, host: true },
  build: {
    target: 'es2021',
    cssCodeSplit: true,
    modulePreload: { resolveDependencies: (file, others, { hostType }) => (hostType === 'js' ? [...new Set([file, ...others])] : others) },
    chunkSizeWarningLimit: 700,
    // Combines small files that nearly every page needs: on a slow connection, each request takes long.
    rolldownOptions: {
      output: {
        codeSplitting: {
          groups: [
            // Everything that the first screen needs. The other groups aren't loaded with it.
            { name: 'start', tags: ['$initial'], priority: 1 },
            { name: 'calls', test: /src\/api\// },
            { name: 'waiting', test: /src\/components\/(LoadState|NoData)/ },
            { name: 'basis', test: /vant\/es\/(composables|utils|overlay|lazy-render)\// },
            { name: 'kit', test: /vant\/es\/(button|popup|dialog|cell|field)\// },
          ],
        },
      },
    },
  },
  test: {
    include: ['src/**/*.test.ts', 'sandbox/**/*.test.ts'],
    environment: 'happy-dom',
    // Runs many test files in one process, each with its own globals. One process per file takes five times as long.
    pool: 'vmThreads',
    setupFiles: 'tests/unitSetup.ts',
    // Long enough for a busy machine.
    testTimeout: 60_000,
  },
})
