import vue from 'eslint-plugin-vue'
import { defineConfig, globalIgnores } from 'eslint/config'
import ts from 'typescript-eslint'
import { noCircles } from './scripts/noCircles.mjs'

/** Arrows point one way: routes → components → flows → composables → store → api → device. */
const below = (files, ...forbidden) => ({
  files: [`src/${files}/**/*.{ts,vue}`],
  ignores: ['**/*.test.ts'],
  rules: {
    '@typescript-eslint/no-restricted-imports': [
      'error',
      {
        patterns: [
          {
            group: forbidden.map((layer) => `@/${layer}/**`),
            message: 'This layer stands below the one it asks for.',
            // What the backend answers is known everywhere, and gone once the app is built.
            allowTypeImports: true,
          },
        ],
      },
    ],
  },
})

/** What Android 8 with WebView 92 or iOS 15.4 can't read or doesn't have. The build passes all of it on as it is. */
const tooNew = [
  // It stops the whole file before anything of it runs.
  { selector: 'Literal[regex.pattern=/\\(\\?<[=!]/]', message: 'iOS reads no look-behind before 16.4.' },
  { selector: 'Literal[regex.flags=/v/]', message: 'The flag "v" came with iOS 17.' },
  ...[
    'findLast',
    'findLastIndex',
    'toSorted',
    'toReversed',
    'toSpliced',
    'hasOwn',
    'groupBy',
    'withResolvers',
    'fromAsync',
    'canParse',
  ].map((name) => ({ selector: `MemberExpression[property.name="${name}"]`, message: `The oldest phones have no ${name}.` })),
  { selector: 'CallExpression[callee.name="structuredClone"]', message: 'The oldest phones have no structuredClone.' },
  { selector: 'MemberExpression[object.name="AbortSignal"]', message: 'The oldest phones have an AbortController only.' },
]

export default defineConfig(
  globalIgnores(['dist', 'node_modules', '.cache', 'android', 'ios', 'playwright-report', 'test-results']),
  ts.configs.recommended,
  vue.configs['flat/essential'],
  { files: ['**/*.vue'], languageOptions: { parserOptions: { parser: ts.parser } } },
  {
    plugins: { house: { rules: { 'no-circles': noCircles } } },
    rules: {
      'house/no-circles': 'error',
      'vue/multi-word-component-names': 'off',
      // A page looks the same whichever pages were open before. What several files share stands in src/styles/.
      'vue/enforce-style-attribute': ['error', { allow: ['scoped'] }],
      'no-console': ['error', { allow: ['warn', 'error'] }],
      eqeqeq: 'error',
      'no-undef': 'off',
    },
  },
  {
    // The formatter leaves templates as they are.
    files: ['**/*.vue'],
    rules: {
      'vue/html-indent': 'error',
      'vue/html-quotes': 'error',
      'vue/html-self-closing': ['error', { html: { void: 'always' } }],
      'vue/html-closing-bracket-newline': 'error',
      'vue/html-closing-bracket-spacing': 'error',
      'vue/mustache-interpolation-spacing': 'error',
      'vue/no-multi-spaces': 'error',
      'vue/no-spaces-around-equal-signs-in-attribute': 'error',
    },
  },
  { files: ['scripts/**', 'sandbox/**', '*.config.*'], rules: { 'no-console': 'off' } },
  {
    files: ['src/routes/**/*.{ts,vue}'],
    rules: {
      '@typescript-eslint/no-restricted-imports': [
        'error',
        { patterns: [{ group: ['@/routes/*', '**/pages-*/**'], message: 'What two areas need moves up.' }] },
      ],
    },
  },
  {
    files: ['src/**/*.{ts,vue}'],
    ignores: ['**/*.test.ts'],
    rules: { 'no-restricted-syntax': ['error', ...tooNew], 'vue/no-restricted-syntax': ['error', ...tooNew] },
  },
  below('components', 'routes'),
  below('flows', 'routes', 'components'),
  below('composables', 'routes', 'components', 'flows'),
  below('store', 'routes', 'components', 'flows', 'composables'),
  below('api', 'routes', 'components', 'flows', 'composables', 'store'),
  below('device', 'routes', 'components', 'flows', 'composables', 'store', 'api'),
  below('utils', 'routes', 'components', 'flows', 'composables', 'store', 'api'),
)
