import { uploadFinanceFile } from '@/api/finance'
import type { UploadedFile } from '@/api/finance'
import { Cancelled } from '@/utils/cancelled'
import { confirm, withSpinner } from '@/utils/feedback'
import { requireFound, okData } from '@/utils/replies'

/** Keeps a file with the platform. One whose place isn't told isn't kept. */
export async function storeFile(path: string, name: string): Promise<UploadedFile> {
  const reply = await uploadFinanceFile(path, name)
  return requireFound(okData({ ...reply, message: reply.message || '上传失败' }), '上传失败')
}

/** Uploads files one by one. Those that fail needn't be looked for again: they are tried once more if the user wants to. */
export async function uploadAll<File>(files: File[], upload: (file: File) => Promise<unknown>): Promise<void> {
  const failed: File[] = []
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
