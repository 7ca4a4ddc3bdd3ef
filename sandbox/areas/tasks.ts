// Services that staff provide on the farm, such as field measurements: their records, and the farmer's evaluations.
import type { Evaluation, FormFields } from '@/api/user'
import { getAccount, getCurrentIdentity, isExistingCustomer } from '../account'
import { getDateFromToday, getTimestamp, createId, ok, okPage, createOncePerUser, refuse, requireSignIn } from '../core'
import type { RouteTable, ApiRequest } from '../core'
import { sampleFiles } from '../files'
import { currentSeason } from '../land/season'

/**
 * Numbers the options by position, as text starting at '1': for the crops, 玉米 is '1', 大豆 '2' and
 * 水稻 '3'. The sample records below store these numbers and not the labels, so inserting or
 * reordering labels changes what those records mean.
 */
const createOptions = (...labels: string[]) => labels.map((label, index) => ({ label, value: String(index + 1) }))

/**
 * Builds a field whose value is a list of rows. The keys of `columns` name the properties of a
 * row, and 'ui:order' lists them in the order in which they were written. The rows in
 * `recordedData` use the same keys, for example name, area and yield for the plots.
 */
const createTable = (title: string, columns: Record<string, string>) => ({
  type: 'array',
  title,
  items: {
    'ui:order': Object.keys(columns),
    properties: Object.fromEntries(Object.entries(columns).map(([key, title]) => [key, { title }])),
  },
})

/** The fields of each form that staff fill in, by the id of the form. */
const forms: Record<string, FormFields> = {
  yield: {
    season: { type: 'string', title: '产季', 'ui:widget': 'SelectWidget', format: 'season' },
    place: { type: 'string', title: '测产地点', 'ui:widget': 'AddressWidget' },
    crop: { type: 'string', title: '作物', 'ui:widget': 'SelectWidget', static: createOptions('玉米', '大豆', '水稻') },
    method: { type: 'string', title: '测产方式', 'ui:widget': 'RadioWidget', static: createOptions('实收测产', '取样测产') },
    services: {
      type: 'string',
      title: '服务内容',
      'ui:widget': 'CheckboxesWidget',
      static: createOptions('水分检测', '容重检测', '收割建议', '烘干建议'),
    },
    plots: createTable('测产地块', { name: '地块', area: '面积（亩）', yield: '亩产（斤）' }),
    weighed: { type: 'boolean', title: '现场过磅' },
    photos: { type: 'string', title: '现场照片', 'ui:widget': 'UploadWidget' },
    advice: { type: 'string', title: '给您的建议', 'ui:options': { type: 'textarea' } },
  },
  planting: {
    farmer: {
      type: 'object',
      title: '种植户',
      properties: { name: { type: 'string', title: '姓名' }, phone: { type: 'string', title: '电话' } },
    },
    land: {
      type: 'object',
      title: '种植情况',
      properties: { area: { type: 'number', title: '种植面积（亩）' }, variety: { type: 'string', title: '品种' } },
    },
  },
  acreage: {
    name: { type: 'string', title: '种植户' },
    place: { type: 'string', title: '地块位置', 'ui:widget': 'AddressWidget' },
    crops: createTable('种植面积', { crop: '作物', area: '面积（亩）' }),
  },
}

const getFarmerPlace = ({ user }: ApiRequest) => {
  const { districtName = '', streetName = '', villageName = '' } = getAccount(user).person
  // The + binds tighter than ||, so the sample place is used only when the joined text is empty. A
  // person with just a street name gets that name alone.
  return districtName + streetName + villageName || '兴隆镇永胜村'
}

/** The data that the staff entered into each form. */
const recordedData: Record<string, (request: ApiRequest) => Record<string, unknown>> = {
  // The codes refer to the options of the yield form: crop '1' is 玉米, method '2' is 取样测产, and
  // services '1' and '3' are 水分检测 and 收割建议.
  yield: (request) => ({
    season: currentSeason.id,
    place: `${getFarmerPlace(request)}南大地`,
    crop: '1',
    method: '2',
    services: ['1', '3'],
    plots: [
      { name: '南大地', area: 36, yield: 1580 },
      { name: '东岗', area: 22.5, yield: 1465 },
    ],
    weighed: 'true',
    photos: sampleFiles.landProof,
    advice: '籽粒水分约27%，建议再站秆晾晒一周收割。\n收后尽快烘干，不要长时间堆放。',
  }),
  // The area agrees with the other records: the two measured plots have 36 + 22.5 = 58.5 亩, which
  // is also the maize area of the acreage record. Change them together.
  planting: (request) => ({ name: getCurrentIdentity(request).name, phone: request.user.phone, area: 58.5, variety: '先农玉8号' }),
  acreage: (request) => ({
    name: getCurrentIdentity(request).name,
    place: getFarmerPlace(request),
    crops: [
      { crop: '玉米', area: 58.5 },
      { crop: '大豆', area: 12 },
    ],
  }),
}

