import { defineStore } from 'pinia'
import { getOrderScore, getOrderScorePromptForTrial } from '@/api/optionQuote'
import { number } from '@/utils/format'
import { logFailure } from '@/utils/logFailure'
import { onResetAccount } from './resetAccount'

/** Logs a failure of the request, and throws it again for the caller. */
async function withLoggedFailure<T>(request: Promise<T>): Promise<T> {
  try {
    return await request
  } catch (error) {
    logFailure(error)
    throw error
  }
}

/** The seller's subsidy for pricing costs (定价成本补贴), and the tips about it. */
export const useOrderStore = defineStore('orderStore', {
  state: () => ({
    /** The subsidy that is left, in yuan. Empty if nothing is left; the pages then show no tip. */
    remainScore: '' as number | '',
    remainScoreTips: '',
    calculatorScoreTips: '',
  }),
  actions: {
    async getOrderScore() {
      const { data } = await withLoggedFailure(getOrderScore())
      this.remainScore = data?.remainScore || ''
      this.remainScoreTips = `您有${number(this.remainScore)}元定价成本补贴，可用于定价成本抵扣，最终抵扣金额以申购后弹窗确认为准;`
      return data
    },

    /** Loads the tip for a trial quote: how many tonnes the subsidy covers at this price. */
    async getOrderScorePromptForTrial(premium: number) {
      const { data } = await withLoggedFailure(getOrderScorePromptForTrial(premium))
      this.remainScore = data?.remainScore || ''
      this.calculatorScoreTips = `提示：定价成本补贴最高可抵扣${number(this.remainScore)}元，按照当前报价预估，其中${data?.quantity ?? 0}吨可以全额抵扣`
    },
  },
})

onResetAccount(() => useOrderStore().$reset())
