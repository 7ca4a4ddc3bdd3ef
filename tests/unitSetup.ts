// Before each file of unit tests.
import { format } from 'node:util'
import { afterAll, afterEach, vi } from 'vitest'

// What waits for later, as the page stack does, must not wake up when the test's browser is gone.
const waiting = new Set<ReturnType<typeof setTimeout>>()
const start = globalThis.setTimeout

globalThis.setTimeout = Object.assign((...values: Parameters<typeof start>) => {
  const timer = start(...values)
  waiting.add(timer)
  return timer
}, start) as typeof start

afterAll(() => waiting.forEach((timer) => clearTimeout(timer)))

// What the platform hands into a test's world is made outside of it, and would be no ArrayBuffer and no plain object there.
globalThis.ArrayBuffer = (await new Response('').arrayBuffer()).constructor as ArrayBufferConstructor
Response.prototype.json = async function () {
  return JSON.parse(await this.text())
}

// Pages that are opened by the way stay blank, and don't come in when the test is over. Whoever wants them unmocks this file.
vi.mock('@/navigation/loadPage', () => ({ loadPage: async () => ({ render: () => null }) }))

// A test silences the failures that it brings about: vi.spyOn(console, 'error').mockReturnValue(). All others fail it.
const complaints: string[] = []
const complain = (...words: unknown[]) => void complaints.push(format(...words))
Object.assign(console, { error: complain, warn: complain })

function refuseComplaints(): void {
  if (complaints.length) throw new Error(`The console has complaints:\n${complaints.splice(0).join('\n')}`)
}
afterEach(refuseComplaints)
afterAll(refuseComplaints)
