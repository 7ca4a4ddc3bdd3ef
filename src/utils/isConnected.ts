import { appEnv, envMatch } from './environment'

/** Checks whether the gateway can be reached. Any response counts, also an error. */
export const isConnected = (): Promise<boolean> =>
  fetch(envMatch[appEnv], { method: 'HEAD', mode: 'no-cors', cache: 'no-store', credentials: 'omit' }).then(
    () => true,
    () => false,
  )
