import { computed, nextTick, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { announce } from '@/utils/feedback'

type Errors<Field extends string> = Partial<Record<Field, string | false>>

/** True while `validate` checks a whole form. It announces only the first error, so the fields must not announce theirs. */
let isValidating = false

/** Milliseconds without typing after which an error is announced. Otherwise "2" would be reported while the user is typing "250". */
const TYPING_PAUSE = 1000

/**
 * Announces a field's error to screen readers when it appears or changes, once the user has stopped typing. Errors of empty fields aren't
 * announced, so that users can skip a field.
 */
export function useAnnouncedError(error: () => string | false | undefined, input: () => string | undefined): void {
  /** The last error that was announced or that needs no announcement. */
  let handledError = ''
  let timer: ReturnType<typeof setTimeout> | undefined
  watch([error, input], ([errorText, text]) => {
    clearTimeout(timer)
    if (!errorText || isValidating || text === '') handledError = errorText || ''
    if (!errorText || errorText === handledError) return
    timer = setTimeout(() => {
      handledError = errorText
      announce(errorText)
    }, TYPING_PAUSE)
  })
  onScopeDispose(() => clearTimeout(timer))
}

/**
 * The error messages of a form's fields. They appear when `validate` is called for the first time, and change while the user types:
 *   <FormRow :error="errors.name" />
 *   if (!validate()) return
 * In a long form, a field can show its error as soon as the user leaves it: `@blur="showFieldError('name')"`
 */
export function useFormErrors<Field extends string>(getErrors: () => Errors<Field>) {
  const wasValidated = ref(false)
  const shownFields = shallowRef<Field[]>([])
  const errors = computed(() => {
    const allErrors = getErrors()
    if (wasValidated.value) return allErrors
    const visibleErrors: Errors<Field> = {}
    for (const field of shownFields.value) visibleErrors[field] = allErrors[field]
    return visibleErrors
  })
  const showFieldError = (field: Field) => void (shownFields.value = [...shownFields.value, field])

  /** Returns true if the form has no errors. Otherwise scrolls to the first wrong field and focuses it. */
  function validate(): boolean {
    wasValidated.value = isValidating = true
    const isValid = !Object.values(errors.value).some(Boolean)
    nextTick(() => {
      isValidating = false
      if (isValid) return
      const wrongField = document.querySelector('.page--top .form-row--wrong')
      const control = wrongField?.querySelector<HTMLElement>(':is(input, textarea, button):enabled')
      control?.focus({ preventScroll: true })
      wrongField?.scrollIntoView({ block: 'center', behavior: 'smooth' })
      // In a field with several controls, screen readers don't read the error with the focused control, so announce the error here.
      if (!control?.hasAttribute('aria-describedby')) announce(wrongField?.querySelector('.form-row__error')?.textContent ?? '')
    })
    return isValid
  }

  return { errors, validate, showFieldError }
}
