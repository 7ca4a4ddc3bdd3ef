// The warehouse service (仓储服务): requests that the backend forwards to the warehouse platform, and the backend's own endpoints for it.
import type { IntakeRegistration, PlatformDepot } from '@/api/dopra'
import { getAccount, getCurrentIdentity } from '../account'
import { RawResponse, ok, okPage, refuse, requireSignIn } from '../core'
import type { RouteTable, ApiRequest, User } from '../core'
import { createSigningAddress } from '../esign'
import { getDocument, createPdf, findStoredDocument } from '../pages/documents'
import { getWarehouse } from '../warehouse'
import '../warehouse/storageDeliveries'
import { getIntakes } from '../warehouse/intake'
import { operations } from '../warehouse/operations'
import { isLoadUnsigned, getWeighingSheet, signLoad } from '../warehouse/outbound'
import { findPlatform } from '../warehouse/sites'
import { grainNames } from '../warehouse/qualityConfirmations'
import { calculateDeliveredKilograms, isInForce, isReservedFor, findAgreement, findReceipt } from '../warehouse/store'
import { listLetters, listLettersToSign, findLetter, startSigningLetter } from '../warehouse/transfers'

/** Checks whether a request names an owner of grain other than the signed-in person or enterprise. Such requests are refused. */
function isForOtherOwner(request: ApiRequest, parameters: Record<string, unknown>): boolean {
  // The person's number counts as well as that of the current identity, so someone acting for an
  // enterprise can still ask about private grain.
  const ownNumbers = [getAccount(request.user).person.idCardNum, getCurrentIdentity(request).idNumber]
  const { licenseNum, customerId, idCardNum, consigneeIdentityCardNo, idCardNo, idCard, firstPartyNumber } = parameters
  // In requests with an `appointCode`, `licenseNum` is the contact person's number and not the owner's, so ignore it.
  const requestedNumbers = [
    parameters.appointCode ? undefined : licenseNum,
    customerId,
    idCardNum,
    consigneeIdentityCardNo,
    idCardNo,
    idCard,
    firstPartyNumber,
  ]
  // Empty and absent numbers are skipped, so a request that names no owner isn't refused here. One
  // foreign number among several is enough for a refusal.
  return requestedNumbers.some((number) => number && !ownNumbers.includes(String(number)))
}
const refuseAccess = () => refuse('只能查看和办理本人的粮食业务')

/** Some requests of an enterprise contain its contact person's identity number. Replaces it with the enterprise's own number. */
function replaceContactNumber(request: ApiRequest, parameters: Record<string, unknown>) {
  const { enterprise, idNumber } = getCurrentIdentity(request)
  const isContact = !!enterprise && parameters.customerId === enterprise.contact.idCardNum
  // Changes a copy, and only its `customerId`. Other fields that hold the contact person's number
  // stay as they are and are judged by `isForOtherOwner`.
  return isContact ? { ...parameters, customerId: idNumber } : parameters
}

/**
 * One endpoint carries many operations: `url` is the number of the operation, and `data` holds its
 * parameters as JSON text. Plain results go back as JSON text too.
 */
function forwardToPlatform(request: ApiRequest<{ url: number; data: string }>) {
  // The replacement has to come before the ownership check. Otherwise an enterprise's request
  // would be refused whenever its contact person is someone other than the signed-in person.
  const parameters = replaceContactNumber(request, JSON.parse(request.body.data))
  if (isForOtherOwner(request, parameters)) return refuseAccess()
  const response = operations[request.body.url]?.(request.user, parameters)
  // Undefined means that there is no operation with this number or that it returned nothing. Null
  // counts as an answer and is sent as the text 'null'.
  if (response === undefined) return refuse('仓储平台不支持该操作')
  // An object with a `code` key is taken for a finished response and passed on unchanged, so an
  // operation must not return plain data with a `code` at its top level. The test for null is
  // needed because `in` throws on null.
  const isFullResponse = typeof response === 'object' && response !== null && 'code' in response
  return isFullResponse ? response : ok(JSON.stringify(response))
}

