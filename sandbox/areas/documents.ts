// Uploads and downloads of pictures, and text recognition for photos of documents.
import type { RecognisedDocument } from '@/api/user'
import { RawResponse, financeOk, financeRefuse, ok, refuse, requireSignIn } from '../core'
import type { RouteTable, ApiRequest } from '../core'
import { getAccount, createCreditCode } from '../account'
import { readStoredFile, isFileStored, storeFile } from '../files'
import { getPlaceName } from '../regions'

/**
 * Stores uploaded files, returns them by id, and simulates text recognition. An upload answers
 * with the id of the stored file, and a recognition request passes such an id back as `ossId`. The
 * file only has to exist and be large enough, since its content has no influence on the result.
 * The recognised fields come from the identity card in the user's account, from fixed texts and
 * from random digits.
 */
const createRandomDigits = (count: number) =>
  String(Math.random())
    .slice(2, 2 + count)
    .padEnd(count, '6')

function recogniseDocument({ user, body }: ApiRequest<{ type: string; idCardSide?: string }>): RecognisedDocument | null {
  const { identityCard } = getAccount(user)
  const { name, idNo, gender, ethnic, birth, address, signOrganization, signDate, expirationDate } = identityCard
  switch (body.type) {
    case '11':
      // Only 'back' selects the issuing details; a missing side counts as the front.
      if (body.idCardSide === 'back') return { signOrganization, signDate, expirationDate }
      return { name, idNo, gender, ethnic, birth, address }
    case '21':
      return {
        bankCardNo: `6228 4801 7${createRandomDigits(3)} ${createRandomDigits(4)} ${createRandomDigits(3)}`,
        bankName: '中国农业银行',
      }
    // Place name and credit code both start from the first six digits of the identity number, so
    // they belong to the same region. The lookbehind drops the final 县, 市 or 区 only if two
    // characters remain before it: 方正县 becomes 方正, but 沛县 stays whole.
    case '31':
      return {
        unitName: `${getPlaceName(idNo.slice(0, 6)).replace(/(?<=..)[县市区]$/, '')}新禾粮食种植专业合作社`,
        socialCode: createCreditCode(idNo.slice(0, 6), Number(createRandomDigits(5))),
        legalPerson: name,
        type: '农民专业合作社',
        registeredCapital: '叁佰万元整',
        address,
        businessNature: '粮食种植、收购、烘干、仓储及销售',
        incorporationDate: '2019-04-12',
        validityStartDte: '2019-04-12',
        validityPeriod: '2039-04-11',
      }
    default:
      // The route still answers with success for an unknown type, with null as the data.
      return null
  }
}

/** Simulates failed text recognition for very small files. */
const isLegible = async (id: string) => isFileStored(id) && (await readStoredFile(id)).length > 2000

export default {
  'GET user-center/api/common/bridge/image': async ({ query }) => new RawResponse('image/png', await readStoredFile(query.ossUrlId)),

  'POST finance-platform/api/file/upload': ({ file, fileName = '' }) => {
    // A missing file and an empty one both fail this test, so neither is stored.
    if (!file?.length) return financeRefuse('文件上传失败，请重试')
    const id = storeFile(file)
    // The path in `fullUrl` leads to the download route below, which reads the file by the same
    // id.
    return financeOk({ targetName: id, originName: fileName, fullUrl: `/gw/finance-platform/files/${id}?expires=3600` })
  },

  'GET finance-platform/files/:id': async ({ params }) => new RawResponse('image/jpeg', await readStoredFile(params.id)),

  ...requireSignIn({
    'POST user-center/api/common/upload': ({ file }) => (file?.length ? ok({ id: storeFile(file) }) : refuse('图片上传失败，请重试')),
    'POST user-center/api/common/upload/file/name': ({ file }) =>
      file?.length ? ok({ id: storeFile(file) }) : refuse('文件上传失败，请重试'),
    'POST user-center/api/common/ocrRecognize': async (request) =>
      (await isLegible(request.body.ossId)) ? ok(recogniseDocument(request)) : refuse('图片识别失败，请重新拍摄'),
  }),
} satisfies RouteTable
