import type { BankCard } from '@/api/user'

/** Icon and colour of each bank, by its clearing code. */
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

/** Darkens a light colour until white text on it is readable. Dark colours stay as they are. */
export function darkenForWhiteText(colour: string): string {
  const channels = colour.match(/[\dA-F]{2}/gi)!.map((channel) => parseInt(channel, 16))
  const luminance = [0.2126, 0.7152, 0.0722].reduce((sum, weight, index) => sum + weight * (channels[index] / 255) ** 2.2, 0)
  const scale = Math.min(1, (0.17 / luminance) ** (1 / 2.2))
  return `rgb(${channels.map((channel) => Math.floor(channel * scale))})`
}

/** Returns what pages show of a card or passbook. The full card number isn't part of it. */
export function bankCardDisplay({ cardNo, bankType, bankName, bankDesc }: BankCard) {
  const [icon, colour] = banks[bankType] ?? ['huifeng', '#FF6B13']
  return {
    bankName: bankName || bankDesc || '',
    lastFour: cardNo.slice(-4),
    icon: `/pages-my/static/bank_icon_${icon}.svg`,
    colour,
  }
}
