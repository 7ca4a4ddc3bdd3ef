import { UserError } from '@/utils/userError'

/** Opens the phone's share sheet. Returns false if the user closes it without sharing. */
export async function shareLink(text: string, url: string): Promise<boolean> {
  const { Share } = await import('@capacitor/share')
  if (!(await Share.canShare()).value) throw new UserError('当前设备不支持分享')
  return Share.share({ text, url }).then(
    () => true,
    () => false,
  )
}
