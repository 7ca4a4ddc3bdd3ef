// @vitest-environment node
// Tests sign-in, identity check and enterprises through the same requests as the app.
import { describe, expect, test } from 'vitest'
import type { AccountIdentity } from '@/api/user'
import { getAccount } from './account'
import { getUser } from './core'
import { runPendingSteps, callGateway, readSmsCode, signInBySms, post, signIn, useFixedClock } from './testClient'
import type { ApiResponse, TestUser } from './testClient'

useFixedClock()

/**
 * Returns `data` alone and drops the code, so tests that expect a refusal such as '401' call
 * `post` themselves. Whether the answer describes a person or an enterprise depends on the token
 * in `person`.
 */
const fetchPerson = async (person: TestUser) => (await post('user-base/api/customer-personal/getCurrentUserPersonal', {}, person)).data

describe('signing in', () => {
  test('the right code opens the list of accounts, and an enterprise can be selected', async () => {
    const phone = '19911110021'
    // Comes before the real sign-in with the same number, which also shows that a failed attempt
    // doesn't block the next one.
    const wrong = await post('user-base/api/external-user/login/sms', { mobile: phone, validCode: '000000' })
    expect(wrong).toMatchObject({ code: '10001', message: '验证码错误或已过期' })

    const { data: account } = await signInBySms(phone)
    expect(account).toMatchObject({ phone, status: 1 })
    const { data: accounts } = await post('user-base/api/customer/getCurrentAccountAllUserInfo', {}, account)
    const states = (accounts as AccountIdentity[]).map(({ status, auditStatus }) => [status, auditStatus])
    // Pairs of status and auditStatus. The order matters, because the accounts are picked by index
    // below: accounts[1] is [1, 2] and can be selected, accounts[5] is [0, 2] and is refused as
    // disabled.
    expect(states).toEqual([
      [1, undefined],
      [1, 2],
      [1, 2],
      [1, 1],
      [1, 3],
      [0, 2],
      [1, 0],
    ])

    // The token of the first sign-in step is enough for this request. `customerId` and
    // `encryptUserId` come after the spread, so they win over fields of the same name in
    // `account`.
    const signInToCompany = ({ customerId, accountId }: AccountIdentity) =>
      post('user-base/api/companyaccount/companyLogin', { ...account, customerId, encryptUserId: accountId }, account)
    const company = await signInToCompany(accounts[1])
    const { companyName } = accounts[1]
    expect(await fetchPerson({ phone, token: company.data.token })).toMatchObject({ companyName, hasVerify: true })
    expect((await signInToCompany(accounts[5])).message).toBe('当前企业资料已停用')
  })

  test('a token of the first sign-in step gives no access', async () => {
    const { data: authorized } = await signInBySms('13811110002')
    // No token, one that is valid for selecting an account only, and an unknown one must all be
    // refused in the same way.
    for (const token of [undefined, authorized.token, 'stale']) {
      expect((await post('user-base/api/customer-personal/getCurrentUserPersonal', {}, { token })).code).toBe('401')
    }
  })

  test('a changed password replaces the old one', async () => {
    const mobile = '13811110003'
    const signInWithPassword = async (password: string) => (await post('user-base/api/external-user/login/pwd', { mobile, password })).code
    // This password works without being set in the test. Checking it first proves that its refusal
    // at the end comes from the change.
    expect(await signInWithPassword('First2024')).toBe('10000')
    await post(`user-center/api/login/sendByVis?bizCode=7&phoneNum=${mobile}`)
    const validCode = await readSmsCode(mobile)
    // Checking the code must not use it up, because `changePassword` sends the same code again.
    // Both requests for the code name the same bizCode, 7.
    expect((await post(`user-center/api/sms/valid?phoneNum=${mobile}&validCode=${validCode}&bizCode=7`)).code).toBe('10000')
    await post('user-base/api/external-user/changePassword', { mobile, password: 'Second2024', validCode })
    // The old password is tried first, since array elements are evaluated from left to right:
    // '10001' is the refusal, '10000' the success.
    expect([await signInWithPassword('First2024'), await signInWithPassword('Second2024')]).toEqual(['10001', '10000'])
  })

  test('the status shows a requested deletion until it is withdrawn', async () => {
    const phone = '13811110004'
    // The deletion needs a full session, but the withdrawal below is sent with the phone number
    // and no session. The status is read from a new first sign-in step each time: 0 while the
    // deletion is requested, 1 after it is withdrawn.
    await post('user-base/api/external-user-logout-buff/logout', {}, await signIn(phone))
    expect((await signInBySms(phone)).data.status).toBe(0)
    await post('user-center/api/logout/cancel', { mobile: phone, client: 1 })
    expect((await signInBySms(phone)).data.status).toBe(1)
  })
})

