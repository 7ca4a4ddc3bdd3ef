// The grain bank, which stores farmers' grain: cooperation agreements, warehouse receipts, costs, withdrawals and pledge notices.
import type { CooperationAgreementForm, OfflinePayment, WithdrawalApplication, QualityRecord } from '@/api/grainBank'
import { ok, okPage, refuse, requireSignIn } from '../core'
import type { RouteTable, ApiRequest } from '../core'
import { getWarehouse } from '../warehouse'
import * as cooperation from '../warehouse/bank/agreements'
import * as outboundApplications from '../warehouse/bank/outboundApplications'
import * as notices from '../warehouse/bank/notices'
import * as receipts from '../warehouse/bank/receipts'
import * as statements from '../warehouse/bank/statements'
import { getFinanceRecords, getOwnerId } from '../warehouse/finance'
import { findPlatform } from '../warehouse/sites'
import { findConfirmation, findReceipt, sumKilograms } from '../warehouse/store'
import type { StorageAgreement } from '../warehouse/store'

const toResponse = (refusalReason?: string) => (refusalReason ? refuse(refusalReason) : ok())

const listOwnAgreements = (request: ApiRequest) =>
  getWarehouse(request.user)
    .agreements.filter(({ ownerId }) => ownerId === getOwnerId(request))
    .sort((first, second) => (first.appliedAt < second.appliedAt ? 1 : -1))
const findOwnAgreement = (request: ApiRequest, id: unknown) =>
  listOwnAgreements(request).find((agreement) => agreement.id === String(id) || agreement.code === id)

/** For each tab of the app's lists: the statuses of the agreements on that tab. An empty list means all statuses. */
const statesByApplicationTab = [[], [0, 1, 5, 6, 7, 8, 9], [2, 3, 4, 10, 11, 12]]
const statesByAgreementTab = [[7], [8, 9], [10]]
const statesByServiceTab: Record<string, number[] | undefined> = { 1: [0, 1, 4, 5, 6], 2: [7, 8, 9], 3: [10], 4: [2, 3, 11, 12] }

const applyDateOrder = <Row>(newestFirstRows: Row[], isNewestFirst: boolean) =>
  isNewestFirst ? newestFirstRows : [...newestFirstRows].reverse()
const isDateWithin = (time = '', from = '', to = '9999') => time.slice(0, 10) >= from && time.slice(0, 10) <= to

function listAgreementRows(request: ApiRequest, states: number[] | undefined, agreements: StorageAgreement[] = listOwnAgreements(request)) {
  const matchesStatus = (status: number) => !states?.length || states.includes(status)
  const changes = cooperation
    .listChanges(request.user, getOwnerId(request))
    .filter(({ contractStatus }) => contractStatus < 10 && matchesStatus(contractStatus))
  return [
    ...changes.map((change) => cooperation.toChangeRow(request.user, change)),
    ...agreements.filter(({ status }) => matchesStatus(status)).map((agreement) => cooperation.toCooperationRow(request.user, agreement)),
  ]
}

/** Creates a handler that lists notices by date. With the `filterPrefix` 'signDate', it filters by `signDateStart` and `signDateEnd`. */
function createNoticeHandler<Row>(
  getRows: (request: ApiRequest) => Row[],
  getDate: (row: Row) => string | undefined,
  filterPrefix: string,
  newestFirst = true,
) {
  return (request: ApiRequest) => {
    const [from, to] = [`${filterPrefix}Start`, `${filterPrefix}End`].map((key) => request.body[key] as string | undefined)
    const rows = getRows(request)
      .filter((row) => isDateWithin(getDate(row), from || undefined, to || undefined))
      .sort((first, second) => ((getDate(first) ?? '') < (getDate(second) ?? '') === newestFirst ? 1 : -1))
    // Requests without `size` get all notices.
    const { current = 1, size = rows.length } = request.body as { current?: number; size?: number }
    return ok({ data: { records: rows.slice((current - 1) * size, current * size), total: rows.length } })
  }
}

const createPledgeNoticeHandler = (newestFirst: boolean) =>
  createNoticeHandler(
    (request) => notices.listPledgeNotices(request.user, getOwnerId(request), getFinanceRecords(request)),
    ({ pledgeDate }) => pledgeDate,
    'pledgeConfirm',
    newestFirst,
  )
