// The enterprises of an account: application in three steps, review, and later changes.
import type { CompanyApplication, CompanyForm, ContactForm, LegalForm } from '@/api/user'
import { schedule, createId, ok, refuse, requireSignIn, getUser } from '../core'
import type { RouteTable, ApiRequest, User } from '../core'
import { encodeAccountKey, getAccount, findEnterprise, isPhone } from '../account'
import type { Account, Enterprise } from '../account'
import { refuseAfterFaceCheck, issueCertificate, redeemCertificate } from '../identityCheck'

/**
 * Manages the enterprises of an account, from the application to later changes. The first save
 * creates an enterprise, and the next steps find it by `customerId` and write straight into its
 * forms. Submission puts it under review, and a scheduled task sets the result. Later changes wait
 * in `changes`, which the reading endpoints lay over the current forms, and are merged into these
 * forms only on approval.
 */
const refuseUnknownEnterprise = () => refuse('没有找到该企业，请返回后重试')

const findRequestedEnterprise = (user: User, { customerId = '' }: CompanyApplication) => findEnterprise(user, String(customerId))

/** Creates a handler for requests with the `customerId` of an enterprise, and passes the enterprise to `getResponse`. */
const createEnterpriseHandler =
  <Form extends object>(getResponse: (enterprise: Enterprise, request: ApiRequest<Form & CompanyApplication>) => unknown) =>
  (request: ApiRequest<Form & CompanyApplication>) => {
    // The search covers only the user's own enterprises. `getResponse` runs only after a match, so
    // the handlers below can use the enterprise without a check of their own.
    const enterprise = findRequestedEnterprise(request.user, request.body)
    return enterprise ? getResponse(enterprise, request) : refuseUnknownEnterprise()
  }

/**
 * Gives the person a shape similar to an enterprise's identity, so that both fit in one list.
 * `customerType` tells them apart: 1 here, 2 in `createApplication`.
 */
function toPersonalAccount({ person, isDeletionRequested }: Account, phone: string) {
  return {
    customerId: person.customerId,
    customerType: 1,
    account: phone,
    accountId: encodeAccountKey(phone),
    customerName: person.name,
    status: isDeletionRequested ? 0 : 1,
  }
}

function createApplication(user: User): Enterprise {
  const enterprise: Enterprise = {
    identity: {
      customerId: createId(),
      customerType: 2,
      account: user.phone,
      accountId: encodeAccountKey(user.phone),
      companyName: '',
      status: 1,
      auditStatus: 0,
      step: 1,
      companyApplyInfoId: createId(),
    },
    company: {},
    legal: {},
    contact: {},
  }
  // The enterprise joins the account before any form is filled in, so an unfinished application
  // already appears in the lists.
  getAccount(user).enterprises.push(enterprise)
  return enterprise
}

/** Returns the reason why the simulated review refuses an enterprise. It refuses only addresses that contain 退回. */
const getReviewRefusalReason = ({ companyDetailAddress }: CompanyForm) =>
  companyDetailAddress?.includes('退回') ? '联系地址与营业执照不一致，请核对' : ''

function saveCompany({ user, body }: ApiRequest<CompanyForm & CompanyApplication>) {
  // Without an id, this starts a new application. With an id, it repeats the first step of an
  // existing one, and an unknown id is refused instead of creating another enterprise.
  const enterprise = body.customerId ? findRequestedEnterprise(user, body) : createApplication(user)
  if (!enterprise) return refuseUnknownEnterprise()
  const { identity, company } = enterprise
  Object.assign(company, body)
  // The lists return only `identity`, so both of its name fields have to follow the company form.
  identity.companyName = identity.customerName = company.companyName ?? ''
  // Saving the first step again doesn't lose progress: step 1 or a missing step becomes 2, but 3
  // stays 3.
  identity.step = Math.max(identity.step ?? 1, 2)
  return ok({ customerId: identity.customerId, companyApplyInfoId: identity.companyApplyInfoId })
}

const submitApplication = createEnterpriseHandler(({ identity, company }, { user }) => {
  // Emptying the list removes the reasons of an earlier refusal when the application is submitted
  // again.
  Object.assign(identity, { auditStatus: 1, companyAuditStatusListDTOList: [] })
  schedule(user, 20, () => {
    // The address is read when the task runs, so a correction saved in the meantime counts. An
    // address with 退回 leads to status 3 and one reason, any other to status 2.
    const auditReason = getReviewRefusalReason(company)
    identity.auditStatus = auditReason ? 3 : 2
    if (auditReason) identity.companyAuditStatusListDTOList = [{ auditType: 1, auditReason }]
  })
  return ok()
})

/** Submits changes to an enterprise for review. Until they are approved, other pages show the old data. */
function submitChange(
  user: User,
  enterprise: Enterprise,
  changedForm: CompanyForm | ContactForm,
  changes: Enterprise['changes'],
  auditReason = '',
) {
  // `changedForm` has to be the same object as the one in `changes`. Only then do the status set
  // here and the later result reach the endpoints that read `changes`.
  changedForm.auditStatus = 1
  // Merges form by form: a new contact change leaves a waiting company change in place, but a
  // second company change replaces the first one entirely.
  enterprise.changes = { ...enterprise.changes, ...changes }
  schedule(user, 20, () => {
    Object.assign(changedForm, { auditReason, auditStatus: auditReason ? 3 : 2 })
    // After a refusal, the changed form stays in `enterprise.changes` with its reason, and the
    // current forms remain untouched.
    if (auditReason) return
    const { identity, company, legal, contact } = enterprise
    // Applies the changes of this submission and not `enterprise.changes`, which may hold newer
    // ones by now. Object.assign ignores undefined, so a contact change leaves the company and
    // legal forms alone.
    Object.assign(company, changes?.company)
    Object.assign(legal, changes?.legal)
    Object.assign(contact, changes?.contact)
    identity.companyName = identity.customerName = company.companyName ?? ''
  })
  return ok()
}

