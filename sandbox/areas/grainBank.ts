// Stored grain as collateral for banks: cooperation agreements, warehouse receipts, costs, withdrawals, and the bank's notices.
import type { CooperationForm, OfflinePayment, WithdrawalApplication, QualityRecord } from '@/api/grainBank'
import { currentIdentity } from '../account'
import { ok, okPage, refuse, requireSignIn } from '../core'
import type { RouteTable, ApiRequest } from '../core'
import { getWarehouse } from '../warehouse'
import * as cooperation from '../warehouse/bank/agreements'
import * as outboundApplications from '../warehouse/bank/outboundApplications'
import * as notices from '../warehouse/bank/notices'
import * as stored from '../warehouse/bank/receipts'
import * as statements from '../warehouse/bank/statements'
import { getFinanceRecords } from '../warehouse/finance'
import { findPlatform } from '../warehouse/sites'
import { findConfirmation, findReceipt, sumKilograms } from '../warehouse/store'
import type { StorageAgreement } from '../warehouse/store'

const ownerOf = (request: ApiRequest) => currentIdentity(request).idNumber
const response = (objection?: string) => (objection ? refuse(objection) : ok())

const listOwnAgreements = (request: ApiRequest) =>
  getWarehouse(request.user)
    .agreements.filter(({ owner }) => owner === ownerOf(request))
    .sort((first, second) => (first.appliedAt < second.appliedAt ? 1 : -1))
const findOwnAgreement = (request: ApiRequest, id: unknown) =>
  listOwnAgreements(request).find((agreement) => agreement.id === String(id) || agreement.code === id)

/** The states on each tab; an empty list stands for all states. */
const applicationTabs = [[], [0, 1, 5, 6, 7, 8, 9], [2, 3, 4, 10, 11, 12]]
const agreementTabs = [[7], [8, 9], [10]]
const serviceTabs: Record<string, number[] | undefined> = { 1: [0, 1, 4, 5, 6], 2: [7, 8, 9], 3: [10], 4: [2, 3, 11, 12] }

const sortByDate = <Row>(rows: Row[], newestFirst: boolean) => (newestFirst ? rows : [...rows].reverse())
const isWithin = (time = '', from = '', to = '9999') => time.slice(0, 10) >= from && time.slice(0, 10) <= to

function agreementRows(request: ApiRequest, states: number[] | undefined, agreements: StorageAgreement[] = listOwnAgreements(request)) {
  const matchesStatus = (status: number) => !states?.length || states.includes(status)
  const changes = cooperation
    .listChanges(request.user, ownerOf(request))
    .filter(({ contractStatus }) => contractStatus < 10 && matchesStatus(contractStatus))
  return [
    ...changes.map((change) => cooperation.toChangeRow(request.user, change)),
    ...agreements.filter(({ status }) => matchesStatus(status)).map((agreement) => cooperation.toCooperationRow(request.user, agreement)),
  ]
}

/** Creates a handler for a list of notices. `range` is the prefix of the request's date filters. The response has an additional `data` level. */
function createNoticeHandler<Row>(
  getRows: (request: ApiRequest) => Row[],
  getDate: (row: Row) => string | undefined,
  range: string,
  newestFirst = true,
) {
  return (request: ApiRequest) => {
    const [from, to] = [`${range}Start`, `${range}End`].map((key) => request.body[key] as string | undefined)
    const rows = getRows(request)
      .filter((row) => isWithin(getDate(row), from || undefined, to || undefined))
      .sort((first, second) => ((getDate(first) ?? '') < (getDate(second) ?? '') === newestFirst ? 1 : -1))
    // Requests without `size` get the whole list.
    const { current = 1, size = rows.length } = request.body as { current?: number; size?: number }
    return ok({ data: { records: rows.slice((current - 1) * size, current * size), total: rows.length } })
  }
}

