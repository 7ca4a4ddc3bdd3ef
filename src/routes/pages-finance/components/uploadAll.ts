import { uploadFinanceFile } from '@/api/finance'
import type { UploadedFile } from '@/api/finance'
import { Cancelled } from '@/utils/cancelled'
import { confirm, withSpinner } from '@/utils/feedback'
import { requireFound, okData } from '@/utils/replies'

/** Uploads a file. A response without the file's path counts as a failure. */
export async function uploadFile(path: string, name: string): Promise<UploadedFile> {
  const reply = await uploadFinanceFile(path, name)
  return requireFound(okData({ ...reply, message: reply.message || '上传失败' }), '上传失败')
}

/** Uploads files one after the other. Then lets the user retry the failed uploads without selecting the files again. */
export async function uploadAll<Item>(files: Item[], upload: (file: Item) => Promise<unknown>): Promise<void> {
  const failed: Item[] = []
  await withSpinner(async () => {
    for (const file of files) {
      await upload(file).catch((error) => {
        if (error instanceof Cancelled) throw error
        failed.push(file)
      })
    }
  }, '上传中...')
  if (!failed.length) return
  if (await confirm({ content: `${failed.length}个附件没有上传成功`, confirmText: '再试一次' })) await uploadAll(failed, upload)
}
