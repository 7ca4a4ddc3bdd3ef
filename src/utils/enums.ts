// The backend's codes by name. Some are texts and some are numbers, as the backend expects them.

/** Reply codes of the gateway. */
export const ReturnCode = {
  OK: '10000',
  /** The identity card belongs to another account. */
  idBind: '0035',
} as const

/** The purpose of an SMS code. */
export const smsBizCode = {
  register: 1,
  updatePhone: 2,
  bankCard: 3,
  createReservation: 4,
  loginBySms: 6,
  loginReset: 7,
} as const

export const UserType = {
  farmer: 'farmer',
  enterprise: 'enterprise',
} as const

/** States of waybills. Not used yet. */
export const TransOrderType = {
  dealing: 1,
  finished: 2,
} as const

/** The app for which the content system returns articles and banners. Requests send this code as `terNum`. */
export const TerminalType = {
  app: '02',
  miniApp: '01',
} as const

/** Sections of the content system. Requests send these codes as `colCode`. */
export const ColumnType = {
  appBanner: '020001',
  appArticle: '020002',
  appOrder: '020003',
  pageBk: '020004',
  appActivity: '020005',
  appService: '020006',
  appHelp: '020007',
  appAbout: '020008',
  appNewActivity: '0200010',
  appUserbanner: '0200011',
  appDopraBanner: '0200012',
  appDopraGrain: '0200013',
  appDopraGuide: '0200014',

  miniBanner: '010001',
  miniArticle: '010002',
  miniOrder: '010003',
  miniActivity: '010005',
  miniService: '010006',
  miniHelp: '010007',
  miniAbout: '010008',
  miniNewActivity: '0100010',
  miniUserbanner: '0100011',
  miniDopraBanner: '0100012',
  miniDopraGrain: '0100013',
  miniDopraGuide: '0100014',
} as const

/** What a tap on an article does. */
export const LinkType = {
  /** Opens another article, to which this one links. */
  linkContent: 1,
  /** Opens a page of another website. */
  linkHref: 2,
  /** Opens the text of this article. */
  newContent: 3,
  /** Opens a page of the app. */
  innerLink: 4,
  none: 5,
} as const

export const ContractKind = {
  summerFixedPrice: 1,
  autumnOrder: 4,
  futuresPricing: 5,
  listedSecondPricing: 6,
  futuresSecondPricing: 7,
  summerFutures: 9,
} as const

/** How the price of delivered grain is set. Careful: `ContractKind` has the codes 6 and 7 the other way round. */
export const SettlementMethod = {
  /** At the listed price of the delivery day. */
  listedPriceAtDelivery: 1,
  /** At the listed price of a later day. */
  listedPriceLater: 2,
  futuresPricing: 3,
  summerFixedPrice: 4,
  summerFutures: 5,
  futuresSecondPricing: 6,
  listedSecondPricing: 7,
} as const

/** Names of the repayment methods of loans. */
export const RepaymentType: Record<string, string | undefined> = {
  EQUAL_PRINCIPAL_AND_INTEREST: '等额本息',
  EQUIVALENT_PRINCIPAL: '等额本金',
  INTEREST_BEFORE_CAPITAL: '先息后本',
  ONCE_REPAYMENT: '到期一次还款付息',
}
