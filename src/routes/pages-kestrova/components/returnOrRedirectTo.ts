import { navigateBack, redirectTo, stack } from '@/navigation'
import type { PageRoute } from '@/navigation'

/** Replaces this page with another. If that is the previous page, goes back to it instead, which reloads its data. */
export const returnOrRedirectTo = (route: PageRoute) => (stack.at(-2)?.route === route ? navigateBack() : redirectTo(route))
