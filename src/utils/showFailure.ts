import type { App } from 'vue'
import type { Reply } from '@/api/common/request'
import { Cancelled } from './cancelled'
import { alert, isToastShown, toast, UNTIL_NEXT_TAP } from './feedback'
import { promptSignIn } from './promptSignIn'
import { logFailure } from './logFailure'
import { NoAnswer } from './noAnswer'
import { UserError } from './userError'

const SIGN_IN_FIRST = '401'
/** The enterprise has been stopped, which the request layer tells by itself. */
const STOPPED = '501'

/** A part of the app that isn't loaded yet can't be had: there is no connection, or a new release has taken its place. */
const isMissingPart = ({ message }: Error) => /imported module|module script|preload CSS/i.test(message)

/** What went wrong, in words for the user; nothing where they have been told already or chose it themselves. */
export function failureText(error: unknown): string {
  if (error instanceof Cancelled) return ''
  if (error instanceof UserError || error instanceof NoAnswer) return error.message
  if (error instanceof Error) return isMissingPart(error) ? '没有加载出来，请检查信号，或重新打开应用后再试' : '出了点问题，请再试一次'
  // A refused reply.
  const { code, message } = Object(error) as Partial<Reply>
  if (code === SIGN_IN_FIRST) return '您还没有登录，请先登录'
  if (code === STOPPED) return ''
  return message || '出了点问题，请再试一次'
}

export function showFailure(error: unknown): void {
  logFailure(error)
  if (Object(error).code === SIGN_IN_FIRST) promptSignIn()
  else if (!(error instanceof NoAnswer)) toast(failureText(error), UNTIL_NEXT_TAP)
  // Whoever reads that their order wasn't sent isn't told over it that the page couldn't be renewed either.
  else if (!isToastShown()) toast(failureText(error))
}

/** For a refusal that the user has to close: `await submit(form).catch(alertRefusal)`. */
export async function alertRefusal(failure: unknown, title?: string): Promise<void> {
  if (failure instanceof Error) throw failure
  await alert({ title, content: failureText(failure) })
}

/** The net under everything: what no page has caught is told to the user, and the page goes on. */
export function catchFailures(app: App): void {
  app.config.errorHandler = showFailure
  window.addEventListener('unhandledrejection', (event) => {
    event.preventDefault()
    showFailure(event.reason)
  })
}
