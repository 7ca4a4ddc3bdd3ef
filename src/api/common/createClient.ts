// Normalizes responses: the backend sends numbers and flags partly as text, and lists partly as null. Pages rely on the declared
// types, so the fields are converted here.
import request from './request'
import type { Reply, RequestOptions, Values } from './request'

/** Response fields to convert, by name, at any depth. Ids and codes stay texts, so they are in none of these lists. */
interface Fields {
  /** "15" becomes 15. */
  readonly numbers?: readonly string[]
  /** "true", "1" and 1 become true. */
  readonly flags?: readonly string[]
  /** null becomes an empty list; null entries (deleted records) are removed. */
  readonly lists?: readonly string[]
  /** 13800000000 becomes "13800000000": phone numbers, names and codes that pages cut or compare. */
  readonly texts?: readonly string[]
}

type Convert = (value: unknown) => unknown

/** null and an empty text become undefined, so that default values apply. */
const ifPresent =
  (convert: Convert): Convert =>
  (value) =>
    value === null || value === '' ? undefined : convert(value)

const converters: Record<keyof Fields, Convert> = {
  numbers: ifPresent((value) => (typeof value === 'string' && Number.isFinite(Number(value)) ? Number(value) : value)),
  flags: ifPresent((value) => !['0', 'false'].includes(String(value))),
  lists: (value) => (Array.isArray(value) ? value.filter((row) => row !== null) : (value ?? [])),
  texts: (value) => (typeof value === 'number' ? String(value) : value),
}

function convertFields(record: unknown, conversions: Map<string, Convert>): void {
  if (typeof record !== 'object' || record === null) return
  for (const [name, value] of Object.entries(record)) {
    const convert = conversions.get(name)
    if (convert) (record as Record<string, unknown>)[name] = convert(value)
    convertFields(value, conversions)
  }
}

// ---- types that make the compiler check the lists: every number is listed, and no text is ----

/** Ids need no conversion: they are only compared with each other. */
type Id = 'id' | `${string}Id`

/** Names of the fields of type `Kind`, in a record and its nested records, up to 8 levels deep. */
type FieldNames<T, Kind, Depth extends 0[] = []> = Depth['length'] extends 8
  ? never
  : T extends readonly (infer Row)[]
    ? FieldNames<Row, Kind, Depth>
    : T extends object
      ? {
          [Name in keyof T]-?:
            | (string extends Name ? never : Name extends Id | number ? never : [T[Name]] extends [Kind | null | undefined] ? Name : never)
            | FieldNames<T[Name], Kind, [...Depth, 0]>
        }[keyof T]
      : never

type Listed<Lists extends Fields, Kind extends keyof Fields> = Lists[Kind] extends readonly (infer Name)[] ? Name : never

/** Fields that should be listed. A name that is also used for a text in the same response can't be. */
type Missing<T, Lists extends Fields> = Exclude<
  | Exclude<FieldNames<T, number>, Listed<Lists, 'numbers'>>
  | Exclude<FieldNames<T, boolean>, Listed<Lists, 'flags'>>
  | Exclude<FieldNames<T, readonly unknown[]>, Listed<Lists, 'lists'>>,
  FieldNames<T, string>
>

/** Text fields that are listed by mistake. */
type WronglyListed<T, Lists extends Fields> = Extract<FieldNames<T, string>, Listed<Lists, Exclude<keyof Fields, 'texts'>>>

type Path<T, Lists extends Fields> = [Missing<T, Lists> | WronglyListed<T, Lists>] extends [never]
  ? string
  : { 'missing in the lists of createClient()': Missing<T, Lists>; 'a text, remove it from these lists': WronglyListed<T, Lists> }

/** Creates a `request` that converts the listed response fields. `defaultOptions` are options for every request. */
export function createClient<const Lists extends Fields>(fields: Lists, defaultOptions: RequestOptions = {}) {
  const kinds = Object.keys(converters) as (keyof Fields)[]
  const conversions = new Map(kinds.flatMap((kind) => (fields[kind] ?? []).map((name) => [name, converters[kind]] as const)))

  const send =
    (method: 'read' | 'get' | 'post' | 'put' | 'del') =>
    async <T = unknown>(path: Path<T, Lists>, data?: Values | null, options?: RequestOptions): Promise<Reply<T>> => {
      const reply = await request[method]<T>(path as string, data, { ...defaultOptions, ...options })
      // Some endpoints return a plain array instead of an object with `data`.
      convertFields(Array.isArray(reply) ? reply : Object(reply).data, conversions)
      return reply
    }

  return { ...request, read: send('read'), get: send('get'), post: send('post'), put: send('put'), del: send('del') }
}
