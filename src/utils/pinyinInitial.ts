/** For each initial, the character that comes first in pinyin order. No pinyin syllable begins with I, U or V. */
const firstCharacters = [...'阿八嚓哒妸发旮哈讥咔垃痳拏噢妑七呥扨它穵夕丫帀']
const letters = [...'ABCDEFGHJKLMNOPQRSTWXYZ']
const pinyinOrder = new Intl.Collator('zh-CN-u-co-pinyin')

/** Names whose first character has two readings, of which the collator uses the wrong one. */
const exceptions: Record<string, string> = { 重庆: 'C', 长: 'C', 厦门: 'X' }

/** Returns the letter under which a list sorts a Chinese name: its pinyin initial. Digits and empty names give "#". */
export function pinyinInitial(name: string): string {
  const exception = Object.keys(exceptions).find((start) => name.startsWith(start))
  if (exception) return exceptions[exception]
  const [character = ''] = name
  if (/[a-z]/i.test(character)) return character.toUpperCase()
  if (!/\p{Script=Han}/u.test(character)) return '#'
  return letters[firstCharacters.filter((first) => pinyinOrder.compare(first, character) <= 0).length - 1] ?? '#'
}
