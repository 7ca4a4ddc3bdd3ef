// Finds or creates the sales data of the signed-in person or enterprise.
import { getCurrentIdentity, isExistingCustomer } from '../account'
import { createOncePerUser } from '../core'
import type { Caller, User } from '../core'
import type { SalesData } from './records'
import { updateSalesData } from './progress'
import { seed } from './seed'
import { registerForSeason } from './seedDeliveries'

const getSalesDataByCustomer = createOncePerUser(() => new Map<string, SalesData>())

/** Called when sales data has been created. Other areas then add their own sample data. */
export const salesDataCreatedListeners: ((salesData: SalesData, user: User) => void)[] = []

/** The sales data of the signed-in person or enterprise. It is empty for new users; a new enterprise is registered for the season. */
export function getSalesData(caller: Caller): SalesData {
  const { type, customerId, name, idNumber, phone } = getCurrentIdentity(caller)
  const salesDataByCustomer = getSalesDataByCustomer(caller.user)
  let salesData = salesDataByCustomer.get(customerId)
  if (!salesData) {
    salesData = {
      sellerName: name,
      idNumber,
      phone,
      contracts: [],
      loads: [],
      pricings: [],
      advances: [],
      subsidy: 0,
      deliveries: { registrations: [], agreements: [], bookings: [], sales: [] },
    }
    if (isExistingCustomer(caller.user)) seed(salesData, caller.user)
    else if (type === 2) registerForSeason(salesData, '11', '玉米')
    salesDataByCustomer.set(customerId, salesData)
    for (const notifyListener of salesDataCreatedListeners) notifyListener(salesData, caller.user)
  }
  // Update these at each call: a person's are known only after the identity check, and an enterprise can change its name.
  Object.assign(salesData, { sellerName: name, idNumber })
  updateSalesData(salesData)
  return salesData
}
