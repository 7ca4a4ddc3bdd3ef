/** Compares versions of three numbers, such as "1.10.0"; a text that is none is never newer. */
export function isNewerVersion(version: string, installed: string): boolean {
  const [next, present] = [version, installed].map((text) => text.split('.').map(Number))
  const steps = [0, 1, 2].map((index) => next[index] - present[index])
  return !steps.some(Number.isNaN) && (steps.find(Boolean) ?? 0) > 0
}
