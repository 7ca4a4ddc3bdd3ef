import { computed } from 'vue'
import { navigateBack, stack, usePage } from '@/navigation'

/** For pages that draw their own title bar: the way back from them, which from an only page is the home tab. */
export function useNavBar() {
  const page = usePage()
  return {
    backType: computed(() => (stack[0] === page ? 'home' : 'back')),
    handleBack: () => navigateBack(),
  }
}
