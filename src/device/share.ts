import { UserError } from '@/utils/userError'

/** The phone's own share sheet; false when the user thinks better of it. */
export async function shareAddress(text: string, url: string): Promise<boolean> {
  const { Share } = await import('@capacitor/share')
  if (!(await Share.canShare()).value) throw new UserError('当前设备不支持分享')
  return Share.share({ text, url }).then(
    () => true,
    () => false,
  )
}
