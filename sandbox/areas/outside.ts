// What the app shows but doesn't draw itself: files, signing, agreements, and the sites of other companies.
import { currentIdentity } from '../account'
import { Content, ok, refuse, signInFirst } from '../core'
import type { Area } from '../core'
import { sign, signatureOf } from '../esign'
import { mallAgreement, privacyAgreement, serviceAgreement } from '../pages/agreements'
import { authorizationLetter, documentOf, pdfOf, storedDocument } from '../pages/documents'
import { freightPage } from '../pages/freight'
import { mall, mallCoupons } from '../pages/mall'
import { plotMap } from '../pages/plotMap'
import { customerService } from '../pages/service'
import { signingPage } from '../pages/signing'
import { farmingStation, gatewayPage, insurance, sharedArticle } from '../pages/sites'
import { viewerPage } from '../pages/viewer'
import { papers, warehouseSite } from '../pages/warehouseSite'
import { assignTruck, bookingNamed } from '../sales/bookings'

export default {
  'GET /pdfjs/web/viewer.html': viewerPage,
  // The viewer asks for the text; everybody else gets the PDF.
  'GET user-center/api/common/download/file/id': (call) => {
    const { ossUrlId = '' } = call.query
    // Whoever has been given a contract's address may read it.
    const stored = storedDocument(ossUrlId)
    if (!stored && !call.session) return signInFirst()
    const document = stored ?? documentOf(ossUrlId, currentIdentity(call).name)
    return call.query.as === 'text' ? ok(document) : new Content('application/pdf', pdfOf(document))
  },
  'GET user-base/api/company-authorization-letter-config/downloadCompanyAuthorizationLetter': (call) =>
    call.session ? new Content('application/pdf', pdfOf(authorizationLetter(currentIdentity(call).name))) : signInFirst(),

  'GET /esign/sign': ({ query }) => signingPage(signatureOf(query.flow)),
  'POST /esign/sign': ({ query }) => {
    const refusal = sign(query.flow)
    return refusal ? refuse(refusal) : ok()
  },

  'GET /agreements/app/agreement.html': serviceAgreement,
  'GET /agreements/app/privacy.html': privacyAgreement,
  'GET /agreements/app/mall-protocol.html': mallAgreement,

  'GET /h5/': warehouseSite,
  'GET /h5/papers': papers,
  'GET /logistics/': ({ query }) => freightPage(bookingNamed(query.customerNo)),
  'POST /logistics/': ({ query, body }) => assignTruck(bookingNamed(query.customerNo), body),
  'GET index.html': gatewayPage,
  'GET article.html': sharedArticle,
  'GET plot-map.html': plotMap,
  'GET /farming-station/tillage.html': farmingStation,
  'GET /insurance/index.html': insurance,
  'GET quarn/pages/shop.html': mall,
  'GET quarn/pages/shop_base.html': mallCoupons,
  'GET quarn/pages/service.html': customerService,
} satisfies Area
