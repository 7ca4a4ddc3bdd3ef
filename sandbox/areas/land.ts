// Land records with their plots and proofs, transfer contracts, subsidies, and purchases of farm inputs.
import type { FarmInputPurchase, LandRecord, Plot, ProofUsage, SubsidisedAreas, TransferContract } from '@/api/land'
import { getAccount } from '../account'
import { emptyList, emptyRecord, schedule, createId, emptyResponse, ok, refuse, requireSignIn } from '../core'
import type { RouteTable, ApiRequest } from '../core'
import {
  adjustPlotCount,
  calculateCoveredLandArea,
  getFarmerLand,
  getPlotOutline,
  findProofUsages,
  getPlots,
  getProofMaterials,
  findInsufficientArea,
  calculateTotalWeight,
  calculateUsedProofArea,
} from '../land/land'
import type { LandSeason, StoredLand } from '../land/land'
import { isEditable, seasons } from '../land/season'

const refuseUnknownSeason = () => refuse('没有找到该产季')
const refuseSubmittedSeason = () => refuse('该产季的土地信息已提交，不能修改')
const refuseUnknownRecord = () => refuse('记录不存在，可能已被删除')

/** Creates a handler for requests with a `seasonId`, and passes the season to `getResponse`. */
const createSeasonHandler =
  <Body>(getResponse: (season: LandSeason, request: ApiRequest<Body>) => unknown) =>
  (request: ApiRequest<Body>) => {
    // The query value wins over the body value. `Object()` turns a missing body into an empty
    // object, so the lookup then fails with a refusal and doesn't throw. A body that is an array
    // has no `seasonId` of its own, so such requests must put it in the query.
    const season = getFarmerLand(request.user).seasons.get(String(request.query.seasonId ?? Object(request.body).seasonId))
    return season ? getResponse(season, request) : refuseUnknownSeason()
  }

/** Creates a handler for changes to a season's data. It refuses them once the season has been submitted for review. */
const createSeasonChangeHandler = <Body>(getResponse: (season: LandSeason, request: ApiRequest<Body>) => unknown) =>
  createSeasonHandler<Body>((season, request) => (isEditable(season.review) ? getResponse(season, request) : refuseSubmittedSeason()))

/** Searches all seasons for a row, such as a land record or a transfer contract. Use it for requests without a `seasonId`. */
function findRowInAllSeasons<Row>(
  { user }: Pick<ApiRequest, 'user'>,
  getRows: (season: LandSeason) => Row[],
  matches: (row: Row) => boolean,
) {
  // Seasons are visited in the order in which they were added to the map, and the search stops at
  // the first match. When rows in two seasons match, the one in the earlier entry is returned.
  for (const season of getFarmerLand(user).seasons.values()) {
    const rows = getRows(season)
    const index = rows.findIndex(matches)
    // `rows` is the array that `getRows` returned, not a copy, and `row` is the stored object.
    // Callers rely on this: splicing `rows` or assigning to `row` changes the season itself.
    if (index >= 0) return { season, rows, index, row: rows[index] }
  }
  return undefined
}

/**
 * Takes the result of `findRowInAllSeasons` as it is, including `undefined`, so that delete
 * handlers need no check of their own. Nothing is removed from a season that is no longer
 * editable.
 */
function removeRow<Row>(found: { season: LandSeason; rows: Row[]; index: number } | undefined) {
  if (!found) return refuseUnknownRecord()
  if (!isEditable(found.season.review)) return refuseSubmittedSeason()
  found.rows.splice(found.index, 1)
  return ok()
}

/**
 * The three finders below differ only in the list and the id field they compare. `String(id)` lets
 * a numeric id from a JSON body match the stored text id.
 */
const findRecord = (caller: Pick<ApiRequest, 'user'>, id: unknown) =>
  findRowInAllSeasons(
    caller,
    ({ records }) => records,
    (record) => record.id === String(id),
  )
const findTransfer = (caller: Pick<ApiRequest, 'user'>, id: unknown) =>
  findRowInAllSeasons(
    caller,
    ({ transfers }) => transfers,
    ({ circulationContractId }) => circulationContractId === String(id),
  )
