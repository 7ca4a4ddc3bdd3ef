// Lists that the group's people keep for the app.
import type { DictEntry } from '@/api/farmerGoods'

const entry = (key: string, value: string, remark = ''): DictEntry => ({ key, value, remark })

export const dictionary: Record<string, DictEntry[]> = {
  // How farm inputs are packed, and by what they are counted.
  packaging_spec: [
    entry('1', '4500粒/袋', '袋'),
    entry('2', '25公斤/袋', '袋'),
    entry('3', '50公斤/袋', '袋'),
    entry('4', '500公斤/吨包', '包'),
  ],
  // Tonnes that a truck carries at least, and where it is different.
  DefaultTonnageForAppointment: [entry('默认吨数', '35')],
  FennockCompany: [entry('Varrow绥化公司', '30')],
  // Tonnes of grain that one tonne of a farm-input right covers.
  GreenChannelProportion: [entry('玉米', '20'), entry('大豆', '12'), entry('水稻', '20')],
  // Tonnes that are left when the seller is warned.
  ReturnUpperLimit: [entry('常规', '100'), entry('绿通', '60')],
}
