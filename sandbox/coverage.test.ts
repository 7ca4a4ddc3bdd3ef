// Whatever the app's calls send out, the sandbox has to have an answer for it.
import { createPinia, setActivePinia } from 'pinia'
import { beforeAll, expect, test, vi } from 'vitest'
import { knows } from './server'

type Endpoint = (...values: unknown[]) => Promise<unknown>

const modules = import.meta.glob<Record<string, unknown>>(['../src/api/*.ts', '!**/*.test.ts'], { eager: true })

/** Stands for any argument: read as text or number it is 1, as an object it has every field, as a list it is empty. */
const anything: unknown = new Proxy(() => anything, {
  get(_, key) {
    if (key === Symbol.toPrimitive) return () => '1'
    if (key === Symbol.iterator) return () => [].values()
    if (key === 'toJSON') return () => ({})
    return key === 'then' ? undefined : anything
  },
})

let sent: { method: string; address: string }[] = []

beforeAll(() => {
  setActivePinia(createPinia())
  vi.stubGlobal('fetch', async (address: string, init: RequestInit = {}) => {
    // A file that a call takes along is read in the same way.
    if (typeof address === 'string') sent.push({ method: init.method ?? 'GET', address })
    return new Response('{"code":"10000","success":true,"message":"","data":{}}')
  })
})

test.each(Object.entries(modules))('the sandbox answers every call of %s', async (_, module) => {
  const gaps: string[] = []
  for (const [name, endpoint] of Object.entries(module)) {
    if (typeof endpoint !== 'function') continue
    sent = []
    // What a function makes of the empty answer is not the question here.
    await Promise.allSettled([(endpoint as Endpoint)(anything, anything, anything, anything)])
    if (!sent.length) gaps.push(`${name} sends nothing`)
    gaps.push(...sent.filter(({ method, address }) => !knows(method, address)).map((call) => `${name}: ${call.method} ${call.address}`))
  }
  expect(gaps).toEqual([])
})
