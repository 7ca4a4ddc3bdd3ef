import vue from '@vitejs/plugin-vue'
import { VantResolver } from '@vant/auto-import-resolver'
import Components from 'unplugin-vue-components/vite'
import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'
import { sandbox } from './sandbox/plugin.ts'

const port = Number(process.env.PORT) || 5173

export default defineConfig({
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  plugins: [
    vue(),
    // Vant's controls are found without imports, in unit tests without their styles; our own are imported where they are used.
    Components({ dirs: [], dts: false, resolvers: [VantResolver({ importStyle: !process.env.VITEST })] }),
    sandbox(),
  ],
  // Servers on several ports don't disturb one another.
  cacheDir: `node_modules/.vite/${port}`,
  server: { port, host: true },
  preview: { port, host: true },
  build: { target: 'es2021', cssCodeSplit: true, chunkSizeWarningLimit: 700 },
  test: {
    include: ['src/**/*.test.ts', 'sandbox/**/*.test.ts'],
    environment: 'happy-dom',
  },
})
