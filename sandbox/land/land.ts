// A farmer's land records in each season, their plots and their proofs (transfer contracts, subsidies, farm inputs). Each
// proof covers a limited area; the records use parts of it.
import type { RegionCodes } from '@/api/basics'
import type {
  FarmInputPurchase,
  LandListItem,
  LandRecord,
  Plot,
  ProofMaterials,
  ProofUsage,
  SubsidisedAreas,
  TransferContract,
} from '@/api/land'
import { add, div, mul, sub } from '@/utils/decimal'
import { getAccount, isExistingCustomer } from '../account'
import { createId, createOncePerUser } from '../core'
import type { User } from '../core'
import { sampleFiles } from '../files'
import { getPlaceName, listPlaces } from '../regions'
import { currentSeason, isEditable, getSeasonReview, seasons } from './season'
import type { Review } from './season'

export interface StoredLand extends LandRecord, Pick<LandListItem, 'source'> {
  id: string
  contractId: string
}

interface StoredTransfer extends TransferContract {
  circulationContractId: string
}

interface StoredFarmInput extends FarmInputPurchase {
  id: string
}

export interface LandSeason {
  review: Review
  records: StoredLand[]
  transfers: StoredTransfer[]
  subsidy?: SubsidisedAreas
  farmInputs: StoredFarmInput[]
  /** The farm inputs bought for a season also prove how much land the farmer has. This is the id of that proof. */
  farmInputProofId: string
  usages: ProofUsage[]
}

interface FarmerLand {
  seasons: Map<string, LandSeason>
  /** The plots of a land contract in a season; the key is "contractId seasonId". */
  plots: Map<string, Plot[]>
  /** The corners of each plot, as x and y on the map in metres. The key is the plot's id. */
  outlines: Map<string, [number, number][]>
}

// ---- proofs of the farmer's land area, and plots ----

/** Number of seeds for one mu of land, by seed type: 1 corn, 2 rice, 3 soy. */
const seedPerMu: Record<number, number> = { 1: 4500, 2: 60_000, 3: 18_000 }
/** Kilograms of fertiliser for one mu of land. */
const FERTILISER_PER_MU = 25

export const calculateTotalWeight = ({ fgSpecification, fgQuantity }: FarmInputPurchase) => mul(fgSpecification, fgQuantity)

/** The area in mu for which the farmer has bought enough seed or enough fertiliser, whichever is larger. It counts as a proof. */
export function calculateCoveredLandArea({ farmInputs }: Pick<LandSeason, 'farmInputs'>): number {
  const calculateAreas = (type: number) =>
    farmInputs
      .filter(({ fgType }) => fgType === type)
      .map((farmInput) => div(calculateTotalWeight(farmInput), type === 1 ? seedPerMu[farmInput.seedType] : FERTILISER_PER_MU))
  return Number(Math.max(add(0, ...calculateAreas(1)), add(0, ...calculateAreas(2))).toFixed(2))
}

const calculateUsedArea = (usages: ProofUsage[], proofId: string) =>
  add(0, ...usages.filter(({ proofMaterialId }) => String(proofMaterialId) === proofId).map(({ usageArea }) => usageArea))

/** Lists the proofs of a land record, each with the area that the record uses of it. */
export const findProofUsages = ({ usages }: LandSeason, { proofMaterialUsageIds = [] }: Partial<LandRecord>) =>
  usages.filter(({ id }) => proofMaterialUsageIds.map(String).includes(id))

/** How much of a proof's area the land records use. Usages that no record refers to don't count. */
export const calculateUsedProofArea = (season: LandSeason, proofId: string) =>
  add(0, ...season.records.map((record) => calculateUsedArea(findProofUsages(season, record), proofId)))

export function getProofMaterials(season: LandSeason): ProofMaterials {
  const calculateRemainingArea = (id: string, area: number) => sub(area, calculateUsedProofArea(season, id))
  const { subsidy, farmInputProofId } = season
  const landArea = calculateCoveredLandArea(season)
  return {
    circulationContracts: season.transfers.map(({ circulationContractId: id, contractName = '', area }) => ({
      id,
      contractName,
      area: Number(area),
      remainArea: calculateRemainingArea(id, Number(area)),
    })),
    subsidyDetail: subsidy
      ? {
          id: subsidy.subsidyDetailId,
          subsidyArea: Number(subsidy.subsidyArea),
          remainArea: calculateRemainingArea(subsidy.subsidyDetailId, Number(subsidy.subsidyArea)),
        }
      : null,
    assetBuyProof: landArea
      ? { id: farmInputProofId, area: landArea, remainArea: calculateRemainingArea(farmInputProofId, landArea) }
      : null,
  }
}

/**
 * Checks whether the proofs cover a land record. Returns the remaining area of the first proof that is too small, or undefined. Area that
 * the record's previous version uses counts as free.
 */
