import { watch } from 'vue'
import type { Reply } from '@/api/common/request'
import type { SmsRequest } from '@/api/basics'
import { announce, toast, withSpinner } from '@/utils/feedback'
import { isOk } from '@/utils/isOk'
import { monotonicNow } from '@/utils/monotonicNow'
import { useCountdown } from './useCountdown'

/** When a number may be sent the next code for the same purpose. */
const nextAt = new Map<string, number>()

export type SendSms = (request: SmsRequest) => Promise<Reply>

/**
 * Sends codes by text message, one at a time: the next one only when the seconds are over. `send` may check the number
 * first and throw a `UserError`. With `phone`, the number that stands beside the button, the seconds of an earlier code go on
 * wherever that number is entered again.
 */
export function useSmsCode(send: SendSms, bizCode: number, seconds = 60, phone?: () => string) {
  const { secondsLeft, start } = useCountdown(tellReady)
  let sending = false
  let last = ''
  const keyOf = (phoneNum: string) => `${bizCode} ${phoneNum}`

  /** Once, as the seconds run out. */
  function tellReady(): void {
    if (Date.now() - (nextAt.get(last) ?? 0) < 2000) announce('可以再次获取验证码')
  }

  /** True when a code is on its way; a refusal has been shown. */
  async function sendCode(phoneNum: string): Promise<boolean> {
    if (sending || secondsLeft.value) return false
    sending = true
    try {
      const reply = await withSpinner(() => send({ bizCode, phoneNum }), '正在获取验证码')
      if (isOk(reply)) {
        nextAt.set(keyOf(phoneNum), monotonicNow() + seconds * 1000)
        resume(phoneNum)
      } else toast(reply.message)
      return isOk(reply)
    } finally {
      sending = false
    }
  }

  /** Counts on for a number that was sent a code before this was opened, perhaps again. */
  function resume(phoneNum: string): void {
    last = keyOf(phoneNum)
    start(nextAt.get(last) ?? 0, monotonicNow())
  }

  /** Another number doesn't end the wait. */
  if (phone) watch(phone, (phoneNum) => secondsLeft.value || resume(phoneNum), { immediate: true })

  /** Lets the next code be asked for at once. */
  function reset(): void {
    nextAt.delete(last)
    start(Date.now())
  }

  return { secondsLeft, sendCode, resume, reset }
}
