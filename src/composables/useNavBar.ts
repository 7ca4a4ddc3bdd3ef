import { computed } from 'vue'
import { navigateBack, stack, usePage } from '@/navigation'

/** The Back button of pages with their own title bar. If no page is below, it leads to the home tab and shows the home icon. */
export function useNavBar() {
  const page = usePage()
  return {
    backType: computed(() => (stack[0] === page ? 'home' : 'back')),
    handleBack: () => navigateBack(),
  }
}
