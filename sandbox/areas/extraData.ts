// Documents that a seller must upload before the money for their grain can be paid online.
import type { IdCardPhotos, DocumentStatus, SelfProduceProof } from '@/api/extraData'
import { createId, ok, createOncePerUser, requireSignIn } from '../core'
import type { RouteTable, ApiRequest, User } from '../core'
import { getAccount, isExistingCustomer } from '../account'
import { sampleFiles } from '../files'
import { hasCardPhoto } from '../bankCards'

/** Proofs that the farmer grew the grain. Existing customers start with a refused proof (status 2), so that this state can be tested. */
const getProofs = createOncePerUser<{ status: DocumentStatus; list: SelfProduceProof[] }>((user) => {
  // A new user starts with status 0 and no proofs. Status 0 is also what an update with an empty
  // list sets, so both cases look the same to the app.
  if (!isExistingCustomer(user)) return { status: 0, list: [] }
  const { provinceCode = '', cityCode = '', districtCode = '', streetCode = '', villageCode = '' } = getAccount(user).person
  const region = { provinceCode, cityCode, districtCode, streetCode, villageCode }
  return { status: 2, list: [{ id: createId(), ...region, imageIdList: [sampleFiles.landProof] }] }
})

export const isProofRefused = (user: User) => getProofs(user).status === 2

/**
 * `idCardStatus` is 1 only when both sides are stored. With a front photo alone it stays 0.
 */
const getIdCard = (user: User) => {
  const { idCardFront = '', idCardBack = '' } = getAccount(user).person
  return { idCardFront, idCardBack, idCardStatus: idCardFront && idCardBack ? 1 : 0 }
}

export default requireSignIn({
  'GET user-center/api/dopraInfoReplenish/getDopraInfoReplenishStatus': (request) =>
    ok({
      idCardStatus: getIdCard(request.user).idCardStatus,
      bankCardStatus: hasCardPhoto(request) ? 1 : 0,
      selfProduceStatus: getProofs(request.user).status,
    }),
  'GET user-center/api/dopraInfoReplenish/getInfoReplenishIdCard': ({ user }) => ok(getIdCard(user)),
  'POST user-center/api/customer/updateCustomerIdCardImg': ({ user, body }: ApiRequest<IdCardPhotos>) => {
    const { idCardFront, idCardBack } = body
    // Only the two photo fields are copied, so nothing else in the request can change the person.
    // A photo left out of the request is overwritten with undefined, which puts `idCardStatus`
    // back to 0.
    Object.assign(getAccount(user).person, { idCardFront, idCardBack })
    return ok()
  },

  'GET user-center/api/dopra/selfProduce/getList': ({ user }) => ok(getProofs(user).list),
  'POST user-center/api/dopra/selfProduce/updateBatch': ({ user, body }: ApiRequest<{ selfProduceList: SelfProduceProof[] }>) => {
    // The request replaces the whole list, so a proof that it leaves out is dropped. Proofs sent
    // with an id keep it.
    const list = body.selfProduceList.map((proof) => ({ ...proof, id: proof.id ?? createId() }))
    // Changes the stored object in place, so later calls of `getProofs` see it. Sending one proof
    // turns a refused 2 into 1.
    Object.assign(getProofs(user), { list, status: list.length ? 1 : 0 })
    return ok()
  },
}) satisfies RouteTable
