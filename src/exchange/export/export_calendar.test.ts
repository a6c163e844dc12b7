/*
 * Runs `exportCalendar` on a test device with real services and looks at the saved file and at the
 * message shown. Only the function that opens the range dialog is replaced, so each test decides
 * which format and days the user picks. The last test leaves the export aside and checks the range
 * that is offered and the state behind the dialog.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { at, ruleOf } from '../../events/series/fixtures/series.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { exportCalendar } from './export_calendar.tsx';
import { defaultExportRange, type ExportRange } from './export_range.ts';
import { type ExportFormat, ExportRangeDialogState } from './export_range_dialog.ts';

/**
 * `vi.mock` is moved above the imports, so the function it hands out must be made earlier still,
 * which `vi.hoisted` does.
 */
const showExportRangeDialog = vi.hoisted(() => vi.fn());
// This replaces the .tsx module alone; `ExportRangeDialogState` comes from the .ts one and stays
// real.
vi.mock('./export_range_dialog.tsx', () => ({ showExportRangeDialog }));

const [work, family] = ['default_category_work', 'default_category_family'];
const today = at('2027-03-31');

let device: TestDevice;
let services: Services;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: today.with({ hour: 10 }) });
  services = await startServices(device);
});
afterEach(() => device.dispose());

const message = () => services.get(toastCenterKey).toast.value?.text;

const event = (title: string, start: string, fields: Partial<CalendarEvent> = {}) =>
  new CalendarEvent({ title, start: at(start), categoryId: work, ...fields });

/** The file that is saved, if there is one. */
async function exported(format: ExportFormat, start: string, end = start): Promise<string> {
  // The answer serves one call, so it must be set before each export.
  showExportRangeDialog.mockResolvedValueOnce({ format, start: at(start), end: at(end) });
  const category = services.get(calendarAccountManagerKey).findCalendarCategory(work);
  // The name is changed on a copy only, to bring signs into it that a file name cannot hold
  // everywhere.
  if (category) await exportCalendar(services, category.copyWith({ name: 'a/b:c' }));
  // `ignoreBOM: true` keeps the mark in the text, so that a test can see it. `pop` takes the file
  // away, and without one the result is an empty string.
  return new TextDecoder('utf-8', { ignoreBOM: true }).decode(device.userFiles.saved.pop()?.bytes);
}

test('a file has what takes place on the chosen days, a series once and whole', async () => {
  // Only January 25 is asked for. 夜班 reaches it at midnight, 次日 begins too late and 家宴 belongs to
  // another calendar. 例会 falls on the 4th, 11th, 18th and 25th, of which the 11th is cancelled and
  // the 18th moved to the 19th.
  await services.get(eventManagerKey).addEventList([
    event('夜班', '2027-01-24T22:00', { end: at('2027-01-25T00:00') }),
    event('次日', '2027-01-26T00:00'),
    event('家宴', '2027-01-25T18:00', { categoryId: family }),
    event('例会', '2027-01-04T09:00', {
      icsUid: 'weekly',
      recurrence: ruleOf({ frequency: 'weekly' }),
      exDates: [at('2027-01-11T09:00'), at('2027-01-18T09:00')],
    }),
    event('例会改期', '2027-01-19T09:00', { icsUid: 'weekly_EXCLUDE_DATE_20270118' }),
  ]);
  const calendar = await exported('ics', '2027-01-25');
  // The moved day goes along with its series although the 19th was not chosen. Its `RECURRENCE-ID`
  // names the 18th, which therefore needs no `EXDATE`.
  expect(calendar.match(/^(SUMMARY|RRULE|EXDATE|RECURRENCE-ID).*$/gm)).toEqual([
    'SUMMARY:例会',
    'RRULE:FREQ=WEEKLY',
    'EXDATE:20270111T090000',
    'RECURRENCE-ID:20270118T090000',
    'SUMMARY:例会改期',
    'SUMMARY:夜班',
  ]);
  // In the table the series is cut at its cancelled days, and only the part from the 25th on
  // touches the chosen day.
  expect((await exported('csv', '2027-01-25')).split('\r\n')).toEqual([
    '\ufeff标题,开始时间,结束时间,全天,地点,描述,循环',
    '夜班,2027-01-24 22:00,2027-01-25 00:00,否,,,',
    '例会,2027-01-25 09:00,2027-01-25 09:00,否,,,每1周',
  ]);
});

test('what becomes of the file is said', async () => {
  await services.get(eventManagerKey).addEvent(event('甲', '2027-01-25'));
  expect([await exported('ics', '2027-01-24'), message()]).toEqual(['', '该日历在所选时间范围内暂无日程。']);

  const save = vi.spyOn(device.userFiles, 'save');
  save.mockRejectedValueOnce(new Error('磁盘已满'));
  await exported('ics', '2027-01-25');
  expect(message()).toBe('保存失败：磁盘已满');
  // A save that answers false is no error and brings no new message, so the earlier one still
  // stands.
  save.mockResolvedValueOnce(false);
  await exported('csv', '2027-01-25');
  expect(message()).toBe('保存失败：磁盘已满');
  await exported('csv', '2027-01-25');
  // The date in the name is today's, not one of the exported days.
  expect([save.mock.lastCall?.[0], message()]).toEqual(['cvcal_a_b_c_20270331.csv', '已保存']);
});

test('the days that are offered', () => {
  const textOf = ({ start, end }: ExportRange) => [start, end].map(day => day.formatDateKey()).join(' ');
  const weekly = ruleOf({ frequency: 'weekly', until: at('2027-05-01') });
  const ended = event('a', '2027-01-05T23:00', { end: at('2027-01-07T01:00'), recurrence: weekly });
  const endless = event('b', '2027-02-01', { recurrence: weekly.copyWith({ until: null }) });
  // Without events, today alone is offered. A series counts up to its `until`; one without end is
  // offered up to 1825 days, 5 × 365, after today.
  expect([[], [ended], [ended, endless]].map(events => textOf(defaultExportRange(events, today)))).toEqual([
    '2027-03-31 2027-03-31',
    '2027-01-05 2027-05-01',
    '2027-01-05 2032-03-29',
  ]);

  const dialog = new ExportRangeDialogState({ services, whole: defaultExportRange([ended], today) });
  const after = (choose: () => void) => {
    choose();
    return `${dialog.preset} ${textOf(dialog.request)}`;
  };
  // The steps share one dialog state, so their order matters. A start after the end takes the end
  // along, an end before the start takes the start along, and `custom` keeps the days that were
  // set last.
  expect([
    after(() => dialog.choosePreset('month1')),
    after(() => dialog.choosePreset('year1')),
    after(() => dialog.pickStart(DateTime.wall(2027, 4, 2))),
    after(() => dialog.pickEnd(DateTime.wall(2027, 2, 2))),
    after(() => dialog.choosePreset('all')),
    after(() => dialog.choosePreset('custom')),
  ]).toEqual([
    'month1 2027-03-01 2027-03-31',
    'year1 2026-03-31 2027-03-31',
    'custom 2027-04-02 2027-04-02',
    'custom 2027-02-02 2027-02-02',
    'all 2027-01-05 2027-05-01',
    'custom 2027-01-05 2027-05-01',
  ]);
});
