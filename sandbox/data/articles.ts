// Sample articles of the content service. Their dates are relative to today.
import { getDateFromToday } from '../core'
import { depots } from './depots'
import { limitToNow, getDryPrice, toYuanPerJin } from './prices'
import { mul, sub } from '@/utils/decimal'
import type { Article } from '@/api/home'
import type { PageRoute } from '@/navigation'

/**
 * Takes the file name without its extension: `news-1` becomes
 * `/pictures/static/content/news-1.svg`. The test beside this module looks for that file under
 * `sandbox/pictures`, so a new name needs an SVG there.
 */
const getPictureAddress = (name: string) => `/pictures/static/content/${name}.svg`
const getMenuPictureAddress = (name: string) => `/pictures/static/menu/${name}.svg`

/** Converts text to HTML. Each line is a paragraph, "# …" is a heading, and "! banner-3 …" a picture with its description. */
const toHtml = (text: string) =>
  text
    .trim()
    .split('\n')
    .map((line) => line.trim())
    .map((line) => {
      // Only picture lines use `name` and `description`: `! banner-3 近一周价格走势` is split into
      // exactly these three parts. A description must not contain a space, because nothing reads a
      // fourth part.
      const [marker, name, description] = line.split(' ')
      if (marker === '!') return `<p><img src="${getPictureAddress(name)}" alt="${description}"></p>`
      // A heading keeps the whole rest of the line, including spaces: `# 1 粮食入库` becomes `1 粮食入库`,
      // where `name` would be just `1`. Without the space after the sign, the line would become a
      // paragraph.
      return marker === '#' ? `<h3>${line.slice(2)}</h3>` : `<p>${line}</p>`
    })
    .join('')

/**
 * `titleConfig` holds JSON text, not an object: `createTag('行情', '#D80C1E')` gives
 * `{"title":"行情","color":"#D80C1E"}`.
 */
const createTag = (title: string, color: string) => JSON.stringify({ title, color })

type Comments = [writer: string, text: string][]

/**
 * Both routes have the type `PageRoute`, so the compiler checks the paths written below.
 * `comments` is absent, not empty, where an article has none.
 */
export interface PublishedArticle extends Article {
  jumpInnerUrl?: PageRoute
  url?: PageRoute
  comments?: Comments
}

/**
 * The values of `linkType` decide which field holds the target: `jumpNewText` for this one,
 * `jumpOutUrl` for `WEB_PAGE` and `jumpInnerUrl` for `PAGE`.
 */
const ARTICLE = 3
/**
 * The target is another article, named by its id in `linkInfoId`. The test requires that article
 * to have a `jumpNewText`, so an entry without a text can't be the target.
 */
const LINKED_ARTICLE = 1
const WEB_PAGE = 2
const PAGE = 4
/**
 * Such an entry has no target, even if it has a text, as the first one in
 * `createWarehouseSaleGuide` does.
 */
const NO_LINK = 5

/**
 * The booking guide in `createHelp` has this id, and a news article links to it. Sharing the
 * constant keeps the two equal. `findArticle` can follow the link from one column to the other
 * because it searches all of them.
 */
const HOW_TO_BOOK = '1786500000000002001'

