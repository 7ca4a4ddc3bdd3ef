import vue from 'eslint-plugin-vue'
import { defineConfig, globalIgnores } from 'eslint/config'
import ts from 'typescript-eslint'
import { noCircularImports } from './scripts/noCircularImports.mjs'

/** Imports go in one direction only: routes → components → flows → composables → store → api → device. */
const forbidImports = (files, ...forbidden) => ({
  files: [`src/${files}/**/*.{ts,vue}`],
  ignores: ['**/*.test.ts'],
  rules: {
    '@typescript-eslint/no-restricted-imports': [
      'error',
      {
        patterns: [
          {
            group: forbidden.map((layer) => `@/${layer}/**`),
            message: 'A lower layer must not import from a higher one.',
            // Types of responses may be used everywhere. They don't exist in the built app.
            allowTypeImports: true,
          },
        ],
      },
    ],
  },
})

/** Features that Android 8 with WebView 92 or iOS 15.4 doesn't support. The build neither converts nor adds them. */
const unsupportedFeatures = [
  // A syntax error, so no code of the file would run.
  { selector: 'Literal[regex.pattern=/\\(\\?<[=!]/]', message: 'iOS supports look-behind from 16.4.' },
  { selector: 'Literal[regex.flags=/v/]', message: 'iOS supports the flag "v" from 17.' },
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
    plugins: { house: { rules: { 'no-circular-imports': noCircularImports } } },
    rules: {
      'house/no-circular-imports': 'error',
      'vue/multi-word-component-names': 'off',
      // Unscoped styles would stay active on pages that open later. Shared styles are in src/styles/.
      'vue/enforce-style-attribute': ['error', { allow: ['scoped'] }],
      'no-console': ['error', { allow: ['warn', 'error'] }],
      eqeqeq: 'error',
      'no-undef': 'off',
    },
  },
  {
    // Prettier leaves templates as they are, so ESLint checks their layout.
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
        { patterns: [{ group: ['@/routes/*', '**/pages-*/**'], message: 'Move what two areas need to a shared folder.' }] },
      ],
    },
  },
  {
    files: ['src/**/*.{ts,vue}'],
    ignores: ['**/*.test.ts'],
    rules: { 'no-restricted-syntax': ['error', ...unsupportedFeatures], 'vue/no-restricted-syntax': ['error', ...unsupportedFeatures] },
  },
  forbidImports('components', 'routes'),
  forbidImports('flows', 'routes', 'components'),
  forbidImports('composables', 'routes', 'components', 'flows'),
  forbidImports('store', 'routes', 'components', 'flows', 'composables'),
  forbidImports('api', 'routes', 'components', 'flows', 'composables', 'store'),
  forbidImports('device', 'routes', 'components', 'flows', 'composables', 'store', 'api'),
  forbidImports('utils', 'routes', 'components', 'flows', 'composables', 'store', 'api'),
)
