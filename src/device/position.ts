import { UserError } from '@/utils/userError'
import { system } from './platform'

export interface Position {
  latitude: number
  longitude: number
}

/** Includes the time in which the user is asked for permission. */
const PATIENCE = 15_000

/** Good enough for the nearest depot, and there at once when the phone has just been located. */
const options = { maximumAge: 60_000 }

const inBrowser = () =>
  new Promise<GeolocationPosition>((resolve, reject) => navigator.geolocation.getCurrentPosition(resolve, reject, options))

async function onPhone() {
  const { Geolocation } = await import('@capacitor/geolocation')
  return Geolocation.getCurrentPosition({ ...options, timeout: PATIENCE })
}

/** Where the phone is now. Rejects when that can't be told, or not in time. */
export function getCurrentLocation(): Promise<Position> {
  return new Promise((resolve, reject) => {
    const fail = () => reject(new UserError('没有获取到您的位置，请打开定位后再试'))
    setTimeout(fail, PATIENCE)
    const found = system === 'browser' ? inBrowser() : onPhone()
    found.then(({ coords: { latitude, longitude } }) => resolve({ latitude, longitude }), fail)
  })
}

/** Whether the phone tells its position without asking the user. */
export async function isPositionAllowed(): Promise<boolean> {
  try {
    if (system === 'browser') return (await navigator.permissions.query({ name: 'geolocation' })).state === 'granted'
    const { Geolocation } = await import('@capacitor/geolocation')
    // Roughly is near enough, and all that some let Android tell.
    return Object.values(await Geolocation.checkPermissions()).includes('granted')
  } catch {
    return false
  }
}