/**
 * Both ids equal a key of `forms` and of `recordedData`, because the routes for forms and for
 * their data look them up there. `evaluateModel` names the field that holds the farmer's verdict,
 * as the sample responses show.
 */
const taskKinds = {
  yield: { enId: 'yield', versionId: 'yield', templateName: '秋收田间测产', evaluateModel: 'rating' },
  acreage: { enId: 'acreage', versionId: 'acreage', templateName: '种植面积核实', evaluateModel: 'conform' },
}

const getEvaluations = createOncePerUser<Evaluation[]>((user) => {
  if (!isExistingCustomer(user)) return []
  // The response is spread last, so that the status 'Done' from `createResponse` replaces 'New'.
  // Without a response, the task stays open for evaluation.
  const createTask = (kind: keyof typeof taskKinds, assigneeName: string, submitTime: string, response: Partial<Evaluation> = {}) => ({
    ...taskKinds[kind],
    insId: createId(),
    recordId: createId(),
    nodeId: createId(),
    status: 'New',
    assigneeName,
    submitTime,
    ...response,
  })
  const createResponse = (response: Partial<Evaluation>) => ({ status: 'Done', ...response })
  return [
    createTask('yield', '孙立新', getTimestamp(-130)),
    createTask('acreage', '赵海燕', `${getDateFromToday(-2)} 10:20:36`),
    createTask(
      'yield',
      '孙立新',
      `${getDateFromToday(-368)} 09:41:05`,
      createResponse({ rating: 8, description: '测得很仔细，就是来晚了两天' }),
    ),
    createTask('acreage', '赵海燕', `${getDateFromToday(-371)} 15:02:47`, createResponse({ conform: '1', description: '面积没问题' })),
    createTask('acreage', '周志军', `${getDateFromToday(-735)} 14:30:12`, createResponse({ conform: '2', description: '大豆少记了3亩' })),
  ]
})

export default {
  ...requireSignIn({
    'POST task-center/api/task/taskEvaluate/page': ({ user, body }) => okPage(getEvaluations(user), body),
    'POST task-center/api/task/taskEvaluate/submit': ({ user, body }) => {
      const { instanceId, nodeId, rating, conform, description } = body
      // Both ids have to match. If they don't, `task` is undefined, and the check below refuses
      // the request just like a second evaluation.
      const task = getEvaluations(user).find((evaluation) => evaluation.insId === instanceId && evaluation.nodeId === nodeId)
      if (task?.status !== 'New') return refuse('该服务已评价')
      // Changes the task inside the user's list, which the page route reads too. The new status
      // also makes a repeated submission fail the check above.
      Object.assign(task, { status: 'Done', rating, conform, description })
      return ok()
    },

    // A field measurement links to the farmer's planting data.
    'POST task-center/api/task-instance/detailById': ({ user, body }) => {
      const task = getEvaluations(user).find(({ insId }) => insId === body.id)
      // Only a yield task has linked planting data. An unknown id gets the same answer as an
      // acreage task: no link.
      if (task?.enId !== 'yield') return ok({ extraRef: 0 })
      const domainUrl = 'https://gateway.varrow.example/gw/'
      // {bizId} is literal text here, not a template expression: it marks where `refBizId`
      // belongs. The planting route below accepts any id there, since it answers from the
      // signed-in user.
      return ok({ extraRef: 1, extraRefId: 'planting', domainUrl, extraRefUrl: 'task-center/api/planting/{bizId}', refBizId: task.insId })
    },
    'POST task-center/api/planting/:id': (request) => ok(recordedData.planting(request)),

    'POST task-center/periphery/task/info/:id': ok({
      taskFormContent: { formVersionId: 'acreage', entityId: 'acreage', entityDataId: '1' },
    }),
    'GET task-center/api/form-config-version/:id': ({ params }) => {
      // An id without a form gives undefined, which leads to the refusal. A found schema is sent
      // as JSON text inside the response, so the receiver has to parse `config` separately.
      const properties = forms[params.id]
      return properties ? ok({ config: JSON.stringify({ schema: { properties } }) }) : refuse('表单不存在')
    },
    'GET task-center/api/dataModule/content/:entity/:record': (request) => ok(recordedData[request.params.entity]?.(request) ?? {}),
  }),
} satisfies RouteTable
