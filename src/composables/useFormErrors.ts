import { computed, nextTick, ref, shallowRef } from 'vue'

type Errors<Field extends string> = Partial<Record<Field, string | false>>

/**
 * What is wrong with a form, field by field: told from the first try to send it until it is right.
 * `<RegisterItem :error="errors.name" />`, and before it is sent `if (!passes()) return`
 * In a long form a field may tell it as soon as it has been filled in: `@blur="left('name')"`
 */
export function useFormErrors<Field extends string>(check: () => Errors<Field>) {
  const tried = ref(false)
  const filledIn = shallowRef<Field[]>([])
  const errors = computed(() => {
    const wrong = check()
    if (tried.value) return wrong
    const told: Errors<Field> = {}
    for (const field of filledIn.value) told[field] = wrong[field]
    return told
  })
  const left = (field: Field) => void (filledIn.value = [...filledIn.value, field])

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

  return { errors, passes, left }
}
