// The stored grain of the person and the companies that belong to a phone number. ./store.ts explains the data.
import { isExistingCustomer } from '../account'
import { createOncePerUser } from '../core'
import { createSampleWarehouse } from './seed'
import { createEmptyWarehouse } from './store'

export const getWarehouse = createOncePerUser((user) => (isExistingCustomer(user) ? createSampleWarehouse(user) : createEmptyWarehouse()))
