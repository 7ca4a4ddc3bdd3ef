// Farm inputs from the mall, and the address book.
import { emptyList, emptyPage, newId, nothing, ok, part, refuse, signedIn } from '../core'
import type { Area } from '../core'
import { accountOf, isOldCustomer } from '../account'
import { dictionary } from '../data/dictionary'
import { parentOf, placeName } from '../regions'
import type { AddressEntry } from '@/api/farmerGoods'

const fullText = (entry: AddressEntry) =>
  [entry.provinceName, entry.cityName, entry.districtName, entry.detailAddress].join('')

const listed = (entry: AddressEntry): AddressEntry => ({ ...entry, address: fullText(entry) })

const CITY = '231200'
const oldEntries = [
  { districtCode: '231202', districtName: '北林区', detailAddress: '西长发镇永安村3组18号', remark: '家' },
  { districtCode: '231221', districtName: '望奎县', detailAddress: '通江镇粮库对面农资店', remark: '' },
]

/** A newcomer hasn't written any yet. */
const addressBook = part<AddressEntry[]>((world) =>
  (isOldCustomer(world.phone) ? oldEntries : []).map((entry, index) =>
    listed({
      ...entry,
      id: newId(),
      addressNo: `DZ${String(index + 1).padStart(6, '0')}`,
      contactName: accountOf(world).person.name ?? '',
      phone: world.phone,
      provinceCode: parentOf(CITY),
      provinceName: placeName(parentOf(CITY)),
      cityCode: CITY,
      cityName: placeName(CITY),
    }),
  ),
)

const book = 'POST product-center/api/farmerGoods/userAddressBook'
const pickups = 'POST product-center/api/farmerGoods/farmergoodspickupinfo'

export default {
  ...signedIn({
    [`${book}/queryAddressBook`]: ({ world }) => ok(addressBook(world)),

    [`${book}/saveAddressBook`]: ({ world, body }) => {
      const entries = addressBook(world)
      if (!body.detailAddress) return refuse('请填写详细地址')
      if (!body.id) {
        const entry = listed({ ...body, id: newId(), addressNo: `DZ${newId().slice(-6)}` })
        entries.unshift(entry)
        return ok({ id: entry.id, addressNo: entry.addressNo })
      }
      const place = entries.findIndex((entry) => entry.id === body.id)
      if (place < 0) return refuse('地址不存在，可能已被删除')
      entries[place] = listed({ ...entries[place], ...body })
      return ok({ id: body.id, addressNo: entries[place].addressNo })
    },

    [`${book}/deleteAddressBook/:id`]: ({ world, params }) => {
      const entries = addressBook(world)
      const place = entries.findIndex((entry) => entry.id === params.id)
      if (place < 0) return refuse('地址不存在，可能已被删除')
      entries.splice(place, 1)
      return ok()
    },
  }),

  'POST product-center/api/farmerGoods/order/myOrders': emptyList,
  'POST product-center/api/farmerGoods/order/myGoods': ok({
    goodsTotalAmount: 0,
    availableBalance: 0,
    lockedAmount: 0,
    pendingPaymentAmount: 0,
    orders: [],
  }),
  'POST product-center/api/farmerGoods/order/signPickupConfirmationLetter': () => ok({ ossId: newId() }),
  'POST product-center/api/farmerGoods/order/sendPickupConfirmationLetter': ok({ signUrl: '' }),

  [`${pickups}/getOrderAndPickupInfo`]: emptyPage,
  [`${pickups}/saveOrUpdate`]: nothing,
  [`${pickups}/deletePickupInfo/:id`]: nothing,
  [`${pickups}/updateReceivedStatus/:id`]: nothing,
  [`${pickups}/getOperator/:id`]: ok({ operator: '赵国强', operatorPhone: '13800451003' }),

  'POST product-center/admin/farmerGoods/equity/queryByIdCardNum/:idCardNum': ok({
    cerealPointTotal: 0,
    cerealPointEffective: 0,
    cerealPointUsed: 0,
    cerealPointUnused: 0,
    changeList: [],
  }),
  'POST product-center/admin/farmerGoods/benefit/queryList': emptyPage,
  'POST product-center/api/farmerGoods/benefit/relation/calculateBenefit': nothing,
  'POST product-center/api/farmerGoods/benefit/relation/confirm': nothing,
  'POST bff-admin/api/dict/queryByKey': ({ body }) => ok(dictionary[body.dictKey] ?? []),
} satisfies Area
