import { watch } from 'vue'
import { assertObjectReply } from '@/api/common/request'
import type { Reply } from '@/api/common/request'
import { topPage, useIsOnTop } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { Cancelled, ignoreFailure } from '@/utils/cancelled'
import { clickOnce } from '@/utils/clickOnce'
import { alert, confirm, onceRead, toast, withSpinner, UNTIL_NEXT_TAP, withoutQuestions } from '@/utils/feedback'
import { formatDate, formatMoment } from '@/utils/format'
import { isOk } from '@/utils/isOk'
import { NoAnswer } from '@/utils/noAnswer'
import { delay } from '@/utils/delay'
import { failureText } from '@/utils/showFailure'
import { monotonicNow } from '@/utils/monotonicNow'
import { hasSlept, watchYes } from '@/utils/stillMeant'
import { UserError } from '@/utils/userError'
import { keepDeed, mayArrive, sentDeed, sumOf } from './sentDeeds'
import type { SentDeed } from './sentDeeds'

interface Commitment<Wish, Sent, Found, Known> {
  /** Its name in the code, the same on every page from which it can be done to the same record. What is kept of it hangs on it. */
  key: string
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
  /** The record that it concerns, by ids that don't change. Without it there is one such deed for the whole account. */
  about?: (wish: Wish) => unknown
  /** What the seller has chosen, by which one is the same as another. For a wish that holds more: a moving price, a file's new address. */
  chosen?: (wish: Wish) => unknown
  send: (wish: Wish) => Promise<Reply<Sent>>
  /** Whether a reply says yes, where that isn't told by its code. */
  accepts?: (reply: Reply<Sent>) => boolean
  /** Under the loading mark; false where the page itself says that it waits. */
  waiting?: string | false
  /** How long the backend may take for it, where that is longer than usual, in milliseconds. */
  takes?: number
  /** Whether one whose answer was lost went through: what is known of it, or just true. */
  find?: (wish: Wish, known: Known) => Promise<Found | false | null | undefined>
  /** Asked before it is sent, where it makes a new record, which `find` tells only by those that were there before. */
  known?: (wish: Wish) => Promise<Known>
  /** After a success, unless the seller has left: where it leads. Without it the page stays, and the backend's words are told. */
  next?: (outcome: Sent | Found, wish: Wish) => unknown
  /** Asks how things stand now. Called whenever the page stays, however it ended; after a failure with that. */
  refresh?: (failure?: unknown) => unknown
  /** A refusal stays until it is read, under this title if it has one. */
  notice?: boolean | string
}

/** A phone in a pocket shows nothing, and neither does a page that hasn't come. */
function onceSeen(follow: () => void): void {
  const page = topPage()
  if (!document.hidden && page?.component.value) return follow()
  const stop = page?.on('show', () => {
    stop?.()
    onceSeen(follow)
  })
}

/** How long it takes to read that something went through. */
const READING = 2000

/** Whoever goes back before that meant the page before it, and has read nothing. Whoever taps anything else has read it first. */
function ifBackBefore(readAt: number, follow: () => void): void {
  function end(): void {
    stop()
    clearTimeout(timer)
    document.removeEventListener('click', tapped, true)
  }
  const tapped = ({ target }: Event) => (target as Element).closest('.page-bar__back') || end()
  document.addEventListener('click', tapped, true)
  const timer = setTimeout(end, readAt - monotonicNow())
  const stop = watch(
    topPage,
    (page) => {
      end()
      if (page) follow()
    },
    { flush: 'sync' },
  )
}

/** No gateway waits longer, counted from when it was sent. */
const LATEST = 90_000
/** Counted from when its connection broke, or a phone that slept woke up. */
const LATEST_AFTER_BREAK = 30_000

/**
 * What can't simply be sent again: to buy, order, price, pledge, confirm, cancel, and to change the account. Every such
 * button goes through it.
 *
 *   const order = useCommitment({
 *     key: 'placeOrder',
 *     deed: '提交点价',
 *     place: '点价记录',
 *     about: ({ contractNumber }) => contractNumber,
 *     send: (wish: { contractNumber: string; price: string }) => placeOrder(wish),
 *     find: async ({ contractNumber, price }) => (await ordersOf(contractNumber)).find((one) => one.price === price),
 *     next: ({ id }) => redirectTo('/pages-…/apply-result', { id }),
 *   })
 *   <van-button @click="order({ contractNumber, price })">
 *
 * The rule: a deed belongs to its subject, who does what `about` which record. While one has no end yet, the next of that subject
 * waits for it, on whatever page, tab or run of the app. A lost answer is looked for until it is found or can't come any more;
 * then it has failed. Whoever has read how the last one ended means the next, and it is sent unasked. Who was on its page before that
 * is told, and asked whether a second new record is meant as well; so is everybody where nobody can tell.
 *
 * Taps are ignored until it is done, and after a success until the page has gone. Whoever has left the page meanwhile is told of
 * the end. A refusal is thrown as its reply, and so told unless the page catches it.
 */
