// The grain in store of everybody behind a phone number. How to use it stands in ./store.
import { isOldCustomer } from '../account'
import { part } from '../core'
import { seed } from './seed'
import { createEmptyWarehouse } from './store'

export const getWarehouse = part((world) => (isOldCustomer(world.phone) ? seed(world) : createEmptyWarehouse()))
