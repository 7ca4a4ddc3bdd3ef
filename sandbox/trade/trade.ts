// Whose trade it is: each person's, and each of their enterprises'.
import { currentIdentity, isExistingCustomer } from '../account'
import { perWorld } from '../core'
import type { Call, World } from '../core'
import type { Trade } from './records'
import { updateTrade } from './progress'
import { seed } from './seed'
import { registerForSeason } from './seedReturns'

const trades = perWorld(() => new Map<string, Trade>())

/** Told of each new trade by whoever keeps more of it elsewhere. */
export const tradeCreatedListeners: ((trade: Trade, world: World) => void)[] = []

/** The trade of the identity that is signed in. A newcomer's is empty; an enterprise is registered for the season with its approval. */
export function tradeOf(call: Pick<Call, 'world' | 'session'>): Trade {
  const { type, customerId, name, idNumber, phone } = currentIdentity(call)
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
    else if (type === 2) registerForSeason(trade, '11', '玉米')
    own.set(customerId, trade)
    for (const opened of tradeCreatedListeners) opened(trade, call.world)
  }
  // A person's name and number are known once they are checked, and an enterprise's name changes.
  Object.assign(trade, { seller: name, idNumber })
  updateTrade(trade)
  return trade
}
