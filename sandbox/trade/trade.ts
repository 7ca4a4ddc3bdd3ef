// Whose trade it is: each person's, and each of their enterprises'.
import { currentIdentity, isExistingCustomer } from '../account'
import { perWorld } from '../core'
import type { Call, World } from '../core'
import type { Trade } from './records'
import { updateTrade } from './progress'
import { seed } from './seed'

const trades = perWorld(() => new Map<string, Trade>())

/** Told of each new trade by whoever keeps more of it elsewhere. */
export const tradeCreatedListeners: ((trade: Trade, world: World) => void)[] = []

/** The trade of whoever is signed in: the person, or one of their enterprises. Newcomers have none yet. */
export function tradeOf(call: Pick<Call, 'world' | 'session'>): Trade {
  const { customerId, name, idNumber, phone } = currentIdentity(call)
  const own = trades(call.world)
  let trade = own.get(customerId)
  if (!trade) {
    trade = {
      seller: name,
      idNumber,
      phone,
      contracts: [],
      loads: [],
      pricings: [],
      advances: [],
      subsidy: 0,
      returns: { plantings: [], protocols: [], bookings: [], sales: [] },
    }
    if (isExistingCustomer(call.world.phone)) seed(trade, call.world)
    own.set(customerId, trade)
    for (const opened of tradeCreatedListeners) opened(trade, call.world)
  }
  // A person's name and number are known once they are checked, and an enterprise's name changes.
  Object.assign(trade, { seller: name, idNumber })
  updateTrade(trade)
  return trade
}
