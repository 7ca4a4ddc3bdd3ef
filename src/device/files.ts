// Files of any kind from the phone's storage.
import { Cancelled } from '@/utils/cancelled'

/** A file that the user has chosen, by its local address. */
export interface ChosenFile {
  path: string
  name: string
}

/** Lets the user pick files; a closed choice rejects with `Cancelled`. */
export function pickFiles(count: number, kind: Partial<Pick<HTMLInputElement, 'accept' | 'capture'>> = {}): Promise<File[]> {
  const input = document.createElement('input')
  Object.assign(input, { type: 'file', multiple: count > 1, ...kind })
  // Some phones forget an input that stands nowhere.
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
