// Grain-return control: a seller without contracts, quota or appointments.
import { emptyList, nothing, ok } from '../core'
import type { Area } from '../core'
import type { GrainControlInit, GreenLimit } from '@/api/grainControl'

const nothingToReturn = ok({
  plantingInfo: { isConsultant: 0, consultantName: '', consultantIdCardNum: '', farmerInfoList: [] },
  summerOrders: [],
  autumnOrders: [],
  farmerOders: [],
  cooperationProtocols: [],
  loanProtocols: [],
} satisfies GrainControlInit)

const noGreenQuota: GreenLimit = { remainingGreenTonnage: 0, remainingGreenTimes: 0, greenLimitType: 1 }

export default {
  'POST order-center/api/grain/control/init': nothingToReturn,
  'POST order-center/api/grain/control/initCompany': nothingToReturn,
  'POST order-center/api/grain/control/initInfo': nothingToReturn,
  'POST order-center/api/grain/control/getLimitMount': ok({ data: noGreenQuota }),
  'POST order-center/api/grain/control/detail/list': emptyList,
  'GET order-center/api/grain/control/detail/listByMobile': emptyList,
  'POST order-center/api/grain/control/detail/update': nothing,
  'POST order-center/api/grain/control/save': nothing,
  'POST order-center/api/grain/control/sendMessageSk': nothing,
  'POST user-center/admin/web/customer/query/crm': ok({ records: [], total: 0 }),
} satisfies Area
