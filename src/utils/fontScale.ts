/** The factor by which the phone enlarges text. Multiply fixed heights by it, for example those of picker rows. */
export function fontScale(): number {
  const line = document.createElement('div')
  line.style.cssText = 'position: fixed; visibility: hidden; font-size: 100px; line-height: 1'
  line.textContent = '字'
  document.body.append(line)
  const scale = line.offsetHeight / 100
  line.remove()
  return Math.max(1, scale)
}
