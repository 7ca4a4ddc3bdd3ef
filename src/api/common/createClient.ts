// Replies are made whole where they enter the app: pages calculate with their numbers, ask for their flags and go through
// their lists as the types of a reply promise it, however the backend has written them.
import request from './request'
import type { Reply, RequestOptions, Values } from './request'

/** The fields of an area's replies, by their names at any depth. Ids and codes are texts, and stand in none of the lists. */
interface Fields {
  /** "15" is 15. */
  readonly numbers?: readonly string[]
  /** "true", "1" and 1 are true. */
  readonly flags?: readonly string[]
  /** null is an empty one, and a record that is gone leaves no gap. */
  readonly lists?: readonly string[]
  /** 13800000000 is "13800000000": phones, names and codes that a page cuts or compares. */
  readonly texts?: readonly string[]
}

type Read = (value: unknown) => unknown

/** Nothing is as if the field weren't there: what a page puts in its place then holds for both. */
const given =
  (read: Read): Read =>
  (value) =>
    value === null || value === '' ? undefined : read(value)

const readers: Record<keyof Fields, Read> = {
  numbers: given((value) => (typeof value === 'string' && Number.isFinite(Number(value)) ? Number(value) : value)),
  flags: given((value) => !['0', 'false'].includes(String(value))),
  lists: (value) => (Array.isArray(value) ? value.filter((row) => row !== null) : (value ?? [])),
  texts: (value) => (typeof value === 'number' ? String(value) : value),
}

function readFields(record: unknown, reads: Map<string, Read>): void {
  if (typeof record !== 'object' || record === null) return
  for (const [name, value] of Object.entries(record)) {
    const read = reads.get(name)
    if (read) (record as Record<string, unknown>)[name] = read(value)
    readFields(value, reads)
  }
}

// ---- the compiler holds the lists to the types: no number is left out, and no text is taken for one ----

/** Ids are only compared with each other. */
type Id = 'id' | `${string}Id`

/** Names of fields that hold nothing but `Kind`, in a record and in those below it, as deep as any reply goes. */
type Names<T, Kind, Depth extends 0[] = []> = Depth['length'] extends 8
  ? never
  : T extends readonly (infer Row)[]
    ? Names<Row, Kind, Depth>
    : T extends object
      ? {
          [Name in keyof T]-?:
            | (string extends Name ? never : Name extends Id | number ? never : [T[Name]] extends [Kind | null | undefined] ? Name : never)
            | Names<T[Name], Kind, [...Depth, 0]>
        }[keyof T]
      : never

type Listed<All extends Fields, Kind extends keyof Fields> = All[Kind] extends readonly (infer Name)[] ? Name : never

/** A name that is a text as well in the same reply is left to its reader. */
type Missing<T, All extends Fields> = Exclude<
  | Exclude<Names<T, number>, Listed<All, 'numbers'>>
  | Exclude<Names<T, boolean>, Listed<All, 'flags'>>
  | Exclude<Names<T, readonly unknown[]>, Listed<All, 'lists'>>,
  Names<T, string>
>

type Mistaken<T, All extends Fields> = Extract<Names<T, string>, Listed<All, Exclude<keyof Fields, 'texts'>>>

type Path<T, All extends Fields> = [Missing<T, All> | Mistaken<T, All>] extends [never]
  ? string
  : { 'missing in the lists of createClient()': Missing<T, All>; 'a text, not for these lists': Mistaken<T, All> }

/** `request` for one area of the backend, whose replies have the fields that are listed here. */
export function createClient<const All extends Fields>(fields: All, always: RequestOptions = {}) {
  const kinds = Object.keys(readers) as (keyof Fields)[]
  const reads = new Map(kinds.flatMap((kind) => (fields[kind] ?? []).map((name) => [name, readers[kind]] as const)))

  const send =
    (method: 'read' | 'get' | 'post' | 'put' | 'del') =>
    async <T = unknown>(path: Path<T, All>, data?: Values | null, options?: RequestOptions): Promise<Reply<T>> => {
      const reply = await request[method]<T>(path as string, data, { ...always, ...options })
      // Some queries answer with the bare list.
      readFields(Array.isArray(reply) ? reply : Object(reply).data, reads)
      return reply
    }

  return { ...request, read: send('read'), get: send('get'), post: send('post'), put: send('put'), del: send('del') }
}
