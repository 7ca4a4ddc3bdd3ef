// The form for a transfer contract, with which another party transferred land to the user.
import { getRegionCodes, toRegionFields } from '@/api/common/regions'
import type { TransferContract } from '@/api/land'
import type { Picture } from '@/composables/usePictures'
import { AREA_FORMAT_ERROR, isValidArea } from './landRules'

export interface TransferForm {
  contractName: string
  /** Name of the previous user of the land. */
  comeFrom: string
  /** In mu (15 mu = 1 hectare). */
  area: string
  /** The value of a `ProvinceCityArea`: five region codes, sometimes followed by the five names. */
  region: string[]
  begin?: string
  end?: string
  pictures: Picture[]
}

export const createTransferForm = (): TransferForm => ({ contractName: '', comeFrom: '', area: '', region: [], pictures: [] })

export const toTransferForm = (contract: TransferContract, pictures: Picture[]): TransferForm => ({
  contractName: contract.contractName ?? '',
  comeFrom: contract.comeFrom ?? '',
  area: String(contract.area ?? ''),
  region: getRegionCodes(contract),
  begin: contract.circulationBeginTiime?.slice(0, 10),
  end: contract.circulationEndTime?.slice(0, 10),
  pictures,
})

function getAreaError(area: string): string | false {
  if (!area.trim()) return '土地面积不能为空'
  if (Number.isNaN(Number(area))) return '土地面积格式有误'
  return !isValidArea(area) && AREA_FORMAT_ERROR
}

export const getTransferErrors = ({ comeFrom, area, region, begin = '', end = '', pictures }: TransferForm) => ({
  comeFrom: !comeFrom.trim() && '土地流出方不能为空',
  area: getAreaError(area),
  region: !region.some(Boolean) && '请填写土地所在地区',
  begin: !begin && '流转开始时间不能为空',
  end: end ? end <= begin && '流转开始时间必须小于流转结束时间' : '流转结束时间不能为空',
  pictures: !pictures.length && '请上传流转合同照片',
})

export async function toTransferContract(form: TransferForm, imageIds: string[]): Promise<TransferContract> {
  const region = await toRegionFields(form.region)
  return {
    ...region,
    village: region.villageName,
    comeFrom: form.comeFrom,
    area: form.area,
    circulationBeginTiime: form.begin ?? '',
    circulationEndTime: form.end ?? '',
    imageIds,
  }
}
