// Lets the user attach proofs to a land record and remove them. The backend is only updated when the record is saved, so
// leaving the form changes nothing.
import { ref } from 'vue'
import { getProofMaterials } from '@/api/land'
import { useUserStore } from '@/store/user.store'
import { clickOnce } from '@/utils/clickOnce'
import { toast, withSpinner } from '@/utils/feedback'
import { recordToShow } from '@/utils/replies'
import type { LandForm } from './landForm'
import { getAvailableProofs } from './proofs'
import type { AttachedProof, Proof } from './proofs'

/**
 * Changes the caller's form object in place, so attached and removed proofs stay there until the
 * record is saved.
 */
export function useProofs(form: LandForm, seasonId: string) {
  const availableProofs = ref<Proof[]>([])
  const isProofSheetOpen = ref(false)

  const openProofSheet = clickOnce(async () => {
    const materials = await withSpinner(async () => {
      const { userId: farmerId = '' } = await useUserStore().awaitUserInfo()
      return recordToShow(await getProofMaterials({ farmerId, seasonId })) ?? {}
    })
    // Attached proofs without an id exist only in this form. The fetched materials can't reflect
    // them or the pending removals, so both lists are passed along.
    const unsaved = form.attachedProofs.filter(({ id }) => !id)
    availableProofs.value = getAvailableProofs(materials, form.removedProofs, unsaved)
    if (availableProofs.value.length) isProofSheetOpen.value = true
    else toast('当前没有可以添加的证明材料')
  })

  function attachProof(usage: AttachedProof): void {
    form.attachedProofs.push(usage)
    isProofSheetOpen.value = false
    toast('添加成功', 2500, 'success')
  }

  function removeProof(usage: AttachedProof): void {
    // A saved proof is remembered for the next save, whereas an unsaved one just leaves the list.
    if (usage.id) form.removedProofs.push(usage)
    else toast('删除成功', 2500, 'success')
    // Compares by reference, because unsaved proofs have no id. Pass the very entry from the list:
    // a copy would match nothing and stay attached.
    form.attachedProofs = form.attachedProofs.filter((other) => other !== usage)
  }

  return { availableProofs, isProofSheetOpen, openProofSheet, attachProof, removeProof }
}
