// The employees whom a seller can select as the contact for an order.
import type { StaffMember } from '@/api/order'

const surnames = [...'王李张刘陈杨赵孙周吴徐马高郭宋']
const names = ['立新', '海燕', '国强']

export const staff: StaffMember[] = names.flatMap((name, row) =>
  surnames.map((surname, column) => ({
    userId: String(5001 + row * surnames.length + column),
    userName: surname + name,
    phone: `1384610${String(2000 + row * 617 + column * 43)}`,
  })),
)