/** Finds the record of a truck's delivery to the warehouse. Weight and quality are missing until the warehouse receipt exists. */
function findRegistration(user: User, code: string): IntakeRegistration | undefined {
  const warehouse = getWarehouse(user)
  const load = warehouse.loads.find((candidate) => candidate.code === code)
  const receipt = findReceipt(warehouse, load?.receiptId)
  // With a receipt, the weight, bin and laboratory results are known. A load without one falls
  // through to the search among the intakes.
  if (load && receipt) {
    const { category, product } = grainNames[receipt.grain]
    return {
      code,
      salePersonnelCph: load.plate,
      goodstypename: category,
      goodsname: product,
      weightCz: load.kilograms,
      datePjrq: load.arrivedAt,
      companypurchaseplacename: receipt.site.name,
      stockhouselocationname: receipt.bin,
      ...receipt.laboratoryResults,
    }
  }
  const intake = getIntakes(user).find(({ trucks }) => trucks.some((truck) => truck.code === code))
  // The search above only tells which intake contains the truck, so the truck itself has to be
  // picked out again for its plate and bin.
  const truck = intake?.trucks.find((candidate) => candidate.code === code)
  // Before there is a receipt, the kind of grain is taken from the agreement under which the
  // intake was registered.
  const grain = findAgreement(warehouse, intake?.protocolCode)?.grain
  if (!intake || !truck || !grain) return undefined
  const { category, product } = grainNames[grain]
  return {
    code,
    salePersonnelCph: truck.plate,
    goodstypename: category,
    goodsname: product,
    companypurchaseplacename: intake.site.name,
    stockhouselocationname: truck.bin,
  }
}

/** Returns the loads in one storage bin, grouped by warehouse receipt. */
function groupLoadsInBin({ user, body: { idCard, warehouseName, stockName } }: ApiRequest<Record<string, string>>) {
  const warehouse = getWarehouse(user)
  const loadsByReceipt: Record<string, object[]> = {}
  // Copies the list first, because reverse() works in place and would turn round the warehouse's
  // own order. The loads at the end of the list come first in the response.
  for (const { receiptId, code, kilograms } of [...warehouse.loads].reverse()) {
    const receipt = findReceipt(warehouse, receiptId)
    // With an `idCard` in the request, a load without a receipt already drops out at the first
    // comparison, so the later ones can read `receipt`.
    if (receipt?.ownerId !== idCard || receipt.state === 'gone' || receipt.site.name !== warehouseName || receipt.bin !== stockName)
      continue
    const isSignatureMissing = warehouse.confirmations.some(
      (confirmation) => confirmation.receiptId === receipt.id && !confirmation.signedOn,
    )
    const signatureHint = '待您签署综合质量确认单：请打开“仓储服务”，在“我的待办”中点“综合质量”'
    // The title is also the key of the group. Each receipt number forms its own group, while
    // receipts without a number share one if they wait for the same thing, either the owner's
    // signature or the creation of the receipt.
    const title = receipt.number ? `仓单${receipt.number}` : isSignatureMissing ? signatureHint : '待生成仓单'
    ;(loadsByReceipt[title] ??= []).push({ code, status: isReservedFor(receipt, 'pledge') ? 1 : 0, weightJz: kilograms })
  }
  return ok(loadsByReceipt)
}

/**
 * Turns '1,2' into [1, 2]. Empty parts are removed before the conversion, because Number('') is 0
 * and would look like a real status. A missing text gives an empty list.
 */
const parseNumbers = (text = '') => text.split(',').filter(Boolean).map(Number)

/** Wraps a handler so that it refuses requests about other owners' grain. */
const refuseOtherOwners =
  (getResponse: (request: ApiRequest<Record<string, string>>) => unknown) => (request: ApiRequest<Record<string, string>>) =>
    isForOtherOwner(request, request.body) ? refuseAccess() : getResponse(request)

const agreementPath = 'order-center/api/grainBank/cooperationProtocol'
const receiptPath = 'order-center/api/grainBank/warehouseReceipt'
const transferPath = 'order-center/admin/goodsOwnershipTransfer'

/**
 * Routes that take an owner's number compare it with the user's own numbers, directly or through
 * `refuseOtherOwners`. Routes that take the code of an agreement, truck or load pass the signed-in
 * user along and search that user's data.
 */