const findFarmInput = (caller: Pick<ApiRequest, 'user'>, id: unknown) =>
  findRowInAllSeasons(
    caller,
    ({ farmInputs }) => farmInputs,
    (farmInput) => farmInput.id === String(id),
  )

/** Returns a refusal if a proof of the land record no longer exists, or if other records already use too much of its area. */
function getProofRefusal(season: LandSeason, record: LandRecord, previousRecord?: StoredLand) {
  const ids = record.proofMaterialUsageIds ?? []
  // A record holds only the ids of its proof usages. If it lists three ids and only two usages are
  // found, one has been deleted, and the area check below would work with incomplete data.
  if (findProofUsages(season, record).length < ids.length) return refuse('证明材料已失效，请删除后重新添加')
  const remainingArea = findInsufficientArea(season, record, previousRecord)
  // Compared with `undefined` and not tested for truthiness, because a remaining area of 0 must
  // also lead to a refusal.
  return remainingArea === undefined ? undefined : refuse(`可用证明亩数只剩${remainingArea}亩`)
}

/** Returns a refusal if a proof's new area is smaller than the area that land records already use. */
function getAreaRefusal(season: LandSeason, proofId: string, area: number) {
  const usedArea = calculateUsedProofArea(season, proofId)
  // Equal areas are accepted: with 30 in use, a new area of 30 passes and 29 is refused. Callers
  // chain the `undefined` result with `??` to carry on with the change.
  return area < usedArea ? refuse(`已有${usedArea}亩用于土地信息的证明，不能再少`) : undefined
}
/**
 * All farm inputs of a season count together as one proof, `farmInputProofId`. Callers therefore
 * pass the complete list as it would be after the change, not just the changed purchase.
 */
const getFarmInputRefusal = (season: LandSeason, farmInputs: FarmInputPurchase[]) =>
  getAreaRefusal(season, season.farmInputProofId, calculateCoveredLandArea({ farmInputs: farmInputs as LandSeason['farmInputs'] }))

/**
 * A contract code may occur in several records, which then share one `contractId`. The caller can
 * first ask with `verifyFlg` whether the code is known: the answer '1001' carries the existing ids
 * and saves nothing. Without that flag the record is added under the existing `contractId` and the
 * answer is '0000'.
 */
function addLand(season: LandSeason, { user, body, query }: ApiRequest<LandRecord>) {
  const land = getFarmerLand(user)
  const code = body.landContractManagementCode
  // The search covers all seasons, not just the requested one. The `code &&` test keeps records
  // without a code from matching one another, which would give unrelated land the same
  // `contractId`.
  const existingRecord = [...land.seasons.values()]
    .flatMap(({ records }) => records)
    .find((record) => code && record.landContractManagementCode === code)
  if (existingRecord && query.verifyFlg === 'true')
    return ok({ contractId: existingRecord.contractId, farmerLandId: existingRecord.id, code: '1001' })
  const refusal = getProofRefusal(season, body)
  if (refusal) return refusal
  // The body is spread first so that the generated `id`, the `contractId` and the `source` replace
  // whatever the client sent in those fields.
  const record: StoredLand = {
    ...body,
    proofMaterialUsageIds: body.proofMaterialUsageIds ?? [],
    id: createId(),
    contractId: existingRecord?.contractId ?? createId(),
    source: '1',
  }
  season.records.push(record)
  adjustPlotCount(land, record)
  return ok({ contractId: record.contractId, farmerLandId: record.id, code: '0000' })
}

// prettier-ignore
const contractFields = ['contractType', 'contractor', 'idCardNum', 'landContractManagementCode', 'operationDes', 'operationMode', 'totalArea', 'totalPlotCnt'] as const

/**
 * Keys combine the HTTP method and the path. A value is either a handler or a ready response such
 * as `ok(0)`. Routes inside `requireSignIn` read `user`, whose land data `getFarmerLand` looks up.
 */
