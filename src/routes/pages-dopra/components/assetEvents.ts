// Names and badge colours for the events of stored grain, by the platform's event code.
export const eventTypes: Record<string, { name: string; badgeClass: string }> = {
  1: { name: '质押', badgeClass: 'badge--red' },
  2: { name: '解押', badgeClass: 'badge--blue' },
  3: { name: '入库', badgeClass: 'badge--green' },
  4: { name: '出库', badgeClass: 'badge--gold' },
}
