/** The first character of each initial in the order of pronunciation. No word begins with I, U or V. */
const firsts = [...'阿八嚓哒妸发旮哈讥咔垃痳拏噢妑七呥扨它穵夕丫帀']
const letters = [...'ABCDEFGHJKLMNOPQRSTWXYZ']
const byPronunciation = new Intl.Collator('zh-CN-u-co-pinyin')

/** Characters with two readings, where the sorting knows only the other one. */
const exceptions: Record<string, string> = { 重庆: 'C', 长: 'C', 厦门: 'X' }

/** The letter under which a Chinese name is looked up; "#" for what has none. */
export function pinyinInitial(name: string): string {
  const exception = Object.keys(exceptions).find((start) => name.startsWith(start))
  if (exception) return exceptions[exception]
  const [character = ''] = name
  if (/[a-z]/i.test(character)) return character.toUpperCase()
  if (!/\p{Script=Han}/u.test(character)) return '#'
  return letters[firsts.filter((first) => byPronunciation.compare(first, character) <= 0).length - 1] ?? '#'
}