export default {
  'POST product-center/api/farmerLand/landInfoByStatus': emptyList,
  'GET land-center/api/land/farmerLand/getAuditPassLandInfo/:id': emptyRecord,
  'POST order-center/api/orderFarmerLand/plotArea': ok(0),
  'POST order-center/api/orderFarmerLand/area': ok(0),
  'POST product-center/api/farmerGoods/submit': emptyResponse,

  'GET product-center/api/farmerSeason/seasons': ok(seasons),

  ...requireSignIn({
    // ---- land records ----

    'POST product-center/api/farmerLand/landInfo': createSeasonHandler(({ records }) => ok({ landInfos: records })),
    'GET product-center/api/farmerLand/landInfo/detail': (request) => {
      const foundRecord = findRecord(request, request.query.farmerLandId)
      if (!foundRecord) return refuseUnknownRecord()
      const { season, row } = foundRecord
      // The stored row has only usage ids, so the usages themselves are looked up for each
      // response. The spread creates a new object and leaves the stored record unchanged.
      return ok({ ...row, proofMarterialUsages: findProofUsages(season, row) })
    },
    'POST product-center/api/farmerLand/landInfo/add': createSeasonChangeHandler(addLand),
    'POST product-center/api/farmerLand/landInfo/upd': createSeasonChangeHandler((season, request: ApiRequest<LandRecord>) => {
      const record = findRecord(request, request.body.farmerLandId)?.row
      if (!record) return refuseUnknownRecord()
      // The stored record goes in as the previous version, and the check must run before
      // `Object.assign`, because afterwards the old values would be gone.
      const refusal = getProofRefusal(season, request.body, record)
      if (refusal) return refusal
      // Updates the stored object in place, so fields that the body omits keep their values. The
      // plot count is adjusted afterwards because it has to be based on the new values.
      Object.assign(record, request.body)
      adjustPlotCount(getFarmerLand(request.user), record)
      return ok(record.contractId)
    }),
    'POST product-center/api/farmerLand/landInfo/del': (request) => removeRow(findRecord(request, request.query.farmerLandId)),
    // Simulates the review by the staff.
    'POST product-center/api/farmerLand/landInfo/submit': createSeasonChangeHandler((season, { user }) => {
      season.review = '已提交'
      // The second step is scheduled from inside the first, so the approval can't come before the
      // season has reached 审核中.
      schedule(user, 4, () => {
        season.review = '审核中'
        schedule(user, 6, () => (season.review = '审核通过'))
      })
      return ok()
    }),
    'GET product-center/api/farmerLandContract/contractInfo': (request) => {
      // Records that share a `contractId` are possible, since `addLand` reuses it. The contract
      // fields come from the first such record.
      const record = findRowInAllSeasons(
        request,
        ({ records }) => records,
        ({ contractId }) => contractId === request.query.contractId,
      )?.row
      return record ? ok(Object.fromEntries(contractFields.map((field) => [field, record[field]]))) : refuseUnknownRecord()
    },

    // ---- plots ----

    'GET product-center/api/farmerPlot/plotInfos': ({ user, query }) =>
      ok({ plotInfos: getPlots(getFarmerLand(user), query.seasonId, query.contractId) }),
    'POST product-center/api/farmerPlot/plotInfo/upd': createSeasonChangeHandler((_, { user, body }: ApiRequest<Plot[]>) => {
      // `flat()` creates a new list but keeps the same plot objects, so assigning to an entry
      // below changes the stored plot.
      const savedPlots = [...getFarmerLand(user).plots.values()].flat()
      // A plot with an unknown id is merged into a throwaway object, so it is ignored and the
      // other plots are still saved.
      for (const plot of body) Object.assign(savedPlots.find(({ id }) => id === plot.id) ?? {}, plot)
      return ok()
    }),
    'GET land-center/api/land/farmerLand/plotInfos': (request) => {
      const record = findRecord(request, request.query.farmerLandId)?.row
      // An unknown record gives an empty list here, not a refusal as in the other lookups by
      // `farmerLandId`.
      return ok(record ? getPlots(getFarmerLand(request.user), record.seasonId, record.contractId) : [])
    },
    'GET product-center/api/farmerPlotGraph/allPlotGraph': ({ user, query }) =>
      ok(getPlotOutline(getFarmerLand(user), query.plotId).corners),
    // The page on which the user draws a plot on the map sends these two requests.
    'GET sandbox/plot-outline': ({ user, query }) => ok(getPlotOutline(getFarmerLand(user), query.plotId)),
    'POST sandbox/plot-outline': ({ user, body }) => {
      const land = getFarmerLand(user)
      // `canDraw` decides whether the outline may change. `set` replaces an earlier outline of the
      // same plot, and `void` drops the map that `set` returns so that it doesn't end up in the
      // response.
      return getPlotOutline(land, body.plotId).canDraw ? ok(void land.outlines.set(body.plotId, body.corners)) : refuseSubmittedSeason()
    },

    // ---- documents that prove the farmer's land area ----

    'GET product-center/api/farmerLand/proofMaterials': createSeasonHandler((season) => ok(getProofMaterials(season))),
    'POST product-center/api/proofMarterialUsage/info/add': (request: ApiRequest<ProofUsage>) => {
      const { proofMaterialId, usageArea } = request.body
      // The season is not taken from the request but found through the proof: the loop stops at
      // the first season whose materials include the id. That season must be editable, and it also
      // stores the usage.
      for (const season of getFarmerLand(request.user).seasons.values()) {
        const { circulationContracts, subsidyDetail, assetBuyProof } = getProofMaterials(season)
        // The subsidy and the purchase proof can be absent in a season, hence the `?.` on the
        // candidate.
        const proof = [...circulationContracts, subsidyDetail, assetBuyProof].find((candidate) => candidate?.id === String(proofMaterialId))
        if (!proof) continue
        if (!isEditable(season.review)) return refuseSubmittedSeason()
        // Written as a negated comparison so that it also refuses `NaN`: a missing area or text
        // such as 'abc' fails `> 0` just as 0 and negative numbers do.
        if (!(Number(usageArea) > 0)) return refuse('当前证明亩数必须大于0')
        // Check only the proof's total area here. Its unused area is checked when the land record is saved.
        const proofArea = 'area' in proof ? proof.area : proof.subsidyArea
        if (Number(usageArea) > proofArea) return refuse(`证明材料一共只有${proofArea}亩`)
        const usage = { ...request.body, id: createId() }
        season.usages.push(usage)
        // Only the id goes back to the client. A land record refers to the usage by listing this
        // id in `proofMaterialUsageIds`.
        return ok(usage.id)
      }
      return refuseUnknownRecord()
    },
    'POST product-center/api/proofMarterialUsage/info/del/:id': (request) =>
      removeRow(
        findRowInAllSeasons(
          request,
          ({ usages }) => usages,
          ({ id }) => id === request.params.id,
        ),
      ),

    // ---- the farmer, and the review of their land records ----

    'GET user-center/api/consultant/farmer/:userId': ({ user }) => ok(getAccount(user).person),
    'GET product-center/api/farmerSeasonStatus/info': createSeasonHandler(({ review }) => ok({ landInfoStatusMsg: review })),

    // ---- land transfers and subsidies ----

    'GET product-center/api/circulationContract/list': createSeasonHandler(({ transfers, review }) =>
      ok({
        contracts: transfers.map(({ circulationContractId, contractName, comeFrom, area }) => ({
          circulationContractId,
          contractCode: contractName,
          comeFrom,
          area: Number(area),
        })),
        canEdit: isEditable(review),
      }),
    ),
    'GET product-center/api/circulationContract/:id': (request) => {
      const transfer = findTransfer(request, request.params.id)?.row
      return transfer ? ok(transfer) : refuseUnknownRecord()
    },
    'POST product-center/api/circulationContract/add': createSeasonChangeHandler(
      ({ transfers }, { user, body }: ApiRequest<TransferContract>) => {
        // The name is built here from the two parties and replaces any `contractName` in the body,
        // because it comes after the spread. The contract list returns it as `contractCode`.
        const contractName = `${body.comeFrom}-${getAccount(user).identityCard.name}`
        transfers.push({ ...body, circulationContractId: createId(), contractName })
        return ok()
      },
    ),
    'POST product-center/api/circulationContract/upd': createSeasonChangeHandler((season, request: ApiRequest<TransferContract>) => {
      const transfer = findTransfer(request, request.body.circulationContractId)?.row
      if (!transfer) return refuseUnknownRecord()
      // The right side of `??` runs only when there is no refusal, so a refused area leaves the
      // contract untouched. The contract's own id serves as its proof id.
      return (
        getAreaRefusal(season, transfer.circulationContractId, Number(request.body.area)) ?? ok(void Object.assign(transfer, request.body))
      )
    }),
    'POST product-center/api/circulationContract/del/:id': (request) => {
      const foundTransfer = findTransfer(request, request.params.id)
      // A contract that land records draw area from has to stay, or their proofs would lose their
      // basis. This test comes before the season check in `removeRow`, so a contract in use gets
      // this message even after submission.
      const isUsed = foundTransfer && calculateUsedProofArea(foundTransfer.season, request.params.id) > 0
      return isUsed ? refuse('该合同已用于土地信息的证明，不能删除') : removeRow(foundTransfer)
    },

    'GET product-center/api/subsidyDetail/detailInfo': createSeasonHandler(({ subsidy }) =>
      ok(subsidy ?? { subsidyDetailId: '', cornSubsidyArea: 0, soyaSubsidyArea: 0, paddySubsideArea: 0, imageIds: [] }),
    ),
    'POST product-center/api/subsidyDetail/add': createSeasonChangeHandler((season, { body }: ApiRequest<SubsidisedAreas>) =>
      ok(void (season.subsidy = { ...body, subsidyDetailId: createId() })),
    ),
    'POST product-center/api/subsidyDetail/upd': createSeasonChangeHandler((season, { body }: ApiRequest<SubsidisedAreas>) => {
      const subsidyDetailId = String(body.subsidyDetailId)
      // Replaces the whole subsidy object, unlike the contract update, which merges. Fields
      // missing from the body are lost, so the client has to send all of them. The id is kept as
      // text.
      return getAreaRefusal(season, subsidyDetailId, Number(body.subsidyArea)) ?? ok(void (season.subsidy = { ...body, subsidyDetailId }))
    }),

    // ---- purchases of farm inputs ----

    'GET product-center/api/farmerGoods/get': createSeasonHandler((season) =>
      ok({
        farmerGoodsDetailResultDtos: season.farmInputs.map((farmInput) => ({ ...farmInput, totalWeight: calculateTotalWeight(farmInput) })),
        landArea: calculateCoveredLandArea(season),
      }),
    ),
    'GET product-center/api/farmerGoods/getInfo': (request) => {
      const farmInput = findFarmInput(request, request.query.id)?.row
      return farmInput ? ok(farmInput) : refuseUnknownRecord()
    },
    'POST product-center/api/farmerGoods/create': (request: ApiRequest<FarmInputPurchase[]>) => {
      // The body is an array, but only its first purchase is saved. The season id sits inside that
      // purchase, which is why this route looks up the season itself and repeats the editable
      // check.
      const [farmInput] = request.body
      if (!calculateTotalWeight(farmInput)) return refuse('规格和数量必须大于0')
      const season = getFarmerLand(request.user).seasons.get(String(farmInput?.seasonId))
      if (!season) return refuseUnknownSeason()
      if (!isEditable(season.review)) return refuseSubmittedSeason()
      season.farmInputs.push({ ...farmInput, id: createId(), fgId: createId() })
      return ok()
    },
    'POST product-center/api/farmerGoods/save': (request: ApiRequest<FarmInputPurchase>) => {
      const foundFarmInput = findFarmInput(request, request.body.id)
      if (!foundFarmInput) return refuseUnknownRecord()
      const { season, row } = foundFarmInput
      if (!isEditable(season.review)) return refuseSubmittedSeason()
      // Builds a trial list with a merged copy of the purchase, so the covered area can be checked
      // before the stored row changes. Comparing by identity works because `row` is the very
      // object in `season.farmInputs`.
      const changedFarmInputs = season.farmInputs.map((farmInput) => (farmInput === row ? { ...farmInput, ...request.body } : farmInput))
      return getFarmInputRefusal(season, changedFarmInputs) ?? ok(void Object.assign(row, request.body))
    },
    'POST product-center/api/farmerGoods/remove': (request) => {
      const foundFarmInput = findFarmInput(request, request.body.id)
      // Checks the area that the remaining purchases would cover. If records use 40 and the rest
      // cover 35, the removal is refused; at 40 it goes ahead. For an unknown id this stays
      // `undefined`, and `removeRow` gives the refusal.
      const refusal =
        foundFarmInput &&
        getFarmInputRefusal(
          foundFarmInput.season,
          foundFarmInput.rows.filter((farmInput) => farmInput !== foundFarmInput.row),
        )
      return refusal ?? removeRow(foundFarmInput)
    },
  }),
} satisfies RouteTable
