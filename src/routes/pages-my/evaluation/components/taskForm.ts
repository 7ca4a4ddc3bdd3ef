// The form in which a service was recorded. The backend describes the fields, and their values are filled in here.
import request from '@/api/common/request'
import { getConfigRecord, getFormConfig, getFormRef } from '@/api/user'
import type { FormFields, FormReference } from '@/api/user'
import { requireFound, optionalRecord, recordToShow } from '@/utils/replies'
import { parseJson } from '@/utils/parseJson'

type Values = Record<string, unknown> | null

async function fetchFields(versionId: string): Promise<FormFields> {
  const form = requireFound(recordToShow(await getFormConfig(versionId)))
  return parseJson<{ schema?: { properties?: FormFields } }>(form.config, {}).schema?.properties ?? {}
}

function fillIn(fields: FormFields = {}, values: Values): void {
  for (const [key, field] of Object.entries(fields)) field.label = values?.[key]
}

export async function fetchTaskForm(versionId: string, entityId: string, recordId: string): Promise<FormFields> {
  const [fields, record] = await Promise.all([fetchFields(versionId), getConfigRecord(entityId, recordId)])
  fillIn(fields, recordToShow(record))
  return fields
}

/** Returns a path on the gateway. The reference may be a full URL; a URL on another server returns undefined. */
export function referencePath({ domainUrl = '', extraRefUrl = '', refBizId = '' }: FormReference): string | undefined {
  const address = domainUrl + extraRefUrl.replace(/\{.*?\}/, () => encodeURIComponent(refBizId))
  return address.includes('http') ? address.split(/gw\/(.*)/)[1] : address
}

/** Fetches the form of another record that the task refers to, if there is one. Its fields are grouped. */
export async function fetchReferencedForm(taskId: string): Promise<FormFields | undefined> {
  const reference = await optionalRecord(getFormRef(taskId))
  if (reference?.extraRef !== 1) return undefined
  const path = referencePath(reference)
  if (!path) return undefined
  const [groups, record] = await Promise.all([fetchFields(reference.extraRefId ?? ''), optionalRecord(request.read<Values>(path))])
  for (const { properties } of Object.values(groups)) fillIn(properties, record)
  return groups
}
