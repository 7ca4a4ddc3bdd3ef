/** Opens the phone's dialler with this number. */
export function dial(number: string): void {
  location.href = `tel:${encodeURIComponent(number)}`
}
