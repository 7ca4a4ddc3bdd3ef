// The kinds of sale bookings, with the numbers that routes and the backend use for them.

/** Sales that use the season's quota of a variety, sales that fulfil a signed order, and sales that need neither. */
export const [QUOTA_SALE, ORDER_SALE, SALE_WITHOUT_QUOTA] = [1, 2, 3] as const
export type SaleKind = 1 | 2 | 3

export const parseSaleKind = (type?: string): SaleKind => (type === '2' ? ORDER_SALE : type === '3' ? SALE_WITHOUT_QUOTA : QUOTA_SALE)

export const bookingSteps: Record<SaleKind, string[]> = {
  [QUOTA_SALE]: ['选择品种', '输入信息', '选择库点'],
  [ORDER_SALE]: ['选择单号', '输入信息', '选择库点'],
  [SALE_WITHOUT_QUOTA]: ['输入信息', '填写吨数', '预约信息'],
}
