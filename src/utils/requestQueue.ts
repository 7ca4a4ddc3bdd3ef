// Forms that are sent in several steps, and dialogs that tell the outcome.
import { Cancelled } from './cancelled'
import { ReturnCode } from './enums'
import { alert, confirm, withSpinner } from './feedback'
import { failureText } from './showFailure'

/** The user has read what went wrong in a dialog, so nothing is left to report. */
class Told extends Cancelled {
  constructor(readonly cause?: unknown) {
    super()
  }
}

/** Is given the step's result and what the one before it returned. */
type Follower = (result: never, previous: never) => unknown

export interface Step {
  /** Is given the result of the step before. */
  req: (previous: never) => unknown
  title?: string
  /** What follows from the result, one after the other; the next step doesn't wait for it. */
  middleware?: Follower[]
}

/**
 * Runs steps one after the other, each under the loading mark with its title, and resolves with the last result.
 * The first step that fails or is refused ends it with a dialog.
 */
export async function requestQueue<Result = unknown>(
  steps: Step[] | Step['req'],
  title = '正在加载...',
  middleware: Follower[] = [],
): Promise<Result> {
  const queue = typeof steps === 'function' ? [{ req: steps, title, middleware }] : steps
  let result: unknown
  try {
    for (const { req, title = '正在请求中...', middleware = [] } of queue) {
      result = await withSpinner(async () => req(result as never), title)
      if (isRefused(result)) throw result
      follow(middleware, result)
    }
    return result as Result
  } catch (failure) {
    const content = failureText(failure)
    if (content) alert({ title: '错误', content })
    throw new Told(failure)
  }
}

/** A result without a code is no reply but what a check or a list gave. */
function isRefused(result: unknown): boolean {
  const { code } = Object(result) as { code?: unknown }
  return !!code && code !== ReturnCode.OK
}

async function follow(middleware: Follower[], result: unknown): Promise<void> {
  let previous: unknown
  for (const follower of middleware) previous = await follower(result as never, previous as never)
}

/** Tells what became of a call: `success`, if given, or the backend's message. Resolves when it was accepted. No page needs it yet. */
export async function dealCode(reply: { code?: unknown; message?: string }, success = ''): Promise<void> {
  if (reply.code === ReturnCode.OK) {
    if (success) alert({ title: '操作成功', content: success })
    return
  }
  confirm({ content: reply.message || '系统异常' })
  throw new Told(reply)
}
