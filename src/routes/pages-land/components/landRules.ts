// Validates the forms for land records and plots.
import type { Plot } from '@/api/land'
import { isIdCardNumber } from '@/utils/validate'
import { CERTIFIED_LAND } from './landKinds'

/** An area in mu (15 mu = 1 hectare) with at most two decimals: 0, 0.5, 12 or 12.34, but not 012, 1. or .5. */
const AREA_PATTERN = /^(0|[1-9]\d*)(\.\d{1,2})?$/
export const AREA_FORMAT_ERROR = '请输入数字且最多两位小数'

export const isValidArea = (text: string | number): boolean => AREA_PATTERN.test(String(text))

/** A land code with four zeros in a row is incomplete. */
const hasMissingDigits = (code: string) => code.includes('0000')
/** A certificate code has 14 digits for region and household, 4 for the certificate, then J or Q. */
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
  const isCertified = contractType === CERTIFIED_LAND
  return {
    contractor: !contractor.trim() && '请输入姓名',
    idCardNum: idCardNum ? !isIdCardNumber(idCardNum) && '身份证号不正确' : isCertified && '身份证号不能为空',
    // Only certified land needs a code from the user. For other land, the backend assigns the code.
    landContractManagementCode:
      isCertified && (code ? !isCertificateCode(code) && '土地承包经营权代码格式不对' : '土地承包经营权代码不能为空'),
    totalArea: totalArea ? !isValidArea(totalArea) && AREA_FORMAT_ERROR : '承包地总面积不能为空',
    totalPlotCnt: !totalPlotCnt && '承包地块总数不能为空',
  }
}

/** Returns the text of the first error. Plots that aren't planted or that are locked aren't checked. */
export function getPlotsError(plots: Plot[], contractType: string): string | undefined {
  const checkedPlots = plots.flatMap((plot, index) => (plot.plant && !plot.lock ? [{ ...plot, number: index + 1 }] : []))
  if (contractType === CERTIFIED_LAND) {
    for (const { plotCode, number } of checkedPlots) {
      if (!plotCode) return `请输入第${number}地块权代码`
      if (!isPlotCode(plotCode)) return `第${number}地块权代码格式不正确`
    }
  }
  for (const { plotArea, number } of checkedPlots) {
    if (!plotArea) return `请输入第${number}地块土地面积`
    if (!isValidArea(plotArea)) return `第${number}地块土地面积必须是数字且最多两位小数`
  }
  return undefined
}
