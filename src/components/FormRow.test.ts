/*
 * Checks that each kind of field cleans its text on both ways in: a stored value when the row is
 * mounted, and new text when an input event arrives.
 */
import { expect, it } from 'vitest'
import { createApp, h, nextTick, ref } from 'vue'
import FormRow from './FormRow.vue'
import type { FieldKind } from './FormRow.vue'

// Columns: kind, raw text, cleaned text. A name loses the spaces next to Chinese characters but
// keeps the one in "Ali Khan".
it.each<[FieldKind, string, string]>([
  ['wrappingText', '91230113MA\r\n1B2C3D4E\n', '91230113MA1B2C3D4E'],
  ['text', '粮库路\n3号', '粮库路3号'],
  ['name', ' 王 海 ', '王海'],
  ['name', '买买提 · Ali Khan', '买买提· Ali Khan'],
  ['text', '  ', ''],
  ['note', '第一行\n第二行', '第一行\n第二行'],
  ['bankCard', ' 6228 4800 1234 5678 9012 ', '62284800123456789012'],
  ['amount', '40。5', '40.5'],
  ['phone', '138 0013 8000', '13800138000'],
  ['phone', '+86 138-0013-8000', '13800138000'],
  ['phone', '008613800138000', '13800138000'],
  ['phone', '+86', ''],
])('%s: cleans pasted and stored text', async (kind, raw, expected) => {
  const value = ref(raw)
  // Writes the cleaned text back to `value`, as `v-model` would.
  const app = createApp(() => h(FormRow, { modelValue: value.value, 'onUpdate:modelValue': (text: string) => (value.value = text), kind }))
  const root = document.createElement('div')
  app.mount(root)
  expect(value.value).toBe(expected)

  const input = root.querySelector<HTMLInputElement>('input, textarea')!
  // Emptied first, so the second check can't pass on the result of the first.
  value.value = ''
  await nextTick()
  input.value = raw
  input.dispatchEvent(new Event('input'))
  expect(value.value).toBe(expected)
  app.unmount()
})
