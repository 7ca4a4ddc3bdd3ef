import { ok, signedIn } from '../core'
import type { Area } from '../core'

export default signedIn({
  // 0003: this depot has no fast lane.
  'POST order-center/api/grain/saleBook/greenQuotaRatio': ok({ code: '0003' }),
}) satisfies Area
