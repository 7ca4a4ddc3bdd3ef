import { computed } from 'vue'
import { navigateBack, pageStack, usePage } from '@/navigation'

/** The Back button of pages with their own title bar. If there is no page to go back to, it shows the home icon and opens the home tab. */
export function useNavBar() {
  const page = usePage()
  return {
    backType: computed(() => (pageStack[0] === page ? 'home' : 'back')),
    handleBack: () => navigateBack(),
  }
}