/** Creates the title and text of an article about last week's corn prices, with the current figures. */
function createPriceNews(): Pick<Article, 'conTitle' | 'jumpNewText'> {
  // At least one depot must buy corn. With an empty list the averages would be 0 / 0, and there
  // would be no `highestDepot` to read a name from. The error would also break every lookup
  // through `listAllArticles`.
  const cornDepots = depots.filter((depot) => depot.grains.includes('玉米'))
  /** Yuan per jin (0.5 kg). Rounded here, so that the two prices and their difference match in the article. */
  const getAveragePrice = (daysAgo: number) =>
    (cornDepots.reduce((sum, depot) => sum + getDryPrice(depot, '玉米', daysAgo), 0) / cornDepots.length / 2).toFixed(3)
  // Converts yuan to 分, hundredths of a yuan. If the averages are 1.052 today and 1.040 a week
  // ago, the difference of 0.012 yuan gives 1.2.
  const change = mul(sub(getAveragePrice(0), getAveragePrice(7)), 100)
  // The word for up or down replaces the sign, hence `Math.abs`: 1.2 becomes `上涨1.2分钱`, and -1.2
  // becomes `回落1.2分钱`. Averages that round to the same three decimals count as unchanged. The
  // title then also omits `每斤`, which only makes sense before an amount.
  const changeText = change === 0 ? '保持平稳' : `${change > 0 ? '上涨' : '回落'}${Math.abs(change)}分钱`
  // `sort` reorders its array, so it gets a copy and `cornDepots` keeps its order. If several
  // depots share the highest price, the first of them in `depots` wins, because sorting is stable.
  const highestDepot = [...cornDepots].sort((first, second) => getDryPrice(second, '玉米') - getDryPrice(first, '玉米'))[0]
  return {
    conTitle: `一周粮价：玉米${change ? '每斤' : ''}${changeText}，${highestDepot.name}报价最高`,
    jumpNewText: toHtml(`
      过去七天，公司${cornDepots.length}个收购库点的玉米挂牌价平均${changeText}。按14%水分折算，今天的平均价是每斤${getAveragePrice(0)}元，一周前是${getAveragePrice(7)}元。
      ! banner-3 近一周价格走势
      # 哪里报价高
      今天报价最高的是${highestDepot.name}，每斤${toYuanPerJin(getDryPrice(highestDepot, '玉米'))}元。算账时别忘了运费：每多跑一百公里，一吨粮要多花三四十元，差价不到这个数，就近送粮更划算。
      # 潮粮怎么看价
      首页挂出的玉米价按30%水分计。您的粮更干，价格会更高；点开当天的“详情”，能看到每个水分对应的收购价。
      价格每天早上更新，以送粮当天库点公示为准。
    `),
  }
}

/**
 * This is a function, not a constant, so that dates and prices follow the clock while the sandbox
 * runs. The entries stand newest first and are returned in this order, so place a new one by its
 * date, not its id. Only the first article computes its prices. The sums in the others are fixed
 * and must stay consistent: 30 tonnes are 60,000 jin, and one point of protein is twice 0.015 yuan
 * per jin, which makes 1800 yuan.
 */