export function findInsufficientArea(
  season: LandSeason,
  record: Partial<LandRecord>,
  previousRecord: Partial<LandRecord> = {},
): number | undefined {
  const { circulationContracts, subsidyDetail, assetBuyProof } = getProofMaterials(season)
  return [...circulationContracts, subsidyDetail, assetBuyProof]
    .flatMap((proof) =>
      proof
        ? [{ id: proof.id, remainingArea: add(proof.remainArea, calculateUsedArea(findProofUsages(season, previousRecord), proof.id)) }]
        : [],
    )
    .find(({ id, remainingArea }) => calculateUsedArea(findProofUsages(season, record), id) > remainingArea)?.remainingArea
}

const createPlot = (fields: Partial<Plot> = {}): Plot => ({
  id: createId(),
  plotCode: '',
  plotArea: '',
  basicFarmland: true,
  plant: true,
  lock: false,
  source: '1',
  ...fields,
})

/** The plots of a contract in a season. At first they are copied from another season of the same contract. */
export function getPlots(land: FarmerLand, seasonId: string, contractId: string): Plot[] {
  const contractAndSeason = `${contractId} ${seasonId}`
  const savedPlots = land.plots.get(contractAndSeason)
  if (savedPlots) return savedPlots
  const [, previousPlots = []] = [...land.plots].find(([key]) => key.startsWith(`${contractId} `)) ?? []
  const plots = previousPlots.map((plot) => ({ ...plot, id: createId() }))
  land.plots.set(contractAndSeason, plots)
  return plots
}

/** Adds or removes plots until their number is the one that the farmer entered. */
export function adjustPlotCount(land: FarmerLand, { seasonId, contractId, totalPlotCnt }: StoredLand): void {
  const plots = getPlots(land, seasonId, contractId)
  plots.length = Math.min(plots.length, totalPlotCnt)
  while (plots.length < totalPlotCnt) plots.push(createPlot())
}

const SQUARE_METRES_PER_MU = 666.67

/** A plot's corners on the map, and whether the user can draw them. Submitted plots without a drawing get a generated outline. */
export function getPlotOutline(land: FarmerLand, plotId: string): { corners: [number, number][]; canDraw: boolean } {
  const [contractAndSeason = '', plots = []] = [...land.plots].find(([, list]) => list.some(({ id }) => id === plotId)) ?? []
  const [, seasonId] = contractAndSeason.split(' ')
  const canDraw = isEditable(land.seasons.get(seasonId)?.review ?? '未提交')
  const savedCorners = land.outlines.get(plotId)
  if (savedCorners || canDraw) return { corners: savedCorners ?? [], canDraw }
  const side = Math.sqrt(mul(plots.find(({ id }) => id === plotId)?.plotArea ?? 0, SQUARE_METRES_PER_MU))
  const [width, height, left, top] = [side * 1.2, side / 1.2, 180 - side * 0.6, 230 - side / 2.4]
  return {
    corners: [
      [left, top],
      [left + width, top + 9],
      [left + width, top + height + 9],
      [left, top + height],
    ],
    canDraw,
  }
}

// ---- sample data ----

/** Certificate number of last season's land. When the user enters it again, the app offers the saved data. */
const KNOWN_CERTIFICATE = '231221100201011002J'

const createEmptySeason = (seasonId: string): LandSeason => ({
  review: getSeasonReview(seasonId),
  records: [],
  transfers: [],
  farmInputs: [],
  farmInputProofId: createId(),
  usages: [],
})

/** The region codes of the farmer's own village. */
function getHomeRegion(user: User): RegionCodes {
  const { provinceCode = '', cityCode = '', districtCode = '', streetCode = '', villageCode = '' } = getAccount(user).person
  return { provinceCode, cityCode, districtCode, streetCode, villageCode }
}

