// What somebody says yes to, where it may have become another sum, price or limit since it was read.
import { topPage } from '@/navigation'
import { underLoading } from './feedback'
import { NoAnswer } from './noAnswer'
import { steadyNow } from './steadyNow'
import { watchYes } from './stillMeant'
import { UserError } from './userError'

/** So long an answer stands without being asked for again, in milliseconds. */
const STANDS = 5000

interface Agreement<Terms> {
  /** What holds now. What it throws is told, and nothing is sent. */
  ask: () => Promise<Terms>
  /** What the question names of it, as it is read there: another text is another agreement. */
  names: (terms: Terms) => string
  /** Puts the question. `changed` isn't empty where it comes again because something has changed, and says so. */
  question: (terms: Terms, changed: string) => Promise<boolean>
  /** What the page itself named, where the button on it is the yes: then there is only a question if that has changed. */
  read?: Terms
}

/**
 * What the seller agrees to, or nothing if they don't. It is asked for at the tap, and again after a yes that took its time; if it
 * is another one by then, the question comes once more.
 *
 *   const terms = await agreed({
 *     ask: () => priceOf(contract),
 *     names: ({ price }) => `${price}元/吨`,
 *     question: ({ price }, changed) => confirm({ content: `${changed}按${price}元/吨点价？` }),
 *   })
 *   if (terms) await lockPrice(contract)
 */
export async function agreed<Terms>({ ask, names, question, read }: Agreement<Terms>): Promise<Terms | undefined> {
  const page = topPage()
  const isTakenBack = watchYes()
  let accepted = read && names(read)
  for (;;) {
    const askedAt = steadyNow()
    const terms = await underLoading(ask).catch((trouble) => {
      // After a yes it has to be said that nothing came of it.
      if (accepted === undefined || !(trouble instanceof NoAnswer)) throw trouble
      throw new UserError(`还没有提交。${trouble.message}`, { cause: trouble })
    })
    const named = names(terms)
    if (page !== topPage()) {
      if (accepted === undefined) return undefined
      throw new UserError('您已离开页面，这一次没有提交')
    }
    if (isTakenBack()) throw new UserError('您已返回，这一次没有提交')
    if (named === accepted) return terms
    if (!(await question(terms, accepted === undefined ? '' : '刚刚有变化，请按最新的内容确认。\n'))) return undefined
    if (steadyNow() - askedAt < STANDS) return terms
    accepted = named
  }
}
