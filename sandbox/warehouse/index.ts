// The stored grain of the person and the companies that belong to a phone number. ./store.ts explains the data.
import { isExistingCustomer } from '../account'
import { perWorld } from '../core'
import { createSampleWarehouse } from './seed'
import { createEmptyWarehouse } from './store'

export const getWarehouse = perWorld((world) => (isExistingCustomer(world.phone) ? createSampleWarehouse(world) : createEmptyWarehouse()))
