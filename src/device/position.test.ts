/*
 * Checks with simulated geolocation and time how the position is read and whether it is allowed.
 */
import { expect, test, vi } from 'vitest'
import { getCurrentLocation } from './position'

test('fails after a timeout if the phone doesn’t respond', async () => {
  vi.useFakeTimers()
  const getCurrentPosition = vi.fn<Geolocation['getCurrentPosition']>()
  vi.stubGlobal('navigator', { geolocation: { getCurrentPosition } })

  // Attach the expectation before the time advances. Otherwise the promise would reject without a
  // handler, which Vitest reports as an error.
  const rejection = expect(getCurrentLocation()).rejects.toThrow('没有获取到您的位置')
  await vi.advanceTimersByTimeAsync(15_000)
  await rejection

  // A call after the timeout still succeeds, and its result leaves out `accuracy`.
  getCurrentPosition.mockImplementation((onSuccess) =>
    onSuccess({ coords: { latitude: 45.7, longitude: 126.6, accuracy: 20 } } as GeolocationPosition),
  )
  expect(await getCurrentLocation()).toEqual({ latitude: 45.7, longitude: 126.6 })
})

test('the permission for an approximate position is enough', async () => {
  // `doMock` affects only later imports, so the cached module must go before `./position` is
  // imported again.
  vi.resetModules()
  vi.doMock('./platform', () => ({ system: 'android' }))
  const checkPermissions = async () => ({ location: 'denied', coarseLocation: 'granted' })
  vi.doMock('@capacitor/geolocation', () => ({ Geolocation: { checkPermissions } }))
  expect(await (await import('./position')).isPositionAllowed()).toBe(true)
})
