// A farmer's land by season: land records with plots and proofs, land transfers, subsidies, purchases of farm inputs.
import type { RegionCodes, RegionFields } from './basics'
import { path } from './common/request'
import { createClient } from './common/createClient'
import { numericIdIfSafe } from '@/utils/numericIdIfSafe'

const request = createClient({
  // prettier-ignore
  numbers: [
    'totalArea', 'totalPlotCnt', 'area', 'remainArea', 'subsidyArea', 'fgType', 'seedType', 'fgChannel', 'orderFlag',
    'status', 'totalWeight', 'landArea',
  ],
  flags: ['basicFarmland', 'plant', 'lock', 'canEdit'],
  // prettier-ignore
  lists: [
    'landInfos', 'proofMarterialUsages', 'imageIds', 'proofMaterialUsageIds', 'plotInfos', 'circulationContracts',
    'contracts', 'farmerGoodsDetailResultDtos',
  ],
})

/** Selects the records of one farmer in one season. */
export interface SeasonQuery {
  farmerId: string
  seasonId: string
}

export interface LandRecord extends RegionCodes {
  farmerId: string
  seasonId: string
  /** Sent only when an existing record is updated. */
  farmerLandId?: string
  /** "1" land contracted from the village, "2" the village's reserve land (机动地), otherwise contracted land without a certificate. */
  contractType: string
  village: string
  /** Code of the farming mode. "5": other, described in `operationDes`. */
  operationMode: string
  operationDes: string
  operationModeDes?: string
  imageIds: string[]
  idCardNum: string
  contractor: string
  landContractManagementCode: string
  totalArea: number
  totalPlotCnt: number
  proofMaterialUsageIds: string[]
}

export interface ProofUsage {
  id: string
  proofMaterialId: string
  /** "1" land transfer contract, "2" record of land subsidies, otherwise an estimate from the farm inputs that were bought. */
  proofMaterialType: string
  usageArea: string | number
  contractName: string
}

export interface LandDetail extends LandRecord {
  contractId: string
  proofMarterialUsages: ProofUsage[]
}

export interface LandListItem {
  /** The other requests call this id `farmerLandId`. */
  id: string
  contractType: string
  operationMode: string
  contractor: string
  totalArea: number
  totalPlotCnt: number
  /** Origin of the record. "1": the farmer may change it. */
  source: string
}

export type LandContract = Pick<
  LandRecord,
  | 'contractType'
  | 'contractor'
  | 'idCardNum'
  | 'landContractManagementCode'
  | 'operationDes'
  | 'operationMode'
  | 'totalArea'
  | 'totalPlotCnt'
>

export interface Plot {
  id: string
  plotCode: string
  plotArea: string | number
  basicFarmland: boolean
  plant: boolean
  /** The user may neither select, deselect nor change this plot. */
  lock: boolean
  source: string
}

/** Areas in mu (1/15 ha); `remainArea` is the part that is still available. */
export interface ProofMaterials {
  circulationContracts: { id: string; contractName: string; area: number; remainArea: number }[]
  subsidyDetail: { id: string; subsidyArea: number; remainArea: number } | null
  assetBuyProof: { id: string; area: number; remainArea: number } | null
}

export interface TransferContract extends RegionFields {
  circulationContractId?: string
  farmerId?: string
  seasonId?: string
  contractName?: string
  village?: string
  /** The previous holder of the land. */
  comeFrom: string
  area: string | number
  circulationBeginTiime: string
  circulationEndTime: string
  imageIds: string[]
}

export interface TransferContractItem {
  circulationContractId: string
  contractCode: string
  comeFrom: string
  area: number
}

/** Subsidised areas in mu. */
export interface SubsidisedAreas {
  /** Empty if the farmer has no subsidy record for the season yet. */
  subsidyDetailId: string
  farmerId?: string
  seasonId?: string
  subsidyArea?: string | number
  cornSubsidyArea: string | number
  soyaSubsidyArea: string | number
  paddySubsideArea: string | number
  imageIds: string[]
}

/** A purchase of seed or fertiliser. `fg` in the field names stands for "farmer goods". */
export interface FarmInputPurchase {
  id?: string
  /** Sent only when a record is created, like `seasonId`. */
  farmerId?: string
  seasonId?: string
  /** 1 seed, 2 fertiliser. */
  fgType: number
  /** 1 corn, 2 rice, 3 soybean, 0 for fertiliser. */
  seedType: number
  fgKind: string
  fgId?: string
  /** Content of one bag: number of seeds, or kilograms of fertiliser. */
  fgSpecification: string | number
  /** Number of bags. */
  fgQuantity: string | number
  /** Bought from: 1 manufacturer, 2 dealer, 3 other. */
  fgChannel: number
  fgChannelDealer: string
  fgChannelFactory: string
  fgChannelOther: string
  /** Ids of the voucher photos, joined by ",". */
  fgBuyVoucher?: string
  orderFlag: number
  status?: number
  /** Number of seeds, or kilograms of fertiliser. */
  totalWeight?: number
}

// ---- land records ----

export const getLandInfo = (body: SeasonQuery & { contractor: string }) =>
  request.read<{ landInfos: LandListItem[] }>('product-center/api/farmerLand/landInfo', body)

export const getLandInfoDetail = (farmerLandId: string) =>
  request.get<LandDetail>('product-center/api/farmerLand/landInfo/detail', { farmerLandId })

/** Creates a land record. With `verifyFlg`, a land code that already exists isn't saved again: then `data.code` isn't "0000". */
export const addLandInfoBySeason = (record: LandRecord, verifyFlg: boolean) =>
  request.post<{ contractId: string; farmerLandId: string; code: string }>(
    path`product-center/api/farmerLand/landInfo/add?&verifyFlg=${verifyFlg}`,
    record,
  )

