/*
 * Checks both directions between a calendar and its cloud form. The table sends raw data through
 * `read`, which wraps it in a pulled row without a present calendar, so what the data leaves out
 * comes from the row or from defaults. The last test writes a calendar out, mixes in fields that
 * the form does not know, reads the result and takes it through local JSON as well.
 */
import { expect, test } from 'vitest';
import type { JsonObject } from '../../../base/text/json_object.ts';
import { CalendarAccount } from '../../calendars/calendar_account.ts';
import { CalendarCategory } from '../../calendars/calendar_category.ts';
import { withUnknownFields } from '../unknown_fields.ts';
import { categoryCloudForm, categoryFromCloudForm } from './calendar_form.ts';

/**
 * With `present` null the id is `ext_data.id` if there is one, else the row's clientId: 'trip' in
 * the first case, 'other' in the third.
 */
const read = (data: JsonObject | null) =>
  categoryFromCloudForm(
    { id: '12', clientId: 'trip', userData: '', data, isDeleted: false, updateTime: 0 },
    null,
  );

// Colours are taken as unsigned 32 bits: -14575885 >>> 0 is 0xff2196f3. Both 0 and 'x' are falsy
// once parsed and so give the grey default. Of the `disable` values only `true` and the number 1
// switch a calendar off; the text '1' does not.
test.each<[JsonObject, JsonObject]>([
  [
    { name: '旅行', type: 1 },
    { id: 'trip', remoteId: '12', accountId: 'default_account', isSystem: false },
  ],
  [
    { type: '2', url: 'https://school.cn/a.ics' },
    {
      accountId: 'subscription_account',
      calendarUrl: 'https://school.cn/a.ics',
      isSystem: false,
      isDeletable: true,
      isWritable: false,
    },
  ],
  // A calendar of an account that was linked on another device.
  [
    { type: 1, ext_data: { id: 'other', accountId: 'nas' } },
    { id: 'other', accountId: 'default_account' },
  ],
  [
    { ext_data: { accountId: 'special_account', isWritable: false } },
    { accountId: 'special_account', isSystem: true, isWritable: false },
  ],
  [{ color: -1 }, { color: 0xffffffff }],
  [{ color: '-14575885' }, { color: 0xff2196f3 }],
  [{ color: 0 }, { color: 0xff9e9e9e }],
  [{ color: 'x' }, { color: 0xff9e9e9e }],
  [{ disable: 1 }, { isEnabled: false }],
  [{ disable: true }, { isEnabled: false }],
  [{ disable: '1' }, { isEnabled: true }],
])('%j is read', (data, fields) => {
  // Only the fields named in a case are compared.
  expect(read(data)).toMatchObject(fields);
});

test('what is no calendar is refused', () => {
  expect(() => read(null)).toThrow('remoteId=12');
});

test('a calendar goes up as it is here, with what a later version has written into it', () => {
  const of = (id: string) =>
    new CalendarCategory({ id, name: id, accountId: 'default_account', isEnabled: false });
  // 'trip' is the second calendar of the account, so its place is 1.
  const account = new CalendarAccount({
    ...{ id: 'default_account', type: 'local', displayName: '' },
    calendars: [of('first'), of('trip')],
  });
  const form = categoryCloudForm(of('trip'), { findAccount: () => account });
  expect(form).toMatchObject({
    ...{ name: 'trip', color: -14575885, type: 1, disable: true, url: '', display_order: 1 },
    ext_data: { id: 'trip', accountId: 'default_account', displayOrder: 1, isDeletable: true },
  });
  expect(categoryCloudForm(of('gone'), { findAccount: () => null }).display_order).toBe(999_999);

  // One unknown key is at the top and one inside `ext_data`, as both levels have to be kept.
  const later = withUnknownFields(form, { icon: '✈️', ext_data: { budget: 900 } });
  const category = read(later);
  expect(category.unknownCloudFields).toEqual({ icon: '✈️', ext_data: { budget: 900 } });
  // Going through real JSON text shows that nothing is lost that `toJson` would leave as an object
  // or as undefined.
  expect(CalendarCategory.fromJson(JSON.parse(JSON.stringify(category.toJson())))).toEqual(category);
});
