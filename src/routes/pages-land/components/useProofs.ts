// The proofs of a land record: which are on offer, and what is attached or taken out. The backend learns of it when the
// record is saved: whoever gives a form up leaves record and papers as they were.
import { ref } from 'vue'
import { getProofMaterials } from '@/api/land'
import { useUserStore } from '@/store/user.store'
import { clickOnce } from '@/utils/clickOnce'
import { toast, withSpinner } from '@/utils/feedback'
import { recordToShow } from '@/utils/replies'
import type { LandForm } from './landForm'
import { proofsOnOffer } from './proofs'
import type { AttachedProof, Proof } from './proofs'

export function useProofs(form: LandForm, seasonId: string) {
  const offer = ref<Proof[]>([])
  const choosing = ref(false)

  const choose = clickOnce(async () => {
    const materials = await withSpinner(async () => {
      const { userId: farmerId = '' } = await useUserStore().awaitUserInfo()
      return recordToShow(await getProofMaterials({ farmerId, seasonId })) ?? {}
    })
    const waiting = form.usages.filter(({ id }) => !id)
    offer.value = proofsOnOffer(materials, form.removed, waiting)
    if (offer.value.length) choosing.value = true
    else toast('当前没有可以添加的证明材料')
  })

  function attach(usage: AttachedProof): void {
    form.usages.push(usage)
    choosing.value = false
    toast('添加成功', 2500, 'success')
  }

  function remove(usage: AttachedProof): void {
    if (usage.id) form.removed.push(usage)
    else toast('删除成功', 2500, 'success')
    form.usages = form.usages.filter((one) => one !== usage)
  }

  return { offer, choosing, choose, attach, remove }
}
