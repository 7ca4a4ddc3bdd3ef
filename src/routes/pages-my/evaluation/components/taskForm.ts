// Loads the form in which staff recorded a task. The backend sends fields and values separately. The `label` of a field gets its value.
import request from '@/api/common/request'
import { getConfigRecord, getFormConfig, getFormRef } from '@/api/user'
import type { FormFields, FormReference } from '@/api/user'
import { requireFound, optionalRecord, recordToShow } from '@/utils/replies'
import { parseJson } from '@/utils/parseJson'

type FieldValues = Record<string, unknown> | null

async function fetchFields(versionId: string): Promise<FormFields> {
  const form = requireFound(recordToShow(await getFormConfig(versionId)))
  return parseJson<{ schema?: { properties?: FormFields } }>(form.config, {}).schema?.properties ?? {}
}

function fillInValues(fields: FormFields = {}, values: FieldValues): void {
  for (const [key, field] of Object.entries(fields)) field.label = values?.[key]
}

export async function fetchTaskForm(versionId: string, entityId: string, recordId: string): Promise<FormFields> {
  const [fields, record] = await Promise.all([fetchFields(versionId), getConfigRecord(entityId, recordId)])
  fillInValues(fields, recordToShow(record))
  return fields
}

/** Returns the path at which the gateway serves the values of a referenced form, or undefined if they are on another server. */
export function getReferencedFormPath({ domainUrl = '', extraRefUrl = '', refBizId = '' }: FormReference): string | undefined {
  const address = domainUrl + extraRefUrl.replace(/\{.*?\}/, () => encodeURIComponent(refBizId))
  return address.includes('http') ? address.split(/gw\/(.*)/)[1] : address
}

/** Fetches the second form that some tasks refer to. Its fields are grouped. */
export async function fetchReferencedForm(taskId: string): Promise<FormFields | undefined> {
  const reference = await optionalRecord(getFormRef(taskId))
  if (reference?.extraRef !== 1) return undefined
  const path = getReferencedFormPath(reference)
  if (!path) return undefined
  const [groups, record] = await Promise.all([fetchFields(reference.extraRefId ?? ''), optionalRecord(request.read<FieldValues>(path))])
  for (const { properties } of Object.values(groups)) fillInValues(properties, record)
  return groups
}
