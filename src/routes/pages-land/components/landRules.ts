// Validates the land forms. The functions return the first error text, or nothing.
import type { Plot } from '@/api/land'
import { checkIdCard } from '@/utils/validate'
import { CERTIFIED } from './landKinds'

/** An area in mu, with at most two decimals: 0, 0.5, 12 or 12.34, but not 012, 1. or .5. */
const AREA = /^(0|[1-9]\d*)(\.\d{1,2})?$/
export const AREA_FORMAT_ERROR = '请输入数字且最多两位小数'

export const isArea = (text: string | number): boolean => AREA.test(String(text))

/** Four zeros in a row mean that digits are missing. */
const hasMissingDigits = (code: string) => code.includes('0000')
/** 14 digits for the region and the household, 4 for the certificate, then J or Q. */
export const isCertificateCode = (code: string): boolean => /^\d{18}[JQ]$/.test(code) && !hasMissingDigits(code)
const isPlotCode = (code: string): boolean => /^\d{19}$/.test(code) && !hasMissingDigits(code)

export interface LandInput {
  contractType: string
  contractor: string
  idCardNum: string
  landContractManagementCode: string
  totalArea: string
  totalPlotCnt: string
}

export function getLandErrors({
  contractType,
  contractor,
  idCardNum,
  landContractManagementCode: code,
  totalArea,
  totalPlotCnt,
}: LandInput) {
  const isCertified = contractType === CERTIFIED
  return {
    contractor: !contractor.trim() && '请输入姓名',
    idCardNum: idCardNum ? !checkIdCard(idCardNum) && '身份证号不正确' : isCertified && '身份证号不能为空',
    // Land without a certificate has a code assigned by the backend, or none.
    landContractManagementCode:
      isCertified && (code ? !isCertificateCode(code) && '土地承包经营权代码格式不对' : '土地承包经营权代码不能为空'),
    totalArea: totalArea ? !isArea(totalArea) && AREA_FORMAT_ERROR : '承包地总面积不能为空',
    totalPlotCnt: !totalPlotCnt && '承包地块总数不能为空',
  }
}

/** Returns the first error in the plots that are planted and not locked. */
export function getPlotsError(plots: Plot[], contractType: string): string | undefined {
  const checkedPlots = plots.flatMap((plot, index) => (plot.plant && !plot.lock ? [{ ...plot, number: index + 1 }] : []))
  if (contractType === CERTIFIED) {
    for (const { plotCode, number } of checkedPlots) {
      if (!plotCode) return `请输入第${number}地块权代码`
      if (!isPlotCode(plotCode)) return `第${number}地块权代码格式不正确`
    }
  }
  for (const { plotArea, number } of checkedPlots) {
    if (!plotArea) return `请输入第${number}地块土地面积`
    if (!isArea(plotArea)) return `第${number}地块土地面积必须是数字且最多两位小数`
  }
  return undefined
}
