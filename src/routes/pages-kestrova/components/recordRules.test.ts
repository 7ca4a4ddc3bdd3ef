/*
 * Checks the rules for an operation's card: its buttons, figures, badge and detail pages. Rows of
 * partial records give the kind, status and flags, and the expected results are plain strings or
 * short lists. The tests that need amounts, numbers or times spread such a row over one shared
 * sample record, while the button tests use the row alone.
 */
import { describe, expect, test } from 'vitest'
import type { OperationRecord } from '@/api/kestrova'
import {
  getOperationButtons,
  getOperationFigures,
  getOperationDetailPages,
  getBadgeClass,
  operationTime,
  getOperationTonnes,
} from './recordRules'

const letters = [{ id: '1' }]
/**
 * Quantities, times and numbers all differ, so a result reveals which field was read: 50 tonnes
 * can only come from `lockQuantity`. Keep them distinct when adding fields. Kind and status are
 * left out because each row supplies them.
 */
const record: OperationRecord = {
  subscribeNo: 'SG1',
  lockNo: 'SJ1',
  settlementNo: 'JS1',
  openPositionQuantity: 60,
  lockQuantity: 50,
  subscribeQuantity: 40,
  powermentQuantity: 30,
  settlementQuantity: 20,
  subscribeTime: 'subscribed',
  lockTime: 'locked',
  powerTime: 'exercised',
  settlementTime: 'settled',
  subscribePrice: 1234.5,
  lockPrice: 2300,
  settleAveragePrice: 2290,
}
/**
 * One flag is a number and the other a string, so both forms in which a flag may arrive are
 * covered.
 */
const renewalLock = { typeValue: '续期', isXqsj: 1 } as const
const renewal = { typeValue: '续期', isXqsg: '1' } as const

describe('buttons of an operation', () => {
  // The expected string lists the buttons from first to last, separated by spaces, so a changed
  // order fails as well. An empty string means no buttons.
  test.each<[OperationRecord, string]>([
    [{ typeValue: '申购', statusValue: '申购中' }, ''],
    [{ typeValue: '申购', statusValue: '已申购', kestrovaConfirmationLetterDOList: letters }, '签署'],
    [{ typeValue: '申购', statusValue: '已申购', kestrovaConfirmationLetterDOList: [] }, ''],
    [{ typeValue: '重新申购', statusValue: '已生效', isCommunication: 1 }, '锁价 续期 行权'],
    [{ typeValue: '申购', statusValue: '已生效', isCommunication: '0' }, '续期 行权'],
    [{ typeValue: '申购', statusValue: '已违约', isCommunication: 1 }, ''],
    [{ typeValue: '锁价', statusValue: '已锁价', kestrovaConfirmationLetterDOList: letters }, '签署'],
    [{ typeValue: '锁价', statusValue: '已生效', isCommunication: 1 }, '重新申购 结算'],
    [{ ...renewalLock, statusValue: '已锁价', kestrovaConfirmationLetterDOList: letters }, '继续操作续期 签署 直接结算'],
    [{ ...renewalLock, statusValue: '已生效' }, '继续操作续期 直接结算'],
    [{ ...renewalLock, statusValue: '已失效' }, ''],
    [{ ...renewal, statusValue: '已申购', kestrovaConfirmationLetterDOList: letters }, '签署'],
    [{ ...renewal, statusValue: '已生效', isCommunication: 1 }, '锁价 续期 行权'],
    [{ typeValue: '行权', statusValue: '行权中', kestrovaConfirmationLetterDOList: letters }, '签署'],
    [{ typeValue: '行权', statusValue: '已锁价', kestrovaConfirmationLetterDOList: letters }, ''],
    [{ typeValue: '结算', statusValue: '结算中', kestrovaConfirmationLetterDOList: letters }, '签署'],
  ])('%j: %s', (state, buttons) => {
    expect(getOperationButtons(state).join(' ')).toBe(buttons)
  })
})

// An exercise appears twice because its status decides between the figures of a lock and those of
// a settlement. The last row is a renewal with neither flag, which has no tonnes, time or figures
// but still gets a badge.
test.each<[OperationRecord, tonnes: number | undefined, time: string, figure: string | undefined, badgeClass: string]>([
  [{ typeValue: '申购', statusValue: '申购中' }, 60, 'subscribed', '申购价格', 'badge--blue'],
  [{ typeValue: '锁价', statusValue: '已生效' }, 50, 'locked', '约定价格', 'badge--green'],
  [{ ...renewalLock, statusValue: '已失效' }, 50, 'locked', '约定价格', 'badge--bright-red'],
  [{ ...renewal, statusValue: '已生效' }, 40, 'subscribed', '申购价格', 'badge--green'],
  [{ typeValue: '行权', statusValue: '已锁价' }, 30, 'exercised', '约定价格', 'badge--green'],
  [{ typeValue: '行权', statusValue: '行权中' }, 30, 'exercised', '结算价格', 'badge--green'],
  [{ typeValue: '结算', statusValue: '已完结' }, 20, 'settled', '结算价格', 'badge--green'],
  [{ typeValue: '续期', statusValue: '已生效' }, undefined, '——', undefined, 'badge--green'],
])('%j: tonnes, time, first figure and badge', (state, tonnes, time, figure, badgeClass) => {
  // The row is spread last so that it wins over the sample. The optional access is needed for
  // records without any figures, where the first row doesn't exist.
  const shown = { ...record, ...state }
  expect([getOperationTonnes(shown), operationTime(shown), getOperationFigures(shown)[0]?.[0].name, getBadgeClass(shown)]).toEqual([
    tonnes,
    time,
    figure,
    badgeClass,
  ])
})

test('formats amounts with two decimals, and zero as a dash', () => {
  // The sample has no due date, so its figure must be a dash.
  const [[price, due]] = getOperationFigures({ ...record, typeValue: '申购', statusValue: '已生效' })
  expect([price.value, due.value]).toEqual(['1,234.50', '-'])
  expect(getOperationFigures({ typeValue: '锁价', spreadsAll: 0 })[1][1].value).toBe('-')
})

test('an exercise opens its price lock until it is settled, a renewal one or both of its records', () => {
  // The third segment of the route names the kind of page, so '/pages-kestrova/settle/detail' with
  // lock number SJ1 becomes "settle SJ1".
  const openedPages = (state: OperationRecord) =>
    getOperationDetailPages({ ...record, ...state }).map(([route, query]) => `${route.split('/')[2]} ${Object.values(query)}`)
  expect(openedPages({ typeValue: '行权', statusValue: '已锁价' })).toEqual(['settle SJ1'])
  expect(openedPages({ typeValue: '行权', statusValue: '行权中' })).toEqual(['settle JS1'])
  expect(openedPages({ typeValue: '续期', isXqsj: 1, isXqsg: 1 })).toEqual(['renewal SJ1', 'renewal SG1'])
  expect(openedPages({ typeValue: '续期' })).toEqual([])
})