const createNews = (): PublishedArticle[] => [
  {
    id: '1786500000000001001',
    ...createPriceNews(),
    conPicture: getPictureAddress('news-1'),
    publishTime: limitToNow(`${getDateFromToday()} 07:55:00`),
    titleConfig: createTag('行情', '#D80C1E'),
    linkType: ARTICLE,
    conSource: 'Varrow粮食贸易部',
    ilookCount: 1286,
    ilikeCount: 94,
    iforwardCount: 31,
    comments: [
      ['张*民', '每天早上先看这个再决定送不送，实在。'],
      ['王*霞', '希望把大豆也单独写一篇。'],
      ['刘*福', '运费这笔账算得对，我家离库点四十公里，近的合适。'],
    ],
  },
  {
    id: '1786500000000001002',
    conTitle: '大风天要来，露天粮堆先做好这四件事',
    conPicture: getPictureAddress('news-4'),
    publishTime: `${getDateFromToday(-1)} 16:20:00`,
    titleConfig: createTag('天气', '#1F6FB2'),
    linkType: ARTICLE,
    conSource: 'Varrow农业服务部',
    jumpNewText: toHtml(`
      未来两三天，东北大部有5到6级偏西风，阵风可达8级。院里、场上还有露天粮堆的乡亲，请趁风小的时候检查一遍。
      # 一、苫布要压实
      四边用沙袋或装土的编织袋压住，一米一个。只在上面压几块砖，大风一兜就掀。
      # 二、风口处多绑一道
      迎风的一面用绳子从上往下再勒一道，绳头系在地桩上，不要系在车上。
      # 三、留好通风口
      潮粮不能捂得太严。背风面留出一条缝，风停后掀开晾两个小时。
      # 四、别在大风里上粮堆
      苫布吃风的力气很大，一个人拉不住。等风小了，两个人一起干。
      已经预约送粮的，大风当天库点可能暂停卸车，出发前请先打库点电话问一声。
    `),
    ilookCount: 863,
    ilikeCount: 57,
    iforwardCount: 46,
    comments: [
      ['赵*国', '去年就是没压住，半堆粮见了雪。今年早早绑好了。'],
      ['孙*琴', '第三条说得对，捂严了第二天就一股味。'],
    ],
  },
  {
    id: '1786500000000001009',
    conTitle: '双城库地磅检修完毕，今天起照常卸车',
    conPicture: getPictureAddress('dopra-5'),
    publishTime: `${getDateFromToday(-1)} 13:00:00`,
    titleConfig: createTag('通知', '#8A5A00'),
    linkType: NO_LINK,
    ilookCount: 412,
    ilikeCount: 18,
  },
  {
    id: '1786500000000001003',
    conTitle: '包别人的地种，补贴归谁？签合同时先写清',
    conPicture: getPictureAddress('news-3'),
    publishTime: `${getDateFromToday(-2)} 09:30:00`,
    titleConfig: createTag('政策', '#2E7D32'),
    linkType: ARTICLE,
    conSource: 'Varrow农业服务部',
    jumpNewText: toHtml(`
      每年都有乡亲为补贴的事红脸。多数情况不是谁想占便宜，是包地的时候没把话说在前头。
      # 两类补贴，两种发法
      耕地方面的补贴，一般发给有承包权的农户；玉米、大豆的生产者补贴，一般发给当年实际种地的人。各地的面积核定和标准不同，以乡镇张贴的公示为准。
      # 合同里写这五样
      地块位置和四至、实际面积、年限、租金和付款日子、各类补贴归谁。口头说定的，也请补一张字据，双方签字按手印，村里留一份。
      # 年限别写过头
      流转的年限不能超过承包期剩下的年头，超出的部分不算数。
      # 卖粮也用得着
      办订单、核定可回粮数量时，要看种了多少地。把流转合同拍照存在“土地信息”里，到时不用再翻箱倒柜。
    `),
    ilookCount: 2140,
    ilikeCount: 188,
    iforwardCount: 120,
    comments: [
      ['李*山', '我家就是口头说的，看完赶紧补了合同。'],
      ['陈*梅', '面积以哪个为准？村里量的和我量的差三亩。'],
      ['周*军', '建议直接附一份合同样子。'],
      ['吴*德', '说得明白，转给我叔看了。'],
      ['田*花', '包地的人和种地的人把话说在前头，邻里不伤和气。'],
      ['郭*义', '我们村里统一备了案，一式三份，省心。'],
      ['徐*岩', '租金分两回付的，日子也得写上。'],
      ['杨*春', '四至最好配张图，光写东边到水渠，水渠改道就说不清了。'],
      ['何*强', '问一下，合作社流转的地也这么算吗？'],
      ['罗*珍', '字据拍了照存手机里，纸的那份放柜里了。'],
      ['梁*海', '去年就吃了没写补贴的亏，今年补上。'],
      ['曹*玉', '给老人念了一遍，都听懂了。'],
    ],
  },
  {
    id: '1786500000000001004',
    conTitle: '大豆多一个点蛋白，一车能多卖多少钱',
    conPicture: getPictureAddress('news-2'),
    publishTime: `${getDateFromToday(-4)} 10:15:00`,
    titleConfig: createTag('知识', '#8A5A00'),
    linkType: ARTICLE,
    conSource: 'Varrow质检中心',
    jumpNewText: toHtml(`
      同样的黄豆，有人卖得贵，差别常常在蛋白。做豆腐、豆浆的厂子买的就是蛋白，蛋白高，出的货就多。
      # 挂牌价按多少蛋白算
      库点的大豆挂牌价按39.5%蛋白标。每高半个点，每斤加1.5分钱；每低半个点，减1.5分钱。一车30吨，差一个点就是1800元。
      ! dopra-4 待测的黄大豆
      # 怎样知道自己的豆子有多少
      装车前取一小袋样，送到库点免费测一次，十几分钟出结果。取样要从堆的上、中、下各抓几把，只抓表面的不准。
      # 不同品种分开放
      高蛋白的和高油的混在一起，两头不占便宜。收割、晾晒、装袋都分开，袋子上写清地块和品种。
      # 明年想种高蛋白的
      买种子时看包装上标的蛋白含量，再问问本地种过的人。品种对路，还得不重茬、不缺肥。
    `),
    ilookCount: 1742,
    ilikeCount: 163,
    iforwardCount: 88,
    comments: [['高*林', '去年混着卖的，吃亏了，今年分开装。']],
  },
  {
    id: '1786500000000001010',
    conTitle: '每回粮一吨玉米领5元，回粮优惠券开始领取',
    conPicture: getPictureAddress('news-9'),
    publishTime: `${getDateFromToday(-5)} 09:00:00`,
    titleConfig: createTag('活动', '#D80C1E'),
    linkType: PAGE,
    jumpInnerUrl: '/pages-info/coupon',
    ilookCount: 1530,
    ilikeCount: 121,
    iforwardCount: 64,
  },
  {
    id: '1786500000000001005',
    conTitle: '送粮高峰少排队：先预约，再出发',
    conPicture: getPictureAddress('news-6'),
    publishTime: `${getDateFromToday(-6)} 08:40:00`,
    linkType: LINKED_ARTICLE,
    linkInfoId: HOW_TO_BOOK,
    ilookCount: 975,
    ilikeCount: 71,
    iforwardCount: 39,
    comments: [['马*成', '上午十点前到，基本不用等。']],
  },
  {
    id: '1786500000000001011',
    conTitle: '农技站：秋整地，深翻还是深松？',
    conPicture: getPictureAddress('news-10'),
    publishTime: `${getDateFromToday(-7)} 10:20:00`,
    titleConfig: createTag('农技', '#2E7D32'),
    linkType: WEB_PAGE,
    jumpOutUrl: '/farming-station/tillage.html',
    ilookCount: 684,
    ilikeCount: 49,
    iforwardCount: 22,
  },
  {
    id: '1786500000000001006',
    conTitle: '雇无人机打药，谈价之前先问清四件事',
    conPicture: getPictureAddress('news-5'),
    publishTime: `${getDateFromToday(-9)} 14:05:00`,
    titleConfig: createTag('农技', '#2E7D32'),
    linkType: ARTICLE,
    conSource: 'Varrow农业服务部',
    jumpNewText: toHtml(`
      无人机打药快，一天能干几百亩。可药打得好不好，光看飞得快不行。
      # 一、有没有操作证
      飞农用无人机，要经厂家培训考核，拿到操作证书。请对方出示，别不好意思。
      # 二、一亩地打多少水
      水太少，药雾落不到叶子下面。除草、治虫用量不同，让飞手按农药标签说清每亩用多少药、兑多少水。
      # 三、什么时候飞
      风大药会飘，中午热药干得快。早晚没风的时候最好，打完几小时内下雨，要商量好补打。
      # 四、打坏了算谁的
      旁边有别人的庄稼、蜂箱、鱼塘，事先打招呼，留出隔离的距离。出了药害谁来赔，写在单子上。
      药瓶和配药的量自己留个底，拍张照片，日后有话好说。
    `),
    ilookCount: 1318,
    ilikeCount: 102,
    iforwardCount: 75,
    comments: [
      ['宋*江', '第四条重要，我们屯去年就因为飘药吵起来了。'],
      ['冯*丽', '水量真得盯着，有的图省事少兑水。'],
    ],
  },
  {
    id: '1786500000000001007',
    conTitle: '“基差”是什么意思？拿一车玉米讲明白',
    conPicture: getPictureAddress('news-8'),
    publishTime: `${getDateFromToday(-13)} 11:00:00`,
    titleConfig: createTag('知识', '#8A5A00'),
    linkType: ARTICLE,
    conSource: 'Varrow粮食贸易部',
    jumpNewText: toHtml(`
      签期货点价订单时，合同上写的不是一口价，而是一个基差。很多人看到“-80”就犯嘀咕：怎么还倒扣钱？
      # 一句话说清
      您的卖价，等于点价那一刻的期货价，加上合同里的基差。
      # 拿一车粮来算
      假设合同基差是每吨-80元。您送来30吨玉米，过了两周觉得价格合适，点价时期货价是每吨2380元，那么结算价就是2380减80，等于2300元，这一车是69000元。
      # 基差为什么常是负的
      期货价说的是港口交货的标准粮。从咱们这儿运到港口要运费、要装卸，基差就是扣掉这些之后的差。
      # 要注意的
      期货价有涨有跌，晚点价不一定卖得高。每份合同都有点价截止日，别拖到最后一天。拿不准的，可以先用“粮价试算”算一算，或者问问您的服务顾问。
    `),
    ilookCount: 1096,
    ilikeCount: 85,
    iforwardCount: 52,
    comments: [['郑*伟', '终于看懂了，以前一直当是罚钱。']],
  },
  {
    id: '1786500000000001008',
    conTitle: '拖拉机下地前查五处，农忙不趴窝',
    conPicture: getPictureAddress('news-7'),
    publishTime: `${getDateFromToday(-17)} 15:30:00`,
    titleConfig: createTag('农机', '#2E7D32'),
    linkType: ARTICLE,
    conSource: 'Varrow农业服务部',
    jumpNewText: toHtml(`
      机器停了一冬，或者刚忙完一季，下地之前花一个钟头查一遍，比坏在地里强。
      # 一、油和水
      机油尺擦净再插，油面在两条线中间。冷却液不够要补同一种，别图省事加井水，天冷会冻坏缸体。
      # 二、轮胎
      两边气压要一样，不然犁地跑偏。胎侧有鼓包、露线，趁早换。
      # 三、皮带
      用手按中间，能下去一指左右正合适。发亮、有裂口的换新的，再备一条放车上。
      # 四、悬挂和销子
      销子磨细了就换，开口销不要拿铁丝代替。挂好农具，原地升降两次再走。
      # 五、灯和反光贴
      早出晚归要上路，大灯、转向灯都得亮，车后贴好反光贴。后面的车看得见您，比什么都要紧。
    `),
    ilookCount: 952,
    ilikeCount: 76,
    iforwardCount: 41,
    comments: [['韩*生', '井水那条吃过亏，缸体冻裂花了三千多。']],
  },
]

