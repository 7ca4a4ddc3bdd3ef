import { watch } from 'vue'
import type { Reply } from '@/api/common/request'
import type { SmsRequest } from '@/api/basics'
import { announce, toast, withSpinner } from '@/utils/feedback'
import { isOk } from '@/utils/isOk'
import { monotonicNow } from '@/utils/monotonicNow'
import { useCountdown } from './useCountdown'

/** The time from which the next code can be requested, by purpose and phone number. */
const nextRequestTimes = new Map<string, number>()

export type SendSms = (request: SmsRequest) => Promise<Reply>

/**
 * Requests verification codes by text message. The next code can be requested after `secondsBetweenCodes`. `send` may check the phone
 * number first and throw a `UserError`. `getPhone` returns the number in the form. If a code was sent to it earlier, its countdown continues.
 */
export function useSmsCode(send: SendSms, bizCode: number, secondsBetweenCodes = 60, getPhone?: () => string) {
  const { secondsLeft, countDownTo } = useCountdown(announceReady)
  let isSending = false
  let currentKey = ''
  const getKey = (phoneNum: string) => `${bizCode} ${phoneNum}`

  /** Tells screen reader users that they can request another code, unless the countdown ended long ago while the page was hidden. */
  function announceReady(): void {
    if (Date.now() - (nextRequestTimes.get(currentKey) ?? 0) < 2000) announce('可以再次获取验证码')
  }

  /** Returns whether a code was sent. Shows the message of a refusal. */
  async function sendCode(phoneNum: string): Promise<boolean> {
    if (isSending || secondsLeft.value) return false
    isSending = true
    try {
      const reply = await withSpinner(() => send({ bizCode, phoneNum }), '正在获取验证码')
      if (isOk(reply)) {
        nextRequestTimes.set(getKey(phoneNum), monotonicNow() + secondsBetweenCodes * 1000)
        resumeCountdown(phoneNum)
      } else toast(reply.message)
      return isOk(reply)
    } finally {
      isSending = false
    }
  }

  /** Continues the countdown until this phone number can be sent another code, for example after a sheet was closed and reopened. */
  function resumeCountdown(phoneNum: string): void {
    currentKey = getKey(phoneNum)
    countDownTo(nextRequestTimes.get(currentKey) ?? 0, monotonicNow())
  }

  // Entering another number doesn't end the current countdown.
  if (getPhone) watch(getPhone, (phoneNum) => secondsLeft.value || resumeCountdown(phoneNum), { immediate: true })

  /** Ends the countdown, so that the next code can be requested at once. */
  function resetCountdown(): void {
    nextRequestTimes.delete(currentKey)
    countDownTo(Date.now())
  }

  return { secondsLeft, sendCode, resumeCountdown, resetCountdown }
}