describe('the identity check', () => {
  /** Bytes of a picture that is large enough to be accepted. */
  const photo = Uint8Array.from({ length: 3000 }, (_, index) => [255, 216, 13, 10, 0][index] ?? 45)

  // Sends a form instead of JSON, so it bypasses `post` and sets the token's header itself. No
  // content type is given, because it must contain the boundary generated for the form.
  const upload = async (person: TestUser) => {
    const form = new FormData()
    form.append('image', new Blob([photo]), 'picture.jpg')
    const headers = { 'x-access-token': person.token ?? '' }
    return (await callGateway(`user-center/api/common/upload`, { method: 'POST', headers, body: form })).json()
  }

  // Runs the check in the app's order: get a certifyId for the papers, then submit the papers
  // again together with it. The answer may come from either step, so a caller that expects a
  // refusal doesn't learn which step refused.
  async function checkIdentity(person: TestUser, papers: object, phoneResult: 'passed' | 'failed' = 'passed'): Promise<ApiResponse> {
    const certificate = await post('user-base/api/customer-personal/getCertifyId', papers, person)
    if (certificate.code !== '10000') return certificate
    const body = { ...papers, certifyId: certificate.data.certifyId }
    // Has to stand between the two steps: it needs the certifyId of the first, and the second must
    // already find the failed result.
    if (phoneResult === 'failed') await post('sandbox/failed-face', body)
    return post('user-base/api/customer-personal/realNameAuthApp', body, person)
  }

  test('the data read from a photo of the identity card passes the check', async () => {
    const person = await signIn('13811110005')
    const { data: file } = await upload(person)
    const picture = await callGateway(`user-center/api/common/bridge/image?ossUrlId=${file.id}`)
    // Compares the bytes, so a picture that was converted to text on its way in or out would fail
    // here.
    expect(new Uint8Array(await picture.arrayBuffer())).toEqual(photo)

    const { data: card } = await post('user-center/api/common/ocrRecognize', { type: '11', ossId: file.id }, person)
    // The recognition and the check name the same data differently: `idNo` becomes `idCardNum`,
    // and the file's id becomes `idCardFront`.
    const papers = { realName: card.name, idCardNum: card.idNo, idCardAddress: card.address, idCardFront: file.id }
    expect((await checkIdentity(person, papers)).data.realName).toBe(card.name)
    const { realName, idCardNum, idCardFront } = papers
    expect(await fetchPerson(person)).toMatchObject({ hasVerify: true, realName, idCardNum, idCardFront })
  })

  // The numbers are well-formed, so a wrong check digit isn't the reason for the refusals. For
  // 230126197203051021 the weighted sum is 209, a multiple of 11, which requires the final 1. The
  // codes are strings, as '0035' would lose its zeros as a number.
  test.each([
    ['23012619720305103X', '0035'],
    ['230126197203051021', '202'],
    ['230126197203051195', '418'],
  ])('the number %s is answered with %s', async (idCardNum, code) => {
    // The three rows share this phone number. That works because a refused check leaves the person
    // unverified.
    const person = await signIn('13811110006')
    expect((await checkIdentity(person, { realName: '王建国', idCardNum, idCardAddress: '巴彦县' })).code).toBe(code)
    expect((await fetchPerson(person)).hasVerify).toBe(false)
  })

  test('a face that the phone didn’t recognise is refused, even with a valid identity number', async () => {
    const person = await signIn('13811110011')
    const papers = { realName: '王建国', idCardNum: '230126197203051080', idCardAddress: '巴彦县' }
    // These papers have the same name and address as in the table above. The code '209' belongs to
    // the failed face, not to the number.
    expect((await checkIdentity(person, papers, 'failed')).code).toBe('209')
    expect((await fetchPerson(person)).hasVerify).toBe(false)
  })

  test('a manual review is pending, then passes', async () => {
    const person = await signIn('13811110007')
    const papers = { realName: '王建国', idCardNum: '230126197203051021', idCardAddress: '巴彦县' }
    // The app's check answers this number with '202'. The data of the refusal is the body of the
    // request for a manual review, so it must be passed on unchanged.
    const refused = await post('user-base/api/customer-personal/realNameAuthWechat', papers, person)
    await post('bff-farmer/app/manualReview', refused.data, person)
    expect(await fetchPerson(person)).toMatchObject({ blockFlag: true, hasVerify: false })
    // The review doesn't finish by itself. Until this call the person stays blocked and
    // unverified; afterwards the same session sees the result.
    await runPendingSteps(person.phone)
    expect(await fetchPerson(person)).toMatchObject({ blockFlag: false, hasVerify: true, realName: '王建国' })
  })
})

