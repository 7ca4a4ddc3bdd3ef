/** How much larger than drawn the phone shows its type. What has a height of its own, like the rows of a wheel, grows with it. */
export function fontScale(): number {
  const line = document.createElement('div')
  line.style.cssText = 'position: fixed; visibility: hidden; font-size: 100px; line-height: 1'
  line.textContent = '字'
  document.body.append(line)
  const scale = line.offsetHeight / 100
  line.remove()
  return Math.max(1, scale)
}
