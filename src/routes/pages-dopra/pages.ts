// The storage service, with which owners deliver grain to a warehouse, transfer its ownership, and fetch it.
import { redirectLinksTo, page, pullDownRefresh, redBar, subPackage, untitledPage } from '@/navigation/pageOptions'

/** A link to a signing page opens the list of transfer letters instead, where the user can start the signature again. */
const signingPageOptions = redirectLinksTo('/pages-dopra/goods_ownership_transfer/index')

export default subPackage('pages-dopra', 'dopra', [
  page('index', '仓储服务', redBar, pullDownRefresh),
  page('details', '仓储服务介绍'),
  page('beforehand/index', '预约入粮'),
  page('beforehand/selectOrder', '预约入粮'),
  page('beforehand/inputTon', '预约入粮'),
  page('beforehand/selectPoint', '预约入粮'),
  page('beforehand/success', '预约入粮', redirectLinksTo('/pages-dopra/beforehand/reservationList')),
  page('beforehand/reservationList', '查看预约单'),
  page('beforehand/contactList', '联系人'),
  page('beforehand/carInfo', '车辆信息', redBar),
  page('beforehand/putPoint', '车辆信息', redBar),
  untitledPage('warehouseReceipt/index', '我的仓单', redBar),
  page('warehouseReceipt/detail', '我的仓单', redBar),
  page('warehouseReceipt/registerDetail', '详情', redBar),
  page('quality/index', '综合质量确认单', redBar),
  page('property/index', '资产动态', redBar),
  page('progress/index', '入库进度', redBar),
  page('sell/index', '我要卖粮'),
  untitledPage('sign/index', '综合质量确认单'),
  untitledPage('sign/signSuccess', '签署综合质量确认单', redirectLinksTo('/pages-dopra/quality/index')),
  page('assets/index', '我的资产'),
  page('goods_ownership_transfer/index', '货权转移'),
  page('goods_ownership_transfer/signList', '快捷签署'),
  untitledPage('esign/esign-view', '签署货权转移函', signingPageOptions),
  untitledPage('esign/sign-result', '签署货权转移函', signingPageOptions),
  page('appointment/index', '预约出库'),
  page('appointment/details', '司机列表', pullDownRefresh),
  page('appointment/esign-view', '出库确认', redirectLinksTo('/pages-dopra/appointment/index')),
])
