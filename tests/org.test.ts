// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { passwordFault } from '@/utils/org'
import type { Page } from '@/shell/page'
import { chooseUnit, unitOf } from '@/utils/units'

test.each([
  ['', '请输入6-16位的密码'],
  ['12345', '请输入6-16位的密码'],
  ['12345678901234567', '请输入6-16位的密码'],
  ['12345678密', '密码输入格式错误，请输入不包含中文的密码'],
  ['123456', ''],
])('passwordFault("%s") returns "%s"', (password, fault) => expect(passwordFault(password)).toBe(fault))

const unit = (uniqueCode: string, disabled = false) => ({ id: uniqueCode, uniqueCode, disabled }) as Parameters<typeof chooseUnit>[0][0]
const units = [unit('a', true), unit('b'), unit('c')]

test.each([
  ['the last selected enterprise', units, unit('c'), 'c'],
  ['an enabled one if the last one is disabled', units, unit('a'), 'b'],
  ['an enabled one if the last one no longer exists', units, unit('x'), 'b'],
  ['none if all are disabled', [unit('a', true)], unit('a'), undefined],
  ['the first one if none was ever selected', units, undefined, 'a'],
  ['the first one if an empty one is stored', units, {}, 'a'],
  ['none for an empty list', [], undefined, undefined],
])('chooseUnit returns %s', (_, list, lastUnit, code) => expect(chooseUnit(list, lastUnit).uniqueCode).toBe(code))

test.each([
  ['the current enterprise for a page without its own', {}, 'b'],
  ['the one in which the page was opened', { unit: unit('c') }, 'c'],
  ['the one in which the page was opened, even if the user no longer belongs to it', { unit: unit('gone') }, 'gone'],
  ['the one of the record', { access: { systemid: 'a' }, unit: unit('c') }, 'a'],
  ['the one of the record, even if the user does not belong to it', { access: { systemid: 'x' }, unit: unit('c') }, 'x'],
  ['the one in which the page was opened, for a platform record', { access: { systemid: 'raruzovezer' }, unit: unit('c') }, 'c'],
])('unitOf returns %s', (_, page, code) => expect(unitOf(page as Page, { vUnits: units, vCurrentUnit: unit('b') }).uniqueCode).toBe(code))
