/** Compares versions such as "1.10.0". A text that isn't a version is never newer. */
export function isNewerVersion(version: string, installed: string): boolean {
  const [versionParts, installedParts] = [version, installed].map((text) => text.split('.').map(Number))
  const differences = [0, 1, 2].map((index) => versionParts[index] - installedParts[index])
  return !differences.some(Number.isNaN) && (differences.find(Boolean) ?? 0) > 0
}
