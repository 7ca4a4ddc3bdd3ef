import { expect, test } from 'vitest'
import { toast } from './feedback'

const shown = () => document.querySelector('.toast')?.textContent

test('a refusal without a word of its own is told all the same', () => {
  toast('')
  expect(shown()).toBeUndefined()
  // What the backend leaves out isn't there, whatever the types say.
  toast((JSON.parse('{"code":"500"}') as { message: string }).message)
  expect(shown()).toBe('没有成功，请稍后再试')
})
