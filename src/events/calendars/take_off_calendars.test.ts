/*
 * Sends an account through a full round: takeOffCalendars clears its calendars from the device,
 * then takeInCalendars puts the saved list back. In between, the device must look new. Afterwards
 * names, remote ids and order must equal those noted before, and an event added meanwhile must
 * have moved to a calendar that exists.
 */
import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { eventManagerKey } from '../store/event_manager.ts';
import { calendarAccountManagerKey } from './calendar_account_manager.ts';
import { CalendarCategory, type CategoryChanges } from './calendar_category.ts';
import { calendarDeleter } from './calendar_deleter.ts';
import { takeInCalendars, takeOffCalendars } from './take_off_calendars.ts';

const sent = { accountId: 'default_account', syncStatus: 'synced' } as const;

test('an account leaves with its calendars, and finds them as they were', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  await using device = await createTestDevice();
  const services = await startServices(device);
  const calendars = services.get(calendarAccountManagerKey);
  const events = services.get(eventManagerKey);
  // Joins name and remote id, as in '旅行 2', so that one comparison covers both; `trim` removes the
  // space left by an empty remote id.
  const namesOf = (accountId: string) =>
    calendars
      .findAccount(accountId)
      ?.calendars.map(({ name, remoteId }) => [name, remoteId].join(' ').trim());
  for (const category of [
    { ...sent, id: 'new', name: '摄影', syncStatus: 'pending' },
    { ...sent, id: 'trip', name: '旅行', remoteId: '2' },
    { ...sent, id: 'feed', name: '球赛', remoteId: '4', accountId: 'subscription_account' },
  ] satisfies (CategoryChanges & Pick<CalendarCategory, 'name' | 'accountId'>)[]) {
    await calendars.addCategory(new CalendarCategory(category));
  }
  await calendarDeleter(services).deleteCalendarCategory('default_category_family');
  // Both accounts are changed because they are treated differently: special calendars are reset in
  // place, while those of the default account are dropped and the starters added anew.
  for (const id of ['default_account', 'special_account']) {
    await calendars.updateAccount(id, account =>
      account.copyWith({
        calendars: account.calendars.map(category =>
          category.id.startsWith('default_')
            ? category.copyWith({ remoteId: '1', syncStatus: 'synced', name: `她的${category.name}` })
            : category,
        ),
      }),
    );
  }
  await events.addEventList([new CalendarEvent({ categoryId: 'feed' })], { sync: false });
  const before = ['default_account', 'special_account'].map(namesOf);
  // Must be read before the calendars are taken off, as it is what brings them back. Subscriptions
  // are left out, so 球赛 does not return.
  const own = calendars.allCalendarCategories.filter(({ accountId }) => accountId !== 'subscription_account');

  // With `goes` true for all, even the unsent 摄影 leaves, and the deleted 家庭 is offered again.
  await takeOffCalendars(calendars, events, () => true);
  expect(namesOf('default_account')).toEqual(['默认', '工作', '个人', '家庭']);
  expect(namesOf('special_account')?.join()).not.toMatch(/她的|1/);
  // The subscription's event is deleted with it, since it can be read again at its address.
  expect([namesOf('subscription_account'), events.events]).toEqual([[], []]);
  // The account that returns has deleted this calendar.
  await events.addEvent(new CalendarEvent({ categoryId: 'default_category_family' }));
  // 家庭 is missing from `own`, so it is removed again, and the event just added to it moves to the
  // default calendar. The empty set means that no further deletions are reported.
  await takeInCalendars(calendars, events, own, new Set());
  expect(['default_account', 'special_account'].map(namesOf)).toEqual(before);
  expect(events.events.map(({ categoryId }) => categoryId)).toEqual(['default_category_none']);
});
