// For the formatter: templates stay as they are written. It would put `<p><b>{{ tonnes }}</b>吨</p>` on four lines, and blanks
// between the words and the edges of their element.
import { parsers as html } from 'prettier/plugins/html'

export const parsers = {
  vue: {
    ...html.vue,
    async parse(text, options) {
      const file = await html.vue.parse(text, options)
      // Blocks in a language that it doesn't know stay as they are.
      for (const block of file.children) {
        if (block.name === 'template') Object.defineProperty(block, 'attrMap', { value: { lang: 'as written' } })
      }
      return file
    },
  },
}