test('a new user has no addresses, and no services to evaluate', async () => {
  // Addresses come as a plain array, evaluations as a page with a total.
  const counts = async (phone: string) => {
    const person = await signIn(phone)
    const addresses = await post('product-center/api/farmerGoods/userAddressBook/queryAddressBook', {}, person)
    const evaluations = await post('task-center/api/task/taskEvaluate/page', {}, person)
    return [addresses.data.length, evaluations.data.total]
  }
  expect(await counts('13811110012')).toEqual([0, 0])
  expect(await counts('19911110012')).toEqual([2, 5])
})

test('a person and their enterprise have separate addresses, bank cards and bookings', async () => {
  const person = await signIn('19911110013')
  // Reads the enterprise's id from the sandbox's own data instead of requesting the list of
  // accounts. The phone number must be one that has an enterprise.
  const [{ identity }] = getAccount(getUser(person.phone)).enterprises
  const { data } = await post('user-base/api/companyaccount/companyLogin', { customerId: identity.customerId }, person)
  // Person and enterprise share the phone number and differ in the token alone, so the token has
  // to decide whose data is returned.
  const company = { ...person, token: data.token }
  const fetchAddresses = async (user: TestUser) =>
    (await post('product-center/api/farmerGoods/userAddressBook/queryAddressBook', {}, user)).data
  const [{ id }] = await fetchAddresses(company)
  await post(`product-center/api/farmerGoods/userAddressBook/deleteAddressBook/${id}`, {}, company)
  // The enterprise had two addresses and keeps one. The person's two must be untouched by the
  // deletion.
  expect([(await fetchAddresses(company)).length, (await fetchAddresses(person)).length]).toEqual([1, 2])

  const fetchCards = async (user: TestUser) =>
    (await (await callGateway('user-center/api/bank/list', { headers: { 'x-access-token': user.token! } })).json()).data
  const personalNumbers = (await fetchCards(person)).map(({ cardNo }: { cardNo: string }) => cardNo)
  const [{ masterName, cardNo }] = await fetchCards(company)
  expect([masterName, personalNumbers.includes(cardNo)]).toEqual([identity.companyName, false])

  // Filters by the person's number for both users. A difference in the totals can therefore come
  // from the session only.
  const countBookings = async (user: TestUser) =>
    (
      await post(
        'order-center/api/grain/control/detail/list',
        { idCard: [], mobile: person.phone, page: { pageNo: 1, pageSize: 99 } },
        user,
      )
    ).data.total
  expect(await countBookings(person)).toBeGreaterThan(0)
  expect(await countBookings(company)).toBe(0)
})

test('the finance platform refuses an expired session, too', async () => {
  // The paths belong to two different services. The refusal is the code in the JSON body.
  for (const path of ['finance-platform/api/finance/hasCredit/page', 'user-center/api/bank/list']) {
    expect((await (await callGateway(path, { headers: { 'x-access-token': 'expired' } })).json()).code).toBe('401')
  }
})

test('changing the phone number moves the account with all rights, and ends all sessions of the old number', async () => {
  const [old, mobile] = ['19911110008', '13811110009']
  // Two sessions of one number, as on two phones. The second sign-in must not end the first, which
  // is used for the change.
  const [person, otherPhone] = [await signIn(old), await signIn(old)]
  // Must be read before the change, because the old session is refused afterwards.
  const { realName } = await fetchPerson(person)
  // The code goes to the new number, although the session still belongs to the old one.
  await post(`user-center/api/sms/send?bizCode=2&phoneNum=${mobile}`, {}, person)
  const validCode = await readSmsCode(mobile)
  expect((await post('user-base/api/customer-personal/changeUserMobile', { mobile, validCode }, person)).code).toBe('10000')
  for (const session of [person, otherPhone])
    expect((await post('user-base/api/customer-personal/getCurrentUserPersonal', {}, session)).code).toBe('401')
  const farmer = await signIn(mobile)
  expect(await fetchPerson(farmer)).toMatchObject({ mobile, realName })
  // Without a subsidised area, the farmer couldn't book a sale by variety.
  const { data: areas } = await post('order-center/api/grain/saleBook/getApprovedCropSubsidyArea', {}, farmer)
  expect(areas.cornSubsidyArea).toBeGreaterThan(0)
})