const createReleaseNoticeHandler = (newestFirst: boolean) =>
  createNoticeHandler(
    (request) => notices.listReleaseNotices(request.user, getOwnerId(request), getFinanceRecords(request)),
    ({ releaseDate }) => releaseDate,
    'releaseDate',
    newestFirst,
  )
const createCloseOutNoticeHandler = (newestFirst: boolean) =>
  createNoticeHandler(
    (request) => notices.listCloseOutNotices(request.user, getOwnerId(request)),
    ({ sellDate }) => sellDate,
    'sellDate',
    newestFirst,
  )

const listOwnReceipts = (request: ApiRequest<Record<string, string>>) => {
  const { contractNum, testDatetimeStartTime, testDatetimeEndTime } = request.body
  return receipts
    .listIssuedReceipts(request.user, getOwnerId(request))
    .filter(
      ({ protocolCode, issuedAt }) =>
        (!contractNum || protocolCode === contractNum) && isDateWithin(issuedAt, testDatetimeStartTime, testDatetimeEndTime),
    )
    .sort((first, second) => ((first.issuedAt ?? '') < (second.issuedAt ?? '') ? 1 : -1))
}

export default requireSignIn({
  'POST order-center/api/grainBank/cooperationProtocol/addOrSave': (request) =>
    toResponse(cooperation.applyForCooperation(request.user, getOwnerId(request), request.body as CooperationAgreementForm)),
  'POST order-center/api/grainBank/cooperationProtocol/queryApplication': (request) => {
    const { contractStatus = 0, applyDateStart, applyDateEnd, sortValue } = request.body
    const states = statesByApplicationTab[Number(contractStatus)]
    const rows = listOwnAgreements(request).filter(
      ({ status, appliedAt }) => (!states?.length || states.includes(status)) && isDateWithin(appliedAt, applyDateStart, applyDateEnd),
    )
    return okPage(
      applyDateOrder(rows, sortValue?.applyDate !== 0).map((agreement) => cooperation.toCooperationRow(request.user, agreement)),
      request.body,
    )
  },
  'POST order-center/api/grainBank/cooperationProtocol/find': (request) => {
    const agreement = findOwnAgreement(request, request.body.id)
    return agreement ? ok(cooperation.getCooperationDetail(request.user, agreement)) : refuse('没有找到该申请')
  },
  'POST order-center/api/grainBank/cooperationProtocol/cancelApplication': (request) => {
    const agreement = findOwnAgreement(request, request.body.id)
    return toResponse(agreement ? cooperation.withdrawApplication(agreement) : '没有找到该申请')
  },
  'POST order-center/api/grainBank/cooperationProtocol/queryList': (request) => {
    const { contractStatus = 0, platformId, sortValue } = request.body
    const rows = listAgreementRows(request, statesByAgreementTab[Number(contractStatus)]).filter(
      (row) => !platformId || row.platformId === String(platformId),
    )
    return okPage(applyDateOrder(rows, sortValue?.applyDate !== 0), request.body)
  },
  'POST order-center/api/grainBank/cooperationProtocol/queryApplicationCooperationProtocol': (request) =>
    okPage(listAgreementRows(request, statesByServiceTab[request.body.contractStatus]), request.body),
  'POST order-center/api/grainBank/cooperationProtocol/platformList': ({ body }) => {
    const platform = findPlatform(body.platformId)
    if (!platform) return refuse('暂未维护')
    const { contactName, contactPhone, contactAddress } = platform
    const priceDTOS = cooperation.grainCategories.map(({ id, name }) => ({ id, grainSub: name, ...statements.storageFees }))
    return ok({ contactName, contactPhone, contactAddress, comment: '水分超过安全标准的粮食需先烘干，费用另计。', priceDTOS })
  },
  'POST order-center/api/grainBank/cooperationProtocol/signContract': (request) =>
    toResponse(cooperation.startSigning(request.user, findOwnAgreement(request, request.body.id))),
  'POST order-center/api/grain_bank/protocol_modify/getProtocolModifyList': (request) =>
    ok(
      cooperation
        .listChanges(request.user, getOwnerId(request))
        .filter(({ originProtocolCode }) => originProtocolCode === request.body.originProtocolCode)
        .map(({ id, originProtocolCode, modifyProtocolCode, contractStatus, signDeadLine }) => ({
          id,
          originProtocolCode,
          modifyProtocolCode,
          contractStatus,
          signDeadLine,
        })),
    ),
  'POST order-center/api/grain_bank/protocol_modify/getPreviewOssId': ({ user, body }) =>
    ok(cooperation.findAgreementChange(user, body.protocolCode)?.fileId ?? null),
  'POST order-center/api/grain_bank/protocol_modify/signChangeContract': ({ user, body }) =>
    toResponse(cooperation.startSigning(user, cooperation.findAgreementChange(user, body.protocolCode))),

  'POST order-center/api/grainBank/syntheticalEnterQuality/page': (request) => {
    const { status, protocolCode, testDatetimeStartTime, testDatetimeEndTime, sortValue } = request.body
    const rows = receipts
      .listIntakeConfirmations(request.user, getOwnerId(request))
      .filter(
        (confirmation) =>
          (!protocolCode || receipts.getAgreementCode(request.user, confirmation) === protocolCode) &&
          isDateWithin(confirmation.createdOn, testDatetimeStartTime, testDatetimeEndTime),
      )
      .sort((first, second) => (first.createdOn < second.createdOn ? 1 : -1))
      .map((confirmation) => receipts.toQualityRow(request.user, confirmation))
      .filter((row) => !status || row.status === Number(status))
    return okPage(applyDateOrder(rows, sortValue?.testDatetime !== 0), request.body)
  },
  'POST order-center/api/grainBank/syntheticalEnterQuality/queryById': (request) => {
    const confirmation = findConfirmation(getWarehouse(request.user), request.body.id)
    return confirmation ? ok(receipts.toQualityRow(request.user, confirmation)) : refuse('没有找到该确认单')
  },
  'POST order-center/api/grainBank/syntheticalEnterQuality/queryByWarehousePoint': (request) => {
    const rows = receipts
      .listIntakeConfirmations(request.user, getOwnerId(request))
      .map((confirmation) => receipts.toQualityRow(request.user, confirmation))
    return ok(rows.filter(({ warehousePoint }) => warehousePoint === request.body.warehousePoint).at(-1) ?? null)
  },
  'POST order-center/api/grainBank/syntheticalEnterQuality/signConfirm': (request) => {
    const { id, grainBankClient, warehouseDepartment, qualityTestDepartment, tradeDepartment, confirmDate, comment } =
      request.body as QualityRecord
    const confirmation = receipts
      .listIntakeConfirmations(request.user, getOwnerId(request))
      .find((candidate) => candidate.id === String(id))
    if (!confirmation) return refuse('没有找到该确认单')
    return toResponse(
      receipts.confirmQuality(request.user, confirmation, {
        grainBankClient,
        warehouseDepartment,
        qualityTestDepartment,
        tradeDepartment,
        confirmDate,
        comment,
      }),
    )
  },

  'POST order-center/api/grainBank/warehouseReceipt/pageForApp': (request) => {
    const { status = 0, sortValue } = request.body
    const rows = listOwnReceipts(request).filter((receipt) => !status || receipts.isClosed(receipt) === (Number(status) === 2))
    return okPage(
      applyDateOrder(rows, sortValue?.testDatetime !== 0).map((receipt) => receipts.toReceiptRow(request.user, receipt)),
      request.body,
    )
  },
  'POST order-center/api/grainBank/warehouseReceipt/queryById': (request) => {
    const receipt = findReceipt(getWarehouse(request.user), request.body.warehouseId)
    return receipt?.ownerId === getOwnerId(request) ? ok(receipts.toReceiptRow(request.user, receipt)) : refuse('没有找到该仓单')
  },
  'POST order-center/api/grainBank/warehouseReceipt/getStatusAmount': (request) => {
    const rows = listOwnReceipts(request).map((receipt) => ({
      closed: receipts.isClosed(receipt),
      kilograms: receipts.getReceiptKilograms(request.user, receipt),
    }))
    const [closeAmount, doingAmount] = [true, false].map((closed) => sumKilograms(rows.filter((row) => row.closed === closed)))
    return ok({ allAmount: closeAmount + doingAmount, doingAmount, closeAmount })
  },

  'POST order-center/api/grainBank/settlementRecord/settlementRecordList': (request) =>
    ok(statements.listStatements(request.user, getOwnerId(request), request.body.settlementRecordType)),
  'POST order-center/api/grainBank/settlementRecord/settlementDetailById': ({ user, body }) =>
    ok(statements.findStatement(user, body.settlementRecordId)?.detail ?? null),
  'POST order-center/api/grainBank/platformBankInfo/queryByPlatformId': ({ body }) =>
    ok(statements.getBankAccount(String(body.platformId)) ?? null),
  'POST order-center/api/grainBank/transferAccountInfo/queryBySettlementId': ({ user, body }) =>
    ok(statements.findStatement(user, body.settlementId)?.payment ?? null),
  'POST order-center/api/grainBank/transferAccountInfo/save': ({ user, body }) =>
    toResponse(statements.submitPayment(user, body as OfflinePayment)),

  'POST order-center/api/grainBank/outStorageApply/queryByUserId': (request) =>
    ok(outboundApplications.listApplications(request.user, getOwnerId(request), request.body)),
  'POST order-center/api/grainBank/outStorageApply/selectPlatformId': (request) =>
    ok(outboundApplications.listPlatforms(request.user, getOwnerId(request))),
  'POST order-center/api/grainBank/outStorageApply/selectThreeGrain': (request) =>
    ok(outboundApplications.listGrains(request.user, getOwnerId(request), String(request.body.platformId))),
  'POST order-center/api/grainBank/outStorageApply/selectFourGrain': ({ body }) =>
    ok(outboundApplications.listGrainProducts(String(body.grainThreeId))),
  'POST order-center/api/grainBank/outStorageApply/selectWareHouseInfo': (request) =>
    ok(
      outboundApplications.listStoragePoints(
        request.user,
        getOwnerId(request),
        String(request.body.platformId),
        String(request.body.grainSortId),
      ),
    ),
  'POST order-center/api/grainBank/outStorageApply/save': (request) =>
    toResponse(outboundApplications.createApplication(request.user, getOwnerId(request), request.body as WithdrawalApplication)),
  'POST order-center/api/grainBank/outStorageApply/queryByApplyId': (request) => {
    const application = outboundApplications.findApplication(request.user, getOwnerId(request), request.body.outStorageApplyId)
    return application ? ok(outboundApplications.getApplicationDetail(request.user, application)) : refuse('没有找到该申请')
  },
  'POST order-center/api/grainBank/outStorageApply/updateDetail': (request) => {
    const application = outboundApplications.findApplication(request.user, getOwnerId(request), request.body.id)
    return toResponse(
      application
        ? outboundApplications.changeApplication(request.user, application, request.body as WithdrawalApplication)
        : '没有找到该申请',
    )
  },
  'POST product-center/api/grain/ic-category/listCategoryByCompanyId': ok(cooperation.grainCategories),
  'POST product-center/api/grain/ic-category/listCategoryByParentId': ({ body }) =>
    ok(cooperation.listGrainProducts(String(body.parentId))),

  'POST order-center/api/finance/pledgeConfirmAsc': createPledgeNoticeHandler(false),
  'POST order-center/api/finance/pledgeConfirmDesc': createPledgeNoticeHandler(true),
  'POST order-center/api/finance/releasePledgeNoticeAsc': createReleaseNoticeHandler(false),
  'POST order-center/api/finance/releasePledgeNoticeDesc': createReleaseNoticeHandler(true),
  'POST order-center/api/finance/closeOutNoticeAsc': createCloseOutNoticeHandler(false),
  'POST order-center/api/finance/closeOutNoticeDesc': createCloseOutNoticeHandler(true),
  // In the sandbox, the `filePath` of a notice is already the id of its file.
  'POST order-center/api/finance/showPdf': ({ body }) => ok(body.filePath ?? null),
  'POST order-center/api/finance/superviseContract': createNoticeHandler(
    (request) => notices.listSupervisionContracts(request.user, getOwnerId(request), getFinanceRecords(request)),
    ({ signDate }) => signDate,
    'signDate',
  ),
} satisfies RouteTable)
