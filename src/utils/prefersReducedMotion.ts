const wish = window.matchMedia?.('(prefers-reduced-motion: reduce)')

/** The phone's setting for people whom moving things make dizzy, or draw away from what they read. */
export const prefersReducedMotion = (): boolean => !!wish?.matches
