// Screen readers read each control of a form separately, and "请选择" alone says nothing. So the label of the field around a control
// becomes part of the control's name: "流转开始时间 2024-05-01".
import { computed, inject, onScopeDispose, provide, ref, useId } from 'vue'
import type { InjectionKey, Ref } from 'vue'

interface FieldLabel {
  labelId: string
  /** Ids of the texts that describe the field, such as its error. */
  descriptionIds: string
  /** How many controls use the label. */
  controlCount: Ref<number>
}

const fieldLabelKey: InjectionKey<FieldLabel> = Symbol('fieldLabel')

/** Provides a field's label to the controls inside the field. If `isLabelUsed` is false, the field's own element needs the label. */
export function useFieldLabel(labelId: string, descriptionIds: string) {
  const controlCount = ref(0)
  provide(fieldLabelKey, { labelId, descriptionIds, controlCount })
  return { isLabelUsed: computed(() => controlCount.value > 0) }
}

/**
 * Links a control to the label of its field: `<button v-bind="labelAttributes()">`. If the control consists of several elements, each
 * further element needs its own `idSuffix`. For a control outside a field, there are no attributes.
 */
export function useFieldControl() {
  const field = inject(fieldLabelKey, undefined)
  const id = useId()
  if (field) {
    field.controlCount.value++
    onScopeDispose(() => field.controlCount.value--)
  }
  const labelAttributes = (idSuffix = '') =>
    field && {
      id: id + idSuffix,
      'aria-labelledby': `${field.labelId} ${id}${idSuffix}`,
      'aria-describedby': idSuffix ? undefined : field.descriptionIds,
    }
  return { field, labelAttributes }
}
