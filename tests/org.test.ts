// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { passwordFault } from '@/utils/org'
import type { Page } from '@/shell/page'
import { chooseUnit, unitOf } from '@/utils/units'

// 5 and 17 characters fall just outside the range, and 6 is just inside. The password with a
// Chinese character has a valid length, so that it reaches the second check.
test.each([
  ['', '请输入6-16位的密码'],
  ['12345', '请输入6-16位的密码'],
  ['12345678901234567', '请输入6-16位的密码'],
  ['12345678密', '密码输入格式错误，请输入不包含中文的密码'],
  ['123456', ''],
])('passwordFault("%s") returns "%s"', (password, fault) => expect(passwordFault(password)).toBe(fault))

const unit = (uniqueCode: string, disabled = false) => ({ id: uniqueCode, uniqueCode, disabled }) as Parameters<typeof chooseUnit>[0][0]
/**
 * The disabled enterprise comes first, so that falling back to an enabled one ("b") differs from
 * simply taking the first ("a").
 */
const units = [unit('a', true), unit('b'), unit('c')]

// Disabled enterprises are skipped only if there was an earlier selection; without one the first
// is taken even if disabled. If nothing fits, an object without `uniqueCode` is returned, not
// undefined.
test.each([
  ['the last selected enterprise', units, unit('c'), 'c'],
  ['an enabled enterprise if the last selected enterprise is disabled', units, unit('a'), 'b'],
  ['an enabled enterprise if the last selected enterprise no longer exists', units, unit('x'), 'b'],
  ['no enterprise if all are disabled', [unit('a', true)], unit('a'), undefined],
  ['the first enterprise if none was selected before', units, undefined, 'a'],
  ['the first enterprise if the stored selection is empty', units, {}, 'a'],
  ['no enterprise for an empty list', [], undefined, undefined],
])('chooseUnit returns %s', (_, list, lastUnit, code) => expect(chooseUnit(list, lastUnit).uniqueCode).toBe(code))

// The record's enterprise comes before that of the page, and the current one comes last. The
// platform's own id is passed over. The first two need not be in `units`.
test.each([
  ['the current enterprise for a page that was opened without an enterprise', {}, 'b'],
  ['the enterprise in which the page was opened', { unit: unit('c') }, 'c'],
  ['the enterprise in which the page was opened, even if the user no longer belongs to it', { unit: unit('gone') }, 'gone'],
  ['the enterprise of the record', { access: { systemid: 'a' }, unit: unit('c') }, 'a'],
  ['the enterprise of the record, even if the user does not belong to it', { access: { systemid: 'x' }, unit: unit('c') }, 'x'],
  [
    'the enterprise in which the page was opened, if the record belongs to the platform',
    { access: { systemid: 'raruzovezer' }, unit: unit('c') },
    'c',
  ],
])('unitOf returns %s', (_, page, code) => expect(unitOf(page as Page, { vUnits: units, vCurrentUnit: unit('b') }).uniqueCode).toBe(code))