const pledgeNotices = (newestFirst: boolean) =>
  createNoticeHandler(
    (request) => notices.pledgeNotices(request.user, ownerOf(request), getFinanceRecords(request)),
    ({ pledgeDate }) => pledgeDate,
    'pledgeConfirm',
    newestFirst,
  )
const releaseNotices = (newestFirst: boolean) =>
  createNoticeHandler(
    (request) => notices.releaseNotices(request.user, ownerOf(request), getFinanceRecords(request)),
    ({ releaseDate }) => releaseDate,
    'releaseDate',
    newestFirst,
  )
const saleNotices = (newestFirst: boolean) =>
  createNoticeHandler(
    (request) => notices.closeOutNotices(request.user, ownerOf(request)),
    ({ sellDate }) => sellDate,
    'sellDate',
    newestFirst,
  )

const findReceipts = (request: ApiRequest<Record<string, string>>) => {
  const { contractNum, testDatetimeStartTime, testDatetimeEndTime } = request.body
  return stored
    .issuedReceipts(request.user, ownerOf(request))
    .filter(
      ({ protocolCode, issuedAt }) =>
        (!contractNum || protocolCode === contractNum) && isWithin(issuedAt, testDatetimeStartTime, testDatetimeEndTime),
    )
    .sort((first, second) => ((first.issuedAt ?? '') < (second.issuedAt ?? '') ? 1 : -1))
}

