// Service tasks and their evaluation; nobody has been served yet.
import { emptyPage, emptyRecord, ok, signedIn } from '../core'
import type { Area } from '../core'

const year = new Date().getFullYear()

const season = (start: number) => ({ id: String(start), startDate: `${start}-03-01`, endDate: `${start + 1}-02-28` })

export default {
  'GET product-center/api/farmerSeason/seasons': ok([season(year), season(year - 1), season(year - 2)]),

  ...signedIn({
    'POST task-center/api/task/taskEvaluate/page': emptyPage,
    'POST task-center/api/task/taskEvaluate/submit': ok(),
    'POST task-center/api/task-instance/detailById': emptyRecord,
    'GET task-center/api/form-config-version/:id': ok({ config: JSON.stringify({ schema: { properties: {} } }) }),
    'GET task-center/api/dataModule/content/:entity/:record': emptyRecord,
  }),
} satisfies Area
