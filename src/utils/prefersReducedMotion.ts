const mediaQuery = window.matchMedia?.('(prefers-reduced-motion: reduce)')

/** Whether the user has switched off animations in the phone's settings. */
export const prefersReducedMotion = (): boolean => !!mediaQuery?.matches
