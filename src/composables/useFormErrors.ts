import { computed, nextTick, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { announce } from '@/utils/feedback'

type Errors<Field extends string> = Partial<Record<Field, string | false>>

/** A whole form is being looked through. */
let trying = false

/** Whoever types "250" has typed "2" before. */
const TYPING = 1000

/**
 * For a field: what turns up while it is filled in is said once the typing rests, and not with each sign that doesn't mend it
 * yet. Whoever only passes by an empty field hears nothing, and of a whole form only the first field that is wrong is told.
 */
export function useAnnouncedError(error: () => string | false | undefined, typed: () => string | undefined): void {
  let told = ''
  let rest: ReturnType<typeof setTimeout> | undefined
  watch([error, typed], ([wrong, text]) => {
    clearTimeout(rest)
    if (!wrong || trying || text === '') told = wrong || ''
    if (!wrong || wrong === told) return
    rest = setTimeout(() => {
      told = wrong
      announce(wrong)
    }, TYPING)
  })
  onScopeDispose(() => clearTimeout(rest))
}

/**
 * What is wrong with a form, field by field: shown from the first try to send it until it is right.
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
  const showFieldError = (field: Field) => void (filledIn.value = [...filledIn.value, field])

  /** Otherwise the first field that is wrong comes into view, ready to be put right. */
  function validate(): boolean {
    tried.value = trying = true
    const isRight = !Object.values(errors.value).some(Boolean)
    nextTick(() => {
      trying = false
      if (isRight) return
      const wrong = document.querySelector('.page--top .register-item--wrong')
      const control = wrong?.querySelector<HTMLElement>(':is(input, textarea, button):enabled')
      control?.focus({ preventScroll: true })
      wrong?.scrollIntoView({ block: 'center', behavior: 'smooth' })
      // Where a field has several controls, none of them is described by what is wrong with it.
      if (!control?.hasAttribute('aria-describedby')) announce(wrong?.querySelector('.register-item__error')?.textContent ?? '')
    })
    return isRight
  }

  return { errors, validate, showFieldError }
}
