import { expect, test, vi } from 'vitest';
import { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import { seriesLink } from '../../events/series/detached_exceptions.ts';
import { at, ruleOf, seriesContext } from '../../events/series/fixtures/series.ts';
import { compareTransferCopy, eventFingerprint, verifySourceSnapshot } from './event_fingerprint.ts';
import { exclusionsForCopy, snapshotFromLocalEvents, TransferSnapshot } from './transfer_snapshot.ts';

const account = new CalendarAccount({ id: 'own', type: 'local', displayName: '本地' });
const calendar = new CalendarCategory({ id: 'work', name: '工作', accountId: 'own' });
const contextOf = (...events: readonly CalendarEvent[]) => ({
  ...seriesContext,
  events,
  calendars: { findCalendarCategory: () => calendar, findAccount: () => account },
});

const minutesBefore = (minutes: number) =>
  new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', minutes * 60_000_000) });

const series = new CalendarEvent({
  id: 'series',
  icsUid: 'series',
  categoryId: 'work',
  title: '例会',
  description: '议程\n周报',
  start: at('2026-03-02T09:00:00'),
  end: at('2026-03-02T10:00:00'),
  startTimezone: 'Asia/Shanghai',
  recurrence: ruleOf({ frequency: 'weekly' }),
  exDates: [at('2026-03-09T09:00:00'), at('2026-03-16T09:00:00')],
  reminders: [minutesBefore(10), minutesBefore(30)],
});
const changedDay = new CalendarEvent({
  ...seriesLink('series', at('2026-03-16')),
  id: 'day',
  categoryId: 'work',
  title: '例会（周二）',
  start: at('2026-03-17T09:00:00'),
  startTimezone: 'Asia/Shanghai',
});

test.each([
  ['line ends and blanks', { description: '议程 \r\n周报\r\n' }],
  ['reminders in another order', { reminders: [minutesBefore(30), minutesBefore(10)] }],
  [
    'the text of a reminder',
    { reminders: [minutesBefore(10).copyWith({ description: '例会' }), minutesBefore(30)] },
  ],
  [
    'excluded days at another hour, and twice',
    { exDates: ['03-16', '03-09', '03-09'].map(day => at(`2026-${day}`)) },
  ],
  ['no place, an empty place', { location: '' }],
])('a server may change %s', (_, changes) => {
  expect(eventFingerprint(series.copyWith(changes))).toEqual(eventFingerprint(series));
});

test('the same moment in another zone is another series', () => {
  const elsewhere = {
    startTimezone: 'UTC',
    start: at('2026-03-02T01:00:00'),
    end: at('2026-03-02T02:00:00'),
  };
  const once = { recurrence: null, exDates: null };
  expect(eventFingerprint(series.copyWith({ ...elsewhere, ...once }))).toEqual(
    eventFingerprint(series.copyWith(once)),
  );
  expect(eventFingerprint(series.copyWith(elsewhere))).not.toEqual(eventFingerprint(series));
});

test('a copy counts once it says all of it', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const snapshot = snapshotFromLocalEvents(series, contextOf(series, changedDay));
  expect([...snapshot.exceptions.keys()]).toEqual(['2026-03-16']);
  expect(exclusionsForCopy(series, snapshot.exceptions).map(date => date.formatDateKey())).toEqual([
    '2026-03-09',
  ]);

  const stored = TransferSnapshot.fromJson(JSON.parse(JSON.stringify(snapshot.toJson())));
  expect(() => compareTransferCopy(snapshot, stored)).not.toThrow();
  const { master, exceptions } = stored;
  const missesDay = new TransferSnapshot(master);
  const isLater = new TransferSnapshot(master.copyWith({ start: at('2026-03-02T09:30:00') }), exceptions);
  for (const copy of [missesDay, isLater]) {
    expect(() => compareTransferCopy(snapshot, copy)).toThrow('目标内容或重复规则尚未完整确认');
  }
  const renamed = new Map([['2026-03-16', changedDay.copyWith({ title: '例会' })]]);
  expect(() => compareTransferCopy(snapshot, new TransferSnapshot(master, renamed))).toThrow(
    '例外项未完整确认',
  );
});

test('the source is the one that was noted, or the move does not go on', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const noted = [series, changedDay];
  const secondDay = changedDay.copyWith({ ...seriesLink('series', at('2026-03-23')), id: 'second' });
  expect(verifySourceSnapshot(noted, contextOf(...noted))).toBe(true);
  expect(verifySourceSnapshot(noted, contextOf(series.copyWith({ star: true }), changedDay))).toBe(false);
  expect(warn).toHaveBeenLastCalledWith('[EventTransfer] source_snapshot_mismatch fields=star');
  expect(verifySourceSnapshot(noted, contextOf(series))).toBe(false);
  expect(verifySourceSnapshot(noted, { ...contextOf(series), allowMissing: true })).toBe(true);
  expect(verifySourceSnapshot(noted, contextOf(...noted, secondDay))).toBe(false);
  expect(verifySourceSnapshot([], contextOf())).toBe(false);
});
