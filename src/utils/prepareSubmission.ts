import { withSpinner } from './feedback'
import { NoResponse } from './noResponse'
import { trackIntent } from './userIntent'
import { UserError } from './userError'

/**
 * Runs a check, a lookup or an upload between the tap on the submit button and the request that submits the form. If the user leaves the
 * page or no response arrives, they read that nothing was submitted, and the returned promise rejects.
 */
export async function prepareSubmission<Result>(task: () => Promise<Result>, spinnerText?: string): Promise<Result> {
  const intent = trackIntent('提交')
  try {
    return await withSpinner(() => intent.run(task), spinnerText)
  } catch (failure) {
    throw failure instanceof NoResponse ? new UserError(`还没有提交。${failure.message}`, { cause: failure }) : failure
  } finally {
    intent.end()
  }
}