/**
 * The array's order is the order in the column and follows neither date nor id. Some texts
 * describe behavior defined elsewhere and must change with it. The one about missing SMS codes
 * repeats the five minutes from the message in `sendSmsCode`. It also tells users to take the last
 * message, since a new code replaces the former one for the same phone number.
 */
const createHelp = (): PublishedArticle[] => [
  {
    id: HOW_TO_BOOK,
    conTitle: '怎样预约送粮',
    publishTime: `${getDateFromToday(-40)} 09:00:00`,
    linkType: ARTICLE,
    jumpNewText: toHtml(`
      预约以后再出发，库点会提前安排卸车，到了不用干等。
      # 第一步：选品种和库点
      打开首页的“预约售粮”，点“我要售粮”，选好品种，再选离您近的库点。
      # 第二步：填吨数和日期
      按车实际能装的吨数填，今天起五天内都能选。玉米会帮您折算成干粮。
      # 第三步：提交，带好证件
      预约成功后带上身份证和银行卡出发。去不了也没关系，在“全部预约单”里关闭就行，别空占名额。
      上午十点前、下午三点后到库，排队的车最少。
    `),
  },
  {
    id: '1786500000000002010',
    conTitle: '粮食拉到库点被退回，怎么办',
    publishTime: `${getDateFromToday(-39)} 10:30:00`,
    linkType: ARTICLE,
    jumpNewText: toHtml(`
      先别急着往回拉。请化验员把检验单给您看，上面写着是哪一项没过：多数是水分、霉变或者杂质。
      # 对结果有疑问
      当场就可以要求重新取样，您和化验员一起取，再验一次。粮食离开库点以后，就没法复检了。
      # 水分高
      问问附近的烘干点，烘干以后再送；也可以请库点告诉您，哪个库点还收这个水分的潮粮。
      # 杂质多
      过一遍筛，当天还能再排队。
      # 预约怎么算
      退回的车不占您的可回粮数量。收拾好以后重新预约一次就行，原来的订单照样有效。
      拿不准的，点“客服专线”，把检验单拍给客服看。
    `),
  },
  {
    id: '1786500000000002002',
    conTitle: '实名认证要准备什么',
    publishTime: `${getDateFromToday(-40)} 09:10:00`,
    linkType: ARTICLE,
    jumpNewText: toHtml(`
      准备好本人的身份证，找个光线亮、不反光的地方。
      先拍身份证人像面，核对姓名和号码，再对着手机做一次人脸识别，一两分钟就好。
      人脸识别几次都没通过，可以点“人工审核”，工作人员核对后会发短信通知您。
    `),
  },
  {
    id: '1786500000000002003',
    conTitle: '首页的粮价是怎么标的',
    publishTime: `${getDateFromToday(-38)} 10:00:00`,
    linkType: ARTICLE,
    jumpNewText: toHtml(`
      首页显示离您最近库点的挂牌价，单位是元/斤。玉米按30%水分标价，大豆按13%水分、39.5%蛋白标价，水稻按15%水分、65%出米率标价。
      点“查看更多”，再点某一天的“详情”，可以看到每个水分对应的价格。
      想看别的库点，点“切换库点”。
    `),
  },
  {
    id: '1786500000000002004',
    conTitle: '粮款什么时候到账',
    publishTime: `${getDateFromToday(-35)} 14:00:00`,
    linkType: ARTICLE,
    jumpNewText: toHtml(`
      库点算好金额后，您会收到一条消息。到“售粮详情”的“待结算”里核对重量、水分和单价，没有问题就点“同意结算”。
      同意以后，粮款会打到您登记的银行卡，一般一到两个工作日到账，遇到节假日顺延。
      超过三个工作日没到账，请先看看银行卡的开户行是否填全，再联系库点。
    `),
  },
  {
    id: '1786500000000002005',
    conTitle: '收不到短信验证码怎么办',
    publishTime: `${getDateFromToday(-30)} 09:20:00`,
    linkType: ARTICLE,
    jumpNewText: toHtml(`
      先看手机号有没有输错，再看短信是不是被拦截到了垃圾箱。
      验证码五分钟内有效。等倒计时走完再点一次重新发送，以最后收到的那条为准。
      手机欠费停机时也收不到验证码。换了号码的，可以在“我的”里改手机号。
    `),
  },
  {
    id: '1786500000000002006',
    conTitle: '个人账号和企业账号怎样切换',
    publishTime: `${getDateFromToday(-26)} 16:45:00`,
    linkType: ARTICLE,
    jumpNewText: toHtml(`
      打开“我的”，点最下面的“切换账号”，会列出这个手机号名下的个人账号和企业账号，点一下就能换。
      企业还在审核的，要等审核通过才能进入。
      切换以后，页面上的订单、预约和粮款都只属于当前账号，不会混在一起。
    `),
  },
  {
    id: '1786500000000002007',
    conTitle: '化验单怎么看：水分差几个点，到手差多少',
    publishTime: `${getDateFromToday(-22)} 10:15:00`,
    linkType: ARTICLE,
    jumpNewText: toHtml(`
      同一块地的玉米，张家卖的价比李家高，多半差在水分上。
      # 先算干物质
      100公斤30%水分的玉米，里面有70公斤干粮、30公斤水。折成14%水分的标准粮，是70÷0.86，约81公斤。所以潮粮单价低，并不是粮不好，是水不值钱。
      # 再看容重
      容重是一升玉米有多重，粒越饱满越重。国家标准里，720克以上是一等，690克以上是二等，660克以上是三等。
      # 杂质和不完善粒
      碎芯、秸秆、石子都算杂质。装车前过一遍筛，花半个小时，省下的扣量往往够油钱。
      # 对结果有疑问怎么办
      化验时可以在场看。对结果不放心，当场就能要求复检，别等卸完车再说。
    `),
  },
  {
    id: '1786500000000002008',
    conTitle: '收粮先交“保证金”？接到这种电话请挂断',
    publishTime: `${getDateFromToday(-20)} 15:30:00`,
    linkType: ARTICLE,
    jumpNewText: toHtml(`
      近来有人冒充收粮企业给乡亲打电话，说高价上门收粮，要先交几百元“排车费”或“保证金”。已经有人上当，请大家互相转告。
      # 我们不会这样做
      不会电话里要您的短信验证码；不会让您往个人账户转钱；不会让您点开陌生链接填银行卡密码。签订单要缴的保证金，只转到合同确认页上写明的Varrow公司账户。
      # 粮款怎么付
      粮款只打到您本人在App里登记的银行卡。结算单要您自己点“同意结算”才会付款，金额不对可以先不点，打库点电话核对。
      # 已经转了钱怎么办
      马上打110报警，再给银行打电话请求止付，越快越好。通话记录、转账截图都别删。
    `),
  },
  {
    id: '1786500000000002009',
    conTitle: '粮堆发热早发现：一根铁钎就能查',
    publishTime: `${getDateFromToday(-18)} 14:05:00`,
    linkType: ARTICLE,
    jumpNewText: toHtml(`
      粮食堆起来以后自己还在喘气。水分越大，喘得越厉害，热量散不出去，就会结块、发霉。
      # 用铁钎量
      找一根一米多长的铁钎，擦干净，插进粮堆中间，过几个小时抽出来，马上用手摸。比手热、尖上挂水珠，说明里面已经发热。
      # 用鼻子闻
      掏一把堆心的粮闻一闻。有酒味、甜味，是刚开始；有霉味，就要马上摊开。
      # 看表面
      早晨粮面返潮、结一层硬壳，多半是里外温差大。把粮面翻松十几公分，让潮气出来。
      # 怎么处理
      趁天冷风干的时候倒堆，一层一层摊薄了晾。超过18%水分的玉米不要入仓过春，天一转暖很难存住；实在没有场地，可以先送库点烘干或直接卖潮粮。
    `),
  },
]

