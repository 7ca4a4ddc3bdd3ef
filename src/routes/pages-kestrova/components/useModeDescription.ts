import { ref, watch } from 'vue'
import { getConfigByKey } from '@/api/user'
import { useLatestRequest } from '@/composables/useLatestRequest'
import { logFailure } from '@/utils/logFailure'

const configKeys: Record<number, string | undefined> = { 1: 'KESTROVA_QH_INFO', 2: 'KESTROVA_XH_INFO' }

/** Fetches a text that explains the selected price mode (futures or spot). The text is optional, so a failure is only logged. */
export function useModeDescription(mode: () => number | undefined) {
  const description = ref('')
  const ignoreOutdated = useLatestRequest()
  watch(
    mode,
    async (newMode) => {
      description.value = ''
      const key = configKeys[Number(newMode)]
      try {
        const reply = await ignoreOutdated(key ? getConfigByKey(key) : Promise.resolve(undefined))
        description.value = reply?.data?.configDes ?? ''
      } catch (failure) {
        logFailure(failure)
      }
    },
    { immediate: true },
  )
  return description
}
