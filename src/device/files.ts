// Lets the user choose files of any type.
import { Cancelled } from '@/utils/cancelled'

/** A file that the user has chosen. `path` is an object URL. */
export interface ChosenFile {
  path: string
  name: string
}

/** Lets the user choose up to `count` files. Rejects with `Cancelled` if the user closes the dialog. */
export function pickFiles(count: number, attributes: Partial<Pick<HTMLInputElement, 'accept' | 'capture'>> = {}): Promise<File[]> {
  const input = document.createElement('input')
  Object.assign(input, { type: 'file', multiple: count > 1, ...attributes })
  // Some phones discard an input outside the document before the user has chosen a file.
  input.hidden = true
  document.body.append(input)
  return new Promise<File[]>((resolve, reject) => {
    input.onchange = () => resolve([...(input.files ?? [])].slice(0, count))
    input.oncancel = () => reject(new Cancelled())
    input.click()
  }).finally(() => input.remove())
}

export const chooseFiles = async (count: number): Promise<ChosenFile[]> =>
  (await pickFiles(count)).map((file) => ({ path: URL.createObjectURL(file), name: file.name }))
