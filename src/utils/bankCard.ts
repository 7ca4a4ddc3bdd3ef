import type { BankCard } from '@/api/user'

/** By the banks' clearing codes: icon and colour. */
const banks: Record<string, [icon: string, colour: string]> = {
  102: ['gongshang', '#D44831'],
  103: ['nongye', '#4DCB71'],
  104: ['zhongguo', '#B92127'],
  105: ['jianshe', '#0066D3'],
  301: ['jiaotong', '#0079CE'],
  302: ['zhongxin', '#EB0010'],
  303: ['guangda', '#9A2D94'],
  305: ['minsheng', '#00ABC7'],
  308: ['zhaoshang', '#DA222F'],
  309: ['xingye', '#0D60A7'],
  403: ['youzheng', '#009953'],
}

/** The colour, darkened as far as white figures need it on the lighter ones. */
export function darkenForWhiteText(colour: string): string {
  const parts = colour.match(/[\dA-F]{2}/gi)!.map((part) => parseInt(part, 16))
  const light = [0.2126, 0.7152, 0.0722].reduce((sum, share, index) => sum + share * (parts[index] / 255) ** 2.2, 0)
  const scale = Math.min(1, (0.17 / light) ** (1 / 2.2))
  return `rgb(${parts.map((part) => Math.floor(part * scale))})`
}

/** What pages show of a card or passbook: never its whole number. */
export function bankCardDisplay({ cardNo, bankType, bankName, bankDesc }: BankCard) {
  const [icon, colour] = banks[bankType] ?? ['huifeng', '#FF6B13']
  return {
    bankName: bankName || bankDesc || '',
    lastFour: cardNo.slice(-4),
    icon: `/pages-my/static/bank_icon_${icon}.svg`,
    colour,
  }
}
