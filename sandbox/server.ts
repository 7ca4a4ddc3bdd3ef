// Handles the requests to all simulated servers: gateway, finance platform, pictures, and pages outside the app.
import { readFile } from 'node:fs/promises'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { dirname, join, normalize } from 'node:path'
import { fileURLToPath } from 'node:url'
import {
  initializeUserData,
  getLastSmsCode,
  RawResponse,
  runDueSteps,
  readToken,
  refuse,
  refuseWithoutSignIn,
  takeSmsMessages,
  getUser,
} from './core'
import type { RouteTable, ApiRequest, Fault, Handler } from './core'

const sandboxFolder = dirname(fileURLToPath(import.meta.url))
const routeTables = import.meta.glob<RouteTable>('./areas/*.ts', { eager: true, import: 'default' })

interface Route {
  pathParts: string[]
  handler: Handler | object
}

const exactRoutes = new Map<string, Route>()
const patternRoutes: (Route & { method: string })[] = []

for (const [file, area] of Object.entries(routeTables)) {
  for (const [key, handler] of Object.entries(area)) {
    const [method, path] = key.split(' ')
    const pathParts = path.split('/')
    if (exactRoutes.has(key)) throw new Error(`${file}: "${key}" is answered twice`)
    exactRoutes.set(key, { pathParts, handler })
    if (path.includes(':')) patternRoutes.push({ method, pathParts, handler })
  }
}

function findRoute(method: string, path: string): { handler: Handler | object; params: Record<string, string> } | undefined {
  const exactRoute = exactRoutes.get(`${method} ${path}`)
  if (exactRoute) return { handler: exactRoute.handler, params: {} }
  const pathParts = path.split('/')
  const matchingRoute = patternRoutes.find(
    (entry) =>
      entry.method === method &&
      entry.pathParts.length === pathParts.length &&
      entry.pathParts.every((part, index) => part.startsWith(':') || part === pathParts[index]),
  )
  if (!matchingRoute) return undefined
  const parameters = matchingRoute.pathParts.flatMap((part, index) => (part.startsWith(':') ? [[part.slice(1), pathParts[index]]] : []))
  return { handler: matchingRoute.handler, params: Object.fromEntries(parameters) }
}

const GATEWAY = '/gw/'

/** Removes the gateway's prefix and extra slashes, because the route tables contain paths without them. */
const toTablePath = ({ pathname }: URL) =>
  pathname.startsWith(GATEWAY)
    ? decodeURIComponent(pathname.slice(GATEWAY.length))
        .replace(/\/{2,}/g, '/')
        .replace(/^\//, '')
        .replace(/[\s/]+$/, '')
    : pathname

const parseAddress = (address: string) => new URL(address.replace(/^\/+/, '/'), 'http://sandbox')

/** A page that was opened without an id sends requests that end with a slash instead of the id. */
const lacksId = (method: string, url: URL) => url.pathname.endsWith('/') && !!findRoute(method, `${toTablePath(url)}/id`)

export const hasRoute = (method: string, address: string) => !!findRoute(method, toTablePath(parseAddress(address)))

const readBody = async (httpRequest: IncomingMessage) => {
  const chunks: Buffer[] = []
  for await (const chunk of httpRequest) chunks.push(chunk as Buffer)
  return Buffer.concat(chunks)
}

/** Reads the fields and the file of a multipart form. Returns an empty object for other content types. */
async function readForm(bytes: Buffer, type: string): Promise<Pick<ApiRequest, 'file' | 'fileName'> & { fields?: Record<string, string> }> {
  if (!type.startsWith('multipart/form-data')) return {}
  const entries = [...(await new Response(new Uint8Array(bytes), { headers: { 'content-type': type } }).formData())]
  const file = entries.map(([, value]) => value).find((value) => typeof value !== 'string')
  return {
    fields: Object.fromEntries(entries.flatMap(([name, value]) => (typeof value === 'string' ? [[name, value]] : []))),
    file: file && Buffer.from(await file.arrayBuffer()),
    fileName: file?.name,
  }
}

async function readRequest(httpRequest: IncomingMessage, url: URL, path: string): Promise<ApiRequest> {
  const bytes = await readBody(httpRequest)
  const { fields, file, fileName } = await readForm(bytes, httpRequest.headers['content-type'] ?? '')
  const query = Object.fromEntries(url.searchParams)
  const token = (httpRequest.headers['x-access-token'] as string | undefined) ?? query.token
  const session = readToken(token)
  const text = bytes.toString()
  return {
    method: httpRequest.method ?? 'GET',
    path,
    params: {},
    query,
    body: fields ?? (text && text !== 'null' ? JSON.parse(text) : {}),
    file,
    fileName,
    headers: httpRequest.headers,
    token,
    session,
    user: getUser(session?.phone ?? ''),
  }
}

const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds))

function takeFault(request: ApiRequest): Fault | undefined {
  const phone = (request.body as { mobile?: string }).mobile ?? request.query.phoneNum ?? ''
  for (const user of new Set([request.user, getUser(phone)])) {
    const fault = user.faults.find((candidate) => `${request.method} ${request.path}`.includes(candidate.match) && candidate.times > 0)
    if (fault) {
      fault.times -= 1
      return fault
    }
  }
  return undefined
}

