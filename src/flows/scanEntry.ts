// Handles a scanned code: assigns the adviser named in the code to the farmer, or reports the code to the backend.
import { scanCode } from '@/api/user'
import { isTabRoute, navigateTo, switchTab, topPage } from '@/navigation'
import { useFarmerStore } from '@/store/farmer.store'
import { useGlobalStore } from '@/store/global.store'
import type { ScannedLinkQuery } from '@/store/global.store'
import { useUserStore } from '@/store/user.store'
import { alert, confirm, withSpinner } from '@/utils/feedback'
import { isOk } from '@/utils/isOk'
import { failureText } from '@/utils/showFailure'
import { UserError } from '@/utils/userError'

async function showTab(route = ''): Promise<void> {
  if (isTabRoute(route)) await switchTab(route)
}

/** Makes the adviser whose code was scanned the farmer's own adviser. Rejects with an error text for the user. */
export async function scanForConsultant(scanEntry?: ScannedLinkQuery | null, tabUrl?: string): Promise<void> {
  if (!scanEntry?.consultantId) return
  const reply = await useFarmerStore().updateCounselor(scanEntry.consultantId)
  if (!isOk(reply)) throw new UserError(failureText(reply))
  await showTab(tabUrl)
  // Don't wait for the user's answer: the caller continues meanwhile.
  confirm({
    title: '绑定成功',
    content: '绑定服务顾问成功，您可以在“我的顾问”查看您的服务顾问',
    confirmText: '去查看',
    cancelText: '好的',
    staysOnNewPage: true,
  }).then((isConfirmed) => {
    if (isConfirmed && !topPage()?.route.includes('pages-adviser')) navigateTo('/pages-adviser/index')
  })
}

/** Tells the backend which code the farmer scanned, and who their adviser is. Rejects with an error text for the user. */
export async function scanForDiscount(scanEntry?: ScannedLinkQuery | null): Promise<void> {
  if (!scanEntry?.scanCode) return
  const farmer = useFarmerStore()
  if (!(await useUserStore().isVerified())) throw new UserError('请先完成实名认证再扫描')
  const consultant = farmer.consultant ?? (await farmer.getConsultant())
  if (!consultant?.phone) throw new UserError('请先绑定服务顾问在扫描')

  const { userId, realName, mobile } = farmer.farmerInfo
  const report = {
    ...scanEntry,
    farmerId: userId,
    farmerName: realName,
    farmerPhone: mobile,
    consultantName: consultant.username,
  }
  const reply = await withSpinner(() => scanCode(report), '正在扫码...')
  if (!isOk(reply)) throw new UserError(failureText(reply))
  confirm({ title: '扫码成功', content: '扫码成功！', staysOnNewPage: true })
}

/** Handles a scanned code once the farmer's record is complete. After a failure the code stays stored for another try. */
export async function handleScanEntry(scanEntry?: ScannedLinkQuery | null, tabUrl?: string): Promise<void> {
  if (!useFarmerStore().isComplete) return
  try {
    await scanForConsultant(scanEntry, tabUrl)
    await scanForDiscount(scanEntry)
    useGlobalStore().scanInfo = {}
  } catch (error) {
    await showTab(tabUrl)
    alert({ title: '错误', content: failureText(error) })
  }
}
