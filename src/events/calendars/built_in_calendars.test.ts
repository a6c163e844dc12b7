/*
 * Checks the rules for built-in calendars through tables of cases: which flags a calendar must
 * have, which starter it counts as, and what it looked like before the user changed it. Each case
 * builds a CalendarCategory with deliberately different values and compares the result with a copy
 * that has the right ones.
 */
import { expect, test } from 'vitest';
import {
  canonicalBuiltInId,
  categoryAsItCame,
  deletableBuiltInId,
  normalizeBuiltInFlags,
} from './built_in_calendars.ts';
import { CalendarCategory } from './calendar_category.ts';

/**
 * Sets of flags: what a deletable starter has, what a calendar of the user's has, and what a
 * special calendar has. The last one also serves as wrong input for the other two.
 */
const starter = { isSystem: true, isDeletable: true, isWritable: true };
const own = { isSystem: false, isDeletable: true, isWritable: true };
const wrong = { isSystem: true, isDeletable: false, isWritable: false };

// Account, id, name, stored values; then the right flags, and which starter the calendar is.
test.each([
  [
    'default_account',
    'default_category_none',
    '杂项',
    own,
    { ...starter, isDeletable: false },
    'default_category_none',
  ],
  ['default_account', 'default_category_work', '客户', wrong, starter, 'default_category_work'],
  ['default_account', 'x', ' 工作 ', wrong, starter, 'default_category_work'],
  ['default_account', 'x', ' 工作 ', own, own, null],
  ['default_account', 'x', '旅行', wrong, own, null],
  ['special_account', 'default_category_note', '便签', own, wrong, null],
  ['special_account', 'x', '便签', own, own, null],
  ['a1', 'default_category_work', '工作', wrong, wrong, null],
])('in %s, %s named %s', (accountId, id, name, stored, flags, starterId) => {
  const category = new CalendarCategory({ accountId, id, name, ...stored });
  expect(normalizeBuiltInFlags(category)).toEqual(category.copyWith(flags));
  // An unknown id is matched by its trimmed name, but only if the calendar is flagged as a system
  // one. That is why ' 工作 ' is the work starter with the wrong flags and nobody's starter with its
  // own.
  expect(canonicalBuiltInId(category)).toBe(starterId);
  expect(deletableBuiltInId(category)).toBe(starterId === 'default_category_none' ? null : starterId);
});

test('the grey with which earlier versions began is nobody’s choice', () => {
  const stored = { accountId: 'default_account', id: 'default_category_none', name: '默认' };
  const colorOf = (color: number) => categoryAsItCame(new CalendarCategory({ ...stored, color }))?.color;
  // The former grey is kept as it is, while a red that the user chose gives way to the template's
  // 0xff3f51b5.
  expect([0xff9e9e9e, 0xfff44336].map(colorOf)).toEqual([0xff9e9e9e, 0xff3f51b5]);
});

test.each([
  ['default_account', 'default_category_work', { name: '工作', color: 0xff4285f4, isEnabled: true }],
  // The calendar as earlier versions have sent it.
  ['default_account', 'x', { id: 'x', name: '工作', color: 0xff4285f4, isEnabled: true }],
  ['special_account', 'default_category_holiday', { name: '节日', color: 0xffff6b6b, isEnabled: false }],
  ['a1', 'default_category_work', null],
])('in %s, %s came as %j', (accountId, id, form) => {
  // Each value that the template should restore differs from it. The holiday calendar comes
  // switched off, so it alone is switched on here.
  const changed = { name: '工作', color: 1, isEnabled: id === 'default_category_holiday' };
  const category = new CalendarCategory({ accountId, id, isSystem: true, remoteId: '7', ...changed });
  // No form means null is expected. Otherwise the remote id '7' has to survive, since the form
  // does not mention it.
  expect(categoryAsItCame(category)).toEqual(form && category.copyWith(form));
});
