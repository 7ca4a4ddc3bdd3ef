import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'

export function write(file, content) {
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, content)
}

/** Reads one of our template files and replaces its placeholders, which are written in capitals. */
export function fill(name, values = {}) {
  const text = readFileSync(new URL(name, import.meta.url), 'utf8')
  return Object.entries(values).reduce((filled, [word, value]) => filled.replaceAll(word, value), text)
}

/**
 * Replaces texts in a generated file. Throws an error if a text is missing, because a newer Capacitor may generate other files.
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
