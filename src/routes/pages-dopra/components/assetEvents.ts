// What happens to the grain in store, in the words and colours of the list.
export const eventTypes: Record<string, { name: string; tone: string }> = {
  1: { name: '质押', tone: 'mark--red' },
  2: { name: '解押', tone: 'mark--now' },
  3: { name: '入库', tone: 'mark--good' },
  4: { name: '出库', tone: 'mark--waits' },
}
