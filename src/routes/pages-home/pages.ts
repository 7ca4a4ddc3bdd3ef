// Pages that the home tab opens and that need no sign-in: all functions, posted prices, articles with comments.
import { page, pullDownRefresh, subPackage } from '@/navigation/pageOptions'

export default subPackage('pages-home', 'home', [
  page('moreFun', '更多功能'),
  page('postedPricePublicity', '挂牌价公示', pullDownRefresh),
  page('summerWarehouse', '期货区域', pullDownRefresh),
  page('postedPriceQuery', '挂牌价查询', pullDownRefresh),
  page('postedPriceDetail', '挂牌价详情'),
  page('detail', '详情', { allowedInLinks: ['info', 'jumpInnerUrl', 'configInfor'] }),
  page('linkPage', '外部链接'),
  page('comment', '发布评论'),
])
