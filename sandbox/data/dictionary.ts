// The backend's settings. The app requests a list by its key.
import type { DictEntry } from '@/api/farmerGoods'

const entry = (key: string, value: string, remark = ''): DictEntry => ({ key, value, remark })

export const dictionary: Record<string, DictEntry[]> = {
  // Package sizes of farm inputs. `remark` is the unit for the number of packages.
  packaging_spec: [
    entry('1', '4500粒/袋', '袋'),
    entry('2', '25公斤/袋', '袋'),
    entry('3', '50公斤/袋', '袋'),
    entry('4', '500公斤/吨包', '包'),
  ],
  // The minimum tonnes that a truck delivers: first the default, then the companies with another minimum.
  DefaultTonnageForAppointment: [entry('默认吨数', '35')],
  FennockCompany: [entry('Varrow绥化公司', '30')],
  // Farm-input orders come with a permit for the green channel: tonnes of grain for each tonne of the permit.
  GreenChannelProportion: [entry('玉米', '20'), entry('大豆', '12'), entry('水稻', '20')],
  // The app warns sellers whose remaining delivery quota is below these tonnes: for normal deliveries and for the green channel.
  ReturnUpperLimit: [entry('常规', '100'), entry('绿通', '60')],
}
