import { UserError } from '@/utils/userError'

export interface Position {
  latitude: number
  longitude: number
}

/** Includes the time in which the user is asked for permission. */
const PATIENCE = 15_000

/** Where the phone is now. Rejects when that can't be told, or not in time. */
export function getCurrentLocation(): Promise<Position> {
  return new Promise((resolve, reject) => {
    const fail = () => reject(new UserError('没有获取到您的位置，请打开定位后再试'))
    setTimeout(fail, PATIENCE)
    navigator.geolocation.getCurrentPosition(({ coords: { latitude, longitude } }) => resolve({ latitude, longitude }), fail, {
      // Good enough for the nearest depot, and there at once when the phone has just been located.
      maximumAge: 60_000,
    })
  })
}
