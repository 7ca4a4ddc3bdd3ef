import { defineStore } from 'pinia'
import { getOrderScore, getOrderScorePromptForTrial } from '@/api/optionQuote'
import { number } from '@/utils/format'
import { logFailure } from '@/utils/logFailure'
import { onResetAccount } from './resetAccount'

/** Resolves with the reply; a failure is noted and left to the caller. */
async function noted<T>(call: Promise<T>): Promise<T> {
  try {
    return await call
  } catch (error) {
    logFailure(error)
    throw error
  }
}

/** The seller's subsidy for pricing costs, and what the pages say of it. */
export const useOrderStore = defineStore('orderStore', {
  state: () => ({
    /** Yuan; empty when there is nothing to use, and the pages then show no tip. */
    remainScore: '' as number | '',
    remainScoreTips: '',
    calculatorScoreTips: '',
  }),
  actions: {
    async getOrderScore() {
      const { data } = await noted(getOrderScore())
      this.remainScore = data?.remainScore || ''
      this.remainScoreTips = `您有${number(this.remainScore)}元定价成本补贴，可用于定价成本抵扣，最终抵扣金额以申购后弹窗确认为准;`
      return data
    },

    /** After a trial: how far the subsidy reaches at its price. */
    async getOrderScorePromptForTrial(premium: number) {
      const { data } = await noted(getOrderScorePromptForTrial(premium))
      this.remainScore = data?.remainScore || ''
      this.calculatorScoreTips = `提示：定价成本补贴最高可抵扣${number(this.remainScore)}元，按照当前报价预估，其中${data?.quantity ?? 0}吨可以全额抵扣`
    },
  },
})

onResetAccount(() => useOrderStore().$reset())
