// Documents that the user must upload before the warehouse service can pay online.
import type { IdCardPhotos, DocumentStatus, SelfProduceProof } from '@/api/extraData'
import { newId, ok, perUser, requireSignIn } from '../core'
import type { RouteTable, ApiRequest, User } from '../core'
import { accountOf, isExistingCustomer } from '../account'
import { sampleFiles } from '../files'
import { hasCardPhoto } from '../bankCards'

/** Proofs that the farmer grew the grain. Existing customers start with a refused proof (status 2), so that this state can be tested. */
const proofsOf = perUser<{ status: DocumentStatus; list: SelfProduceProof[] }>((user) => {
  if (!isExistingCustomer(user.phone)) return { status: 0, list: [] }
  const { provinceCode = '', cityCode = '', districtCode = '', streetCode = '', villageCode = '' } = accountOf(user).person
  const region = { provinceCode, cityCode, districtCode, streetCode, villageCode }
  return { status: 2, list: [{ id: newId(), ...region, imageIdList: [sampleFiles.landProof] }] }
})

export const isProofRefused = (user: User) => proofsOf(user).status === 2

const idCardOf = (user: User) => {
  const { idCardFront = '', idCardBack = '' } = accountOf(user).person
  return { idCardFront, idCardBack, idCardStatus: idCardFront && idCardBack ? 1 : 0 }
}

export default requireSignIn({
  'GET user-center/api/dopraInfoReplenish/getDopraInfoReplenishStatus': (request) =>
    ok({
      idCardStatus: idCardOf(request.user).idCardStatus,
      bankCardStatus: hasCardPhoto(request) ? 1 : 0,
      selfProduceStatus: proofsOf(request.user).status,
    }),
  'GET user-center/api/dopraInfoReplenish/getInfoReplenishIdCard': ({ user }) => ok(idCardOf(user)),
  'POST user-center/api/customer/updateCustomerIdCardImg': ({ user, body }: ApiRequest<IdCardPhotos>) => {
    const { idCardFront, idCardBack } = body
    Object.assign(accountOf(user).person, { idCardFront, idCardBack })
    return ok()
  },

  'GET user-center/api/dopra/selfProduce/getList': ({ user }) => ok(proofsOf(user).list),
  'POST user-center/api/dopra/selfProduce/updateBatch': ({ user, body }: ApiRequest<{ selfProduceList: SelfProduceProof[] }>) => {
    const list = body.selfProduceList.map((proof) => ({ ...proof, id: proof.id ?? newId() }))
    Object.assign(proofsOf(user), { list, status: list.length ? 1 : 0 })
    return ok()
  },
}) satisfies RouteTable
