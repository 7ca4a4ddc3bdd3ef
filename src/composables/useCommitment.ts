import { NoAnswer } from '@/api/common/request'
import type { Reply } from '@/api/common/request'
import { navigateBack, redirectTo, stack, topPage, useIsOnTop, useQuery } from '@/navigation'
import type { PageQuery, PageRoute } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { Cancelled } from '@/utils/cancelled'
import { clickOnce } from '@/utils/clickOnce'
import { alert, confirm, toast, underLoading, withoutQuestions } from '@/utils/feedback'
import { isOk } from '@/utils/isOk'
import { failureText } from '@/utils/showFailure'
import { steadyNow } from '@/utils/steadyNow'
import { UserError } from '@/utils/userError'
import { keepSent, MEMORY, sentBefore, sumOf } from './sentDeeds'

interface Commitment<Wish, Sent, Found, Known> {
  /** What the seller does: "申购", "取消预约". */
  deed: string
  /** What is said once it is done, where that isn't simply "申购成功". */
  done?: string
  /** Where it stands afterwards, by the name on the screen: "我要卖粮". */
  place: string
  /** What is left to do there. */
  todo?: string
  /** What is told where nothing can tell, if there is more to say than to look at that place. */
  unsure?: string
  /** What it is about, where the values of the page are new each time. */
  about?: object
  send: (wish: Wish) => Promise<Reply<Sent>>
  /** Whether a reply says yes: `isOk` for the finance platform. */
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

/** The backend often says no more than that it went well. */
const saysMore = (message = '') => !/^(请求成功|成功|success|ok)?$/i.test(message.trim())

/** The place where it stands is as a rule the page below. */
const open = (route: PageRoute, query: PageQuery) => (stack.at(-2)?.route === route ? navigateBack() : redirectTo(route, query))

/** How long a call whose wait is over may still be carried out, counted from when it was sent: no gateway waits longer. */
const LATEST = 90_000

interface Outcome {
  data: unknown
  message?: string
}

interface Earlier {
  /** Who does what, with the values of the page: the same contact may be given to two bookings. */
  deed: string
  /** What the seller decides, in plain values: two that read alike are the same. */
  wish: string
  /** The button it was begun with; none if that was before the app was closed. */
  by?: unknown
  /** The customer it was begun for. */
  who: string
  sentAt: number
  /** While it is being sent and looked up: what came of it. */
  running?: Promise<Outcome | undefined>
  /** Somebody waits for it, and tells its end. */
  awaited?: boolean
  /** Asks what became of it, where the answer was lost. */
  ask?: () => Promise<unknown>
  /** Its wait was over, so it may still be carried out. */
  mayArrive?: boolean
}

/** What has no end yet, by who does what: whichever page it was begun on. */
const unended = new Map<string, Earlier>()

function end(key: string, one: Earlier): void {
  if ((unended.get(key) ?? one) !== one) return
  unended.delete(key)
  keepSent(one.deed)
}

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
 * Taps are ignored until it is done, and after a success until the page has gone, also where `confirm` asks first. Whoever
 * goes back meanwhile and does it again waits for the first one. When the answer is lost, it is looked up at once whether it
 * went through. Where that can't be told either, or it may still arrive, the next tap looks first, also after a new sign-in
 * or start of the app: the same wish isn't sent twice, and another one only after the seller has read what became of the
 * first. Whoever has left the page meanwhile is told of the success. A refusal is thrown as its reply, and so told unless the
 * page catches it.
 */
export function useCommitment<Wish = void, Sent = unknown, Found = never, Known = undefined>({
  deed,
  done = `${deed}成功`,
  place,
  todo = '查看',
  unsure = `没有收到${deed}的结果，可能已经成功。请先到“${place}”查看，不要重复${deed}。`,
  about = useQuery(),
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
  const button = Symbol(deed)

  const underMark = <T>(task: () => Promise<T>, text = waiting || undefined) => (waiting === false ? task() : underLoading(task, text))

  async function succeed({ data, message }: Outcome, wish: Wish): Promise<void> {
    if (isOnTop())
      return void (await (next ? next(data as Sent | Found, wish) : toast(saysMore(message) ? message : done, undefined, 'success')))
    toast(`${done}，请到“${place}”${todo}`, 4000, 'success')
    // What the seller has gone to was asked for before it went through.
    topPage()?.tell('show')
  }

  /** Whoever has signed in while an answer was awaited hears nothing of it; its owner's next tap looks first. */
  function assertSame({ who }: Earlier): void {
    if (who !== useUserStore().whoActs) throw new Cancelled(true)
  }

  /** What became of one without an answer. As long as nobody can tell, nothing else happens. */
  async function lookUp(earlier: Earlier): Promise<Outcome | undefined> {
    const { ask, mayArrive, sentAt } = earlier
    let doubt = unsure
    try {
      const data = await underMark(ask!, '正在核对结果')
      if (data) return { data }
      if (!mayArrive || steadyNow() - sentAt > LATEST) return undefined
      doubt = `还没有收到${deed}的结果，可能过一两分钟才到。请稍后到“${place}”查看，先不要重复${deed}。`
    } catch (trouble) {
      if (trouble instanceof Cancelled) throw new Cancelled(true)
    }
    assertSame(earlier)
    await alert(doubt)
    throw new Cancelled(true)
  }

  /** Nothing has left the phone, so there is nothing to look for. */
  function tellUnsent(failure: unknown): never {
    throw failure instanceof NoAnswer ? new UserError(`网络连接不上，还没有${deed}，请检查信号后再试`, { cause: failure }) : failure
  }

  /** Sends it, and where the answer is lost looks for it. Nothing where nothing can tell. */
  async function carryOut(wish: Wish, own: Earlier): Promise<Outcome | undefined> {
    const before = (await (known && underMark(() => known(wish)).catch(tellUnsent))) as Known
    own.sentAt = steadyNow()
    if (find) keepSent(own.deed, { wish: sumOf(own.wish), sentAt: own.sentAt, known: before })
    try {
      const reply = await underMark(() => send(wish))
      if (!accepts(reply)) throw reply
      return { data: reply.data, message: reply.message }
    } catch (failure) {
      // The answer may also have come once the session had ended.
      const reason = failure instanceof NoAnswer ? failure.reason : failure instanceof Cancelled && failure.mayBeDone && 'late'
      if (!reason) throw failure
      if (reason === 'unsent') tellUnsent(failure)
      own.ask = find && (() => find(wish, before))
      own.mayArrive = reason === 'timeout'
      assertSame(own)
      if (!find) return undefined
      const found = await lookUp(own)
      if (!found) {
        keepSent(own.deed)
        throw new UserError(`${deed}失败，请重试`, { cause: failure })
      }
      own.ask = undefined
      return found
    }
  }

  /** Waits for an earlier one. Where nothing can tell what became of it, whoever began it has just been told. */
  async function waitFor(running: Promise<Outcome | undefined>, isMine: boolean): Promise<Outcome | undefined> {
    try {
      const outcome = await underMark(() => running)
      if (outcome) return outcome
    } catch (failure) {
      if (isMine || failure instanceof Error) throw failure
      // A refusal of something else says nothing about this one.
      return undefined
    }
    throw new Cancelled(true)
  }

  /** Two trucks a day may be alike. */
  const isMeantAgain = () =>
    confirm({
      content: `上一次${deed}已经成功，内容与这一次相同。确实要再提交一次吗？`,
      confirmText: '再提交一次',
      cancelText: '不用了',
      careful: true,
      always: true,
    })

  /** Nobody can look for one of which no more is known than that it was another. */
  const isMeantBeside = () =>
    confirm({
      content: `上一次${deed}没有收到结果，可能已经成功，可以先到“${place}”查看。这一次的内容不同，现在提交吗？`,
      confirmText: '提交',
      cancelText: '先不提交',
      always: true,
    })

  /** Whether an earlier one has answered this wish too. */
  async function settle(earlier: Earlier, own: Earlier, wish: Wish): Promise<boolean> {
    const { running, by } = earlier
    const isMine = earlier.deed === own.deed && earlier.wish === own.wish
    earlier.awaited = !!running
    const outcome = await (running ? waitFor(running, isMine) : lookUp(earlier))
    // Only what makes a new record can be meant twice, or be done beside the first.
    if (known && !running) {
      if (outcome && isMine && by !== button && (await isMeantAgain())) return false
      if (!outcome && !isMine && !by && !(await isMeantBeside())) throw new Cancelled(true)
    }
    if (outcome && isMine) await succeed(outcome, wish)
    else if (outcome) await alert(`上一次${deed}已经成功，请到“${place}”查看。这一次还没有提交，确实需要时请再次提交。`)
    return !!outcome
  }

  /**
   * One whose answer hadn't come when the app was closed. Nothing is kept of what was wanted but whether it was the same, so the
   * like of this wish is looked for.
   */
  function recall(own: Earlier, wish: Wish): Earlier | undefined {
    const sent = find && sentBefore(own.deed)
    if (!sent) return undefined
    const isSame = sent.wish === sumOf(own.wish)
    const ask = () => find(wish, sent.known as Known)
    return { ...own, by: undefined, wish: isSame ? own.wish : '', sentAt: sent.sentAt, mayArrive: isSame, ask }
  }

  const isOpen = ({ running, by, sentAt }: Earlier) => running || by === button || steadyNow() - sentAt < MEMORY

  async function commit(wish: Wish): Promise<void> {
    const who = useUserStore().whoActs
    const key = `${who} ${deed} ${place}`
    const own: Earlier = { deed: JSON.stringify([key, about]), wish: JSON.stringify([wish]), by: button, who, sentAt: steadyNow() }
    for (let earlier = unended.get(key) ?? recall(own, wish); earlier && isOpen(earlier); earlier = unended.get(key)) {
      const isAnswered = await settle(earlier, own, wish)
      end(key, earlier)
      if (isAnswered) return
    }
    own.running = carryOut(wish, own).finally(() => {
      own.running = undefined
      if (!own.ask) end(key, own)
    })
    unended.set(key, own)
    const outcome = await own.running
    if (outcome) return own.awaited ? undefined : succeed(outcome, wish)
    await alert(unsure)
    if (look && isOnTop()) await open(...look())
  }

  const renew = (failure?: unknown) => (isOnTop() ? refresh?.(failure) : undefined)

  async function act(wish: Wish): Promise<void> {
    try {
      await commit(wish)
    } catch (failure) {
      renew(failure)
      if (!notice || failure instanceof Error) throw failure
      return alert(failureText(failure))
    }
    await renew()
  }

  return clickOnce((wish: Wish) => withoutQuestions(() => act(wish)))
}
