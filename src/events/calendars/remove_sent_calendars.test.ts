/*
 * Runs removeSentCalendars on started services, once for a different account and once for the same
 * one returning. The set-up mixes unsent, sent, empty and subscribed calendars with renamed and
 * deleted starters, then compares what is left of calendars and events.
 */
import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { eventManagerKey } from '../store/event_manager.ts';
import { calendarAccountManagerKey } from './calendar_account_manager.ts';
import { CalendarCategory, type CategoryChanges } from './calendar_category.ts';
import { calendarDeleter } from './calendar_deleter.ts';
import { removeSentCalendars } from './remove_sent_calendars.ts';

/**
 * Shared base of the calendars below; an entry overrides a field by naming it after the spread.
 */
const sent = { accountId: 'default_account', syncStatus: 'synced' } as const;

// The starters come back first, under their own names and without a remote id. Only 旅行 differs: it
// goes in the first case, and in the second its event holds it, with remote id 2.
test.each([
  [false, ['默认', '工作', '个人', '家庭', '摄影', '旅行']],
  // Its unsent changes wait for it, under the ids that the cloud has given.
  [true, ['默认', '工作', '个人', '家庭', '摄影', '旅行 2']],
])(
  'with an account its calendars go, but for those in which something is left (%s)',
  async (forSameAccount, names) => {
    vi.spyOn(console, 'info').mockReturnValue();
    await using device = await createTestDevice();
    const services = await startServices(device);
    const calendars = services.get(calendarAccountManagerKey);
    const events = services.get(eventManagerKey);
    // 摄影 has no remote id and so stays in both cases. 合唱团 is sent and gets no event, so it goes in
    // both.
    for (const category of [
      { ...sent, id: 'new', name: '摄影', syncStatus: 'pending' },
      { ...sent, id: 'trip', name: '旅行', remoteId: '2' },
      { ...sent, id: 'choir', name: '合唱团', remoteId: '3' },
      { ...sent, id: 'feed', name: '球赛', remoteId: '4', accountId: 'subscription_account' },
    ] satisfies (CategoryChanges & Pick<CalendarCategory, 'name' | 'accountId'>)[]) {
      await calendars.addCategory(new CalendarCategory(category));
    }
    // This starter must be there again at the end, although it was deleted here.
    await calendarDeleter(services).deleteCalendarCategory('default_category_family');
    await calendars.updateAccount('default_account', account =>
      account.copyWith({
        calendars: account.calendars.map(category =>
          category.id.startsWith('default_')
            ? category.copyWith({ remoteId: '1', syncStatus: 'synced', name: `她的${category.name}` })
            : category,
        ),
      }),
    );
    await events.addEventList(
      ['trip', 'feed'].map(categoryId => new CalendarEvent({ categoryId })),
      { sync: false },
    );

    // `has` answers false for every id, so a sent calendar can stay only through `forSameAccount`
    // together with an event in it.
    await removeSentCalendars(calendars, events, { has: () => false, forSameAccount });
    const left = calendars.findAccount('default_account')?.calendars ?? [];
    // `filter(Boolean)` leaves out an empty remote id, so a bare name means that the calendar has
    // none.
    expect(left.map(({ name, remoteId }) => [name, remoteId].filter(Boolean).join(' '))).toEqual(names);
    expect(calendars.findAccount('subscription_account')?.calendars).toEqual([]);
    // The subscription's event goes with it, while the event of 'trip' stays even in the case
    // where its calendar is removed.
    expect(events.events.map(({ categoryId }) => categoryId)).toEqual(['trip']);
  },
);