/**
 * One article and two links to pages. Both links give their route twice, in `url` and
 * `jumpInnerUrl`, so change the two fields together.
 */
const createAbout = (): PublishedArticle[] => [
  {
    id: '1786500000000003003',
    conTitle: '公司介绍',
    publishTime: `${getDateFromToday(-200)} 09:00:00`,
    linkType: ARTICLE,
    jumpNewText: toHtml(`
      Varrow粮食集团在黑龙江和周边收粮、存粮、卖粮，也给种粮的乡亲提供农资、保险和资金服务。
      ! dopra-1 公司的粮库
      # 我们怎样收粮
      每个库点的价格都公开挂出，称重和化验时您可以在场。结算单由您自己核对、自己同意，粮款只打到您本人的银行卡。
      # 怎样找到我们
      有问题先问您的服务顾问，也可以从“我的”里打开在线客服。
    `),
  },
  { id: '1786500000000003001', conTitle: '帮助中心', linkType: PAGE, url: '/pages-my/help/list', jumpInnerUrl: '/pages-my/help/list' },
  { id: '1786500000000003002', conTitle: '在线客服', linkType: PAGE, url: '/pages-chart/qiyu', jumpInnerUrl: '/pages-chart/qiyu' },
]

/** Articles that link to the pages that sellers use most. */
const createPopularFunctions = (): PublishedArticle[] => {
  // The icon is a file name in the menu picture folder, not an address. The test fails if that
  // picture doesn't exist.
  const functions: [name: string, icon: string, route: PageRoute][] = [
    ['预约售粮', 'sell', '/pages-sell/index'],
    ['粮款结算', 'settlement', '/pages-settlement/home/index'],
    ['售粮详情', 'sale-record', '/pages-info/index'],
    ['挂牌价', 'price', '/pages-home/postedPricePublicity'],
  ]
  // The id comes from the position: the first function gets `1786500000000004001`. Moving an entry
  // therefore gives its id to another function, and a tenth entry would get an id of 20 digits
  // instead of 19.
  return functions.map(([conTitle, icon, jumpInnerUrl], index) => ({
    id: `178650000000000400${index + 1}`,
    conTitle,
    conPicture: getMenuPictureAddress(icon),
    linkType: PAGE,
    jumpInnerUrl,
  }))
}

