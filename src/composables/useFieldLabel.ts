// Whoever hears a form hears each control by itself, and "请选择" alone says nothing. So the question that stands above a
// control is part of its name: "流转开始时间 2024-05-01".
import { computed, inject, onScopeDispose, provide, ref, useId } from 'vue'
import type { InjectionKey, Ref } from 'vue'

interface Question {
  /** The id of its words. */
  words: string
  /** The ids of what else is said about it, as what is wrong. */
  notes: string
  /** How many controls say it. */
  answers: Ref<number>
}

const above: InjectionKey<Question> = Symbol('question')

/** For the field around the controls, which has to say it itself where none of them does. */
export function useFieldLabel(words: string, notes: string) {
  const answers = ref(0)
  provide(above, { words, notes, answers })
  return { isLabelUsed: computed(() => answers.value > 0) }
}

/** For a control: `<button v-bind="named()">`; what else belongs to it has a `part`. Nothing where no field is around it. */
export function useFieldControl() {
  const field = inject(above, undefined)
  const id = useId()
  if (field) {
    field.answers.value++
    onScopeDispose(() => field.answers.value--)
  }
  const labelAttributes = (part = '') =>
    field && {
      id: id + part,
      'aria-labelledby': `${field.words} ${id}${part}`,
      'aria-describedby': part ? undefined : field.notes,
    }
  return { field, labelAttributes }
}
