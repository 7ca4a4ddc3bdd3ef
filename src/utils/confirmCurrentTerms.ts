// Asks the user to agree to terms of the backend, such as a price or a sum, that may have changed since they were shown.
import { withSpinner } from './feedback'
import { monotonicNow } from './monotonicNow'
import { prepareSubmission } from './prepareSubmission'
import { trackIntent } from './userIntent'

/** Maximum age of the terms, in milliseconds. Older terms are fetched again before they are used. */
const MAX_TERMS_AGE = 5000

/** Some texts contain the time of the request ("截至18:30:26"). A new time alone is no change. */
const CLOCK_TIME = /\d{1,2}[:：]\d{2}[:：]\d{2}|\d{2}[:：]\d{2}|\d{1,2}时\d{1,2}分(\d{1,2}秒)?/g

interface TermsToConfirm<Terms> {
  /** Fetches the current terms. If it fails, the error is shown and nothing is submitted. */
  fetchTerms: () => Promise<Terms>
  /** Describes the terms as the user reads them. Terms with another description have changed. */
  describe: (terms: Terms) => string
  /** Shows the confirmation dialog. `changeNotice` is empty the first time; later it is a sentence that says that the terms have changed. */
  askUser: (terms: Terms, changeNotice: string) => Promise<boolean>
  /** The terms that the page shows, if the user accepts them with the page's button. The dialog then opens only if they have changed. */
  shownTerms?: Terms
}

/**
 * Returns the terms that the user has agreed to, or undefined if they declined. If the confirmation took long, the terms are
 * fetched again, and the dialog opens once more if they have changed.
 *
 *   const terms = await confirmCurrentTerms({
 *     fetchTerms: () => fetchPrice(contract),
 *     describe: ({ price }) => `${price}元/吨`,
 *     askUser: ({ price }, changeNotice) => confirm({ content: `${changeNotice}按${price}元/吨点价？` }),
 *   })
 *   if (terms) await lockPrice(contract)
 */
export async function confirmCurrentTerms<Terms>({
  fetchTerms,
  describe,
  askUser,
  shownTerms,
}: TermsToConfirm<Terms>): Promise<Terms | undefined> {
  const getTermsText = (terms: Terms) => describe(terms).replace(CLOCK_TIME, '')
  let acceptedTermsText = shownTerms && getTermsText(shownTerms)
  for (;;) {
    const terms = await (acceptedTermsText === undefined ? fetchFirstTerms(fetchTerms) : prepareSubmission(fetchTerms))
    const receivedAt = monotonicNow()
    const termsText = getTermsText(terms)
    if (termsText === acceptedTermsText) return terms
    if (!(await askUser(terms, acceptedTermsText === undefined ? '' : '刚刚有变化，请按最新的内容确认。\n'))) return undefined
    if (monotonicNow() - receivedAt < MAX_TERMS_AGE) return terms
    acceptedTermsText = termsText
  }
}

/**
 * Fetches the terms before the first question. If the user leaves the page during the request, the app shows no message: they haven't
 * agreed to anything yet, so they don't expect a submission.
 */
async function fetchFirstTerms<Terms>(fetchTerms: () => Promise<Terms>): Promise<Terms> {
  const intent = trackIntent()
  return withSpinner(() => intent.run(fetchTerms)).finally(intent.end)
}
