import { computed } from 'vue'
import type { Quote } from '@/api/kestrova'
import { getConfigByKey } from '@/api/user'
import { useLoad } from '@/composables/useLoad'
import { dataToShow } from '@/utils/replies'
import { UserError } from '@/utils/userError'
import { calculateMarginPayment } from './marginPayment'

/** Fetches a backend setting. Throws if it is missing, because a default could let users buy a protection with too little margin. */
async function getSetting(key: string): Promise<number> {
  const text = dataToShow(await getConfigByKey(key))?.configDes
  if (!text || Number.isNaN(Number(text))) throw new UserError('保证金规则没有加载出来，暂时不能申购')
  return Number(text)
}

/** Fetches the current rules for margins, and calculates how the margin of a quote is paid. */
export function useMarginPayment(quote: () => Quote | undefined) {
  const {
    result: rules,
    error,
    load,
  } = useLoad(async () => {
    const [depositPercent, depositMax, breachTime] = await Promise.all(
      ['KESTROVA_DEPOSIT', 'KESTROVA_DEPOSIT_MAX', 'KESTROVA_BREACH_TIME'].map(getSetting),
    )
    return { depositPercent, depositMax, breachTime }
  })
  load()
  const marginPayment = computed(() => {
    const currentQuote = quote()
    if (!currentQuote) return undefined
    const knownRules = rules.value ?? { depositPercent: 0, depositMax: 0, breachTime: 0 }
    const calculated = { ...calculateMarginPayment(currentQuote, knownRules), breachTime: knownRules.breachTime }
    // If the available money covers the margin, the result is right even without the rules.
    return rules.value || !calculated.applyTipType ? calculated : undefined
  })
  return { marginPayment, error, load }
}