function send(response: ServerResponse, content: unknown): void {
  const smsMessages = takeSmsMessages()
  // client/phone.js reads this header and shows the SMS messages in the browser.
  if (smsMessages.length) response.setHeader('x-sandbox-messages', encodeURIComponent(JSON.stringify(smsMessages)))
  if (content instanceof RawResponse) {
    response.writeHead(200, { 'content-type': content.type, ...content.headers }).end(content.body)
  } else if (typeof content === 'string') {
    response.writeHead(200, { 'content-type': 'text/plain; charset=utf-8' }).end(content)
  } else {
    response.writeHead(200, { 'content-type': 'application/json; charset=utf-8' }).end(JSON.stringify(content ?? null))
  }
}

/** Returns the SVG picture with this name, even if the path ends in ".png" or ".jpg". Unknown names get a neutral picture. */
async function readPicture(path: string): Promise<RawResponse> {
  const name = normalize(decodeURIComponent(path)).replace(/\.\w+$/, '')
  const cache = { 'cache-control': 'max-age=3600' }
  const file = join(sandboxFolder, 'pictures', `${name}.svg`)
  const body = await readFile(file.startsWith(join(sandboxFolder, 'pictures')) ? file : '').catch(() =>
    readFile(join(sandboxFolder, 'pictures/neutral.svg')),
  )
  return new RawResponse('image/svg+xml', body, cache)
}

/** Minutes that the test request "advance" skips by default. Steps of the sample data don't run, because they are scheduled later. */
const DEFAULT_ADVANCE_MINUTES = 2

/** In browser tests, scheduled steps run only when the test calls `advanceSandbox`. On a slow machine, they would run too early. */
const runsStepsManually = process.env.SANDBOX_OPERATORS === 'manual'

/** Handles requests to "/__sandbox/": tests control the sandbox with them, and the browser loads client/phone.js. */
async function handleControlRequest(path: string, request: ApiRequest): Promise<unknown> {
  const body = request.body as Partial<Fault> & { phone?: string; minutes?: number }
  const user = getUser(body.phone ?? request.query.phone ?? '')
  switch (path) {
    case 'phone.js':
      return new RawResponse('text/javascript; charset=utf-8', await readFile(join(sandboxFolder, 'client/phone.js')))
    case 'code':
      return getLastSmsCode(request.query.phone) ?? ''
    case 'advance':
      runDueSteps(user, Date.now() + (body.minutes ?? DEFAULT_ADVANCE_MINUTES) * 60_000)
      return {}
    case 'next': {
      let release = () => {}
      const released = new Promise<void>((resolve) => (release = resolve))
      user.faults.push({ match: '', effect: 'refuse', times: 1, ...body, release, released })
      return {}
    }
    case 'release':
      for (const fault of user.faults) fault.release()
      return {}
    default:
      return refuse('unknown')
  }
}

/** Returns false if the request isn't for the sandbox. The dev server then handles it. */
export async function handleRequest(httpRequest: IncomingMessage, response: ServerResponse): Promise<boolean> {
  const url = parseAddress(httpRequest.url ?? '/')
  if (url.pathname.startsWith('/pictures/')) {
    send(response, await readPicture(url.pathname.slice('/pictures/'.length)))
    return true
  }
  if (url.pathname.startsWith('/__sandbox/')) {
    send(response, await handleControlRequest(url.pathname.slice('/__sandbox/'.length), await readRequest(httpRequest, url, url.pathname)))
    return true
  }

  const isGateway = url.pathname.startsWith(GATEWAY)
  const path = toTablePath(url)
  const route = findRoute(httpRequest.method ?? 'GET', path)
  if (!route && !isGateway) return false

  const request = await readRequest(httpRequest, url, path)
  if (request.session?.type) initializeUserData(request.user)
  if (!runsStepsManually) runDueSteps(request.user)
  const fault = takeFault(request)
  if (fault?.effect === 'loseRequest') {
    // If the connection closed without a response, the browser would repeat the request. An invalid response prevents that.
    httpRequest.socket.end('lost\r\n\r\n')
    return true
  }
  if (fault?.effect === 'delay') await fault.released
  if (fault?.effect === 'refuse') {
    send(response, { ...refuse(fault.message ?? '系统繁忙，请稍后再试'), code: fault.code ?? '10001' })
    return true
  }
  if (!route) {
    if (!lacksId(request.method, url)) console.warn(`sandbox: nothing answers ${httpRequest.method} ${path}`)
    send(response, refuse('该功能暂未开放', '404'))
    return true
  }
  request.params = route.params
  // A token without a session is expired or revoked.
  const isExpired = request.token && !request.session && isGateway
  const content = isExpired
    ? refuseWithoutSignIn()
    : typeof route.handler === 'function'
      ? await (route.handler as Handler)(request)
      : route.handler
  if (fault?.effect === 'loseResponse') {
    // Send only the start of a response, so that the browser doesn't repeat the request.
    response.writeHead(200, { 'content-length': 9 }).flushHeaders()
    await wait(50)
    httpRequest.socket.destroy()
  } else {
    send(response, content)
  }
  return true
}
