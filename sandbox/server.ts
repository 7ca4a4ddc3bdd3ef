// Answers everything outside the app: gateway, finance platform, picture host, outside pages.
import { readFile } from 'node:fs/promises'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { dirname, join, normalize } from 'node:path'
import { fileURLToPath } from 'node:url'
import { initializeWorld, lastSmsCode, RawResponse, runPending, readToken, refuse, signInRequired, takeSmsMessages, getWorld } from './core'
import type { RouteTable, Call, Fault, Handler } from './core'

const here = dirname(fileURLToPath(import.meta.url))
const areas = import.meta.glob<RouteTable>('./areas/*.ts', { eager: true, import: 'default' })

interface Entry {
  parts: string[]
  answer: Handler | object
}

const exact = new Map<string, Entry>()
const patterns: (Entry & { method: string })[] = []

for (const [file, area] of Object.entries(areas)) {
  for (const [key, answer] of Object.entries(area)) {
    const [method, path] = key.split(' ')
    const parts = path.split('/')
    if (exact.has(key)) throw new Error(`${file}: "${key}" is answered twice`)
    exact.set(key, { parts, answer })
    if (path.includes(':')) patterns.push({ method, parts, answer })
  }
}

function find(method: string, path: string): { answer: Handler | object; params: Record<string, string> } | undefined {
  const plain = exact.get(`${method} ${path}`)
  if (plain) return { answer: plain.answer, params: {} }
  const parts = path.split('/')
  const fitting = patterns.find(
    (entry) =>
      entry.method === method &&
      entry.parts.length === parts.length &&
      entry.parts.every((part, index) => part.startsWith(':') || part === parts[index]),
  )
  if (!fitting) return undefined
  const named = fitting.parts.flatMap((part, index) => (part.startsWith(':') ? [[part.slice(1), parts[index]]] : []))
  return { answer: fitting.answer, params: Object.fromEntries(named) }
}

const GATEWAY = '/gw/'

/** A gateway call's path as the areas write it; other addresses keep theirs. */
const tablePath = ({ pathname }: URL) =>
  pathname.startsWith(GATEWAY)
    ? decodeURIComponent(pathname.slice(GATEWAY.length))
        .replace(/\/{2,}/g, '/')
        .replace(/^\//, '')
        .replace(/[\s/]+$/, '')
    : pathname

const urlOf = (address: string) => new URL(address.replace(/^\/+/, '/'), 'http://sandbox')

/** Whether some area answers a call. */
export const knows = (method: string, address: string) => !!find(method, tablePath(urlOf(address)))

const readAll = async (request: IncomingMessage) => {
  const chunks: Buffer[] = []
  for await (const chunk of request) chunks.push(chunk as Buffer)
  return Buffer.concat(chunks)
}

/** The fields and the one file of a form that was sent; nothing where the body is no form. */
async function readForm(bytes: Buffer, type: string): Promise<Pick<Call, 'file' | 'fileName'> & { fields?: Record<string, string> }> {
  if (!type.startsWith('multipart/form-data')) return {}
  const entries = [...(await new Response(new Uint8Array(bytes), { headers: { 'content-type': type } }).formData())]
  const file = entries.map(([, value]) => value).find((value) => typeof value !== 'string')
  return {
    fields: Object.fromEntries(entries.flatMap(([name, value]) => (typeof value === 'string' ? [[name, value]] : []))),
    file: file && Buffer.from(await file.arrayBuffer()),
    fileName: file?.name,
  }
}

async function readCall(request: IncomingMessage, url: URL, path: string): Promise<Call> {
  const bytes = await readAll(request)
  const { fields, file, fileName } = await readForm(bytes, request.headers['content-type'] ?? '')
  const query = Object.fromEntries(url.searchParams)
  const token = (request.headers['x-access-token'] as string | undefined) ?? query.token
  const session = readToken(token)
  const text = bytes.toString()
  return {
    method: request.method ?? 'GET',
    path,
    params: {},
    query,
    body: fields ?? (text && text !== 'null' ? JSON.parse(text) : {}),
    file,
    fileName,
    headers: request.headers,
    token,
    session,
    world: getWorld(session?.phone ?? ''),
  }
}

const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds))

function takeFault(call: Call): Fault | undefined {
  const phone = (call.body as { mobile?: string }).mobile ?? call.query.phoneNum ?? ''
  for (const world of new Set([call.world, getWorld(phone)])) {
    const fault = world.faults.find((one) => `${call.method} ${call.path}`.includes(one.match) && one.times > 0)
    if (fault) {
      fault.times -= 1
      return fault
    }
  }
  return undefined
}

