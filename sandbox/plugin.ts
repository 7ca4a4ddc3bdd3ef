// A Vite plugin that adds the sandbox to the dev server and to the preview. The app's bundle never contains it.
import { readFile } from 'node:fs/promises'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import { runnerImport } from 'vite'
import type { Connect, Plugin } from 'vite'

type Server = typeof import('./server')

/** Lets the sandbox import the app's types and functions from "@/…". */
const alias = { '@': fileURLToPath(new URL('../src', import.meta.url)) }

const PHONE_SCRIPT = '<script src="/__sandbox/phone.js"></script>'

export function sandbox(): Plugin {
  let server: Promise<Server>
  const loadServer = () => {
    server = runnerImport<Server>('./sandbox/server.ts', { resolve: { alias } }).then(({ module }) => module)
    // An error in the sandbox's code must not stop the dev server. Requests fail until the code is corrected.
    server.catch(console.error)
  }

  const handleWithSandbox = (request: IncomingMessage, response: ServerResponse, next: Connect.NextFunction) => {
    server
      .then(({ handleRequest }) => handleRequest(request, response))
      .then((isHandled) => isHandled || next())
      .catch((error) => {
        // A failed request must not stop the server.
        console.error(`sandbox: ${request.method} ${request.url?.replace(/\?.*/, '')}`, error)
        if (response.headersSent) return response.destroy()
        response.writeHead(500, { 'content-type': 'application/json; charset=utf-8' })
        response.end(JSON.stringify({ code: '500', success: false, message: '系统繁忙，请稍后再试', data: null }))
      })
  }

  return {
    name: 'tillmora-sandbox',
    configureServer(vite) {
      loadServer()
      vite.middlewares.use(handleWithSandbox)
      vite.watcher.on('all', (_, file) => {
        if (file.includes('/sandbox/')) loadServer()
      })
    },
    configurePreviewServer(vite) {
      loadServer()
      const indexFile = resolve(vite.config.root, vite.config.build.outDir, 'index.html')
      vite.middlewares.use(handleWithSandbox)
      vite.middlewares.use((request, response, next) => {
        if (!/^\/(index\.html)?(\?.*)?$/.test(request.url ?? '')) return next()
        readFile(indexFile, 'utf8')
          .then((html) =>
            response.setHeader('content-type', 'text/html; charset=utf-8').end(html.replace('<head>', `<head>${PHONE_SCRIPT}`)),
          )
          .catch(next)
      })
    },
    transformIndexHtml: {
      order: 'pre',
      handler: (html, context) => (context.server ? html.replace('<head>', `<head>${PHONE_SCRIPT}`) : html),
    },
  }
}
