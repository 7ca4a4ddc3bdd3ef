// What may be typed into the land forms: the first thing that is wrong with a field, in words, or nothing.
import type { Plot } from '@/api/land'
import { checkIdCard } from '@/utils/validate'
import { CERTIFIED } from './landKinds'

/** Mu with at most two decimals: 0, 0.5, 12, 12.34; not 012, 1. or .5. */
const AREA = /^(0|[1-9]\d*)(\.\d{1,2})?$/
export const AREA_FORM = '请输入数字且最多两位小数'

export const isArea = (text: string | number): boolean => AREA.test(String(text))

const missesDigits = (code: string) => code.includes('0000')
/** 14 digits of the place and the family, four of the certificate, and J or Q. */
export const isCertificateCode = (code: string): boolean => /^\d{18}[JQ]$/.test(code) && !missesDigits(code)
const isPlotCode = (code: string): boolean => /^\d{19}$/.test(code) && !missesDigits(code)

export interface LandAnswers {
  contractType: string
  contractor: string
  idCardNum: string
  landContractManagementCode: string
  totalArea: string
  totalPlotCnt: string
}

export function landErrors({
  contractType,
  contractor,
  idCardNum,
  landContractManagementCode: code,
  totalArea,
  totalPlotCnt,
}: LandAnswers) {
  const certified = contractType === CERTIFIED
  return {
    contractor: !contractor.trim() && '请输入姓名',
    idCardNum: idCardNum ? !checkIdCard(idCardNum) && '身份证号不正确' : certified && '身份证号不能为空',
    // Land without a certificate has a code of the backend's, or none.
    landContractManagementCode:
      certified && (code ? !isCertificateCode(code) && '土地承包经营权代码格式不对' : '土地承包经营权代码不能为空'),
    totalArea: totalArea ? !isArea(totalArea) && AREA_FORM : '承包地总面积不能为空',
    totalPlotCnt: !totalPlotCnt && '承包地块总数不能为空',
  }
}

/** The first thing that is wrong with the plots that count: those that are planted and not fixed. */
export function plotsError(plots: Plot[], contractType: string): string | undefined {
  const tested = plots.flatMap((plot, index) => (plot.plant && !plot.lock ? [{ ...plot, place: index + 1 }] : []))
  if (contractType === CERTIFIED) {
    for (const { plotCode, place } of tested) {
      if (!plotCode) return `请输入第${place}地块权代码`
      if (!isPlotCode(plotCode)) return `第${place}地块权代码格式不正确`
    }
  }
  for (const { plotArea, place } of tested) {
    if (!plotArea) return `请输入第${place}地块土地面积`
    if (!isArea(plotArea)) return `第${place}地块土地面积必须是数字且最多两位小数`
  }
  return undefined
}
