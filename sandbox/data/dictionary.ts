// Lists of settings that the app reads by their key.
import type { DictEntry } from '@/api/farmerGoods'

const entry = (key: string, value: string, remark = ''): DictEntry => ({ key, value, remark })

export const dictionary: Record<string, DictEntry[]> = {
  // The packagings of farm inputs; `remark` is the unit in which they are counted.
  packaging_spec: [
    entry('1', '4500粒/袋', '袋'),
    entry('2', '25公斤/袋', '袋'),
    entry('3', '50公斤/袋', '袋'),
    entry('4', '500公斤/吨包', '包'),
  ],
  // The minimum tonnes for a truck: the default, and exceptions by company.
  DefaultTonnageForAppointment: [entry('默认吨数', '35')],
  FennockCompany: [entry('Varrow绥化公司', '30')],
  // Tonnes of grain for one tonne of the green-channel right that comes with farm inputs.
  GreenChannelProportion: [entry('玉米', '20'), entry('大豆', '12'), entry('水稻', '20')],
  // The app warns the seller when the remaining quota falls below these tonnes.
  ReturnUpperLimit: [entry('常规', '100'), entry('绿通', '60')],
}
