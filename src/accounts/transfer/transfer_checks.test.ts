/*
 * Checks which events may be moved and to where, through tables of cases. The first table feeds
 * raw fields of a provider, the second changes one plain event and asks all four account types,
 * the third moves a day of a weekly series, and the last test looks calendars up by id.
 */
import { expect, test } from 'vitest';
import { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import { at, ruleOf, seriesContext } from '../../events/series/fixtures/series.ts';
import { resolveTransferCategory } from './transfer_calendars.ts';
import {
  checkDaysInOrder,
  checkTargetCanHoldSeries,
  checkTransferableProviderEvent,
} from './transfer_checks.ts';
import { TransferSnapshot } from './transfer_snapshot.ts';

// The third column is a part of the expected message, or null where the event must pass. An empty
// list of attendees is no invitation.
test.each([
  ['outlook', { attendees: [], isOrganizer: true, showAs: 'free', sensitivity: 'private' }, null],
  ['outlook', { attendees: [{}] }, '邀请'],
  ['outlook', { showAs: 'tentative' }, '忙闲'],
  ['google', { organizer: { self: false } }, '邀请'],
  ['google', { transparency: 'transparent', eventType: 'default' }, null],
  ['google', { eventType: 'outOfOffice' }, '特殊类型'],
  ['google', { conferenceData: {} }, '在线会议'],
] as const)('%s: %j', (type, resource, refusal) => {
  const check = () => checkTransferableProviderEvent(type, resource);
  if (refusal) expect(check).toThrow(refusal);
  else expect(check).not.toThrow();
});

/**
 * Offsets are in microseconds: 90 seconds give 90,000,000, which is no whole number of minutes.
 */
const reminder = (seconds: number, action: 'notification' | 'email' = 'notification') =>
  new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', seconds * 1_000_000), action });
const ruled = (monthlyType: { type: 'MonthlyDay'; days: number[] }) => ({
  recurrence: ruleOf({ frequency: 'monthly', monthlyType }),
});

// Beside each change stand the account types that must refuse it, in the order of the accounts
// below, because the lists are compared with their order. Thirty days are 43,200 minutes, too long
// for Google but not for Outlook, and no obstacle once the reminders are overridden locally.
// GMT+08:00 is enough for a single event but not for a series. An unknown zone or a missing start
// is refused even by local calendars.
test.each([
  [{}, []],
  [{ reminders: [reminder(90)] }, ['google', 'outlook']],
  [{ reminders: [reminder(30 * 86_400)] }, ['google']],
  [{ reminders: [reminder(30 * 86_400)], hasLocalReminderOverride: true }, []],
  [{ start: at('2026-03-02'), end: at('2026-03-03') }, ['outlook']],
  [{ startTimezone: 'GMT+08:00', recurrence: ruleOf({ frequency: 'weekly' }) }, ['google', 'outlook']],
  [{ startTimezone: 'GMT+08:00' }, []],
  [{ reminders: [reminder(60).copyWith({ description: '牙医' })] }, []],
  [{ reminders: [reminder(60, 'email')] }, ['outlook']],
  [{ reminders: [60, 120].map(seconds => reminder(seconds)) }, ['outlook']],
  [ruled({ type: 'MonthlyDay', days: [1, 15] }), ['outlook']],
  [ruled({ type: 'MonthlyDay', days: [-1] }), []],
  [ruled({ type: 'MonthlyDay', days: [-2] }), ['outlook']],
  [ruled({ type: 'MonthlyDay', days: [29, 30] }), ['google', 'outlook', 'caldav']],
  [{ recurrence: ruleOf({ frequency: 'weekly', skipHolidays: true }) }, ['google', 'outlook', 'caldav']],
  [{ startTimezone: 'Nowhere/Land' }, ['local', 'google', 'outlook', 'caldav']],
  [{ start: null }, ['local', 'google', 'outlook', 'caldav']],
])('%j is refused by %j', (changes, refusing) => {
  // The base is a timed event without an end or a rule, which all four types accept, as the first
  // row shows. A refusal thus comes from the change alone.
  const event = new CalendarEvent({ title: '牙医', start: at('2026-03-02T09:00:00') }).copyWith(changes);
  const accounts = (['local', 'google', 'outlook', 'caldav'] as const).map(
    type => new CalendarAccount({ type, displayName: type }),
  );
  const refused = accounts.filter(account => {
    try {
      checkTargetCanHoldSeries(new TransferSnapshot(event), account);
      return false;
    } catch {
      return true;
    }
  });
  expect(refused.map(({ type }) => type)).toEqual(refusing);
});

// The series falls on 2, 9 and 16 March. From the 9th, a day may go as far as the 15th; the 16th
// meets the next one, and the 1st lies beyond the one before.
test.each([
  ['2026-03-10', false],
  ['2026-03-15', false],
  ['2026-03-16', true],
  ['2026-03-01', true],
])('the day of 9 March can go to %s of Outlook: refused %s', (day, isRefused) => {
  const series = new CalendarEvent({ start: at('2026-03-02'), recurrence: ruleOf({ frequency: 'weekly' }) });
  const copy = new TransferSnapshot(series, new Map([['2026-03-09', series.copyWith({ start: at(day) })]]));
  const check = () => checkDaysInOrder(copy, seriesContext.expander);
  if (isRefused) expect(check).toThrow('原日程已保留');
  else expect(check).not.toThrow();
});

test('a calendar takes part when it is the only one of its id and can be written', () => {
  // Calendars of "feed" differ from the others by the type of their account, which is not among
  // the movable ones.
  const accountOf = (id: string, ...ids: string[]) =>
    new CalendarAccount({
      id,
      type: id === 'feed' ? 'subscription' : 'caldav',
      displayName: id,
      calendars: ids.map(name => new CalendarCategory({ id: name, name, accountId: id })),
    });
  // "both" stands in two accounts on purpose: an id that is not unique must fail, not give the
  // first match.
  const accounts = [accountOf('a', 'one', 'both'), accountOf('b', 'both'), accountOf('feed', 'read')];
  const calendars = {
    accounts,
    // Gives null for an unknown account, as isMovableCategory compares with null.
    findAccount: (id: string) => accounts.find(account => account.id === id) ?? null,
  };
  expect(resolveTransferCategory(calendars, 'one').accountId).toBe('a');
  expect(() => resolveTransferCategory(calendars, 'both')).toThrow('日历标识在多个账号中重复');
  expect(() => resolveTransferCategory(calendars, 'read')).toThrow('原日历需允许删除');
});
