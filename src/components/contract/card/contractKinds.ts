/** The kinds of contracts by their code, in the order of their tabs; autumn orders have none. */
export const contractKinds: Record<number, string | undefined> = {
  1: '夏季一口价',
  9: '夏季期货点价',
  7: '基础价期货再点价',
  6: '基础价挂牌再点价',
  5: '期货点价',
  4: '秋季订单',
}
