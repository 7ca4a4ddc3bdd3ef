import { ref, watch } from 'vue'
import { getConfigByKey } from '@/api/user'
import { useLatestRequest } from '@/composables/useLatestRequest'
import { logFailure } from '@/utils/logFailure'

const keys: Record<number, string | undefined> = { 1: 'KESTROVA_QH_INFO', 2: 'KESTROVA_XH_INFO' }

/** What a mode means, in the backend's words. The form does without it. */
export function useModeDescription(mode: () => number | undefined) {
  const description = ref('')
  const latest = useLatestRequest()
  watch(
    mode,
    async (chosen) => {
      description.value = ''
      const key = keys[Number(chosen)]
      try {
        const reply = await latest(key ? getConfigByKey(key) : Promise.resolve(undefined))
        description.value = reply?.data?.configDes ?? ''
      } catch (failure) {
        logFailure(failure)
      }
    },
    { immediate: true },
  )
  return description
}