const listEnterpriseIdentities = (user: User) => getAccount(user).enterprises.map(({ identity }) => identity)

/**
 * The change request mixes company and legal fields in one flat object. The key's prefix `legal`
 * decides what is copied to the legal form.
 */
const pickLegalFields = (form: LegalForm) => Object.fromEntries(Object.entries(form).filter(([key]) => key.startsWith('legal')))

export default requireSignIn({
  'POST user-base/api/customer/getCurrentAccountAllUserInfo': ({ user }) =>
    ok([toPersonalAccount(getAccount(user), user.phone), ...listEnterpriseIdentities(user)]),
  'POST user-base/api/companyaccount/get': ({ user }) => ok(listEnterpriseIdentities(user)),

  'GET user-base/api/companyaccount/delete': ({ user, query }) => {
    const account = getAccount(user)
    if (!findEnterprise(user, query.customerId)) return refuseUnknownEnterprise()
    // Builds a new list without the enterprise. A review task that is already scheduled still
    // holds the removed object, but its result no longer shows up in the account.
    account.enterprises = account.enterprises.filter(({ identity }) => identity.customerId !== query.customerId)
    return ok()
  },

  'POST user-base/api/companyaccount/companyApplyInfo/addOrUpdateForNotReview': saveCompany,
  'POST user-base/api/companyaccount/companyLegalApplyInfo/addOrUpdateForNotReview': createEnterpriseHandler<LegalForm>(
    ({ identity, legal }, { body }) => {
      Object.assign(legal, body)
      identity.step = 3
      return ok({ customerId: identity.customerId, companyApplyInfoId: identity.companyApplyInfoId })
    },
  ),
  'POST user-base/api/companyaccount/companyContactsApplyInfo/addOrUpdateForNotReview': createEnterpriseHandler<ContactForm>(
    ({ contact }, { body }) => {
      // Unlike the other two forms, the contact form leaves `step` as it is.
      Object.assign(contact, body)
      return ok()
    },
  ),
  'POST user-base/api/companyaccount/submitCompanyAllInfo': submitApplication,

  'POST user-base/api/customer-company-apply-info/get': createEnterpriseHandler(({ company, changes }) =>
    ok({ ...company, ...changes?.company }),
  ),
  'POST user-base/api/customer-company-apply-info/companyLegalApplyInfo/get': createEnterpriseHandler(({ legal, changes }) =>
    ok({ ...legal, ...changes?.legal }),
  ),
  'POST user-base/api/customer-company-contacts-apply-info/get': createEnterpriseHandler(({ contact, changes }) =>
    ok({ ...contact, ...changes?.contact }),
  ),

  'POST user-base/api/customer-company-apply-info/addOrUpdateForNotChange': createEnterpriseHandler<CompanyForm & LegalForm>(
    (enterprise, { user, body }) => {
      // Orders, grain and loans are stored under the credit code, so it can't change.
      if (body.socialCreditCode !== enterprise.company.socialCreditCode) return refuse('社会信用代码与本企业不一致，请核对营业执照')
      const company = { ...body }
      return submitChange(user, enterprise, company, { company, legal: pickLegalFields(body) }, getReviewRefusalReason(company))
    },
  ),
  'POST user-base/api/customer-company-contacts-apply-info/addOrUpdateForChange': createEnterpriseHandler<ContactForm>(
    (enterprise, { user, body }) => {
      const contact = { ...body }
      // Without a reason for refusal, the scheduled review approves the change.
      return submitChange(user, enterprise, contact, { contact })
    },
  ),

  // ---- the enterprise's contact person ----
  'POST user-base/api/customer/getContacts': ({ query }) => {
    if (!isPhone(query.phone)) return ok(null)
    // Reads the account that belongs to the requested phone number, not that of the signed-in
    // user.
    const { person, identityCard } = getAccount(getUser(query.phone))
    if (!person.hasVerify) return ok(null)
    const { realName, idCardNum, idCardFront, idCardBack, idCardAddress } = person
    // Combines the account's personal data with details from the identity card, whose fields have
    // other names here. `sex` is 1 for 男 and 2 for any other value.
    return ok({
      realName,
      idCardNum,
      idCardFront,
      idCardBack,
      idCardAddress,
      sex: identityCard.gender === '男' ? 1 : 2,
      birthday: identityCard.birth,
      issuingAuthority: identityCard.signOrganization,
      idCardEffectiveDate: identityCard.signDate,
      idCardExpiringDate: identityCard.expirationDate,
    })
  },
  'POST user-base/api/customer-personal/getCertifyIdForCompanyContact': issueCertificate,
  'POST user-base/api/customer-personal/checkRealNameForCompanyContact': ({ body }) =>
    redeemCertificate(body.certifyId) ?? refuseAfterFaceCheck(body.idCardNum) ?? ok(),
  'POST user-base/api/company-authorization-letter-config/judgeCompanyAuthorizationLetter': ok(),
}) satisfies RouteTable
