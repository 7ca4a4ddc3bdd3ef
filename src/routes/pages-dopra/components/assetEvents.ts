// Names and badge colours for the events of stored grain, by the platform's event code.
export const eventTypes: Record<string, { name: string; tone: string }> = {
  1: { name: '质押', tone: 'badge--red' },
  2: { name: '解押', tone: 'badge--blue' },
  3: { name: '入库', tone: 'badge--green' },
  4: { name: '出库', tone: 'badge--gold' },
}
