// The grain in store of everybody behind a phone number. How to use it stands in ./store.
import { isExistingCustomer } from '../account'
import { perWorld } from '../core'
import { seed } from './seed'
import { emptyWarehouse } from './store'

export const warehouseOf = perWorld((world) => (isExistingCustomer(world.phone) ? seed(world) : emptyWarehouse()))
