import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'

export function write(file, content) {
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, content)
}

/** A file of ours with its capital words filled in. */
export function fill(name, values = {}) {
  const text = readFileSync(new URL(name, import.meta.url), 'utf8')
  return Object.entries(values).reduce((filled, [word, value]) => filled.replaceAll(word, value), text)
}

/**
 * Changes a generated file. Should a newer generator write it in another way, that is noticed here and not on the phone.
 */
export function edit(file, changes) {
  let text = readFileSync(file, 'utf8')
  for (const [old, now] of changes) {
    const changed = text.replaceAll(old, () => now)
    if (changed === text) throw new Error(`${file} has no ${old} to put ${now} in its place`)
    text = changed
  }
  writeFileSync(file, text)
}
