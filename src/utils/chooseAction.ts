import { createApp, h, ref } from 'vue'
import { ActionSheet } from 'vant/es/action-sheet'
import 'vant/es/action-sheet/style/index'
import { Cancelled } from './cancelled'

/**
 * A sheet with a few ways to go on, each under its label. Closing it rejects with `Cancelled`; one that `stays` is closed only
 * by its button, not by a tap beside it.
 */
export function chooseAction<Key extends string>(labels: Record<Key, string>, title?: string, stays = false): Promise<Key> {
  return new Promise((resolve, reject) => {
    const keys = Object.keys(labels) as Key[]
    const shown = ref(true)
    const sheet = createApp(() =>
      h(ActionSheet, {
        show: shown.value,
        title,
        actions: keys.map((key) => ({ name: labels[key] })),
        cancelText: '取消',
        closeOnClickAction: true,
        closeOnClickOverlay: !stays,
        'onUpdate:show': (now: boolean) => (shown.value = now),
        onSelect: (_action: object, index: number) => resolve(keys[index]),
        onClosed: () => {
          reject(new Cancelled())
          sheet.unmount()
          place.remove()
        },
      }),
    )
    const place = document.body.appendChild(document.createElement('div'))
    sheet.mount(place)
  })
}
