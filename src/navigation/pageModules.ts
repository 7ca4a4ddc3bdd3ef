import type { Component } from 'vue'

/** The page components by file. The path of a file below routes/ is its route. Folders named "components" contain no pages. */
export const pageModules = import.meta.glob<{ default: Component }>([
  '/src/routes/**/*.vue',
  '!**/components/**',
  '!/src/routes/pages/home/index.vue',
])