function createSampleSeason(user: User, land: FarmerLand, seasonId: string): LandSeason {
  const season = createEmptySeason(seasonId)
  const { identityCard, person } = getAccount(user)
  const farmerId = person.userId
  const region = getHomeRegion(user)
  const village = getPlaceName(region.villageCode)
  const neighbour = listPlaces(region.streetCode).find(({ code }) => code !== region.villageCode)?.name ?? village
  const names = {
    provinceName: getPlaceName(region.provinceCode),
    cityName: getPlaceName(region.cityCode),
    districtName: getPlaceName(region.districtCode),
    streetName: getPlaceName(region.streetCode),
    villageName: village,
  }

  const createTransfer = (comeFrom: string, area: number): StoredTransfer => ({
    ...region,
    ...names,
    circulationContractId: createId(),
    farmerId,
    seasonId,
    contractName: `${comeFrom}-${identityCard.name}`,
    village,
    comeFrom,
    area,
    circulationBeginTiime: `${seasonId}-03-01`,
    circulationEndTime: `${Number(seasonId) + 3}-02-28`,
    imageIds: [sampleFiles.landProof],
  })
  season.transfers = [createTransfer('孙长贵', 86.5), createTransfer(`${neighbour}村民委员会`, 120)]
  season.subsidy = {
    subsidyDetailId: createId(),
    farmerId,
    seasonId,
    subsidyArea: 64.2,
    cornSubsidyArea: 40,
    soyaSubsidyArea: 24.2,
    paddySubsideArea: 0,
    imageIds: [sampleFiles.landProof],
  }

  const createFarmInput = (fields: Partial<FarmInputPurchase>): StoredFarmInput => ({
    id: createId(),
    farmerId,
    seasonId,
    fgType: 1,
    seedType: 1,
    fgKind: '',
    fgId: createId(),
    fgSpecification: 4500,
    fgQuantity: 0,
    fgChannel: 2,
    fgChannelDealer: '兴农农资店',
    fgChannelFactory: '',
    fgChannelOther: '',
    fgBuyVoucher: sampleFiles.landProof,
    orderFlag: 1,
    status: 1,
    ...fields,
  })
  season.farmInputs = [
    createFarmInput({ fgKind: '先玉335', fgQuantity: 150 }),
    createFarmInput({ fgKind: '黑农84', seedType: 3, fgSpecification: 90_000, fgQuantity: 20, orderFlag: 0 }),
    createFarmInput({ fgKind: '复合肥 15-15-15', fgType: 2, seedType: 0, fgSpecification: 50, fgQuantity: 130, fgChannel: 1 }),
  ]

  const createRecord = (fields: Partial<StoredLand>, proof: Omit<ProofUsage, 'id'>, plots: Partial<Plot>[]): StoredLand => {
    const usage = { ...proof, id: createId() }
    season.usages.push(usage)
    const stored: StoredLand = {
      ...region,
      id: createId(),
      // A land contract runs for years, so it has the same id in every season.
      contractId: `17${farmerId.slice(-11)}00000${fields.contractType}`,
      farmerId,
      seasonId,
      contractType: '1',
      village,
      operationMode: '1',
      operationDes: '',
      imageIds: [],
      idCardNum: identityCard.idNo,
      contractor: identityCard.name,
      landContractManagementCode: '',
      totalArea: 0,
      totalPlotCnt: plots.length,
      proofMaterialUsageIds: [usage.id],
      source: '1',
      ...fields,
    }
    land.plots.set(`${stored.contractId} ${seasonId}`, plots.map(createPlot))
    return stored
  }
  const [privateTransfer, villageTransfer] = season.transfers

  // In the current season only the village's land is recorded, by the adviser. The user can record the rest.
  if (seasonId !== currentSeason.id) {
    season.records.push(
      createRecord(
        {
          contractType: '1',
          landContractManagementCode: KNOWN_CERTIFICATE,
          totalArea: 42.6,
          imageIds: [sampleFiles.landProof, sampleFiles.landProof],
        },
        { proofMaterialId: season.subsidy.subsidyDetailId, proofMaterialType: '2', usageArea: 42.6, contractName: '' },
        [
          { plotCode: '2312211002010010011', plotArea: 25.4, lock: true },
          { plotCode: '2312211002010010012', plotArea: 17.2 },
        ],
      ),
      createRecord(
        {
          contractType: '3',
          contractor: privateTransfer.comeFrom,
          operationMode: '2',
          landContractManagementCode: 'LS20240317',
          totalArea: 86.5,
        },
        {
          proofMaterialId: privateTransfer.circulationContractId,
          proofMaterialType: '1',
          usageArea: 86.5,
          contractName: privateTransfer.contractName!,
        },
        [{ plotArea: 86.5 }],
      ),
    )
  }
  season.records.push(
    createRecord(
      {
        contractType: '2',
        contractor: villageTransfer.comeFrom,
        operationMode: '2',
        landContractManagementCode: 'JD20240502',
        totalArea: 35,
        source: '2',
      },
      {
        proofMaterialId: villageTransfer.circulationContractId,
        proofMaterialType: '1',
        usageArea: 35,
        contractName: villageTransfer.contractName!,
      },
      [
        { plotArea: 20, source: '2' },
        { plotArea: 15, source: '2', basicFarmland: false },
      ],
    ),
  )
  return season
}

export const getFarmerLand = createOncePerUser<FarmerLand>((user) => {
  const land: FarmerLand = { seasons: new Map(), plots: new Map(), outlines: new Map() }
  for (const { id } of seasons) {
    land.seasons.set(id, isExistingCustomer(user) ? createSampleSeason(user, land, id) : createEmptySeason(id))
  }
  return land
})