export default {
  // The sandbox's file viewer requests the document as text, the app requests a PDF. Neither needs a session.
  'GET order-center/admin/grainBank/cooperationProtocol/viewPdf': ({ query }) => {
    // Takes the digits directly before a final .pdf as the document's id, so 'files/1024.pdf'
    // gives '1024'.
    const document = getDocument(/(\d+)\.pdf$/.exec(query.url)?.[1] ?? '', '')
    return query.as === 'text' ? ok(document) : new RawResponse('application/pdf', createPdf(document))
  },
  'GET /weighing-sheets/:id': ({ params }) => new RawResponse('application/pdf', createPdf(getDocument(params.id, ''))),

  ...requireSignIn({
    'POST order-center/admin/grainBank/dopra/forward': forwardToPlatform,

    [`POST ${agreementPath}/queryCooperationProtocolForDopra`]: (request) => {
      if (isForOtherOwner(request, request.body)) return refuseAccess()
      // Filters by the number in the request and not by the current identity, because the check
      // above accepts both the person's and the enterprise's number.
      const agreementsInForce = getWarehouse(request.user).agreements.filter(
        (agreement) => agreement.ownerId === request.body.idCardNo && isInForce(agreement),
      )
      const rows = agreementsInForce.map(({ code, grain, plannedTonnes, platformId }) => ({
        protocolCode: code,
        grainSub: grain,
        planAmount: plannedTonnes,
        secondParty: findPlatform(platformId)?.name,
        platformId,
      }))
      const page = okPage(rows, request.body)
      // `empty` describes the whole result and not the page: with three rows, a page beyond the
      // end has no rows, but `empty` is still false.
      return { ...page, data: { ...(page.data as object), empty: !rows.length } }
    },
    'POST product-center/admin/grain/vq-warehouse/dopraWarehouses': ({ body }) =>
      okPage<PlatformDepot>(findPlatform(body.platformId)?.sites ?? [], body),
    [`POST ${agreementPath}/getWeightJz/:protocolCode`]: ({ user, params }) =>
      ok(calculateDeliveredKilograms(getWarehouse(user), params.protocolCode)),
    [`POST ${receiptPath}/getWeightJz`]: refuseOtherOwners(groupLoadsInBin),
    [`POST ${receiptPath}/getIntoRegistDetail/:code`]: ({ user, params }) => ok(findRegistration(user, params.code) ?? null),

    [`POST ${transferPath}/getSigndCountByCardNum`]: refuseOtherOwners(({ user, body }) =>
      ok(listLettersToSign(user, body.firstPartyNumber).length),
    ),
    [`POST ${transferPath}/getSigndByCardNumList`]: refuseOtherOwners(({ user, body }) =>
      ok(listLetters(user, body.firstPartyNumber, parseNumbers(body.status), parseNumbers(body.signStatus))),
    ),
    [`POST ${transferPath}/firstSigndByid`]: refuseOtherOwners(({ user, body }) => {
      const letter = findLetter(user, body.id, body.firstPartyNumber)
      // The default text covers an unknown letter as well as a start that returns neither an
      // address nor a reason. Whether the request succeeds depends on `address` alone.
      const { address, refusal = '没有找到这份转移函，请刷新后再试' } = letter ? startSigningLetter(user, letter) : {}
      return address ? ok(address) : refuse(refusal)
    }),

    'POST order-center/api/dopra/outboundConfirm/launchOutboundConfirmOrder': ({ user, body: { checkWeighingCode, ossId } }) => {
      // A request without `ossId` gets the same refusal as a load that is already confirmed.
      if (!ossId || !isLoadUnsigned(user, checkWeighingCode)) return refuse('该车粮食已确认，请刷新后查看')
      const sheet = findStoredDocument(getWeighingSheet(user, checkWeighingCode) ?? '')
      // `signLoad` is handed over as a function and not called here, so the signing process
      // determines when the load counts as signed.
      return ok(createSigningAddress(user, '出库确认单', () => signLoad(user, checkWeighingCode), sheet))
    },
  }),
} satisfies RouteTable
