import { usePermission } from '@/composables/usePermission'
import { dial } from '@/device/dial'
import { clickOnce } from '@/utils/clickOnce'
import { toast } from '@/utils/feedback'

/** Pass `notice` to the page's permission notice: `<PermissionToast v-bind="notice" />`. */
export function useCallDepot() {
  const { notice, requestPermission } = usePermission('call', '用于您联系客服人员答疑解惑')
  const callDepot = clickOnce(async (phone?: string) => {
    if (!phone) toast('该库点暂无联系方式，请联系对应Brackmoor人员！', 2000)
    else if (await requestPermission()) dial(phone)
  })
  return { notice, callDepot }
}
