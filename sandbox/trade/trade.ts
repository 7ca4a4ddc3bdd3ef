// Finds or creates the trade of the signed-in person or enterprise.
import { currentIdentity, isExistingCustomer } from '../account'
import { perWorld } from '../core'
import type { Call, World } from '../core'
import type { Trade } from './records'
import { updateTrade } from './progress'
import { seed } from './seed'
import { registerForSeason } from './seedReturns'

const trades = perWorld(() => new Map<string, Trade>())

/** Called with each new trade. Other areas use it to add their own sample data. */
export const tradeCreatedListeners: ((trade: Trade, world: World) => void)[] = []

/** The trade of the signed-in person or enterprise. It is empty for new users; a new enterprise is registered for the season. */
export function tradeOf(call: Pick<Call, 'world' | 'session'>): Trade {
  const { type, customerId, name, idNumber, phone } = currentIdentity(call)
  const tradesByCustomer = trades(call.world)
  let trade = tradesByCustomer.get(customerId)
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
    tradesByCustomer.set(customerId, trade)
    for (const notifyListener of tradeCreatedListeners) notifyListener(trade, call.world)
  }
  // Name and identity number are only known after the identity check, and an enterprise can change its name.
  Object.assign(trade, { seller: name, idNumber })
  updateTrade(trade)
  return trade
}
