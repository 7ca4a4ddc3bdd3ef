// The backend's lists of options and limits. The app requests each list by its key.
import type { DictEntry } from '@/api/farmerGoods'

const createEntry = (key: string, value: string, remark = ''): DictEntry => ({ key, value, remark })

export const dictionary: Record<string, DictEntry[]> = {
  // Package sizes of farm inputs. `remark` is the unit for the number of packages.
  packaging_spec: [
    createEntry('1', '4500粒/袋', '袋'),
    createEntry('2', '25公斤/袋', '袋'),
    createEntry('3', '50公斤/袋', '袋'),
    createEntry('4', '500公斤/吨包', '包'),
  ],
  // The minimum tonnes that a truck delivers: first the default, then the companies with another minimum.
  DefaultTonnageForAppointment: [createEntry('默认吨数', '35')],
  FennockCompany: [createEntry('Varrow绥化公司', '30')],
  // An order of farm inputs has a green-channel quota. Each tonne of the quota covers this many tonnes of grain.
  GreenChannelProportion: [createEntry('玉米', '20'), createEntry('大豆', '12'), createEntry('水稻', '20')],
  // The app warns sellers whose remaining delivery quota is below these tonnes: for normal deliveries and for the green channel.
  ReturnUpperLimit: [createEntry('常规', '100'), createEntry('绿通', '60')],
}
