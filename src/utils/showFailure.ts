import type { App } from 'vue'
import type { Reply } from '@/api/common/request'
import { Cancelled } from './cancelled'
import { alert, isToastShown, toast, UNTIL_NEXT_TAP } from './feedback'
import { promptSignIn } from './promptSignIn'
import { logFailure } from './logFailure'
import { NoResponse } from './noResponse'
import { UserError } from './userError'

const SIGN_IN_FIRST = '401'
/** The enterprise account was suspended. The end of the session already shows a message about it. */
const ENTERPRISE_SUSPENDED = '501'

/** Whether a chunk of the app couldn't be loaded: the phone is offline, or a new release has replaced the chunk. */
const isChunkError = ({ message }: Error) => /imported module|module script|preload CSS/i.test(message)

/** Returns the error text for the user. It is empty if the user cancelled, or if a message has already been shown. */
export function failureText(error: unknown): string {
  if (error instanceof Cancelled) return ''
  if (error instanceof UserError || error instanceof NoResponse) return error.message
  if (error instanceof Error) return isChunkError(error) ? '没有加载出来，请检查信号，或重新打开应用后再试' : '出了点问题，请再试一次'
  // Everything else is a refusal of the backend.
  const { code, message } = Object(error) as Partial<Reply>
  if (code === SIGN_IN_FIRST) return '您还没有登录，请先登录'
  if (code === ENTERPRISE_SUSPENDED) return ''
  return message || '出了点问题，请再试一次'
}

/** Shows any error to the user, as a toast or as a question whether to sign in. */
export function showFailure(error: unknown): void {
  logFailure(error)
  if (Object(error).code === SIGN_IN_FIRST) promptSignIn()
  else if (!(error instanceof NoResponse)) toast(failureText(error), UNTIL_NEXT_TAP)
  // A lost connection doesn't replace a toast that may say something more important, such as "the order wasn't sent".
  else if (!isToastShown()) toast(failureText(error))
}

/**
 * Shows a refusal in a dialog instead of a toast: `await submit(form).catch(alertRefusal)`. Rethrows all other errors, and the refusal of a
 * guest's request, so that the app asks for a sign-in.
 */
export async function alertRefusal(failure: unknown, title?: string): Promise<void> {
  if (failure instanceof Error || Object(failure).code === SIGN_IN_FIRST) throw failure
  await alert({ title, content: failureText(failure) })
}

/** Installs the app's error handler: it shows every error that nothing has caught, and the page keeps working. */
export function catchFailures(app: App): void {
  app.config.errorHandler = showFailure
  window.addEventListener('unhandledrejection', (event) => {
    event.preventDefault()
    showFailure(event.reason)
  })
}
