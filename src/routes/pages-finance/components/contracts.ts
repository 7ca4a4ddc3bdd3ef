// Opens contracts of credit lines and loans, which are files on the finance platform.
import request from '@/api/common/request'
import type { LoanContract } from '@/api/plantingLoan'
import { openDocument } from '@/device/openDocument'
import { withSpinner } from '@/utils/feedback'
import { UserError } from '@/utils/userError'
import { parseContractAddress } from '@/utils/webAddress'

/** Downloads a contract and opens it in the phone's viewer. */
export async function viewPdf({ contractFullPath, contractName }: Pick<LoanContract, 'contractFullPath' | 'contractName'>): Promise<void> {
  const address = parseContractAddress(contractFullPath)
  if (!address) throw new UserError('合同文件打不开，请联系客服')
  const file = await withSpinner(() => request.download(address.href), '加载中...')
  await openDocument(file, /\.\w{2,4}$/.test(contractName) ? contractName : `${contractName || '合同'}.pdf`)
}
