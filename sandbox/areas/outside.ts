// Pages outside the app: file viewer, signing page, agreements, and other companies' sites.
import { getCurrentIdentity } from '../account'
import { RawResponse, ok, refuse, refuseWithoutSignIn } from '../core'
import type { RouteTable } from '../core'
import { signDocument, findDocumentToSign } from '../esign'
import { mallAgreementPage, privacyAgreementPage, serviceAgreementPage } from '../pages/agreements'
import { createAuthorizationLetter, getDocument, createPdf, findStoredDocument } from '../pages/documents'
import { createFreightPage } from '../pages/freight'
import { mallPage, mallCouponsPage } from '../pages/mall'
import { plotMapPage } from '../pages/plotMap'
import { customerServicePage } from '../pages/service'
import { createSigningPage } from '../pages/signing'
import { farmingStationPage, gatewayPage, insurancePage, sharedArticlePage } from '../pages/sites'
import { viewerPage } from '../pages/viewer'
import { getWarehouseDocuments, warehouseSitePage } from '../pages/warehouseSite'
import { assignTruck, findSaleBooking } from '../sales/bookings'

/**
 * This table is not wrapped in `requireSignIn`, because several of its pages must open without a
 * session. A handler that needs the user's identity has to check `request.session` itself before
 * it calls `getCurrentIdentity`, as the two download routes do.
 */
export default {
  'GET /pdfjs/web/viewer.html': viewerPage,
  // The sandbox's file viewer requests the document as text, the app requests a PDF.
  'GET user-center/api/common/download/file/id': (request) => {
    const { ossUrlId = '' } = request.query
    // Stored contracts can be read without a session. Their id in the address is enough.
    const storedDocument = findStoredDocument(ossUrlId)
    // The search for a stored document must come before this check. If the session were checked
    // first, a signed-out reader could no longer open a stored contract.
    if (!storedDocument && !request.session) return refuseWithoutSignIn()
    // The right side of `??` runs only if no stored document was found. By then the check above
    // has made sure that there is a session to take the name from.
    const document = storedDocument ?? getDocument(ossUrlId, getCurrentIdentity(request).name)
    // Both forms come from the same `document`: `as=text` wraps it in a normal reply, and any
    // other value, or none, turns it into a PDF.
    return request.query.as === 'text' ? ok(document) : new RawResponse('application/pdf', createPdf(document))
  },
  'GET user-base/api/company-authorization-letter-config/downloadCompanyAuthorizationLetter': (request) =>
    request.session
      ? new RawResponse('application/pdf', createPdf(createAuthorizationLetter(getCurrentIdentity(request).name)))
      : refuseWithoutSignIn(),

  'GET /esign/sign': ({ query }) => createSigningPage(findDocumentToSign(query.flow)),
  'POST /esign/sign': ({ query }) => {
    // `signDocument` returns the reason if it refuses, and nothing if the signature went through.
    // An empty result therefore means success here.
    const refusal = signDocument(query.flow)
    return refusal ? refuse(refusal) : ok()
  },

  'GET /agreements/app/agreement.html': serviceAgreementPage,
  'GET /agreements/app/privacy.html': privacyAgreementPage,
  'GET /agreements/app/mall-protocol.html': mallAgreementPage,

  'GET /h5/': warehouseSitePage,
  'GET /h5/papers': getWarehouseDocuments,
  'GET /logistics/': ({ query }) => createFreightPage(findSaleBooking(query.customerNo)),
  'POST /logistics/': ({ query, body }) => assignTruck(findSaleBooking(query.customerNo), body),
  'GET index.html': gatewayPage,
  'GET article.html': sharedArticlePage,
  'GET plot-map.html': plotMapPage,
  'GET /farming-station/tillage.html': farmingStationPage,
  'GET /insurance/index.html': insurancePage,
  'GET quarn/pages/shop.html': mallPage,
  'GET quarn/pages/shop_base.html': mallCouponsPage,
  'GET quarn/pages/service.html': customerServicePage,
} satisfies RouteTable