function send(response: ServerResponse, answer: unknown): void {
  const notes = takeSmsMessages()
  // The browser shows them as the phone would show a text message.
  if (notes.length) response.setHeader('x-sandbox-messages', encodeURIComponent(JSON.stringify(notes)))
  if (answer instanceof RawResponse) {
    response.writeHead(200, { 'content-type': answer.type, ...answer.headers }).end(answer.body)
  } else if (typeof answer === 'string') {
    response.writeHead(200, { 'content-type': 'text/plain; charset=utf-8' }).end(answer)
  } else {
    response.writeHead(200, { 'content-type': 'application/json; charset=utf-8' }).end(JSON.stringify(answer ?? null))
  }
}

/** Pictures are ours, drawn as SVG, whatever ending the app asks for; a name without one gets a neutral picture. */
async function picture(path: string): Promise<RawResponse> {
  const name = normalize(decodeURIComponent(path)).replace(/\.\w+$/, '')
  const cache = { 'cache-control': 'max-age=3600' }
  const file = join(here, 'pictures', `${name}.svg`)
  const body = await readFile(file.startsWith(join(here, 'pictures')) ? file : '').catch(() => readFile(join(here, 'pictures/neutral.svg')))
  return new RawResponse('image/svg+xml', body, cache)
}

/** Minutes in which operators do all that they do at once; what was under way before anybody signed in takes longer. */
const SOON = 2

/** In browser tests operators act only when the test calls `advanceSandbox`. Otherwise a slow machine would skip the states between. */
const isManual = process.env.SANDBOX_OPERATORS === 'manual'

/** What only tests and the phone's stand-in in the browser ask for. */
async function control(path: string, call: Call): Promise<unknown> {
  const body = call.body as Partial<Fault> & { phone?: string; minutes?: number }
  const world = getWorld(body.phone ?? call.query.phone ?? '')
  switch (path) {
    case 'phone.js':
      return new RawResponse('text/javascript; charset=utf-8', await readFile(join(here, 'client/phone.js')))
    case 'code':
      return lastSmsCode(call.query.phone) ?? ''
    case 'advance':
      runPending(world, Date.now() + (body.minutes ?? SOON) * 60_000)
      return {}
    case 'next': {
      let release = () => {}
      const released = new Promise<void>((resolve) => (release = resolve))
      world.faults.push({ match: '', effect: 'refuse', times: 1, ...body, release, released })
      return {}
    }
    case 'release':
      for (const fault of world.faults) fault.release()
      return {}
    default:
      return refuse('unknown')
  }
}

/** True when the call was the sandbox's to answer. */
export async function answer(request: IncomingMessage, response: ServerResponse): Promise<boolean> {
  const url = urlOf(request.url ?? '/')
  if (url.pathname.startsWith('/pictures/')) {
    send(response, await picture(url.pathname.slice('/pictures/'.length)))
    return true
  }
  if (url.pathname.startsWith('/__sandbox/')) {
    send(response, await control(url.pathname.slice('/__sandbox/'.length), await readCall(request, url, url.pathname)))
    return true
  }

  const gateway = url.pathname.startsWith(GATEWAY)
  const path = tablePath(url)
  const found = find(request.method ?? 'GET', path)
  if (!found && !gateway) return false

  const call = await readCall(request, url, path)
  if (call.session?.type) initializeWorld(call.world)
  if (!isManual) runPending(call.world)
  const fault = takeFault(call)
  if (fault?.effect === 'lost') {
    // No answer at all would have the browser send the call again by itself.
    request.socket.end('lost\r\n\r\n')
    return true
  }
  if (fault?.effect === 'late') await fault.released
  if (fault?.effect === 'refuse') {
    send(response, { ...refuse(fault.message ?? '系统繁忙，请稍后再试'), code: fault.code ?? '10001' })
    return true
  }
  if (!found) {
    console.warn(`sandbox: nothing answers ${request.method} ${path}`)
    send(response, refuse('该功能暂未开放', '404'))
    return true
  }
  call.params = found.params
  // A token that says nothing to us has expired.
  const expired = call.token && !call.session && gateway
  const answer = expired ? signInRequired() : typeof found.answer === 'function' ? await (found.answer as Handler)(call) : found.answer
  if (fault?.effect === 'unheard') {
    // Without a beginning of an answer a browser would ask again by itself.
    response.writeHead(200, { 'content-length': 9 }).flushHeaders()
    await wait(50)
    request.socket.destroy()
  } else {
    send(response, answer)
  }
  return true
}
