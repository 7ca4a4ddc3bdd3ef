// Stored grain as collateral for banks: cooperation protocols, warehouse receipts, costs, withdrawals, and the bank's notices.
import type { CooperationForm, OfflinePayment, WithdrawalApplication, QualityRecord } from '@/api/grainBank'
import { currentIdentity } from '../account'
import { ok, paged, refuse, requireSignIn } from '../core'
import type { RouteTable, Call } from '../core'
import { getWarehouse } from '../warehouse'
import * as agreements from '../warehouse/bank/agreements'
import * as outboundApplications from '../warehouse/bank/outboundApplications'
import * as notices from '../warehouse/bank/notices'
import * as stored from '../warehouse/bank/receipts'
import * as statements from '../warehouse/bank/statements'
import { getFinanceRecords } from '../warehouse/finance'
import { findPlatform } from '../warehouse/sites'
import { findConfirmation, findReceipt, sumKilograms } from '../warehouse/store'
import type { Protocol } from '../warehouse/store'

const ownerOf = (call: Call) => currentIdentity(call).idNumber
const response = (objection?: string) => (objection ? refuse(objection) : ok())

const ownProtocols = (call: Call) =>
  getWarehouse(call.world)
    .protocols.filter(({ owner }) => owner === ownerOf(call))
    .sort((first, second) => (first.appliedAt < second.appliedAt ? 1 : -1))
const ownProtocol = (call: Call, id: unknown) => ownProtocols(call).find((protocol) => protocol.id === String(id) || protocol.code === id)

/** The states on each tab; an empty list stands for all states. */
const applicationTabs = [[], [0, 1, 5, 6, 7, 8, 9], [2, 3, 4, 10, 11, 12]]
const protocolTabs = [[7], [8, 9], [10]]
const serviceTabs: Record<string, number[] | undefined> = { 1: [0, 1, 4, 5, 6], 2: [7, 8, 9], 3: [10], 4: [2, 3, 11, 12] }

const sortByDate = <Row>(rows: Row[], newestFirst: boolean) => (newestFirst ? rows : [...rows].reverse())
const isWithin = (time = '', from = '', to = '9999') => time.slice(0, 10) >= from && time.slice(0, 10) <= to

function agreementRows(call: Call, states: number[] | undefined, protocols: Protocol[] = ownProtocols(call)) {
  const matchesStatus = (status: number) => !states?.length || states.includes(status)
  const changes = agreements
    .listChanges(call.world, ownerOf(call))
    .filter(({ contractStatus }) => contractStatus < 10 && matchesStatus(contractStatus))
  return [
    ...changes.map((change) => agreements.toChangeRow(call.world, change)),
    ...protocols.filter(({ status }) => matchesStatus(status)).map((protocol) => agreements.toCooperationRow(call.world, protocol)),
  ]
}

/** Creates a handler for a list of notices. `range` is the prefix of the request's date filters. The response has an additional `data` level. */
function createNoticeHandler<Row>(
  getRows: (call: Call) => Row[],
  getDate: (row: Row) => string | undefined,
  range: string,
  newestFirst = true,
) {
  return (call: Call) => {
    const [from, to] = [`${range}Start`, `${range}End`].map((key) => call.body[key] as string | undefined)
    const rows = getRows(call)
      .filter((row) => isWithin(getDate(row), from || undefined, to || undefined))
      .sort((first, second) => ((getDate(first) ?? '') < (getDate(second) ?? '') === newestFirst ? 1 : -1))
    // Requests without `size` get the whole list.
    const { current = 1, size = rows.length } = call.body as { current?: number; size?: number }
    return ok({ data: { records: rows.slice((current - 1) * size, current * size), total: rows.length } })
  }
}

const pledgeNotices = (newestFirst: boolean) =>
  createNoticeHandler(
    (call) => notices.pledgeNotices(call.world, ownerOf(call), getFinanceRecords(call)),
    ({ pledgeDate }) => pledgeDate,
    'pledgeConfirm',
    newestFirst,
  )
