// Appointments to bring grain to a depot within the season's quota, for sellers and for those who book on their behalf.
import { redirectLinksTo, survivesReload, page, pullDownRefresh, subPackage } from '@/navigation/pageOptions'

export default subPackage('pages-appointment', 'appointment', [
  page('appointment', '预约回粮'),
  page('appointmentList', '预约列表', pullDownRefresh),
  page('appointmentDetail', '预约详情'),
  page('carNumber', '填报车牌号'),
  page('company', '回粮信息'),
  page('appointmentSuccess', '预约成功', redirectLinksTo('/pages-appointment/appointmentList'), survivesReload),
  page('notEnoughAppointment', '回粮上限', redirectLinksTo('/pages-appointment/appointment')),
  page('noContract', '种植信息'),
  page('hasContract', '绿通权益'),
  page('grainSellerIndex', '售粮人'),
  page('intermediary', '居间人'),
  page('selectContent', '选择内容'),
  page('settlementList', '结算列表'),
  page('settlementDetail', '结算详情'),
  page('settlement', '结算确认'),
])
