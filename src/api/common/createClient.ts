// Converts the fields of responses to their declared types: the backend sends some numbers and flags as text, and some lists as null.
import request from './request'
import type { Reply, RequestData, RequestOptions } from './request'

/** Names of the response fields to convert, at any depth of a record. Ids and codes aren't listed, because they stay texts. */
interface FieldsToConvert {
  /** "15" becomes 15. */
  readonly numbers?: readonly string[]
  /** "true", "1" and 1 become true. */
  readonly flags?: readonly string[]
  /** null becomes an empty list; null entries (deleted records) are removed. */
  readonly lists?: readonly string[]
  /** 13800000000 becomes "13800000000". For phone numbers, names and codes that pages shorten or compare. */
  readonly texts?: readonly string[]
}

type Converter = (value: unknown) => unknown

/** Returns a converter that turns null and empty texts into undefined, so that default values apply. */
const ifPresent =
  (convert: Converter): Converter =>
  (value) =>
    value === null || value === '' ? undefined : convert(value)

const converters: Record<keyof FieldsToConvert, Converter> = {
  numbers: ifPresent((value) => (typeof value === 'string' && Number.isFinite(Number(value)) ? Number(value) : value)),
  flags: ifPresent((value) => !['0', 'false'].includes(String(value))),
  lists: (value) => (Array.isArray(value) ? value.filter((row) => row !== null) : (value ?? [])),
  texts: (value) => (typeof value === 'number' ? String(value) : value),
}

function convertFields(record: unknown, converterByField: Map<string, Converter>): void {
  if (typeof record !== 'object' || record === null) return
  for (const [name, value] of Object.entries(record)) {
    const convert = converterByField.get(name)
    if (convert) (record as Record<string, unknown>)[name] = convert(value)
    convertFields(value, converterByField)
  }
}

// ---- types with which the compiler checks `FieldsToConvert`: all number, flag and list fields must be listed, but no text fields ----

/** Names of ids. They needn't be listed, because ids are only compared with each other. */
type IdName = 'id' | `${string}Id`

/** Names of the fields of type `Kind`, in a record and its nested records, up to 8 levels deep. */
type FieldNames<T, Kind, Depth extends 0[] = []> = Depth['length'] extends 8
  ? never
  : T extends readonly (infer Row)[]
    ? FieldNames<Row, Kind, Depth>
    : T extends object
      ? {
          [Name in keyof T]-?:
            | (string extends Name
                ? never
                : Name extends IdName | number
                  ? never
                  : [T[Name]] extends [Kind | null | undefined]
                    ? Name
                    : never)
            | FieldNames<T[Name], Kind, [...Depth, 0]>
        }[keyof T]
      : never

type ListedNames<Listed extends FieldsToConvert, Kind extends keyof FieldsToConvert> = Listed[Kind] extends readonly (infer Name)[]
  ? Name
  : never

/** Names of number, flag and list fields that should be listed, but aren't. A name that is also used for a text can't be listed. */
type MissingNames<T, Listed extends FieldsToConvert> = Exclude<
  | Exclude<FieldNames<T, number>, ListedNames<Listed, 'numbers'>>
  | Exclude<FieldNames<T, boolean>, ListedNames<Listed, 'flags'>>
  | Exclude<FieldNames<T, readonly unknown[]>, ListedNames<Listed, 'lists'>>,
  FieldNames<T, string>
>

/** Names of text fields that are listed by mistake. */
type ListedTextNames<T, Listed extends FieldsToConvert> = Extract<
  FieldNames<T, string>,
  ListedNames<Listed, Exclude<keyof FieldsToConvert, 'texts'>>
>

/** A string if the lists of `createClient` fit the response. If not, the compiler rejects the path and names the wrong fields. */
type CheckedPath<T, Listed extends FieldsToConvert> = [MissingNames<T, Listed> | ListedTextNames<T, Listed>] extends [never]
  ? string
  : { 'missing in the lists of createClient()': MissingNames<T, Listed>; 'a text, remove it from these lists': ListedTextNames<T, Listed> }

/** Creates a `request` that converts the listed fields of each response. `defaultOptions` apply to every request. */
export function createClient<const Listed extends FieldsToConvert>(lists: Listed, defaultOptions: RequestOptions = {}) {
  const kinds = Object.keys(converters) as (keyof FieldsToConvert)[]
  const converterByField = new Map(kinds.flatMap((kind) => (lists[kind] ?? []).map((name) => [name, converters[kind]] as const)))

  const createMethod =
    (method: 'read' | 'get' | 'post' | 'put' | 'del') =>
    async <T = unknown>(path: CheckedPath<T, Listed>, data?: RequestData | null, options?: RequestOptions): Promise<Reply<T>> => {
      const reply = await request[method]<T>(path as string, data, { ...defaultOptions, ...options })
      // Some endpoints return a plain array instead of an object with `data`.
      convertFields(Array.isArray(reply) ? reply : Object(reply).data, converterByField)
      return reply
    }

  return {
    ...request,
    read: createMethod('read'),
    get: createMethod('get'),
    post: createMethod('post'),
    put: createMethod('put'),
    del: createMethod('del'),
  }
}
