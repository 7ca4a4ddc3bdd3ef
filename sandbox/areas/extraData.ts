// Documents that the warehouse service needs before it can pay online.
import type { IdCardPhotos, MaterialStatus, SelfProduceProof } from '@/api/extraData'
import { newId, ok, perWorld, requireSignIn } from '../core'
import type { RouteTable, Call, World } from '../core'
import { accountOf, isExistingCustomer } from '../account'
import { sampleFiles } from '../files'
import { hasCardPhoto } from '../bankCards'

/** Proofs that the farmer grew the grain. For existing customers there is a refused one (status 2), so that each state can be tested. */
const proofsOf = perWorld<{ status: MaterialStatus; list: SelfProduceProof[] }>((world) => {
  if (!isExistingCustomer(world.phone)) return { status: 0, list: [] }
  const { provinceCode = '', cityCode = '', districtCode = '', streetCode = '', villageCode = '' } = accountOf(world).person
  const region = { provinceCode, cityCode, districtCode, streetCode, villageCode }
  return { status: 2, list: [{ id: newId(), ...region, imageIdList: [sampleFiles.landProof] }] }
})

export const isProofRefused = (world: World) => proofsOf(world).status === 2

const idCardOf = (world: World) => {
  const { idCardFront = '', idCardBack = '' } = accountOf(world).person
  return { idCardFront, idCardBack, idCardStatus: idCardFront && idCardBack ? 1 : 0 }
}

export default requireSignIn({
  'GET user-center/api/dopraInfoReplenish/getDopraInfoReplenishStatus': (call) =>
    ok({
      idCardStatus: idCardOf(call.world).idCardStatus,
      bankCardStatus: hasCardPhoto(call) ? 1 : 0,
      selfProduceStatus: proofsOf(call.world).status,
    }),
  'GET user-center/api/dopraInfoReplenish/getInfoReplenishIdCard': ({ world }) => ok(idCardOf(world)),
  'POST user-center/api/customer/updateCustomerIdCardImg': ({ world, body }: Call<IdCardPhotos>) => {
    const { idCardFront, idCardBack } = body
    Object.assign(accountOf(world).person, { idCardFront, idCardBack })
    return ok()
  },

  'GET user-center/api/dopra/selfProduce/getList': ({ world }) => ok(proofsOf(world).list),
  'POST user-center/api/dopra/selfProduce/updateBatch': ({ world, body }: Call<{ selfProduceList: SelfProduceProof[] }>) => {
    const list = body.selfProduceList.map((proof) => ({ ...proof, id: proof.id ?? newId() }))
    Object.assign(proofsOf(world), { list, status: list.length ? 1 : 0 })
    return ok()
  },
}) satisfies RouteTable
