// Calls that go to the finance platform instead of the gateway's own services.
import request from './request'

const platform = { type: 'finance' } as const

export const get = <T>(address: string, query: object = {}) => request.get<T>(address, query, platform)
export const post = <T = unknown>(address: string, body: object = {}) => request.post<T>(address, body, platform)
export const put = <T = unknown>(address: string, body: object = {}) => request.put<T>(address, body, platform)
export const del = (address: string) => request.del(address, {}, platform)
