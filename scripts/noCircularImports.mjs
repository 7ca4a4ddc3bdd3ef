// An ESLint rule against circular imports, also of types. Dynamic imports with `import()` are allowed.
import { existsSync, readFileSync } from 'node:fs'
import { dirname, join, relative } from 'node:path'

const root = join(import.meta.dirname, '..')
const importLine = /^(?:import|export)\s(?:[\w\s{},*$]+\sfrom\s)?['"]([^'"]+)['"]/gm

/** Returns the path of the imported file, or undefined if the import is a package. */
function resolveImport(source, importer) {
  if (!/^(@|\.\.?)\//.test(source)) return undefined
  const path = source.startsWith('@/') ? join(root, 'src', source.slice(2)) : join(dirname(importer), source)
  return [`${path}.ts`, join(path, 'index.ts'), path].find(existsSync)
}

const imports = new Map()
let cachedAt = 0

function getImports(file) {
  if (!imports.has(file)) {
    const sources = [...readFileSync(file, 'utf8').matchAll(importLine)].map(([, source]) => resolveImport(source, file))
    imports.set(file, sources.filter(Boolean))
  }
  return imports.get(file)
}

/** Finds a chain of imports from `file` to `end`. `seen` holds the files that were already searched. */
function findImportChain(end, file, seen) {
  if (file === end) return [end]
  if (seen.has(file)) return undefined
  seen.add(file)
  for (const next of getImports(file)) {
    const chain = findImportChain(end, next, seen)
    if (chain) return [file, ...chain]
  }
}

export const noCircularImports = {
  create(context) {
    // In an editor this process keeps running while files change, so the cache expires after ten seconds.
    if (Date.now() - cachedAt > 10_000) {
      imports.clear()
      cachedAt = Date.now()
    }
    const seen = new Set()
    function check(node) {
      const file = node.source && resolveImport(node.source.value, context.filename)
      const chain = file && findImportChain(context.filename, file, seen)
      if (chain) context.report({ node, message: `Circular import: ${chain.map((link) => relative(root, link)).join(' → ')}` })
    }
    return { ImportDeclaration: check, ExportNamedDeclaration: check, ExportAllDeclaration: check }
  },
}