export function useCommitment<Wish = void, Sent = unknown, Found = never, Known = undefined>({
  key,
  deed,
  done = `${deed}成功`,
  place,
  todo = '查看',
  unsure = `没有收到${deed}的结果，可能已经成功。请先到“${place}”查看，不要重复${deed}。`,
  about,
  chosen,
  send,
  accepts = isOk,
  waiting,
  takes = 0,
  find,
  known,
  next,
  refresh,
  notice,
}: Commitment<Wish, Sent, Found, Known>) {
  const isOnTop = useIsOnTop()

  /** Since when the seller is on the page. Who was told of the last one only after that may have begun this one without knowing. */
  let here = monotonicNow()
  watch(isOnTop, () => (here = monotonicNow()), { flush: 'sync' })

  /** Whoever has left the page isn't held up on the next. */
  const underMark = <T>(task: () => Promise<T>, text = waiting || undefined) =>
    waiting === false || !isOnTop() ? task() : withSpinner(task, text)

  const left = () => new Promise<undefined>((resolve) => watch(isOnTop, () => resolve(undefined), { once: true, flush: 'sync' }))

  /** Whoever has left doesn't mean another one. */
  const isMeant = async (content: string, confirmText: string, cancelText: string) =>
    isOnTop() && (await confirm({ content, confirmText, cancelText, careful: true, always: true }))

  async function commit(wish: Wish): Promise<void> {
    const who = useUserStore().accountKey
    const subject = sumOf([who, key, about?.(wish)])
    const sum = sumOf(chosen ? chosen(wish) : wish)
    const begunAt = here
    const isTakenBack = watchYes()

    /** Whoever begins another one from now on has read that the last one went through. */
    function noteTold(ended = sentDeed(subject)): void {
      if (ended && sentDeed(subject)?.at === ended.at) keepDeed(subject, { toldAt: monotonicNow(), ...ended })
      here = monotonicNow()
    }

    async function succeed(data: Sent | Found, message?: string): Promise<void> {
      const ended = sentDeed(subject)
      if (isOnTop()) {
        const readAt = monotonicNow() + READING
        await (next ? next(data, wish) : toast(message || done, undefined, 'success'))
        return onceSeen(() => {
          noteTold(ended)
          if (next) ifBackBefore(readAt, () => sentDeed(subject)?.at === ended?.at && keepDeed(subject, ended))
        })
      }
      toast(`${done}，请到“${place}”${todo}`, UNTIL_NEXT_TAP, 'success')
      onceRead(() => noteTold(ended))
      // What the seller has gone to was asked for before it went through.
      topPage()?.emit('show')
    }

    /** This one, once it is sent: whoever waits for its end has it in hand, whatever the phone has kept. */
    let own: SentDeed | undefined = undefined

    /** The last one, unless this one was begun by somebody who knew how it had ended. */
    function lastOne(): SentDeed | undefined {
      const last = sentDeed(subject) ?? own
      return last && (last.toldAt ?? Infinity) > begunAt ? last : undefined
    }

    /** Whoever has left before it was sent doesn't want it, nor does somebody who takes the phone out again hours later. */
    function assertWanted(): void {
      if (!isOnTop()) throw new UserError(`您已离开页面，这一次没有${deed}`)
      if (isTakenBack()) throw new UserError(`您已返回，这一次没有${deed}`)
      if (hasSlept()) throw new UserError(`等的时间太长，这一次没有${deed}，请再试一次`)
    }

    const canTell = (sent: SentDeed) => !!find && sent.wish === sum && !(known && sent.known === undefined)

    /** What one like this has brought: null where it isn't there, false where nobody can tell. */
    async function look(sent: SentDeed): Promise<Found | null | false> {
      // Whoever has signed in meanwhile hears nothing of it; its owner's next tap looks for it.
      if (who !== useUserStore().accountKey) throw new Cancelled(true)
      if (!canTell(sent)) return false
      try {
        return (await find!(wish, sent.known as Known)) || null
      } catch (trouble) {
        if (trouble instanceof Cancelled) throw new Cancelled(true)
        return false
      }
    }

    /** One of another day is called by it: whoever comes with the next truck doesn't take yesterday's for that. */
    const nameOf = ({ at }: SentDeed) =>
      formatDate(at) === formatDate(monotonicNow()) ? `上一次${deed}` : `您${formatMoment(at, 'M月D日')}的${deed}`

    /** How the last one ended: nothing of it speaks against this one, it went through, or nobody can tell. */
    async function endOfLast(): Promise<{
      is: 'over' | 'done' | 'unsure'
      isSame?: boolean
      found?: Found | null | false
      name?: string
    }> {
      for (let last = lastOne(); last; last = lastOne()) {
        const isSame = last.wish === sum
        if (!isSame) assertWanted()
        // Another change of the same record simply comes after it.
        const matters = known || isSame
        // Whoever is still looking for their own knows it first.
        const hasEnd = last.isDone || !mayArrive(last, isSame ? 0 : 10_000)
        const found = await look(last)
        if (found && !last.isDone) keepDeed(subject, { ...last, isDone: true, at: monotonicNow() })
        const name = nameOf(last)
        if (found || (last.isDone && matters)) return { is: 'done', isSame, found, name }
        if (hasEnd && found === false && matters) return { is: 'unsure', name }
        if (hasEnd) {
          keepDeed(subject)
          break
        }
        await delay(2000)
      }
      return { is: 'over' }
    }

    function awaitEnd() {
      const last = lastOne()
      if (!last || last.isDone) return underMark(endOfLast)
      const isSame = last.wish === sum
      return underMark(endOfLast, isSame ? '正在核对结果。可以先返回，有结果会告诉您。' : '上一次提交还没有结果，等有了结果再提交这一次。')
    }

    let last: SentDeed | undefined
    let before: Known | undefined
    do {
      const { is, isSame, found, name } = await awaitEnd()
      const maybeDone = `${name}没有收到结果，可能已经成功，可以先到“${place}”查看。现在还要提交吗？`
      if (is === 'unsure' && !(await isMeant(maybeDone, '提交', '先不提交'))) {
        if (!isOnTop()) await alert(unsure)
        throw new Cancelled(true)
      }
      const again = `${name}已经成功（见“${place}”），内容与这一次${isSame ? '相同' : '不同'}。确实要再提交一次吗？`
      // What is there already is only a repetition where it would be there twice.
      const isThere = found && !known
      if (is === 'done' && (isThere || !(await isMeant(again, '再提交一次', '不用了')))) {
        if (!isThere && isOnTop()) noteTold()
        if (found) return succeed(found)
        throw new Cancelled(isSame)
      }
      last = sentDeed(subject)
      // It is only asked to be careful: without an answer the deed is sent all the same.
      before = known && (await underMark(() => Promise.race([known(wish), left()])).catch(ignoreFailure))
      assertWanted()
      // Another tab may have been quicker.
    } while (sentDeed(subject)?.at !== last?.at)

    own = { wish: sum, at: monotonicNow(), patience: Math.max(LATEST, takes), known: before }
    keepDeed(subject, own)
    let reply: Reply<Sent>
    try {
      reply = await underMark(() => send(wish))
      assertObjectReply(reply)
      if (!accepts(reply)) throw reply
    } catch (failure) {
      const reason = failure instanceof NoAnswer ? failure.reason : failure instanceof Cancelled && failure.mayBeDone && 'timeout'
      if (!reason || reason === 'unsent') {
        keepDeed(subject)
        throw reason ? new UserError(`网络连接不上，还没有${deed}，请检查信号后再试`, { cause: failure }) : failure
      }
      // A gateway that says it is busy has passed nothing on. Where nothing can tell, the seller is asked to look at once.
      if (reason === 'busy' || !canTell(own)) own.patience = 0
      else own.patience = Math.max(monotonicNow() - own.at + LATEST_AFTER_BREAK, reason === 'timeout' ? own.patience : takes)
      keepDeed(subject, own)
      const { is, found } = await awaitEnd()
      if (found) return succeed(found)
      if (is === 'over') throw new UserError(`${deed}失败，请重试`, { cause: failure })
      // Where nothing ever tells, whoever has read so and goes on means it.
      if (!find) keepDeed(subject)
      await alert(unsure)
      throw new Cancelled(true)
    }
    keepDeed(subject, { ...own, isDone: true, at: monotonicNow() })
    await succeed(reply.data as Sent, reply.message)
  }

  const renew = (failure?: unknown) => (isOnTop() ? refresh?.(failure) : undefined)

  async function act(wish: Wish): Promise<void> {
    try {
      await commit(wish)
    } catch (failure) {
      renew(failure)
      if (!notice || failure instanceof Error) throw failure
      return alert({ title: notice === true ? undefined : notice, content: failureText(failure) })
    }
    await renew()
  }

  return clickOnce((wish: Wish) => withoutQuestions(() => act(wish)))
}
