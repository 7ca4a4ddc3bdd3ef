import { expect, test, vi } from 'vitest'
import { getCurrentLocation } from './position'

test('a phone that never answers doesn’t keep the user waiting', async () => {
  vi.useFakeTimers()
  const ask = vi.fn<Geolocation['getCurrentPosition']>()
  vi.stubGlobal('navigator', { geolocation: { getCurrentPosition: ask } })

  const silent = expect(getCurrentLocation()).rejects.toThrow('没有获取到您的位置')
  await vi.advanceTimersByTimeAsync(15_000)
  await silent

  ask.mockImplementation((found) => found({ coords: { latitude: 45.7, longitude: 126.6, accuracy: 20 } } as GeolocationPosition))
  expect(await getCurrentLocation()).toEqual({ latitude: 45.7, longitude: 126.6 })
})

test('a user who lets the phone tell only roughly where it is has allowed it', async () => {
  vi.resetModules()
  vi.doMock('./platform', () => ({ system: 'android' }))
  const checkPermissions = async () => ({ location: 'denied', coarseLocation: 'granted' })
  vi.doMock('@capacitor/geolocation', () => ({ Geolocation: { checkPermissions } }))
  expect(await (await import('./position')).isPositionAllowed()).toBe(true)
})
