// What the warehouse service wants to see before it pays online.
import type { IdCardPhotos, MaterialStatus, SelfProduceProof } from '@/api/extraData'
import { newId, ok, perWorld, requireSignIn } from '../core'
import type { RouteTable, Call, World } from '../core'
import { accountOf, isExistingCustomer } from '../account'
import { sampleFiles } from '../files'
import { hasCardPhoto } from '../bankCards'

/** An old customer's proof was refused, so that all three states can be seen. Newcomers have uploaded none. */
const provesOf = perWorld<{ status: MaterialStatus; list: SelfProduceProof[] }>((world) => {
  if (!isExistingCustomer(world.phone)) return { status: 0, list: [] }
  const { provinceCode = '', cityCode = '', districtCode = '', streetCode = '', villageCode = '' } = accountOf(world).person
  const place = { provinceCode, cityCode, districtCode, streetCode, villageCode }
  return { status: 2, list: [{ id: newId(), ...place, imageIdList: [sampleFiles.landProof] }] }
})

export const isProofRefused = (world: World) => provesOf(world).status === 2

const idCardOf = (world: World) => {
  const { idCardFront = '', idCardBack = '' } = accountOf(world).person
  return { idCardFront, idCardBack, idCardStatus: idCardFront && idCardBack ? 1 : 0 }
}

export default requireSignIn({
  'GET user-center/api/dopraInfoReplenish/getDopraInfoReplenishStatus': (call) =>
    ok({
      idCardStatus: idCardOf(call.world).idCardStatus,
      bankCardStatus: hasCardPhoto(call) ? 1 : 0,
      selfProduceStatus: provesOf(call.world).status,
    }),
  'GET user-center/api/dopraInfoReplenish/getInfoReplenishIdCard': ({ world }) => ok(idCardOf(world)),
  'POST user-center/api/customer/updateCustomerIdCardImg': ({ world, body }: Call<IdCardPhotos>) => {
    const { idCardFront, idCardBack } = body
    Object.assign(accountOf(world).person, { idCardFront, idCardBack })
    return ok()
  },

  'GET user-center/api/dopra/selfProduce/getList': ({ world }) => ok(provesOf(world).list),
  'POST user-center/api/dopra/selfProduce/updateBatch': ({ world, body }: Call<{ selfProduceList: SelfProduceProof[] }>) => {
    const list = body.selfProduceList.map((proof) => ({ ...proof, id: proof.id ?? newId() }))
    Object.assign(provesOf(world), { list, status: list.length ? 1 : 0 })
    return ok()
  },
}) satisfies RouteTable
