// Checks that the sandbox has a response for every request that the app can send.
import { createPinia, setActivePinia } from 'pinia'
import { beforeAll, expect, test, vi } from 'vitest'
import { hasRoute } from './server'

type Endpoint = (...values: unknown[]) => Promise<unknown>

const modules = import.meta.glob<Record<string, unknown>>(['../src/api/*.ts', '!**/*.test.ts'], { eager: true })

/** A value for any parameter. As text or number it is "1", as an object it has every field, and as a list it is empty. */
const anything: unknown = new Proxy(() => anything, {
  get(_, key) {
    if (key === Symbol.toPrimitive) return () => '1'
    if (key === Symbol.iterator) return () => [].values()
    if (key === 'toJSON') return () => ({})
    return key === 'then' ? undefined : anything
  },
})

let requests: { method: string; address: string }[] = []

beforeAll(() => {
  setActivePinia(createPinia())
  vi.stubGlobal('fetch', async (address: string, init: RequestInit = {}) => {
    // Functions that upload a file first fetch it from the placeholder `anything`. Only count requests to a real address.
    if (typeof address === 'string') requests.push({ method: init.method ?? 'GET', address })
    return new Response('{"code":"10000","success":true,"message":"","data":{}}')
  })
})

test.each(Object.entries(modules))('the sandbox has a response for every request of %s', async (_, module) => {
  const gaps: string[] = []
  for (const [name, endpoint] of Object.entries(module)) {
    if (typeof endpoint !== 'function') continue
    requests = []
    // Ignore errors: some functions can't process the empty response.
    await Promise.allSettled([(endpoint as Endpoint)(anything, anything, anything, anything)])
    if (!requests.length) gaps.push(`${name} sends nothing`)
    gaps.push(
      ...requests
        .filter(({ method, address }) => !hasRoute(method, address))
        .map((request) => `${name}: ${request.method} ${request.address}`),
    )
  }
  expect(gaps).toEqual([])
})
