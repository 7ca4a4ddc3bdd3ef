import { navigateBack, redirectTo, pageStack } from '@/navigation'
import type { PageRoute } from '@/navigation'

/** Goes back if `route` is the previous page, which then reloads its data. Otherwise replaces the current page with `route`. */
export const returnOrRedirectTo = (route: PageRoute) => (pageStack.at(-2)?.route === route ? navigateBack() : redirectTo(route))
