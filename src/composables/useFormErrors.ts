import { computed, nextTick, ref } from 'vue'

type Errors<Field extends string> = Partial<Record<Field, string | false>>

/**
 * What is wrong with a form, field by field: told from the first try to send it until it is right.
 * `<RegisterItem :error="errors.name" />`, and before it is sent `if (!passes()) return`
 */
export function useFormErrors<Field extends string>(check: () => Errors<Field>) {
  const tried = ref(false)
  const errors = computed<Errors<Field>>(() => (tried.value ? check() : {}))

  /** Otherwise the first field that is wrong comes into view, ready to be put right. */
  function passes(): boolean {
    tried.value = true
    if (!Object.values(errors.value).some(Boolean)) return true
    nextTick(() => {
      const wrong = document.querySelector('.page--top .register-item--wrong')
      wrong?.querySelector<HTMLElement>('input, textarea, button')?.focus({ preventScroll: true })
      wrong?.scrollIntoView({ block: 'center', behavior: 'smooth' })
    })
    return false
  }

  return { errors, passes }
}