export default requireSignIn({
  'POST order-center/api/grainBank/cooperationProtocol/addOrSave': (request) =>
    response(cooperation.applyForCooperation(request.user, ownerOf(request), request.body as CooperationForm)),
  'POST order-center/api/grainBank/cooperationProtocol/queryApplication': (request) => {
    const { contractStatus = 0, applyDateStart, applyDateEnd, sortValue } = request.body
    const states = applicationTabs[Number(contractStatus)]
    const rows = listOwnAgreements(request).filter(
      ({ status, appliedAt }) => (!states?.length || states.includes(status)) && isWithin(appliedAt, applyDateStart, applyDateEnd),
    )
    return okPage(
      sortByDate(rows, sortValue?.applyDate !== 0).map((agreement) => cooperation.toCooperationRow(request.user, agreement)),
      request.body,
    )
  },
  'POST order-center/api/grainBank/cooperationProtocol/find': (request) => {
    const agreement = findOwnAgreement(request, request.body.id)
    return agreement ? ok(cooperation.getCooperationDetail(request.user, agreement)) : refuse('没有找到该申请')
  },
  'POST order-center/api/grainBank/cooperationProtocol/cancelApplication': (request) => {
    const agreement = findOwnAgreement(request, request.body.id)
    return response(agreement ? cooperation.withdrawApplication(agreement) : '没有找到该申请')
  },
  'POST order-center/api/grainBank/cooperationProtocol/queryList': (request) => {
    const { contractStatus = 0, platformId, sortValue } = request.body
    const rows = agreementRows(request, agreementTabs[Number(contractStatus)]).filter(
      (row) => !platformId || row.platformId === String(platformId),
    )
    return okPage(sortByDate(rows, sortValue?.applyDate !== 0), request.body)
  },
  'POST order-center/api/grainBank/cooperationProtocol/queryApplicationCooperationProtocol': (request) =>
    okPage(agreementRows(request, serviceTabs[request.body.contractStatus]), request.body),
  'POST order-center/api/grainBank/cooperationProtocol/platformList': ({ body }) => {
    const platform = findPlatform(body.platformId)
    if (!platform) return refuse('暂未维护')
    const { contactName, contactPhone, contactAddress } = platform
    const priceDTOS = cooperation.grainCategories.map(({ id, name }) => ({ id, grainSub: name, ...statements.storageFees }))
    return ok({ contactName, contactPhone, contactAddress, comment: '水分超过安全标准的粮食需先烘干，费用另计。', priceDTOS })
  },
  'POST order-center/api/grainBank/cooperationProtocol/signContract': (request) =>
    response(cooperation.startSigning(request.user, findOwnAgreement(request, request.body.id))),
  'POST order-center/api/grain_bank/protocol_modify/getProtocolModifyList': (request) =>
    ok(
      cooperation
        .listChanges(request.user, ownerOf(request))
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
    ok(cooperation.findChange(user, body.protocolCode)?.fileId ?? null),
  'POST order-center/api/grain_bank/protocol_modify/signChangeContract': ({ user, body }) =>
    response(cooperation.startSigning(user, cooperation.findChange(user, body.protocolCode))),

  'POST order-center/api/grainBank/syntheticalEnterQuality/page': (request) => {
    const { status, protocolCode, testDatetimeStartTime, testDatetimeEndTime, sortValue } = request.body
    const rows = stored
      .listIntakeConfirmations(request.user, ownerOf(request))
      .filter(
        (confirmation) =>
          (!protocolCode || stored.getAgreementCode(request.user, confirmation) === protocolCode) &&
          isWithin(confirmation.createdOn, testDatetimeStartTime, testDatetimeEndTime),
      )
      .sort((first, second) => (first.createdOn < second.createdOn ? 1 : -1))
      .map((confirmation) => stored.toQualityRow(request.user, confirmation))
      .filter((row) => !status || row.status === Number(status))
    return okPage(sortByDate(rows, sortValue?.testDatetime !== 0), request.body)
  },
  'POST order-center/api/grainBank/syntheticalEnterQuality/queryById': (request) => {
    const confirmation = findConfirmation(getWarehouse(request.user), request.body.id)
    return confirmation ? ok(stored.toQualityRow(request.user, confirmation)) : refuse('没有找到该确认单')
  },
  'POST order-center/api/grainBank/syntheticalEnterQuality/queryByWarehousePoint': (request) => {
    const rows = stored
      .listIntakeConfirmations(request.user, ownerOf(request))
      .map((confirmation) => stored.toQualityRow(request.user, confirmation))
    return ok(rows.filter(({ warehousePoint }) => warehousePoint === request.body.warehousePoint).at(-1) ?? null)
  },
  'POST order-center/api/grainBank/syntheticalEnterQuality/signConfirm': (request) => {
    const { id, grainBankClient, warehouseDepartment, qualityTestDepartment, tradeDepartment, confirmDate, comment } =
      request.body as QualityRecord
    const confirmation = stored.listIntakeConfirmations(request.user, ownerOf(request)).find((candidate) => candidate.id === String(id))
    if (!confirmation) return refuse('没有找到该确认单')
    return response(
      stored.confirmQuality(request.user, confirmation, {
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
    const rows = findReceipts(request).filter((receipt) => !status || stored.isClosed(receipt) === (Number(status) === 2))
    return okPage(
      sortByDate(rows, sortValue?.testDatetime !== 0).map((receipt) => stored.toReceiptRow(request.user, receipt)),
      request.body,
    )
  },
  'POST order-center/api/grainBank/warehouseReceipt/queryById': (request) => {
    const receipt = findReceipt(getWarehouse(request.user), request.body.warehouseId)
    return receipt?.owner === ownerOf(request) ? ok(stored.toReceiptRow(request.user, receipt)) : refuse('没有找到该仓单')
  },
  'POST order-center/api/grainBank/warehouseReceipt/getStatusAmount': (request) => {
    const rows = findReceipts(request).map((receipt) => ({
      closed: stored.isClosed(receipt),
      kilograms: stored.getReceiptKilograms(request.user, receipt),
    }))
    const [closeAmount, doingAmount] = [true, false].map((closed) => sumKilograms(rows.filter((row) => row.closed === closed)))
    return ok({ allAmount: closeAmount + doingAmount, doingAmount, closeAmount })
  },

  'POST order-center/api/grainBank/settlementRecord/settlementRecordList': (request) =>
    ok(statements.listStatements(request.user, ownerOf(request), request.body.settlementRecordType)),
  'POST order-center/api/grainBank/settlementRecord/settlementDetailById': ({ user, body }) =>
    ok(statements.findStatement(user, body.settlementRecordId)?.detail ?? null),
  'POST order-center/api/grainBank/platformBankInfo/queryByPlatformId': ({ body }) =>
    ok(statements.getBankAccount(String(body.platformId)) ?? null),
  'POST order-center/api/grainBank/transferAccountInfo/queryBySettlementId': ({ user, body }) =>
    ok(statements.findStatement(user, body.settlementId)?.payment ?? null),
  'POST order-center/api/grainBank/transferAccountInfo/save': ({ user, body }) =>
    response(statements.submitPayment(user, body as OfflinePayment)),

  'POST order-center/api/grainBank/outStorageApply/queryByUserId': (request) =>
    ok(outboundApplications.listApplications(request.user, ownerOf(request), request.body)),
  'POST order-center/api/grainBank/outStorageApply/selectPlatformId': (request) =>
    ok(outboundApplications.listPlatforms(request.user, ownerOf(request))),
  'POST order-center/api/grainBank/outStorageApply/selectThreeGrain': (request) =>
    ok(outboundApplications.listGrains(request.user, ownerOf(request), String(request.body.platformId))),
  'POST order-center/api/grainBank/outStorageApply/selectFourGrain': ({ body }) =>
    ok(outboundApplications.listGrainProducts(String(body.grainThreeId))),
  'POST order-center/api/grainBank/outStorageApply/selectWareHouseInfo': (request) =>
    ok(
      outboundApplications.listStoragePoints(
        request.user,
        ownerOf(request),
        String(request.body.platformId),
        String(request.body.grainSortId),
      ),
    ),
  'POST order-center/api/grainBank/outStorageApply/save': (request) =>
    response(outboundApplications.createApplication(request.user, ownerOf(request), request.body as WithdrawalApplication)),
  'POST order-center/api/grainBank/outStorageApply/queryByApplyId': (request) => {
    const application = outboundApplications.findApplication(request.user, ownerOf(request), request.body.outStorageApplyId)
    return application ? ok(outboundApplications.getApplicationDetail(request.user, application)) : refuse('没有找到该申请')
  },
  'POST order-center/api/grainBank/outStorageApply/updateDetail': (request) => {
    const application = outboundApplications.findApplication(request.user, ownerOf(request), request.body.id)
    return response(
      application
        ? outboundApplications.changeApplication(request.user, application, request.body as WithdrawalApplication)
        : '没有找到该申请',
    )
  },
  'POST product-center/api/grain/ic-category/listCategoryByCompanyId': ok(cooperation.grainCategories),
  'POST product-center/api/grain/ic-category/listCategoryByParentId': ({ body }) =>
    ok(cooperation.listGrainProducts(String(body.parentId))),

  'POST order-center/api/finance/pledgeConfirmAsc': pledgeNotices(false),
  'POST order-center/api/finance/pledgeConfirmDesc': pledgeNotices(true),
  'POST order-center/api/finance/releasePledgeNoticeAsc': releaseNotices(false),
  'POST order-center/api/finance/releasePledgeNoticeDesc': releaseNotices(true),
  'POST order-center/api/finance/closeOutNoticeAsc': saleNotices(false),
  'POST order-center/api/finance/closeOutNoticeDesc': saleNotices(true),
  // The app sends the file's id as its path.
  'POST order-center/api/finance/showPdf': ({ body }) => ok(body.filePath ?? null),
  'POST order-center/api/finance/superviseContract': createNoticeHandler(
    (request) => notices.supervisionContracts(request.user, ownerOf(request), getFinanceRecords(request)),
    ({ signDate }) => signDate,
    'signDate',
  ),
} satisfies RouteTable)