/**
 * Columns 5 and 10 both use this function, so each activity occurs twice in `listAllArticles` with
 * the same id. A lookup by id gives the same content, whichever copy it finds.
 */
const createActivities = (): PublishedArticle[] => [
  {
    id: '1786500000000005001',
    conTitle: '每回粮一吨玉米，领5元优惠券',
    conPicture: getPictureAddress('banner-2'),
    publishTime: `${getDateFromToday(-8)} 09:00:00`,
    linkType: PAGE,
    jumpInnerUrl: '/pages-info/coupon',
  },
  {
    id: '1786500000000005002',
    conTitle: '预约回粮，每吨返5元农资代金券',
    conPicture: getPictureAddress('activity'),
    publishTime: `${getDateFromToday(-12)} 09:00:00`,
    linkType: PAGE,
    jumpInnerUrl: '/pages-reservation/reservation-coupon',
  },
]

/**
 * One banner opens its own text, one a page of the app, and the last one nothing. None has a
 * `publishTime`, so readers of this column must accept articles without a date.
 */
const createWarehouseBanners = (): PublishedArticle[] => [
  {
    id: '1786500000000006001',
    conTitle: '粮食存进库，想卖再卖',
    conPicture: getPictureAddress('dopra-1'),
    linkType: ARTICLE,
    jumpNewText: toHtml(`
      场院小、天气变，粮食放在家里总不踏实。您可以先把粮存进公司的库点，等价格合适再卖。
      # 存得放心
      入库时称重、化验，当场出质量确认单；库里有测温和通风，专人每天查粮。
      # 看得明白
      存了多少、是什么质量，在“我的资产”里随时能查。
      # 用得方便
      想卖就卖，想提就提，也可以拿仓单申请借款。
    `),
  },
  {
    id: '1786500000000006002',
    conTitle: '手机上预约入粮，到库就卸',
    conPicture: getPictureAddress('dopra-6'),
    linkType: PAGE,
    jumpInnerUrl: '/pages-dopra/beforehand/index',
  },
  { id: '1786500000000006003', conTitle: '库内测温，每日巡查', conPicture: getPictureAddress('dopra-2'), linkType: NO_LINK },
]

