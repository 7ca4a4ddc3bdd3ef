import { navigateBack, redirectTo, stack } from '@/navigation'
import type { PageRoute } from '@/navigation'

/** Leads to a page in place of this one; where it lies right below, it is gone back to and asks anew for what it shows. */
export const leaveTo = (route: PageRoute) => (stack.at(-2)?.route === route ? navigateBack() : redirectTo(route))
