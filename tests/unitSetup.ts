// Runs before each unit test file.
import { format } from 'node:util'
import { afterAll, afterEach, vi } from 'vitest'

// Pending timers, for example of the page stack, must not fire after the file's tests, when the DOM no longer exists.
const pendingTimers = new Set<ReturnType<typeof setTimeout>>()
const originalSetTimeout = globalThis.setTimeout

globalThis.setTimeout = Object.assign((...parameters: Parameters<typeof originalSetTimeout>) => {
  const timer = originalSetTimeout(...parameters)
  pendingTimers.add(timer)
  return timer
}, originalSetTimeout) as typeof originalSetTimeout

afterAll(() => pendingTimers.forEach((timer) => clearTimeout(timer)))

// Node creates response bodies with its own `ArrayBuffer` and `Object` classes. The test environment has other ones, so tests that
// compare bodies would fail.
globalThis.ArrayBuffer = (await new Response('').arrayBuffer()).constructor as ArrayBufferConstructor
Response.prototype.json = async function () {
  return JSON.parse(await this.text())
}

// Pages that open during a test stay empty, so that none loads after the test. A test that needs real pages unmocks this module.
vi.mock('@/navigation/loadPage', () => ({ loadPage: async () => ({ render: () => null }) }))

// Console errors and warnings fail the test. To allow an expected one, call vi.spyOn(console, 'error').mockReturnValue().
const consoleOutput: string[] = []
const recordOutput = (...values: unknown[]) => void consoleOutput.push(format(...values))
Object.assign(console, { error: recordOutput, warn: recordOutput })

function failOnOutput(): void {
  if (consoleOutput.length) throw new Error(`Unexpected console output:\n${consoleOutput.splice(0).join('\n')}`)
}
afterEach(failOnOutput)
afterAll(failOnOutput)
