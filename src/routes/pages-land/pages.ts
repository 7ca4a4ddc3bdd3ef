// What farmers record for each season: land and their right to it, transfer contracts, subsidies, farm inputs.
import { page, redBarBlackText, subPackage, untitledPage } from '@/navigation/pageOptions'

export default subPackage('pages-land', 'land', [
  page('farmerStock/farmerStock', '农资信息', redBarBlackText),
  page('farmerStock/farmerStockEdit', '农资信息', redBarBlackText),
  page('farmerStock/farmerStockAdd', '农资信息', redBarBlackText),
  page('land-info/index', '土地信息'),
  page('info/add', '新增土地信息'),
  page('info/update', '编辑土地信息'),
  untitledPage('info/check', '土地信息'),
  page('info/draw-land', '查看地块'),
  page('land-gather/index', '土地信息采集'),
  page('land-gather/contract-list', '土地流转合同预览'),
  page('land-gather/contract-form', '土地流转合同'),
  page('land-gather/cropflow-form', '种植补贴流水'),
])
