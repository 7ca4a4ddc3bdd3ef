// The kinds of sale bookings, with the numbers that routes and the backend use for them.

/** 1: uses the season's quota of a variety, 2: fulfils a signed order, 3: any variety, at a depot that waits for grain. */
export type Flow = 1 | 2 | 3

export const parseFlow = (type?: string): Flow => (type === '2' ? 2 : type === '3' ? 3 : 1)

export const flowSteps: Record<Flow, string[]> = {
  1: ['选择品种', '输入信息', '选择库点'],
  2: ['选择单号', '输入信息', '选择库点'],
  3: ['输入信息', '填写吨数', '预约信息'],
}
