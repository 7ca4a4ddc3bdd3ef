// A Prettier plugin that leaves Vue templates as they are. Prettier would split `<p><b>{{ tonnes }}</b>吨</p>` into four lines, which
// adds visible spaces to the text.
import { parsers as html } from 'prettier/plugins/html'

export const parsers = {
  vue: {
    ...html.vue,
    async parse(text, options) {
      const file = await html.vue.parse(text, options)
      // Give each template a made-up language, because Prettier leaves blocks in an unknown language unchanged.
      for (const block of file.children) {
        if (block.name === 'template') Object.defineProperty(block, 'attrMap', { value: { lang: 'as written' } })
      }
      return file
    },
  },
}
