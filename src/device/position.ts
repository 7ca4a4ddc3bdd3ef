import { UserError } from '@/utils/userError'
import { system } from './platform'

export interface Position {
  latitude: number
  longitude: number
}

/** In milliseconds, including the time in which the user answers the permission dialog. */
const POSITION_TIMEOUT = 15_000

/** Accepts a position that is up to a minute old: it is available at once, and exact enough to find the nearest depot. */
const positionOptions = { maximumAge: 60_000 }

const locateInBrowser = () =>
  new Promise<GeolocationPosition>((resolve, reject) => navigator.geolocation.getCurrentPosition(resolve, reject, positionOptions))

async function locateOnPhone() {
  const { Geolocation } = await import('@capacitor/geolocation')
  return Geolocation.getCurrentPosition({ ...positionOptions, timeout: POSITION_TIMEOUT })
}

/** Returns the phone's position. Rejects if it can't be determined, or not within the timeout. */
export function getCurrentLocation(): Promise<Position> {
  return new Promise((resolve, reject) => {
    const fail = () => reject(new UserError('没有获取到您的位置，请打开定位后再试'))
    setTimeout(fail, POSITION_TIMEOUT)
    const result = system === 'browser' ? locateInBrowser() : locateOnPhone()
    result.then(({ coords: { latitude, longitude } }) => resolve({ latitude, longitude }), fail)
  })
}

/** Whether the app may read the position without asking the user. */
export async function isPositionAllowed(): Promise<boolean> {
  try {
    if (system === 'browser') return (await navigator.permissions.query({ name: 'geolocation' })).state === 'granted'
    const { Geolocation } = await import('@capacitor/geolocation')
    // The permission for an approximate position is enough, and some users grant only that.
    return Object.values(await Geolocation.checkPermissions()).includes('granted')
  } catch {
    return false
  }
}
