// Puts the sandbox before the dev server and the preview of the production build. It never gets into the app's bundle.
import { readFile } from 'node:fs/promises'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import { runnerImport } from 'vite'
import type { Connect, Plugin } from 'vite'

type Server = typeof import('./server')

/** The app's own words and sums, under the name they have everywhere. */
const alias = { '@': fileURLToPath(new URL('../src', import.meta.url)) }

const PHONE = '<script src="/__sandbox/phone.js"></script>'

export function sandbox(): Plugin {
  let server: Promise<Server>
  const load = () => {
    server = runnerImport<Server>('./sandbox/server.ts', { resolve: { alias } }).then(({ module }) => module)
    // A mistake in an area is told, and nothing is answered until it is mended; the dev server goes on.
    server.catch(console.error)
  }

  const middleware = (request: IncomingMessage, response: ServerResponse, next: Connect.NextFunction) => {
    server
      .then(({ answer }) => answer(request, response))
      .then((answered) => answered || next())
      .catch((error) => {
        // Whatever a call has brought about, the next one finds everything as it was.
        console.error(`sandbox: ${request.method} ${request.url?.replace(/\?.*/, '')}`, error)
        if (response.headersSent) return response.destroy()
        response.writeHead(500, { 'content-type': 'application/json; charset=utf-8' })
        response.end(JSON.stringify({ code: '500', success: false, message: '系统繁忙，请稍后再试', data: null }))
      })
  }

  return {
    name: 'tillmora-sandbox',
    configureServer(vite) {
      load()
      vite.middlewares.use(middleware)
      vite.watcher.on('all', (_, file) => {
        if (file.includes('/sandbox/')) load()
      })
    },
    configurePreviewServer(vite) {
      load()
      const page = resolve(vite.config.root, vite.config.build.outDir, 'index.html')
      vite.middlewares.use(middleware)
      vite.middlewares.use((request, response, next) => {
        if (!/^\/(index\.html)?(\?.*)?$/.test(request.url ?? '')) return next()
        readFile(page, 'utf8')
          .then((html) => response.setHeader('content-type', 'text/html; charset=utf-8').end(html.replace('<head>', `<head>${PHONE}`)))
          .catch(next)
      })
    },
    transformIndexHtml: {
      order: 'pre',
      handler: (html, context) => (context.server ? html.replace('<head>', `<head>${PHONE}`) : html),
    },
  }
}
