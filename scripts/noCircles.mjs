// A lint rule: no file leads back to itself by what it imports, types included. What is fetched later, with `import()`,
// may point back.
import { existsSync, readFileSync } from 'node:fs'
import { dirname, join, relative } from 'node:path'

const root = join(import.meta.dirname, '..')
const importLine = /^(?:import|export)\s(?:[\w\s{},*$]+\sfrom\s)?['"]([^'"]+)['"]/gm

/** Nothing for packages. */
function fileOf(source, importer) {
  if (!/^(@|\.\.?)\//.test(source)) return undefined
  const path = source.startsWith('@/') ? join(root, 'src', source.slice(2)) : join(dirname(importer), source)
  return [`${path}.ts`, join(path, 'index.ts'), path].find(existsSync)
}

const imports = new Map()
let begun = 0

function importsOf(file) {
  if (!imports.has(file)) {
    const sources = [...readFileSync(file, 'utf8').matchAll(importLine)].map(([, source]) => fileOf(source, file))
    imports.set(file, sources.filter(Boolean))
  }
  return imports.get(file)
}

/** The files that lead from one to another, without those that were `seen` to lead elsewhere. */
function wayTo(end, file, seen) {
  if (file === end) return [end]
  if (seen.has(file)) return undefined
  seen.add(file)
  for (const next of importsOf(file)) {
    const way = wayTo(end, next, seen)
    if (way) return [file, ...way]
  }
}

export const noCircles = {
  create(context) {
    // An editor keeps the rule running while the files change.
    if (Date.now() - begun > 10_000) {
      imports.clear()
      begun = Date.now()
    }
    const seen = new Set()
    function check(node) {
      const file = node.source && fileOf(node.source.value, context.filename)
      const way = file && wayTo(context.filename, file, seen)
      if (way) context.report({ node, message: `This leads back here: ${way.map((one) => relative(root, one)).join(' → ')}` })
    }
    return { ImportDeclaration: check, ExportNamedDeclaration: check, ExportAllDeclaration: check }
  },
}
