// Cooperation with banks on stored grain: a customer without any protocol, receipt or notice.
import { emptyList, emptyPage, emptyRecord, nothing, ok, signedIn } from '../core'
import type { Area } from '../core'

/** Some pages come wrapped once more. */
const emptyNotices = ok({ data: { records: [], total: 0 } })

export default signedIn({
  'POST order-center/api/grainBank/cooperationProtocol/addOrSave': nothing,
  'POST order-center/api/grainBank/cooperationProtocol/queryApplication': emptyPage,
  'POST order-center/api/grainBank/cooperationProtocol/find': emptyRecord,
  'POST order-center/api/grainBank/cooperationProtocol/cancelApplication': nothing,
  'POST order-center/api/grainBank/cooperationProtocol/queryList': emptyPage,
  'POST order-center/api/grainBank/cooperationProtocol/queryApplicationCooperationProtocol': emptyPage,
  'POST order-center/api/grainBank/cooperationProtocol/platformList': ok({ priceDTOS: [] }),
  'POST order-center/api/grainBank/cooperationProtocol/signContract': nothing,
  'POST order-center/api/grain_bank/protocol_modify/getProtocolModifyList': emptyList,
  'POST order-center/api/grain_bank/protocol_modify/getPreviewOssId': nothing,
  'POST order-center/api/grain_bank/protocol_modify/signChangeContract': nothing,

  'POST order-center/api/grainBank/syntheticalEnterQuality/page': emptyPage,
  'POST order-center/api/grainBank/syntheticalEnterQuality/queryById': emptyRecord,
  'POST order-center/api/grainBank/syntheticalEnterQuality/queryByWarehousePoint': emptyRecord,
  'POST order-center/api/grainBank/syntheticalEnterQuality/signConfirm': nothing,

  'POST order-center/api/grainBank/warehouseReceipt/pageForApp': emptyPage,
  'POST order-center/api/grainBank/warehouseReceipt/queryById': emptyRecord,
  'POST order-center/api/grainBank/warehouseReceipt/getStatusAmount': ok({ allAmount: 0, doingAmount: 0, closeAmount: 0 }),

  'POST order-center/api/grainBank/settlementRecord/settlementRecordList': emptyList,
  'POST order-center/api/grainBank/settlementRecord/settlementDetailById': emptyRecord,
  'POST order-center/api/grainBank/platformBankInfo/queryByPlatformId': emptyRecord,
  'POST order-center/api/grainBank/transferAccountInfo/queryBySettlementId': emptyRecord,
  'POST order-center/api/grainBank/transferAccountInfo/save': nothing,

  'POST order-center/api/grainBank/outStorageApply/queryByUserId': emptyList,
  'POST order-center/api/grainBank/outStorageApply/selectPlatformId': emptyList,
  'POST order-center/api/grainBank/outStorageApply/selectThreeGrain': emptyList,
  'POST order-center/api/grainBank/outStorageApply/selectFourGrain': emptyList,
  'POST order-center/api/grainBank/outStorageApply/selectWareHouseInfo': emptyList,
  'POST order-center/api/grainBank/outStorageApply/save': nothing,
  'POST order-center/api/grainBank/outStorageApply/queryByApplyId': emptyRecord,
  'POST order-center/api/grainBank/outStorageApply/updateDetail': nothing,
  'POST product-center/api/grain/ic-category/listCategoryByCompanyId': emptyList,
  'POST product-center/api/grain/ic-category/listCategoryByParentId': emptyList,

  'POST order-center/api/finance/pledgeConfirmAsc': emptyNotices,
  'POST order-center/api/finance/pledgeConfirmDesc': emptyNotices,
  'POST order-center/api/finance/releasePledgeNoticeAsc': emptyNotices,
  'POST order-center/api/finance/releasePledgeNoticeDesc': emptyNotices,
  'POST order-center/api/finance/closeOutNoticeAsc': emptyNotices,
  'POST order-center/api/finance/closeOutNoticeDesc': emptyNotices,
  'POST order-center/api/finance/showPdf': nothing,
  'POST order-center/api/finance/superviseContract': emptyNotices,
} satisfies Area)
