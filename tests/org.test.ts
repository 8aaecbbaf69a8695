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
])('password "%s": %s', (password, fault) => expect(passwordFault(password)).toBe(fault))

const unit = (uniqueCode: string, disabled = false) => ({ id: uniqueCode, uniqueCode, disabled }) as Parameters<typeof chooseUnit>[0][0]
const units = [unit('a', true), unit('b'), unit('c')]

test.each([
  ['the one last chosen', units, unit('c'), 'c'],
  ['an open one in place of one that is disabled', units, unit('a'), 'b'],
  ['an open one in place of one that is gone', units, unit('x'), 'b'],
  ['none when all are disabled', [unit('a', true)], unit('a'), undefined],
  ['the first one for whoever never chose', units, undefined, 'a'],
  ['the first one for whoever had none', units, {}, 'a'],
  ['none without any', [], undefined, undefined],
])('the unit to work in: %s', (_, list, last, code) => expect(chooseUnit(list, last).uniqueCode).toBe(code))

test.each([
  ['the current one, without one of its own', {}, 'b'],
  ['the one in which it was opened', { unit: unit('c') }, 'c'],
  ['that one, also for whoever belongs to it no more', { unit: unit('gone') }, 'gone'],
  ['the one of its record', { access: { systemid: 'a' }, unit: unit('c') }, 'a'],
  ['the one of its record, also where he is a stranger', { access: { systemid: 'x' }, unit: unit('c') }, 'x'],
  ['the one in which it was opened, though the platform has its record', { access: { systemid: 'raruzovezer' }, unit: unit('c') }, 'c'],
])('a page works for %s', (_, page, code) => expect(unitOf(page as Page, { vUnits: units, vCurrentUnit: unit('b') }).uniqueCode).toBe(code))