/**
 * The first entry's text retells the steps in its picture `sell-stored`, so a change to the steps
 * affects both.
 */
const createWarehouseSaleGuide = (): PublishedArticle[] => [
  {
    id: '1786500000000007001',
    conTitle: '存粮怎么卖',
    conPicture: getPictureAddress('sell-stored'),
    linkType: NO_LINK,
    // The page shows this text only to screen readers. Others see it in the picture.
    jumpNewText: toHtml(`
      # 1 粮食入库
      过磅、化验，签好质量确认单，库里就给您开出仓单。
      # 2 有人来买
      买方看中您的仓单，您会收到一份货权转移函。
      # 3 核对签字
      看清数量、单价和总金额，没有问题再签署。
      # 4 粮款到账
      各方用印以后货权转给买方，粮不用再拉一趟。
    `),
  },
  { id: '1786500000000007002', conTitle: '大豆存粮怎么卖', conPicture: getPictureAddress('dopra-4'), linkType: NO_LINK },
]

const createWarehouseIntakeGuide = (): PublishedArticle[] => [
  { id: '1786500000000008001', conTitle: '入粮当天：先过磅，再化验', conPicture: getPictureAddress('dopra-5'), linkType: NO_LINK },
]

/**
 * The background picture takes the form of an article too, so the same column lookup serves it and
 * the picture test covers its file.
 */
