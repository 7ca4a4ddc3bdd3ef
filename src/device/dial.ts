/** Opens the phone's dialler with a number in it. */
export function dial(number: string): void {
  location.href = `tel:${encodeURIComponent(number)}`
}
