// The backend's codes by name. Texts stay texts and numbers numbers: that is how they travel.

/** Reply codes of the gateway. */
export const ReturnCode = {
  OK: '10000',
  /** The identity card belongs to another account. */
  idBind: '0035',
} as const

/** What a text-message code is asked for. */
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

/** Waybills by state. No list asks for them yet. */
export const TransOrderType = {
  dealing: 1,
  finished: 2,
} as const

/** Whom the content system writes for; `terNum` of its queries. */
export const TerminalType = {
  app: '02',
  miniApp: '01',
} as const

/** The content system's columns; `colCode` of its queries. */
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
  /** Shows the article that it links to. */
  linkContent: 1,
  /** Shows a page of another site. */
  linkHref: 2,
  /** Shows its own text. */
  newContent: 3,
  /** Opens a page of the app. */
  innerLink: 4,
  none: 5,
} as const

/** Kinds of contracts. */
export const ContractKind = {
  summerFixedPrice: 1,
  autumnOrder: 4,
  futuresPricing: 5,
  listedSecondPricing: 6,
  futuresSecondPricing: 7,
  summerFutures: 9,
} as const

/** How delivered grain is settled. The last two are the other way round among the kinds of contracts. */
export const SettlementMethod = {
  /** The listed price of the day of return. */
  listedPrice: 1,
  /** The listed price of a later day. */
  listedPricing: 2,
  futuresPricing: 3,
  summerFixedPrice: 4,
  summerFutures: 5,
  futuresSecondPricing: 6,
  listedSecondPricing: 7,
} as const

/** How a loan is repaid. */
export const RepaymentType: Record<string, string | undefined> = {
  EQUAL_PRINCIPAL_AND_INTEREST: '等额本息',
  EQUIVALENT_PRINCIPAL: '等额本金',
  INTEREST_BEFORE_CAPITAL: '先息后本',
  ONCE_REPAYMENT: '到期一次还款付息',
}
