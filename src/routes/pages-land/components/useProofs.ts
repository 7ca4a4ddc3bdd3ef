// The proofs of a land record: which are on offer, and what is attached or taken out.
import { ref } from 'vue'
import { addProofMarterialUsage, deleteProofMarterialUsage, getProofMaterials } from '@/api/land'
import { useUserStore } from '@/store/user.store'
import { clickOnce } from '@/utils/clickOnce'
import { toast, underLoading } from '@/utils/feedback'
import { freeForgotten, rememberProofs } from './landForm'
import type { LandForm } from './landForm'
import { accepted } from './landReply'
import { belongsTo, proofsOnOffer } from './proofs'
import type { AttachedProof, Proof } from './proofs'

export function useProofs(form: LandForm, seasonId: string) {
  const offer = ref<Proof[]>([])
  const choosing = ref(false)

  const choose = clickOnce(async () => {
    const materials = await underLoading(async () => {
      const { userId: farmerId = '' } = await useUserStore().awaitUserInfo()
      await freeForgotten()
      return accepted(await getProofMaterials({ farmerId, seasonId }))
    })
    const waiting = form.usages.filter(({ id }) => !id)
    offer.value = proofsOnOffer(materials, form.removed, waiting)
    if (offer.value.length) choosing.value = true
    else toast('当前没有可以添加的证明材料')
  })

  /** Where the backend still keeps the paper's area for what was taken out, the new part waits for the record to be saved. */
  const attach = clickOnce(async (usage: AttachedProof & { proofMaterialId: string }) => {
    const proof = offer.value.find(({ id }) => id === usage.proofMaterialId)
    const held = !!proof && form.removed.some(belongsTo(proof))
    const id = held ? undefined : await underLoading(async () => accepted(await addProofMarterialUsage(usage)))
    if (id) form.attachedHere.push(id)
    form.usages.push({ ...usage, id })
    rememberProofs()
    choosing.value = false
    toast('添加成功', 2500, 'success')
  })

  /** Nobody knows whether they are deleted: the next try is told that they are gone, or does it. */
  const unheard = new Set<string>()

  const remove = clickOnce(async (usage: AttachedProof) => {
    const { id } = usage
    // A stored record keeps what it has until it is saved.
    if (id && form.farmerLandId) form.removed.push(usage)
    else if (id) {
      await underLoading(async () => {
        const reply = await deleteProofMarterialUsage(id).catch((failure) => {
          unheard.add(id)
          throw failure
        })
        if (!unheard.has(id)) accepted(reply)
      })
      form.attachedHere = form.attachedHere.filter((one) => one !== id)
      toast('删除成功', 2500, 'success')
    }
    form.usages = form.usages.filter((one) => one !== usage)
  })

  return { offer, choosing, choose, attach, remove }
}
