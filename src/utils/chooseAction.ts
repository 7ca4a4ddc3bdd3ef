import { createApp, h, ref } from 'vue'
import { ActionSheet } from 'vant/es/action-sheet'
import 'vant/es/action-sheet/style/index'
import { Cancelled } from './cancelled'

/**
 * Opens an action sheet with these labels and resolves with the key of the selected one. Rejects with `Cancelled` if the user closes
 * the sheet. With `ignoresOutsideTap`, a tap beside the sheet doesn't close it.
 */
export function chooseAction<Key extends string>(labels: Record<Key, string>, title?: string, ignoresOutsideTap = false): Promise<Key> {
  return new Promise((resolve, reject) => {
    const keys = Object.keys(labels) as Key[]
    const isOpen = ref(true)
    const sheet = createApp(() =>
      h(ActionSheet, {
        show: isOpen.value,
        title,
        actions: keys.map((key) => ({ name: labels[key] })),
        cancelText: '取消',
        closeOnClickAction: true,
        closeOnClickOverlay: !ignoresOutsideTap,
        'onUpdate:show': (value: boolean) => (isOpen.value = value),
        onSelect: (_action: object, index: number) => resolve(keys[index]),
        onClosed: () => {
          reject(new Cancelled())
          sheet.unmount()
          container.remove()
        },
      }),
    )
    const container = document.body.appendChild(document.createElement('div'))
    sheet.mount(container)
  })
}
