import { computed } from 'vue'
import type { Quote } from '@/api/kestrova'
import { getConfigByKey } from '@/api/user'
import { useLoad } from '@/composables/useLoad'
import { dataToShow } from '@/utils/replies'
import { UserError } from '@/utils/userError'
import { marginCover } from './marginCover'

/** Without it any gap would pass as one that may be paid afterwards. */
async function setting(key: string): Promise<number> {
  const text = dataToShow(await getConfigByKey(key))?.configDes
  if (!text || Number.isNaN(Number(text))) throw new UserError('保证金规则没有加载出来，暂时不能申购')
  return Number(text)
}

/** How the margin of a quote is paid, by the rules of the day. */
export function useMarginCover(quote: () => Quote | undefined) {
  const {
    result: rules,
    error,
    load,
  } = useLoad(async () => {
    const [deposit, depositMax, breachTime] = await Promise.all(
      ['KESTROVA_DEPOSIT', 'KESTROVA_DEPOSIT_MAX', 'KESTROVA_BREACH_TIME'].map(setting),
    )
    return { deposit, depositMax, breachTime }
  })
  load()
  const cover = computed(() => {
    const asked = quote()
    if (!asked) return undefined
    const known = rules.value ?? { deposit: 0, depositMax: 0, breachTime: 0 }
    const found = { ...marginCover(asked, known), breachTime: known.breachTime }
    // Whoever has paid in all of it needs no rules for the rest.
    return rules.value || !found.applyTipType ? found : undefined
  })
  return { cover, error, load }
}
