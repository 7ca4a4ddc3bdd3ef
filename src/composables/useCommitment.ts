import { NoAnswer } from '@/api/common/request'
import type { Reply } from '@/api/common/request'
import { navigateBack, redirectTo, stack, topPage, useIsOnTop } from '@/navigation'
import type { PageQuery, PageRoute } from '@/navigation'
import { Cancelled } from '@/utils/cancelled'
import { clickOnce } from '@/utils/clickOnce'
import { alert, toast, underLoading, withoutQuestions } from '@/utils/feedback'
import { isOk } from '@/utils/isOk'
import { failureText } from '@/utils/showFailure'
import { UserError } from '@/utils/userError'

interface Commitment<Wish, Sent, Found, Known> {
  /** What the seller does: "申购", "点价", or a verb of two signs with what it is done to: "取消预约". */
  deed: string
  /** Where it stands afterwards, by the name on the screen: "我要卖粮". */
  place: string
  /** What is left to do there. */
  todo?: string
  /** What is told where nothing can tell, if there is more to say than to look at that place. */
  unsure?: string
  send: (wish: Wish) => Promise<Reply<Sent>>
  /** Whether a reply says yes: `isFinanceOk` for the finance platform. */
  accepts?: (reply: Reply<Sent>) => boolean
  /** Under the loading mark; false where the page itself says that it waits. */
  waiting?: string | false
  /**
   * Whether one whose answer was lost went through: what is known of it, or just true. Where nothing can tell, the seller
   * is sent to look for it.
   */
  find?: (wish: Wish, known: Known) => Promise<Found | false | null | undefined>
  /** Asked before it is sent, where `find` tells a new record only by those that were there before. */
  known?: (wish: Wish) => Promise<Known>
  /** After a success, unless the seller has left: where it leads. Without it the page stays, and the backend's words are told. */
  next?: (outcome: Sent | Found, wish: Wish) => unknown
  /** The page of that place, opened where nothing can tell. */
  look?: () => [PageRoute, PageQuery]
  /** Asks how things stand now. Called whenever the page stays, however it ended; after a failure with that. */
  refresh?: (failure?: unknown) => unknown
  /** A refusal stays until it is read. */
  notice?: boolean
}

/** The wish is what the seller decides, in plain values: two that read alike are the same. */
const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/** "申购成功", "预约已取消". */
const done = (deed: string) => (deed.length > 3 ? `${deed.slice(2)}已${deed.slice(0, 2)}` : `${deed}成功`)

/** The place where it stands is as a rule the page below. */
const open = (route: PageRoute, query: PageQuery) => (stack.at(-2)?.route === route ? navigateBack() : redirectTo(route, query))

/**
 * What can't simply be sent again: to buy, order, price, pledge, confirm, cancel, and to change the account. Every such
 * button goes through it.
 *
 *   const order = useCommitment({
 *     deed: '提交点价',
 *     place: '点价记录',
 *     send: (wish: { contractNumber: string; price: string }) => placeOrder(wish),
 *     find: async ({ contractNumber, price }) => (await ordersOf(contractNumber)).find((one) => one.price === price),
 *     next: ({ id }) => redirectTo('/pages-…/apply-result', { id }),
 *   })
 *   <van-button @click="order({ contractNumber, price })">
 *
 * Taps are ignored until it is done, and after a success until the page has gone, also where `confirm` asks first. When
 * the answer is lost, it is looked up at once whether it went through. Where that can't be told either, or it may still
 * arrive, the next tap looks first: the same wish isn't sent twice, and another one only after the seller has read what
 * became of the first. Whoever has left the page meanwhile is told of the success. A refusal is thrown as its reply, and so
 * told unless the page catches it.
 */
export function useCommitment<Wish = void, Sent = unknown, Found = never, Known = undefined>({
  deed,
  place,
  todo = '查看',
  unsure = `没有收到${deed}的结果，可能已经成功。请先到“${place}”查看，不要重复${deed}。`,
  send,
  accepts = isOk,
  waiting,
  find,
  known,
  next,
  look,
  refresh,
  notice,
}: Commitment<Wish, Sent, Found, Known>) {
  const isOnTop = useIsOnTop()
  /** Sent without an answer. */
  let lost: { wish: Wish; known: Known } | undefined

  const underMark = <T>(task: () => Promise<T>, text = waiting || undefined) => (waiting === false ? task() : underLoading(task, text))

  async function succeed(outcome: Sent | Found, wish: Wish, message?: string): Promise<void> {
    lost = undefined
    if (isOnTop()) return void (await (next ? next(outcome, wish) : toast(message || done(deed), undefined, 'success')))
    toast(`${done(deed)}，请到“${place}”${todo}`, 4000, 'success')
    // What the seller has gone to was asked for before it went through.
    topPage()?.tell('show')
  }

  /** What became of the lost one. As long as nobody can tell, nothing else happens. */
  async function lookUp({ wish, known }: NonNullable<typeof lost>): Promise<Found | undefined> {
    try {
      return (await underMark(() => find!(wish, known), '正在核对结果')) || undefined
    } catch (trouble) {
      if (!(trouble instanceof Cancelled)) await alert(unsure)
      throw new Cancelled()
    }
  }

  async function commit(wish: Wish): Promise<void> {
    if (lost) {
      const { wish: earlier } = lost
      const found = await lookUp(lost)
      if (found && isSame(earlier, wish)) return succeed(found, wish)
      lost = undefined
      if (found) return alert(`上一次${deed}已经成功，请到“${place}”查看。这一次的内容不同，还没有提交，请核对后再确认。`)
    }
    const before = (await (known && underMark(() => known(wish)))) as Known
    let outcome: Sent | Found
    let message: string | undefined
    try {
      const reply = await underMark(() => send(wish))
      if (!accepts(reply)) throw reply
      outcome = reply.data as Sent
      message = reply.message
    } catch (failure) {
      if (!(failure instanceof NoAnswer)) throw failure
      if (!find) {
        await alert(unsure)
        if (look && isOnTop()) await open(...look())
        return
      }
      lost = { wish, known: before }
      const found = await lookUp(lost)
      if (!found) throw new UserError(`${deed}失败，请重试`, { cause: failure })
      outcome = found
    }
    await succeed(outcome, wish, message)
  }

  const renew = (failure?: unknown) => (isOnTop() ? refresh?.(failure) : undefined)

  async function carryOut(wish: Wish): Promise<void> {
    try {
      await commit(wish)
    } catch (failure) {
      renew(failure)
      if (!notice || failure instanceof Error) throw failure
      return alert(failureText(failure))
    }
    await renew()
  }

  return clickOnce((wish: Wish) => withoutQuestions(() => carryOut(wish)))
}
