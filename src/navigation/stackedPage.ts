// A page of the stack: its component, its state on the screen, and its events.
import { computed, markRaw, ref, shallowRef } from 'vue'
import type { Component, ComponentPublicInstance } from 'vue'
import { retryOnReconnect } from '@/utils/retryOnReconnect'
import { loadPage } from './loadPage'
import { APP_NAME, getPageOptions } from './pageConfig'
import { createPageKey } from './pageKeys'
import type { PageValues } from './pageValues'

export type PageEvent = 'show' | 'hide' | 'unload' | 'pullDown' | 'reachBottom' | 'search'
export type PageListener = (value?: string) => unknown

/** The state of a page on the screen: on top, visible under a page that slides in or out, hidden, or sliding out. */
type PagePhase = 'top' | 'under' | 'hidden' | 'leaving'

/** In milliseconds. */
const LOAD_TIMEOUT = 15_000

const isServerReachable = () =>
  fetch(location.pathname, { cache: 'no-store' }).then(
    ({ ok }) => ok,
    () => false,
  )

export class StackedPage {
  readonly key = createPageKey()
  readonly style
  readonly title
  /** The page's title. A page without a title has a name in the route table instead. */
  readonly name = computed(() => [this.title.value, this.style.name].find((name) => name && name !== APP_NAME) ?? APP_NAME)
  readonly phase = ref<PagePhase>('hidden')
  /** Whether the page slides in when it opens. */
  readonly slidesIn = ref(false)
  readonly component = shallowRef<Component>()
  readonly hasFailed = ref(false)
  /** The server no longer has this page's chunk because of a new release: the app must be reloaded. */
  readonly isOutdated = ref(false)
  instance: ComponentPublicInstance | null = null
  /** Every back button calls this instead of `navigateBack`. For pages that ask before they close, or then open another page. */
  backHandler?: () => unknown
  /**
   * True from the opening of the page by a link until the user's first tap. Meanwhile, the page can't open `internalOnly` pages, and the
   * pages that it opens get no `triggerParams`.
   */
  isFollowingLink
  private isMounted = false
  private readonly listeners = new Map<PageEvent, Set<PageListener>>()

  constructor(
    readonly route: string,
    readonly query: PageValues,
    readonly isOpenedByLink = false,
  ) {
    this.isFollowingLink = isOpenedByLink
    this.style = getPageOptions(route)
    this.title = ref(this.style.navigationBarTitleText ?? '')
    this.load()
  }

  async load(): Promise<void> {
    this.hasFailed.value = this.isOutdated.value = false
    this.isMounted = false
    // Browsers have no timeout for loading a chunk, so show an error after a while. If the chunk still arrives later, the page opens.
    const timeout = setTimeout(() => (this.hasFailed.value = true), LOAD_TIMEOUT)
    try {
      // If the server is reachable, either the connection was lost for a moment, or a new release has replaced the chunk.
      const page = await loadPage(this.route).catch(async (error) => {
        if (!(await isServerReachable())) throw error
        this.isOutdated.value = true
        return loadPage(this.route)
      })
      this.component.value = markRaw(page)
      this.hasFailed.value = this.isOutdated.value = false
    } catch (error) {
      console.error(error)
      this.hasFailed.value = true
      retryOnReconnect(this.retryLoad)
    } finally {
      clearTimeout(timeout)
    }
  }

  /** Loads the page again if its chunk failed to load. Called when the user returns to the page, and when the phone is online again. */
  readonly retryLoad = (): unknown => this.hasFailed.value && !this.component.value && this.load()

  on(event: PageEvent, listener: PageListener): () => void {
    const listeners = this.listeners.get(event) ?? new Set()
    this.listeners.set(event, listeners.add(listener))
    return () => listeners.delete(listener)
  }

  /** Calls the listeners and waits for all of them. Their errors are reported as unhandled rejections, see `catchFailures`. */
  async emit(event: PageEvent, value?: string): Promise<void> {
    const results = [...(this.listeners.get(event) ?? [])].map(async (listener) => listener(value))
    await Promise.allSettled(results)
    for (const result of results) result.catch((error) => Promise.reject(error))
  }

  readonly setInstance = (instance: unknown): void => {
    this.instance = instance as ComponentPublicInstance | null
  }

  onMounted(): void {
    if (this.isMounted) return
    this.isMounted = true
    if (this.phase.value === 'top') this.emit('show')
  }

  activate(): void {
    this.phase.value = 'top'
    this.retryLoad()
    if (this.isMounted) this.emit('show')
  }

  deactivate(phase: PagePhase = 'hidden'): void {
    if (this.phase.value === 'top' && this.isMounted) this.emit('hide')
    this.phase.value = phase
  }
}
