/*
 * Checks which stored calendar a pulled row belongs to, and what happens to order and deletion
 * notes when a starter comes back. The table shares one `pulled`, which is possible because `find`
 * changes nothing; the last test builds its own lists, as `put` replaces them.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../../base/time/date_time.ts';
import { defaultAccountCategories, specialAccountCategories } from '../../calendars/built_in_calendars.ts';
import { CalendarCategory } from '../../calendars/calendar_category.ts';
import { PulledCalendars } from './pulled_calendars.ts';

const now = DateTime.wall(2025, 6, 18, 9);
const trip = new CalendarCategory({ id: 'trip', name: '旅行', accountId: 'default_account' });
const pulled = new PulledCalendars([
  ...defaultAccountCategories(now),
  ...specialAccountCategories(now),
  trip,
]);

// Type 0 is read as a system calendar, so account and name can identify a starter under a foreign
// id. With type 1 an equal name is not enough, and only the id counts.
test.each([
  ['trip', { name: '环岛', type: 1 }, 'trip'],
  // Starters as earlier versions have sent them.
  ['other', { name: '工作', type: 0 }, 'default_category_work'],
  [
    'other',
    { name: '生日', type: 0, ext_data: { accountId: 'special_account' } },
    'default_category_birthday',
  ],
  ['other', { name: '旅行', type: 1 }, undefined],
  ['other', { name: '工作', type: 1 }, undefined],
])('what comes as %s, %j is %s here', (clientId, data, id) => {
  const row = { id: '12', clientId, userData: '', data, isDeleted: false, updateTime: 0 };
  expect(pulled.find(row)?.id).toBe(id);
});

test('one that came with the app and is back stands in its place, and no device takes it for deleted', () => {
  const [home, work, ...others] = defaultAccountCategories(now);
  if (!home || !work) throw new Error('There are none');
  const deleted = home.copyWith({
    ctag: '{"version":1,"deletedMutableStarterIds":["default_category_family","default_category_work"]}',
  });
  const here = new PulledCalendars([deleted, ...others, trip]);
  // There is no present calendar, so 'work' is inserted before the first starter that stands
  // later, 个人, and its id is struck from the note of `home`, leaving only 'family'.
  here.put(work.copyWith({ remoteId: '12' }), null, false);
  expect(here.calendars.map(({ name }) => name)).toEqual(['默认', '工作', '个人', '家庭', '旅行']);
  const ctag = '{"version":1,"deletedMutableStarterIds":["default_category_family"]}';
  expect(here.returned).toMatchObject([{ id: home.id, ctag, syncStatus: 'pending' }]);

  const elsewhere = new PulledCalendars([deleted, work.copyWith({ remoteId: '12' })]);
  // The incoming note already lacks 'work', and the present one loses it because 'work' is here.
  // Both agree, so nothing has to be sent again.
  elsewhere.put(deleted.copyWith({ ctag }), deleted, false);
  expect([elsewhere.calendars[0]?.ctag, elsewhere.returned]).toEqual([ctag, []]);
});