const releaseNotices = (newestFirst: boolean) =>
  createNoticeHandler(
    (call) => notices.releaseNotices(call.world, ownerOf(call), getFinanceRecords(call)),
    ({ releaseDate }) => releaseDate,
    'releaseDate',
    newestFirst,
  )
const saleNotices = (newestFirst: boolean) =>
  createNoticeHandler(
    (call) => notices.closeOutNotices(call.world, ownerOf(call)),
    ({ sellDate }) => sellDate,
    'sellDate',
    newestFirst,
  )

const findReceipts = (call: Call<Record<string, string>>) => {
  const { contractNum, testDatetimeStartTime, testDatetimeEndTime } = call.body
  return stored
    .issuedReceipts(call.world, ownerOf(call))
    .filter(
      ({ protocolCode, issuedAt }) =>
        (!contractNum || protocolCode === contractNum) && isWithin(issuedAt, testDatetimeStartTime, testDatetimeEndTime),
    )
    .sort((first, second) => ((first.issuedAt ?? '') < (second.issuedAt ?? '') ? 1 : -1))
}

export default requireSignIn({
  'POST order-center/api/grainBank/cooperationProtocol/addOrSave': (call) =>
    response(agreements.applyForCooperation(call.world, ownerOf(call), call.body as CooperationForm)),
  'POST order-center/api/grainBank/cooperationProtocol/queryApplication': (call) => {
    const { contractStatus = 0, applyDateStart, applyDateEnd, sortValue } = call.body
    const states = applicationTabs[Number(contractStatus)]
    const rows = ownProtocols(call).filter(
      ({ status, appliedAt }) => (!states?.length || states.includes(status)) && isWithin(appliedAt, applyDateStart, applyDateEnd),
    )
    return paged(
      sortByDate(rows, sortValue?.applyDate !== 0).map((protocol) => agreements.toCooperationRow(call.world, protocol)),
      call.body,
    )
  },
  'POST order-center/api/grainBank/cooperationProtocol/find': (call) => {
    const protocol = ownProtocol(call, call.body.id)
    return protocol ? ok(agreements.getCooperationDetail(call.world, protocol)) : refuse('没有找到该申请')
  },
  'POST order-center/api/grainBank/cooperationProtocol/cancelApplication': (call) => {
    const protocol = ownProtocol(call, call.body.id)
    return response(protocol ? agreements.withdrawApplication(protocol) : '没有找到该申请')
  },
  'POST order-center/api/grainBank/cooperationProtocol/queryList': (call) => {
    const { contractStatus = 0, platformId, sortValue } = call.body
    const rows = agreementRows(call, protocolTabs[Number(contractStatus)]).filter(
      (row) => !platformId || row.platformId === String(platformId),
    )
    return paged(sortByDate(rows, sortValue?.applyDate !== 0), call.body)
  },
  'POST order-center/api/grainBank/cooperationProtocol/queryApplicationCooperationProtocol': (call) =>
    paged(agreementRows(call, serviceTabs[call.body.contractStatus]), call.body),
  'POST order-center/api/grainBank/cooperationProtocol/platformList': ({ body }) => {
    const platform = findPlatform(body.platformId)
    if (!platform) return refuse('暂未维护')
    const { contactName, contactPhone, contactAddress } = platform
    const priceDTOS = agreements.grainCategories.map(({ id, name }) => ({ id, grainSub: name, ...statements.storageFees }))
    return ok({ contactName, contactPhone, contactAddress, comment: '水分超过安全标准的粮食需先烘干，费用另计。', priceDTOS })
  },
  'POST order-center/api/grainBank/cooperationProtocol/signContract': (call) =>
    response(agreements.startSigning(call.world, ownProtocol(call, call.body.id))),
  'POST order-center/api/grain_bank/protocol_modify/getProtocolModifyList': (call) =>
    ok(
      agreements
        .listChanges(call.world, ownerOf(call))
        .filter(({ originProtocolCode }) => originProtocolCode === call.body.originProtocolCode)
        .map(({ id, originProtocolCode, modifyProtocolCode, contractStatus, signDeadLine }) => ({
          id,
          originProtocolCode,
          modifyProtocolCode,
          contractStatus,
          signDeadLine,
        })),
    ),
  'POST order-center/api/grain_bank/protocol_modify/getPreviewOssId': ({ world, body }) =>
    ok(agreements.findChange(world, body.protocolCode)?.fileId ?? null),
  'POST order-center/api/grain_bank/protocol_modify/signChangeContract': ({ world, body }) =>
    response(agreements.startSigning(world, agreements.findChange(world, body.protocolCode))),

  'POST order-center/api/grainBank/syntheticalEnterQuality/page': (call) => {
    const { status, protocolCode, testDatetimeStartTime, testDatetimeEndTime, sortValue } = call.body
    const rows = stored
      .listIntakeConfirmations(call.world, ownerOf(call))
      .filter(
        (confirmation) =>
          (!protocolCode || stored.getProtocolCode(call.world, confirmation) === protocolCode) &&
          isWithin(confirmation.createdOn, testDatetimeStartTime, testDatetimeEndTime),
      )
      .sort((first, second) => (first.createdOn < second.createdOn ? 1 : -1))
      .map((confirmation) => stored.toQualityRow(call.world, confirmation))
      .filter((row) => !status || row.status === Number(status))
    return paged(sortByDate(rows, sortValue?.testDatetime !== 0), call.body)
  },
  'POST order-center/api/grainBank/syntheticalEnterQuality/queryById': (call) => {
    const confirmation = findConfirmation(getWarehouse(call.world), call.body.id)
    return confirmation ? ok(stored.toQualityRow(call.world, confirmation)) : refuse('没有找到该确认单')
  },
  'POST order-center/api/grainBank/syntheticalEnterQuality/queryByWarehousePoint': (call) => {
    const rows = stored
      .listIntakeConfirmations(call.world, ownerOf(call))
      .map((confirmation) => stored.toQualityRow(call.world, confirmation))
    return ok(rows.filter(({ warehousePoint }) => warehousePoint === call.body.warehousePoint).at(-1) ?? null)
  },
  'POST order-center/api/grainBank/syntheticalEnterQuality/signConfirm': (call) => {
    const { id, grainBankClient, warehouseDepartment, qualityTestDepartment, tradeDepartment, confirmDate, comment } =
      call.body as QualityRecord
    const confirmation = stored.listIntakeConfirmations(call.world, ownerOf(call)).find((candidate) => candidate.id === String(id))
    if (!confirmation) return refuse('没有找到该确认单')
    return response(
      stored.confirmQuality(call.world, confirmation, {
        grainBankClient,
        warehouseDepartment,
        qualityTestDepartment,
        tradeDepartment,
        confirmDate,
        comment,
      }),
    )
  },

  'POST order-center/api/grainBank/warehouseReceipt/pageForApp': (call) => {
    const { status = 0, sortValue } = call.body
    const rows = findReceipts(call).filter((receipt) => !status || stored.isClosed(receipt) === (Number(status) === 2))
    return paged(
      sortByDate(rows, sortValue?.testDatetime !== 0).map((receipt) => stored.toReceiptRow(call.world, receipt)),
      call.body,
    )
  },
  'POST order-center/api/grainBank/warehouseReceipt/queryById': (call) => {
    const receipt = findReceipt(getWarehouse(call.world), call.body.warehouseId)
    return receipt?.owner === ownerOf(call) ? ok(stored.toReceiptRow(call.world, receipt)) : refuse('没有找到该仓单')
  },
  'POST order-center/api/grainBank/warehouseReceipt/getStatusAmount': (call) => {
    const rows = findReceipts(call).map((receipt) => ({
      closed: stored.isClosed(receipt),
      kilograms: stored.getReceiptKilograms(call.world, receipt),
    }))
    const [closeAmount, doingAmount] = [true, false].map((closed) => sumKilograms(rows.filter((row) => row.closed === closed)))
    return ok({ allAmount: closeAmount + doingAmount, doingAmount, closeAmount })
  },

  'POST order-center/api/grainBank/settlementRecord/settlementRecordList': (call) =>
    ok(statements.listStatements(call.world, ownerOf(call), call.body.settlementRecordType)),
  'POST order-center/api/grainBank/settlementRecord/settlementDetailById': ({ world, body }) =>
    ok(statements.findStatement(world, body.settlementRecordId)?.detail ?? null),
  'POST order-center/api/grainBank/platformBankInfo/queryByPlatformId': ({ body }) =>
    ok(statements.getBankAccount(String(body.platformId)) ?? null),
  'POST order-center/api/grainBank/transferAccountInfo/queryBySettlementId': ({ world, body }) =>
    ok(statements.findStatement(world, body.settlementId)?.payment ?? null),
  'POST order-center/api/grainBank/transferAccountInfo/save': ({ world, body }) =>
    response(statements.submitPayment(world, body as OfflinePayment)),

  'POST order-center/api/grainBank/outStorageApply/queryByUserId': (call) =>
    ok(outboundApplications.listApplications(call.world, ownerOf(call), call.body)),
  'POST order-center/api/grainBank/outStorageApply/selectPlatformId': (call) =>
    ok(outboundApplications.listPlatforms(call.world, ownerOf(call))),
  'POST order-center/api/grainBank/outStorageApply/selectThreeGrain': (call) =>
    ok(outboundApplications.listGrains(call.world, ownerOf(call), String(call.body.platformId))),
  'POST order-center/api/grainBank/outStorageApply/selectFourGrain': ({ body }) =>
    ok(outboundApplications.listGrainProducts(String(body.grainThreeId))),
  'POST order-center/api/grainBank/outStorageApply/selectWareHouseInfo': (call) =>
    ok(outboundApplications.listStoragePoints(call.world, ownerOf(call), String(call.body.platformId), String(call.body.grainSortId))),
  'POST order-center/api/grainBank/outStorageApply/save': (call) =>
    response(outboundApplications.createApplication(call.world, ownerOf(call), call.body as WithdrawalApplication)),
  'POST order-center/api/grainBank/outStorageApply/queryByApplyId': (call) => {
    const application = outboundApplications.findApplication(call.world, ownerOf(call), call.body.outStorageApplyId)
    return application ? ok(outboundApplications.getApplicationDetail(call.world, application)) : refuse('没有找到该申请')
  },
  'POST order-center/api/grainBank/outStorageApply/updateDetail': (call) => {
    const application = outboundApplications.findApplication(call.world, ownerOf(call), call.body.id)
    return response(
      application ? outboundApplications.changeApplication(call.world, application, call.body as WithdrawalApplication) : '没有找到该申请',
    )
  },
  'POST product-center/api/grain/ic-category/listCategoryByCompanyId': ok(agreements.grainCategories),
  'POST product-center/api/grain/ic-category/listCategoryByParentId': ({ body }) => ok(agreements.listGrainProducts(String(body.parentId))),

  'POST order-center/api/finance/pledgeConfirmAsc': pledgeNotices(false),
  'POST order-center/api/finance/pledgeConfirmDesc': pledgeNotices(true),
  'POST order-center/api/finance/releasePledgeNoticeAsc': releaseNotices(false),
  'POST order-center/api/finance/releasePledgeNoticeDesc': releaseNotices(true),
  'POST order-center/api/finance/closeOutNoticeAsc': saleNotices(false),
  'POST order-center/api/finance/closeOutNoticeDesc': saleNotices(true),
  // The app sends the file's id as its path.
  'POST order-center/api/finance/showPdf': ({ body }) => ok(body.filePath ?? null),
  'POST order-center/api/finance/superviseContract': createNoticeHandler(
    (call) => notices.supervisionContracts(call.world, ownerOf(call), getFinanceRecords(call)),
    ({ signDate }) => signDate,
    'signDate',
  ),
} satisfies RouteTable)
