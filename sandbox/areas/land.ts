// Land records, land transfers, subsidies and farm inputs in stock: a farmer who hasn't entered any yet.
import { emptyList, emptyRecord, newId, nothing, ok } from '../core'
import type { Area } from '../core'

const newRecord = () => ok(newId())

export default {
  'POST product-center/api/farmerLand/landInfo': ok({ landInfos: [] }),
  'GET product-center/api/farmerLand/landInfo/detail': emptyRecord,
  'POST product-center/api/farmerLand/landInfo/add': () => ok({ contractId: newId(), farmerLandId: newId(), code: '0000' }),
  'POST product-center/api/farmerLand/landInfo/upd': newRecord,
  'POST product-center/api/farmerLand/landInfo/del': nothing,
  'POST product-center/api/farmerLand/landInfo/submit': nothing,
  'POST product-center/api/farmerLand/landInfoByStatus': emptyList,
  'GET product-center/api/farmerLandContract/contractInfo': emptyRecord,
  'GET land-center/api/land/farmerLand/getAuditPassLandInfo/:id': emptyRecord,
  'POST order-center/api/orderFarmerLand/plotArea': ok(0),
  'POST order-center/api/orderFarmerLand/area': ok(0),

  'GET product-center/api/farmerPlot/plotInfos': ok({ plotInfos: [] }),
  'POST product-center/api/farmerPlot/plotInfo/upd': nothing,
  'GET land-center/api/land/farmerLand/plotInfos': emptyList,
  'GET product-center/api/farmerPlotGraph/allPlotGraph': emptyList,

  'GET product-center/api/farmerLand/proofMaterials': ok({ circulationContracts: [], subsidyDetail: null, assetBuyProof: null }),
  'POST product-center/api/proofMarterialUsage/info/add': newRecord,
  'POST product-center/api/proofMarterialUsage/info/del/:id': nothing,

  'GET user-center/api/consultant/farmer/:userId': emptyRecord,
  'GET product-center/api/farmerSeasonStatus/info': ok({ landInfoStatusMsg: '未提交' }),

  'GET product-center/api/circulationContract/list': ok({ contracts: [], canEdit: true }),
  'GET product-center/api/circulationContract/:id': emptyRecord,
  'POST product-center/api/circulationContract/add': nothing,
  'POST product-center/api/circulationContract/upd': nothing,
  'POST product-center/api/circulationContract/del/:id': nothing,

  'GET product-center/api/subsidyDetail/detailInfo': ok({
    subsidyDetailId: '',
    cornSubsidyArea: 0,
    soyaSubsidyArea: 0,
    paddySubsideArea: 0,
    imageIds: [],
  }),
  'POST product-center/api/subsidyDetail/add': nothing,
  'POST product-center/api/subsidyDetail/upd': nothing,

  'GET product-center/api/farmerGoods/get': ok({ farmerGoodsDetailResultDtos: [], landArea: 0 }),
  'GET product-center/api/farmerGoods/getInfo': emptyRecord,
  'POST product-center/api/farmerGoods/create': nothing,
  'POST product-center/api/farmerGoods/save': nothing,
  'POST product-center/api/farmerGoods/remove': nothing,
  'POST product-center/api/farmerGoods/submit': nothing,
} satisfies Area