/** Returns the id of the record's land contract. */
export const updateLandInfoBySeason = (record: LandRecord & { farmerLandId: string }) =>
  request.post<string>('product-center/api/farmerLand/landInfo/upd', { ...record, farmerLandId: numericIdIfSafe(record.farmerLandId) })

export const deleteLandInfo = (farmerLandId: string) =>
  request.post(path`product-center/api/farmerLand/landInfo/del?farmerLandId=${farmerLandId}`)

export const getContractInfo = (contractId: string) =>
  request.get<LandContract>('product-center/api/farmerLandContract/contractInfo', { contractId })

export const getAuditPassLandInfo = (id: string) => request.get(path`land-center/api/land/farmerLand/getAuditPassLandInfo/${id}`)

// ---- plots ----

export const getPlotInfo = (query: SeasonQuery & { contractId: string }) =>
  request.get<{ plotInfos: Plot[] }>('product-center/api/farmerPlot/plotInfos', query)

export const updatePlotInfo = (farmerId: string, seasonId: string, plots: Plot[]) =>
  request.post(path`product-center/api/farmerPlot/plotInfo/upd?farmerId=${farmerId}&seasonId=${seasonId}`, plots)

// ---- documents that prove the right to use land ----

export const getProofMaterials = (query: SeasonQuery) => request.get<ProofMaterials>('product-center/api/farmerLand/proofMaterials', query)

/** Uses some or all of the area in a proof document for a land record. `data` is the id of this use. */
export const addProofMarterialUsage = (usage: Omit<ProofUsage, 'id'>) =>
  request.post<string>('product-center/api/proofMarterialUsage/info/add', {
    ...usage,
    proofMaterialId: numericIdIfSafe(usage.proofMaterialId),
  })

export const deleteProofMarterialUsage = (id: string) => request.post(path`product-center/api/proofMarterialUsage/info/del/${id}`)

// ---- review of the farmer's land records ----

export const getFarmerInfoExtend = (userId: string, seasonId: string) =>
  request.get<{ landInfoStatusMsg: string }>(path`product-center/api/farmerSeasonStatus/info?seasonId=${seasonId}&userId=${userId}`)

// ---- land transfers and subsidies ----

export const getContractData = (farmerId: string, seasonId: string) =>
  request.get<{ contracts: TransferContractItem[]; canEdit: boolean }>(
    path`product-center/api/circulationContract/list/?farmerId=${farmerId}&seasonId=${seasonId}`,
  )

export const getContractDetailData = (id: string) => request.get<TransferContract>(path`product-center/api/circulationContract/${id}`)

export const addContractData = (form: TransferContract) => request.post('product-center/api/circulationContract/add', form)

export const updateContractData = (form: TransferContract) => request.post('product-center/api/circulationContract/upd', form)

export const deleteContractData = (id: string) => request.post(path`product-center/api/circulationContract/del/${id}`)

export const getSubsidyDetail = (farmerId: string, seasonId: string) =>
  request.get<SubsidisedAreas>(path`product-center/api/subsidyDetail/detailInfo/?farmerId=${farmerId}&seasonId=${seasonId}`)

export const addSubsidyData = (form: Omit<SubsidisedAreas, 'subsidyDetailId'>) =>
  request.post('product-center/api/subsidyDetail/add', { ...form, subsidyDetailId: 0 })

export const updateSubsidyData = (form: SubsidisedAreas) =>
  request.post('product-center/api/subsidyDetail/upd', { ...form, subsidyDetailId: numericIdIfSafe(form.subsidyDetailId) })

// ---- purchases of farm inputs ----

export const getFarmerGoods = (query: SeasonQuery) =>
  request.get<{ farmerGoodsDetailResultDtos: FarmInputPurchase[]; landArea: number }>('product-center/api/farmerGoods/get', query)

export const getFarmStockDetail = (query: { id: string }) => request.get<FarmInputPurchase>('product-center/api/farmerGoods/getInfo', query)

export { getFarmStockDetail as getFarmerdetail }

export const createFarmerGoods = (records: FarmInputPurchase[]) => request.post('product-center/api/farmerGoods/create', records)

export const saveFarmerdetail = (record: FarmInputPurchase) => request.post('product-center/api/farmerGoods/save', record)

export const removeFarmerdetail = (record: FarmInputPurchase) => request.post('product-center/api/farmerGoods/remove', record)

// ---- endpoints that no page uses yet ----

export const postLandList = (seasonId: string) => request.post(path`product-center/api/farmerLand/landInfoByStatus?seasonId=${seasonId}`)

export const postPlotArea = (body: object) => request.post('order-center/api/orderFarmerLand/plotArea', body)
export const postArea = (body: object) => request.post('order-center/api/orderFarmerLand/area', body)

export const getPlotInfosByLandId = (farmerLandId: string) =>
  request.get(path`land-center/api/land/farmerLand/plotInfos?farmerLandId=${farmerLandId}`)

export const getDrawPlotInfo = (contractId: string, plotId: string) =>
  request.get(path`product-center//api/farmerPlotGraph/allPlotGraph?contractId=${contractId}&plotId=${plotId}`)

export const getFarmerInfo = (userId: string) => request.get<object>(path`user-center/api/consultant/farmer/${userId}`)

export const submitLandInfo = (farmerId: string, seasonId: string) =>
  request.post(path`product-center/api/farmerLand/landInfo/submit?farmerId=${farmerId}&seasonId=${seasonId}`)

export const commotFarmerdetail = (body?: object) => request.post('product-center/api/farmerGoods/submit', body)
