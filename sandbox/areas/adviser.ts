// Service advisers: the one who looks after a farmer, and the road to becoming one.
import { later, newId, ok, part, refuse, sendText, signedIn } from '../core'
import type { World } from '../core'
import type { AdviserApplication, AdviserContract, Counselor } from '@/api/adviser'

const place = { contactProvinceName: '黑龙江省', contactCityName: '绥化市', headUrl: '/pictures/adviser/portrait.svg' }

/** By the `consultantId` that an adviser's QR code carries. */
const counselors: Record<string, Counselor> = {
  '1001': {
    ...place,
    phone: '13800451001',
    username: '李建国',
    email: 'lijianguo@tillmora.example',
    contactDistrictName: '北林区',
    contactStreetName: '西长发镇',
    contactVillageName: '永安村',
    contactAddress: '村委会东侧120米',
    addressDetailInfoReqList: [
      { address: '黑龙江省绥化市北林区西长发镇永安村' },
      { address: '黑龙江省绥化市北林区西长发镇长发村' },
      { address: '黑龙江省绥化市北林区永安满族镇' },
    ],
  },
  '1002': {
    ...place,
    phone: '13800451002',
    username: '王秀兰',
    email: '',
    contactDistrictName: '望奎县',
    contactStreetName: '通江镇',
    contactVillageName: '坤头村',
    contactAddress: '',
    addressDetailInfoReqList: [{ address: '黑龙江省绥化市望奎县通江镇' }],
  },
}

interface Share {
  counselor: Counselor | null
  application: AdviserApplication | null
  contracts: AdviserContract[]
  confirmed: boolean
}

const shareOf = part<Share>((world) => ({
  // Phone numbers that end in 0 still wait for their adviser, so that binding one can be tried.
  counselor: world.phone.endsWith('0') ? null : counselors['1001'],
  application: null,
  contracts: [],
  confirmed: false,
}))

/** What the menus go by: empty without an application. */
export function applicationStatus(world: World): string {
  const { application, confirmed } = shareOf(world)
  if (!application) return ''
  return confirmed ? 'CONFIRMED' : 'SIGNING'
}

/** One contract can be read at once; the others are drawn up when somebody asks for a preview. */
const newContracts = (): AdviserContract[] =>
  (['promotion', 'standard', 'calstandard', 'regimen'] as const).map((agreementType, index) => ({
    id: newId(),
    agreementType,
    signFileId: null,
    contractOssId: index === 0 ? newId() : null,
  }))

const findContract = (world: World, id: string) => shareOf(world).contracts.find((contract) => contract.id === id)
const noContract = () => refuse('合同不存在，请返回后重试')

export default signedIn({
  'GET bff-farmer/app/counselor/current': ({ world }) => ok(shareOf(world).counselor),

  'POST bff-farmer/app/counselor/bind': ({ world, body }) => {
    const counselor = counselors[body.consultantId]
    if (!counselor) return refuse('没有找到这位服务顾问，请核对二维码')
    shareOf(world).counselor = counselor
    return ok()
  },

  'POST bff-consultant/api/badRecord/add': ({ body }) => (body.violationDesc ? ok() : refuse('请填写举报理由')),

  'POST bff-consultant/api/recruit/recruit-operator-apply/detailByUserId': ({ world }) => ok(shareOf(world).application),

  'POST bff-consultant/api/recruit/recruit-operator-apply/currentPoolStatus': ({ world }) => ok(shareOf(world).confirmed),

  'POST bff-consultant/api/recruit/recruit-operator-apply/add-wechat': ({ world, body }) => {
    const share = shareOf(world)
    if (share.application) return refuse('您已提交过申请，请勿重复提交')
    share.application = { ...body, id: newId() }
    share.contracts = newContracts()
    return ok()
  },

  'POST bff-consultant/api/recruit/recruit-operator-apply/update': ({ world, body }) => {
    const share = shareOf(world)
    if (share.application?.id !== body.id) return refuse('申请不存在，请重新填写')
    share.application = body
    return ok()
  },

  'POST bff-consultant/api/recruit/recruit-operator-apply/applyWithContractList': ({ world }) => {
    const { application, contracts } = shareOf(world)
    if (!application) return refuse('您还没有提交服务顾问申请')
    return ok({ id: application.id, recruitContractSignDTOList: contracts })
  },

  'POST bff-consultant/api/recruit/recruit-contract-sign/previewContract': ({ world, body }) => {
    const contract = findContract(world, body.id)
    if (!contract) return noContract()
    contract.contractOssId ??= newId()
    return ok({ contractOssId: contract.contractOssId })
  },

  'POST bff-consultant/api/recruit/recruit-contract-sign/signContract': ({ world, body }) => {
    const contract = findContract(world, body.id)
    if (!contract) return noContract()
    if (contract.signFileId) return refuse('该合同已签署')
    sendText(world.phone, '您有一份服务顾问合同待签署，请点击短信中的链接完成签署。')
    // The person follows the link in the message and signs there.
    later(world, 8, () => (contract.signFileId ??= newId()))
    return ok()
  },

  'POST bff-consultant/api/recruit/recruit-operator-apply/apply_Wechat_refuse_sign': ({ world, body }) => {
    const share = shareOf(world)
    if (share.application?.id !== body.id) return refuse('申请不存在')
    Object.assign(share, { application: null, contracts: [], confirmed: false })
    return ok()
  },

  'POST bff-consultant/api/recruit/recruit-operator-apply/apply_Wechat_Update_confirming': ({ world, body }) => {
    const share = shareOf(world)
    if (share.application?.id !== body.id) return refuse('申请不存在')
    if (share.contracts.some((contract) => !contract.signFileId)) return refuse('请先签署全部合同')
    if (!body.bankId) return refuse('请选择银行卡')
    share.confirmed = true
    return ok()
  },
})
