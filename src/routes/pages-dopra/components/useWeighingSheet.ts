// Opens the weighing sheet of an outbound load, and starts its signature.
import request from '@/api/common/request'
import { getWeighingSheet, launchOutboundConfirmOrder, uploadPDF } from '@/api/dopraOutbound'
import type { OutboundWeighing } from '@/api/dopraOutbound'
import { openDocument } from '@/device/openDocument'
import { navigateTo, useIsCurrentPage } from '@/navigation'
import { clickOnce } from '@/utils/clickOnce'
import { withSpinner } from '@/utils/feedback'
import { isOk } from '@/utils/isOk'
import { UserError } from '@/utils/userError'
import { createSheetName } from './outbound'
import type { Signer } from './useOutboundOrder'

/**
 * Takes two requests: the first returns the address of the sheet in `data`, the second downloads
 * it. Each failure becomes a `UserError` with its own text, so the user can tell a missing number
 * from a failed download.
 */
async function downloadSheet({ checkWeighingCode }: OutboundWeighing): Promise<Blob> {
  if (!checkWeighingCode) throw new UserError('缺少检斤单号')
  const reply = await getWeighingSheet(checkWeighingCode)
  if (!isOk(reply) || !reply.data) throw new UserError(reply.message || '获取检斤单失败')
  return request.download(reply.data).catch(() => {
    throw new UserError('下载检斤单失败')
  })
}

export function useWeighingSheet() {
  const isCurrentPage = useIsCurrentPage()

  const viewWeighing = clickOnce(async (load: OutboundWeighing) => {
    const file = await withSpinner(() => downloadSheet(load), '加载中...')
    // The user may have left the page during the download. Without this check the document would
    // open over another page.
    if (!isCurrentPage()) return
    await openDocument(file, createSheetName(load.checkWeighingCode)).catch(() => {
      throw new UserError('打开检斤单失败')
    })
  })

  /** Uploads the weighing sheet and returns the URL where it is signed. */
  async function getSigningUrl(load: OutboundWeighing, { phone, name: applyName }: Signer, companyName: string): Promise<string> {
    // The order matters: the sheet is downloaded, then uploaded, and the id from the upload
    // becomes the `ossId` of the signing order. A failure at any step throws, so no signature is
    // launched without an uploaded file.
    const upload = await uploadPDF(await downloadSheet(load), createSheetName(load.checkWeighingCode))
    if (!isOk(upload) || !upload.data?.id) throw new UserError(upload.message || '上传检斤单失败')
    const order = { ossId: upload.data.id, checkWeighingCode: load.checkWeighingCode ?? '', applyName, companyName, phone }
    const reply = await launchOutboundConfirmOrder(order)
    if (!isOk(reply) || !reply.data) throw new UserError(reply.message || '获取签字地址失败')
    return reply.data
  }

  async function signWeighing(load: OutboundWeighing, signer: Signer, companyName = ''): Promise<void> {
    const url = await withSpinner(() => getSigningUrl(load, signer, companyName), '获取签名中...')
    // Leaving the page skips only the navigation. The signature has already been launched by then.
    if (isCurrentPage()) await navigateTo('/pages-dopra/appointment/esign-view', { url })
  }

  return { viewWeighing, signWeighing }
}
