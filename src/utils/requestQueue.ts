// Runs the steps of a submission one after the other and shows errors in a dialog.
import { Cancelled } from './cancelled'
import { ReturnCode } from './enums'
import { alert, confirm, withSpinner } from './feedback'
import { failureText } from './showFailure'

/** A dialog has already shown this failure, so the app's error handler doesn't show it again. */
class AlreadyShown extends Cancelled {
  constructor(readonly cause?: unknown) {
    super()
  }
}

/** Receives the step's result, and what the previous middleware function returned. */
type Middleware = (result: never, previous: never) => unknown

export interface Step {
  /** Runs the step. Receives the result of the previous step. */
  req: (previous: never) => unknown
  /** The text of the spinner. */
  title?: string
  /** Functions that run one after the other after the step. The next step doesn't wait for them. */
  middleware?: Middleware[]
}

/**
 * Runs the steps one after the other, each with a spinner, and resolves with the last result. If a step fails or is refused, a dialog
 * shows the error and the remaining steps don't run.
 */
export async function requestQueue<Result = unknown>(
  steps: Step[] | Step['req'],
  title = '正在加载...',
  middleware: Middleware[] = [],
): Promise<Result> {
  const queue = typeof steps === 'function' ? [{ req: steps, title, middleware }] : steps
  let result: unknown
  try {
    for (const { req, title = '正在请求中...', middleware = [] } of queue) {
      result = await withSpinner(async () => req(result as never), title)
      if (isRefused(result)) throw result
      runMiddleware(middleware, result)
    }
    return result as Result
  } catch (failure) {
    const content = failureText(failure)
    if (content) alert({ title: '错误', content })
    throw new AlreadyShown(failure)
  }
}

/** A result without a code isn't a reply, for example the result of a form check, so it can't be a refusal. */
function isRefused(result: unknown): boolean {
  const { code } = Object(result) as { code?: unknown }
  return !!code && code !== ReturnCode.OK
}

async function runMiddleware(middleware: Middleware[], result: unknown): Promise<void> {
  let previous: unknown
  for (const handle of middleware) previous = await handle(result as never, previous as never)
}

/** Shows `success` for a successful reply. For a refusal, it shows the backend's message and throws. Not used yet. */
export async function dealCode(reply: { code?: unknown; message?: string }, success = ''): Promise<void> {
  if (reply.code === ReturnCode.OK) {
    if (success) alert({ title: '操作成功', content: success })
    return
  }
  confirm({ content: reply.message || '系统异常' })
  throw new AlreadyShown(reply)
}
