/*
 * Checks each way to an initial: exceptions by the start of the name, such as 重庆 and 长, then Latin
 * letters, then the collator's order.
 */
import { expect, it } from 'vitest'
import { pinyinInitial } from './pinyinInitial'

it.each([
  ['中国工商银行', 'Z'],
  ['交通银行', 'J'],
  ['哈尔滨银行', 'H'],
  ['黑龙江省农村信用社联合社', 'H'],
  ['兴业银行', 'X'],
  ['渤海银行', 'B'],
  ['阿城农商行', 'A'],
  ['重庆银行', 'C'],
  ['长沙银行', 'C'],
  ['平安银行', 'P'],
  ['恩施农商行', 'E'],
  ['ICBC', 'I'],
  ['360', '#'],
  ['', '#'],
])('%s is sorted under %s', (name, initial) => expect(pinyinInitial(name)).toBe(initial))
