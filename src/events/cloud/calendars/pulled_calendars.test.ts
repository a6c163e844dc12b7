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

test.each([
  ['trip', { name: '环岛', type: 1 }, 'trip'],
  // As earlier versions have sent them.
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