test('a reviewed enterprise can be selected, and is registered for the season', async () => {
  const person = await signIn('13811110010')
  const apply = (path: string, body: object) => post(`user-base/api/companyaccount/${path}`, body, person)
  // The enterprise's address has no village, which the backend must accept.
  const company = {
    companyName: '巴彦县新禾粮食种植专业合作社',
    companyCityAddress: '220100',
    companyDetailAddress: '8号',
    customerId: '',
    companyApplyInfoId: '',
  }
  // The answer identifies the application. The later steps send it back, so that the legal
  // representative, the contact and the final submission refer to the same enterprise.
  const { data: application } = await apply('companyApplyInfo/addOrUpdateForNotReview', company)
  await apply('companyLegalApplyInfo/addOrUpdateForNotReview', { ...application, legalName: '王建国' })
  await apply('companyContactsApplyInfo/addOrUpdateForNotReview', { ...application, name: '王建国' })
  await apply('submitCompanyAllInfo', application)
  expect((await apply('companyLogin', application)).message).toBe('当前企业资料尚未生效')
  await runPendingSteps(person.phone)
  const { data: enterprise } = await apply('companyLogin', application)
  // The answer of `companyLogin` serves as the user here, without the person's fields. The form
  // contained the city as the code 220100, and the backend must turn it into the name.
  expect(await fetchPerson(enterprise)).toMatchObject({ cityName: '长春市' })
  const { data: season } = await post('order-center/api/grain/control/initCompany', {}, enterprise)
  // An array in `toMatchObject` must have the same length, so there is exactly one entry. The
  // pattern /./ demands a text that isn't empty.
  expect(season.plantingInfo.farmerInfoList).toMatchObject([
    { companyId: expect.stringMatching(/./), seasonDeliveryCode: expect.stringMatching(/./) },
  ])
})

test('an enterprise’s new name applies after the review, and its credit code can’t be changed', async () => {
  const person = await signIn('19911110014')
  const { customerId } = getAccount(getUser(person.phone)).enterprises[0].identity
  const { data } = await post('user-base/api/companyaccount/companyLogin', { customerId }, person)
  const company = { ...person, token: data.token }
  const forms = 'user-base/api/customer-company-apply-info'
  const { data: form } = await post(`${forms}/get`, { customerId }, company)
  // Each change starts from the form as it was first loaded. `fields` comes last and overrides it.
  const change = (fields: object) => post(`${forms}/addOrUpdateForNotChange`, { ...form, customerId, ...fields }, company)
  // Collects the name from three places that must agree: the current user, the season's
  // registration and the company's details.
  const fetchNames = async () => [
    (await fetchPerson(company)).companyName,
    (await post('order-center/api/grain/control/initCompany', {}, company)).data.plantingInfo.farmerInfoList[0].farmerName,
    (await post('user-base/api/company/getCompanyInfo', {}, company)).data.companyDTO.companyName,
  ]

  expect((await change({ socialCreditCode: '91230126MA1C00000X' })).code).toBe('10001')
  // Each row has the requested name, the requested address and the name expected after the review.
  // The first change is turned down, so the old name remains. This row must come first, because
  // both rounds expect the original name before their review.
  for (const [companyName, companyDetailAddress, named] of [
    ['退回合作社', '退回路1号', form.companyName],
    ['新禾合作社', '丰收路1号', '新禾合作社'],
  ]) {
    await change({ companyName, companyDetailAddress })
    expect(await fetchNames()).toEqual(Array(3).fill(form.companyName))
    // While the review is pending, the form already shows the requested name, though the three
    // places above still show the old one.
    expect((await post(`${forms}/get`, { customerId }, company)).data).toMatchObject({ companyName, auditStatus: 1 })
    await runPendingSteps(person.phone)
    expect(await fetchNames()).toEqual(Array(3).fill(named))
  }
})
