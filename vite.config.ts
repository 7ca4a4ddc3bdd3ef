import vue from '@vitejs/plugin-vue'
import { VantResolver } from '@vant/auto-import-resolver'
import Components from 'unplugin-vue-components/vite'
import { existsSync, readdirSync } from 'node:fs'
import { relative } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'
import { defineConfig } from 'vitest/config'
import { sandbox } from './sandbox/plugin.ts'
import { inForce } from './scripts/settings.mjs'

const port = Number(process.env.PORT) || 5173
const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/** What pages bring in without an import, so no search finds it. */
const controls = readdirSync(here('node_modules/vant/es'))
  .filter((control) => existsSync(here(`node_modules/vant/es/${control}/style/index.mjs`)))
  .map((control) => `vant/es/${control}/style/index`)

/** Icons are letters of a font of their own. They are seen, not read out; older phones know only the first form. */
const silentIcons: Plugin = {
  name: 'silent-icons',
  enforce: 'pre',
  transform: {
    filter: { id: /vant\/es\/icon\/index\.css/ },
    handler: (code) => code.replace(/content:("\\e\w+")/g, 'content:$1;content:$1/""'),
  },
}

/**
 * A browser never asks again for a script that it couldn't fetch: the page would stay closed until the app is opened anew.
 * So the files of a page are fetched like any other data first, and imported once all are there.
 */
const fetchedFirst: Plugin = {
  name: 'fetched-first',
  transform: {
    filter: { id: /vite\/preload-helper/ },
    handler(code) {
      const link = 'const link = document.createElement("link");'
      if (!code.includes(link)) this.error('Vite loads the files of a page in another way now.')
      return `${code.replace(link, `if (!isCss) return fetchFile(dep);${link}`)}
        ${fetchFile}`
    },
  },
}

/** One that gets lost on the way is asked for again, as any question is; one that isn't there any more isn't. */
function fetchFile(file: URL, waits = [1000, 3000]): Promise<unknown> {
  const read = (reply: Response) => (reply.ok ? reply.blob() : Promise.reject(reply.status))
  return fetch(file)
    .then(read)
    .catch(async (trouble) => {
      if (trouble < 500 || !waits.length || !navigator.onLine) throw trouble
      await new Promise((resolve) => setTimeout(resolve, waits[0]))
      return fetchFile(file, waits.slice(1))
    })
}

export default defineConfig({
  resolve: { alias: { '@': here('src') } },
  plugins: [
    vue({ features: { optionsAPI: false } }),
    // Vant's controls are found without imports, in unit tests without their styles; our own are imported where they are used.
    Components({ dirs: [], dts: false, resolvers: [VantResolver({ importStyle: !process.env.VITEST })] }),
    silentIcons,
    fetchedFirst,
    sandbox(),
  ],
  // Nobody learns from the app where other environments are.
  envPrefix: inForce.map(([name]) => name),
  // Servers on several ports don't disturb one another.
  cacheDir: `node_modules/.vite/${port}`,
  // Prepared at the start: what is first found when a page opens reloads the app, and typed text is lost.
  optimizeDeps: { entries: 'index.html', include: ['vant/es', ...controls, 'big.js'] },
  server: {
    port,
    host: true,
    // Builds and native projects hold copies of the app's pages.
    watch: { ignored: (file: string) => /^(\.cache|android|ios)\b/.test(relative(here('.'), file)) },
  },
  preview: { port, host: true },
  build: {
    target: 'es2021',
    cssCodeSplit: true,
    modulePreload: { resolveDependencies: (file, others, { hostType }) => (hostType === 'js' ? [...new Set([file, ...others])] : others) },
    chunkSizeWarningLimit: 700,
    // Small files that nearly every page needs travel together: on a poor connection each one costs a trip of its own.
    rolldownOptions: {
      output: {
        codeSplitting: {
          groups: [
            // The first screen carries nothing of theirs.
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
    // Many files share one process, each with a world of its own in it. A process for each takes five times as long.
    pool: 'vmThreads',
    setupFiles: 'tests/unitSetup.ts',
    // A busy machine takes its time.
    testTimeout: 20_000,
  },
})
