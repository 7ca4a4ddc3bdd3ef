import type { Component } from 'vue'

/** A file's path below routes/ is its route. Folders named "components" hold none. */
export const pageModules = import.meta.glob<{ default: Component }>([
  '/src/routes/**/*.vue',
  '!**/components/**',
  '!/src/routes/pages/home/index.vue',
])
