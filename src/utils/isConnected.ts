import { appEnv, envMatch } from './environment'

/** Whether there is a connection at all: then the app's own server answers, whatever it says. */
export const isConnected = (): Promise<boolean> =>
  fetch(envMatch[appEnv], { method: 'HEAD', mode: 'no-cors', cache: 'no-store', credentials: 'omit' }).then(
    () => true,
    () => false,
  )
