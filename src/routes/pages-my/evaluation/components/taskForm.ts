// What was recorded about a service: a form that the backend describes, with its values filled in.
import request from '@/api/common/request'
import { getConfigRecord, getFormConfig, getFormRef } from '@/api/user'
import type { FormFields, FormReference } from '@/api/user'
import { requireFound, optionalRecord, recordToShow } from '@/utils/replies'
import { parseJson } from '@/utils/parseJson'

type Values = Record<string, unknown> | null

async function fieldsOf(versionId: string): Promise<FormFields> {
  const form = requireFound(recordToShow(await getFormConfig(versionId)))
  return parseJson<{ schema?: { properties?: FormFields } }>(form.config, {}).schema?.properties ?? {}
}

function fillIn(fields: FormFields = {}, values: Values): void {
  for (const [key, field] of Object.entries(fields)) field.label = values?.[key]
}

export async function taskForm(versionId: string, entityId: string, recordId: string): Promise<FormFields> {
  const [fields, record] = await Promise.all([fieldsOf(versionId), getConfigRecord(entityId, recordId)])
  fillIn(fields, recordToShow(record))
  return fields
}

/** A path of the gateway, which may be given as a whole address; nothing for an address elsewhere. */
export function referencePath({ domainUrl = '', extraRefUrl = '', refBizId = '' }: FormReference): string | undefined {
  const address = domainUrl + extraRefUrl.replace(/\{.*?\}/, () => encodeURIComponent(refBizId))
  return address.includes('http') ? address.split(/gw\/(.*)/)[1] : address
}

/** The form of another record, if the task refers to one. Its fields come in groups. */
export async function referencedForm(taskId: string): Promise<FormFields | undefined> {
  const reference = await optionalRecord(getFormRef(taskId))
  if (reference?.extraRef !== 1) return undefined
  const path = referencePath(reference)
  if (!path) return undefined
  const [groups, record] = await Promise.all([fieldsOf(reference.extraRefId ?? ''), optionalRecord(request.read<Values>(path))])
  for (const { properties } of Object.values(groups)) fillIn(properties, record)
  return groups
}