const createBackground = (): PublishedArticle[] => [
  { id: '1786500000000009001', conTitle: '首页背景', conPicture: getPictureAddress('page-bg'), linkType: NO_LINK },
]

/** The articles of each column (栏目) of the app, by the column's number. Requests add the prefix "01000" or "02000". */
const articlesByColumn: Record<string, () => PublishedArticle[]> = {
  2: createNews,
  4: createBackground,
  5: createActivities,
  6: createPopularFunctions,
  7: createHelp,
  8: createAbout,
  10: createActivities,
  12: createWarehouseBanners,
  13: createWarehouseSaleGuide,
  14: createWarehouseIntakeGuide,
}

/**
 * Removes the prefix and runs the function for the remaining number: `010002` and `020002` both
 * lead to column 2, and `0200010` to column 10. A number without a prefix works as well. A missing
 * code becomes an empty text, which, like an unknown number such as 3, finds no function and gives
 * an empty list.
 */
export const listArticlesInColumn = (colCode = ''): PublishedArticle[] => articlesByColumn[colCode.replace(/^0[12]000/, '')]?.() ?? []

/**
 * Builds the articles of all columns anew at each call, so a change to a returned object, such as
 * a higher `ilookCount`, is gone at the next call. Whole-number keys are read in ascending order,
 * so column 2 comes first and 14 last.
 */
export const listAllArticles = () => Object.values(articlesByColumn).flatMap((column) => column())

/**
 * The comparison is strict: a missing id, or one given as a number, matches nothing and gives
 * `undefined`. Apart from the shared activities, ids must be unique across columns, because the
 * first match wins and would hide an article in a later column.
 */
export const findArticle = (id: unknown) => listAllArticles().find((article) => article.id === id)
