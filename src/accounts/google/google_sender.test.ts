import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { at, GoogleApp } from '../../../tests/harness/google_app.ts';
import type { GoogleEvent } from '../../../tests/servers/google_events.ts';
import type { GoogleServer } from '../../../tests/servers/google_server.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { durationOf } from '../../base/time/duration.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import { deleteEventWithScope } from '../../events/operations/delete_event.ts';
import { moveToCategory } from '../../events/operations/move_to_category.ts';
import { saveEditedEvent } from '../../events/operations/save_event.ts';
import { seriesNeedsOf } from '../../events/operations/series_needs.ts';
import { deleteFromEventSeries, editEventSeries } from '../../events/series/edit_event_series.ts';
import type { SeriesScope } from '../../events/series/series_item.ts';
import { answerChoice } from '../../ui_common/dialogs/fixtures/answer_choice.ts';
import { answerConfirm } from '../../ui_common/dialogs/fixtures/answer_confirm.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';

const timeZone = 'Asia/Shanghai';
const usual = (day: number) => `2025-06-${day}T09:00:00+08:00`;
/** Fields of which the app knows nothing. */
const others = {
  attendees: [{ email: 'li@example.com', responseStatus: 'accepted' }],
  attachments: [{ fileUrl: 'https://drive.example.com/1' }],
  conferenceData: { conferenceId: 'abc' },
  extendedProperties: { private: { from: 'another program' } },
};
const meeting = { id: 'meeting', summary: '例会', ...at('20T09:00', '20T10:00'), ...others };

let app: GoogleApp;

beforeEach(async () => {
  app = await GoogleApp.start();
});
afterEach(async () => {
  expect(app.logged.join('\n')).not.toMatch(/access-|refresh-|例会|牙医|lin@|lin%40/);
  await app[Symbol.asyncDispose]();
});

async function link(...there: readonly Parameters<GoogleServer['put']>[0][]): Promise<void> {
  for (const event of there) app.server.put(event);
  await app.link();
}

const reminderBefore = (minutes: number) =>
  new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', durationOf({ minutes })) });
const asked = () => app.server.requests.splice(0).map(target => target.replace(/ .*\/events/, ' '));
const changeSeries = (
  title: string,
  day: number,
  scope: SeriesScope,
  changes: Partial<CalendarEvent> | null,
) =>
  app.events.change(edit => {
    const needs = seriesNeedsOf(app.services);
    const date = { seriesId: app.find(title).id, date: DateTime.wall(2025, 6, day), scope };
    return changes
      ? editEventSeries(edit, needs, date, event => event.copyWith(changes))
      : deleteFromEventSeries(edit, needs, date);
  });
const dentist = (changes: Partial<CalendarEvent> = {}) =>
  new CalendarEvent({
    id: 'new',
    categoryId: 'google:lin%40example.com',
    title: '牙医',
    start: DateTime.wall(2025, 6, 19, 9),
    end: DateTime.wall(2025, 6, 19, 10),
    startTimezone: timeZone,
    ...changes,
  });
/** All events at Google, with each day of a series. */
const days = (calendarId?: string) =>
  app.server
    .days(calendarId)
    .map(
      ({ summary, start }: GoogleEvent) =>
        `${(start?.dateTime ?? start?.date ?? '').slice(8, 16)} ${summary}`,
    )
    .sort();
/** All events that the user sees, with each day of a series. */
const shown = () => {
  const { expander } = seriesNeedsOf(app.services);
  return app.events.events
    .flatMap(event => {
      const later = event.start
        ? expander.expandOccurrences(event, event.start, DateTime.wall(2025, 7, 30))
        : [];
      return [event.start, ...later]
        .filter(day => day && !(event.recurrence && expander.isSkippedOccurrenceDate(event, day)))
        .map(day => `${day?.toIso().slice(8, event.allDay ? 10 : 16)} ${event.title}`);
    })
    .sort();
};

test('an edit leaves alone what the app does not know, and is not fetched as news', async () => {
  await link(meeting);
  await app.change('例会', { title: '周会' });
  await app.sent();
  expect(asked()).toEqual(['GET /meeting', 'PUT /meeting']);
  expect(app.server.find('周会')).toMatchObject({ ...others, iCalUID: 'meeting@google.com' });
  const [before] = app.events.events;
  await app.update({ force: false });
  expect(app.events.events).toEqual([before]);
});

test.each<[string, then: () => Promise<unknown>, left: readonly string[]]>([
  ['sent again', async () => {}, ['19T09:00 牙医']],
  ['edited meanwhile', () => app.change('牙医', { title: '眼科' }), ['19T09:00 眼科']],
  ['deleted meanwhile', () => app.events.deleteEvent(app.find('牙医').id), []],
  ['after a restart', () => app.restart(), ['19T09:00 牙医']],
])('a new event whose answer was lost is never there twice: %s', async (_, then, left) => {
  await link();
  app.server.mannerOf = target => (target.startsWith('POST') ? 'lost' : 'pass');
  await app.events.addEvent(dentist());
  await app.queue.persistAndProcess();
  await vi.waitFor(() => expect(days()).toEqual(['19T09:00 牙医']));
  await app.update();
  expect(shown()).toEqual(['19T09:00 牙医']);
  await then();
  app.server.mannerOf = () => 'pass';
  await app.sent();
  await app.update();
  expect([days(), shown()]).toEqual([left, left]);
});

test('an edit that meets another one keeps both', async () => {
  await link(meeting);
  app.server.mannerOf = () => 503;
  await app.change('例会', { title: '周会' });
  app.server.put({ id: 'meeting', ...at('20T15:00', '20T16:00') });
  app.server.mannerOf = () => 'pass';
  await app.update({ force: false });
  expect(shown()).toEqual(['20T15:00 周会']);
  await app.sent();
  await app.update({ force: false });
  expect([days(), shown()]).toEqual([['20T15:00 周会'], ['20T15:00 周会']]);
});

test('an event that others change all the time is not fetched without a pause', async () => {
  await link(meeting);
  let changes = 0;
  app.server.mannerOf = target => {
    if (target.startsWith('PUT')) app.server.put({ id: 'meeting', location: `${++changes}` });
    return 'pass';
  };
  await app.change('例会', { title: '周会' });
  await app.refused();
  app.server.mannerOf = () => 'pass';
  await app.sent();
  expect(days()).toEqual(['20T09:00 周会']);
});

type Step = () => unknown;

const hourFrom = (day: number, hour: number) => ({
  start: DateTime.wall(2025, 6, day, hour),
  end: DateTime.wall(2025, 6, day, hour + 1),
});

test.each<[string, here: readonly Step[], there: readonly Step[], left: readonly string[]]>([
  [
    'one is changed, one moved and one deleted',
    [
      () => changeSeries('例会', 21, 'single', { title: '周会' }),
      () => changeSeries('例会', 22, 'single', hourFrom(22, 15)),
      () => changeSeries('例会', 23, 'single', null),
    ],
    [],
    ['20T09:00 例会', '21T09:00 周会', '22T15:00 例会', '24T09:00 例会'],
  ],
  [
    'the same happens at Google',
    [],
    [
      () => app.server.changeDay('meeting', usual(21), { summary: '周会' }),
      () => app.server.changeDay('meeting', usual(22), at('22T15:00', '22T16:00')),
      () => app.server.changeDay('meeting', usual(23), { status: 'cancelled' }),
    ],
    ['20T09:00 例会', '21T09:00 周会', '22T15:00 例会', '24T09:00 例会'],
  ],
  [
    'one is deleted that was changed before',
    [
      () => changeSeries('例会', 21, 'single', { title: '周会' }),
      () => app.sent(),
      () => app.events.deleteEvent(app.find('周会').id),
    ],
    [],
    ['20T09:00 例会', '22T09:00 例会', '23T09:00 例会', '24T09:00 例会'],
  ],
  [
    'all move, also one that was changed before, and not one that was deleted',
    [
      () => changeSeries('例会', 21, 'single', { title: '周会' }),
      () => changeSeries('例会', 22, 'single', null),
      () => app.sent(),
      () => changeSeries('例会', 20, 'all', hourFrom(20, 8)),
    ],
    [],
    ['20T08:00 例会', '21T08:00 周会', '23T08:00 例会', '24T08:00 例会'],
  ],
  [
    'the later ones change, but for one that was changed before',
    [
      () => changeSeries('例会', 23, 'single', { title: '周会' }),
      () => app.sent(),
      () => changeSeries('例会', 22, 'future', { title: '晨会' }),
    ],
    [],
    ['20T09:00 例会', '21T09:00 例会', '22T09:00 晨会', '23T09:00 周会', '24T09:00 晨会'],
  ],
  [
    'all go to the next day, also two that were changed, and not one that was cancelled there',
    [
      () => changeSeries('例会', 21, 'single', { title: '周会' }),
      () => changeSeries('例会', 22, 'single', { title: '晨会' }),
      () => app.sent(),
      () => app.server.changeDay('meeting', usual(23), { status: 'cancelled' }),
      () => app.update(),
      () => changeSeries('例会', 20, 'all', hourFrom(21, 9)),
    ],
    [],
    ['21T09:00 例会', '22T09:00 周会', '23T09:00 晨会', '25T09:00 例会'],
  ],
  [
    'all go to the next day while one is cancelled there',
    [
      () => changeSeries('例会', 20, 'all', hourFrom(21, 9)),
      () => {
        app.server.mannerOf = target => {
          const isSeries = /^PUT .*\/meeting$/.test(target);
          if (isSeries) app.server.changeDay('meeting', usual(23), { status: 'cancelled' });
          return 'pass';
        };
      },
    ],
    [],
    ['21T09:00 例会', '22T09:00 例会', '24T09:00 例会', '25T09:00 例会'],
  ],
  [
    'the later ones are deleted',
    [() => changeSeries('例会', 22, 'future', null)],
    [],
    ['20T09:00 例会', '21T09:00 例会'],
  ],
  [
    'the later ones are deleted, of whose new series no answer has come',
    [
      () => changeSeries('例会', 23, 'single', { title: '周会' }),
      () => changeSeries('例会', 22, 'future', { title: '晨会' }),
      () => {
        app.server.mannerOf = target => (target.startsWith('POST') ? 'lost' : 'pass');
      },
      () => app.queue.persistAndProcess(),
      () => vi.waitFor(() => expect(days()).toContain('22T09:00 晨会')),
      () => {
        app.server.mannerOf = () => 503;
      },
      () => app.restart(),
      () => changeSeries('晨会', 22, 'all', null),
      () => {
        app.server.mannerOf = () => 'pass';
      },
    ],
    [],
    ['20T09:00 例会', '21T09:00 例会'],
  ],
  [
    'one is changed on both sides',
    [() => changeSeries('例会', 21, 'single', { title: '周会' })],
    [() => app.server.changeDay('meeting', usual(21), at('21T15:00', '21T16:00'))],
    ['20T09:00 例会', '21T15:00 周会', '22T09:00 例会', '23T09:00 例会', '24T09:00 例会'],
  ],
  [
    'one is changed there, and here after its series was cut',
    [
      () => changeSeries('例会', 22, 'future', { title: '晨会' }),
      () => changeSeries('晨会', 23, 'single', hourFrom(23, 15)),
    ],
    [() => app.server.changeDay('meeting', usual(23), { summary: '周会' })],
    ['20T09:00 例会', '21T09:00 例会', '22T09:00 晨会', '23T15:00 周会', '24T09:00 晨会'],
  ],
  [
    'all are moved there when the later ones have arrived, and their series has not let them go',
    [
      () => changeSeries('例会', 22, 'future', { title: '晨会' }),
      () => changeSeries('晨会', 23, 'single', { title: '周会' }),
      () => {
        app.server.mannerOf = target => (/^PUT .*\/meeting$/.test(target) ? 503 : 'pass');
      },
      () => app.queue.persistAndProcess(),
      () => vi.waitFor(() => expect(days()).toContain('23T09:00 周会')),
      () => app.events.deleteEvent(app.find('周会').id),
    ],
    [
      () => app.server.put({ id: 'meeting', ...at('20T15:00', '20T16:00') }),
      () => {
        app.server.mannerOf = () => 'pass';
      },
    ],
    ['20T15:00 例会', '21T15:00 例会', '22T15:00 晨会', '24T15:00 晨会'],
  ],
])('days of a series: %s', async (_, here, there, left) => {
  await link({ ...meeting, recurrence: ['RRULE:FREQ=DAILY;COUNT=5'] });
  for (const step of [...here, ...there]) await step();
  await app.sent();
  expect(days()).toEqual(left);
  await app.update({ force: false });
  expect(shown()).toEqual(left);
  await app.update();
  await app.sent();
  expect([days(), shown()]).toEqual([left, left]);
  expect(app.server.days().every(({ attendees }) => attendees)).toBe(true);
});

test('a rhythm for which the app has no words stays at Google', async () => {
  const refusal = '此 Google 日程包含暂不支持的重复规则，请在 Google 日历中修改重复设置';
  const withExtraDay = ['RRULE:FREQ=DAILY;COUNT=3', 'RDATE;TZID=Asia/Shanghai:20250627T090000'];
  const lastWorkday = ['RRULE:FREQ=MONTHLY;BYDAY=MO,TU,WE;BYSETPOS=-1;COUNT=2'];
  await link(
    { ...meeting, recurrence: withExtraDay },
    { id: 'review', summary: '复盘', ...at('24T15:00', '24T16:00'), recurrence: lastWorkday },
  );
  const presenter = app.services.get(presenterKey);
  const save = (event: CalendarEvent, changes: Partial<CalendarEvent>) =>
    saveEditedEvent(app.services, event, event.copyWith(changes));
  const recurrence = new RecurrenceRule({ frequency: 'weekly' });
  const series = app.events.events.find(event => event.recurrence) ?? app.find('例会');
  const saving = save(series, { recurrence });
  void answerChoice(presenter, 1);
  await expect(saving).rejects.toThrow(refusal);
  expect(await save(app.find('复盘'), { recurrence })).toBe('refused');
  expect(app.services.get(toastCenterKey).overlayToast.value?.text).toBe(refusal);

  const renaming = save(series, { title: '周会' });
  await answerChoice(presenter, 2);
  await renaming;
  const summing = save(app.find('复盘'), { title: '总结' });
  await answerChoice(presenter, 0);
  await summing;
  await app.sent();
  expect(app.server.find('周会')).toMatchObject({ recurrence: withExtraDay, ...others });
  expect(days()).toEqual([
    '20T09:00 周会',
    '21T09:00 周会',
    '22T09:00 周会',
    '24T15:00 总结',
    '27T09:00 周会',
    '30T15:00 复盘',
  ]);
  await app.update({ force: false });
  expect(shown()).toEqual(days());
});

test('a series that is shown day by day is renamed and deleted as a whole', async () => {
  const lastWorkday = ['RRULE:FREQ=MONTHLY;BYDAY=MO,TU,WE;BYSETPOS=-1'];
  await link({ ...meeting, ...at('25T15:00', '25T16:00'), recurrence: lastWorkday });
  const presenter = app.services.get(presenterKey);
  const renaming = saveEditedEvent(
    app.services,
    app.find('例会'),
    app.find('例会').copyWith({ title: '月会' }),
  );
  await answerChoice(presenter, 1);
  await renaming;
  expect(new Set(app.events.events.map(({ title }) => title))).toEqual(new Set(['月会']));
  await app.sent();
  await app.update();
  expect(app.server.find('月会')).toMatchObject({ recurrence: lastWorkday, ...others });
  expect(app.events.events.length).toBeGreaterThan(20);

  const deleting = deleteEventWithScope(app.services, app.find('月会').id);
  await answerChoice(presenter, 1);
  expect(await answerConfirm(presenter)).toContain('确定删除整个系列「月会」吗？');
  await deleting;
  await app.sent();
  await app.update();
  expect([app.server.list(), app.events.events]).toEqual([[], []]);
});

test.each<[string, there: () => unknown, left: readonly string[]]>([
  ['was deleted there too', () => app.server.delete('meeting'), []],
  ['a guest has answered', () => app.server.put({ id: 'meeting', attendees: [] }), []],
  ['was changed there', () => app.server.put({ id: 'meeting', summary: '董事会' }), ['20T09:00 董事会']],
])('a deletion of what %s', async (_, there, left) => {
  await link(meeting);
  there();
  await app.events.deleteEvent(app.find('例会').id);
  await app.update({ force: false });
  expect(shown()).toEqual(left);
  await app.sent();
  await app.update({ force: false });
  expect([days(), shown()]).toEqual([left, left]);
});

test('a series goes into another calendar with all that is known there, and a day of it goes elsewhere alone', async () => {
  app.server.makeCalendar('home');
  await link({ ...meeting, recurrence: ['RRULE:FREQ=DAILY;COUNT=3'] });
  await changeSeries('例会', 21, 'single', { title: '周会' });
  await app.sent();
  await moveToCategory(app.services, app.find('例会').id, 'google:home');
  await app.sent();
  await app.update();
  expect([days(), days('home')]).toEqual([[], ['20T09:00 例会', '21T09:00 周会', '22T09:00 例会']]);
  await moveToCategory(app.services, app.find('周会').id, 'google:lin%40example.com');
  await app.sent();
  await app.update();
  expect([days(), days('home')]).toEqual([['21T09:00 周会'], ['20T09:00 例会', '22T09:00 例会']]);
  expect(shown()).toEqual(['20T09:00 例会', '21T09:00 周会', '22T09:00 例会']);
  expect(app.server.find('周会')).toMatchObject(others);
});

test('what was deleted at Google while it was edited here stays so, and is kept here', async () => {
  await link(meeting);
  app.server.delete('meeting');
  await app.change('例会', { title: '周会' });
  await app.sent();
  await app.update({ force: false });
  expect([days(), shown()]).toEqual([[], ['20T09:00 周会']]);
  expect(app.find('周会').categoryId).toBe('default_category_none');
});

test.each<[string, Partial<CalendarEvent>, object]>([
  [
    'of several days',
    { allDay: true, start: DateTime.wall(2025, 6, 19), end: DateTime.wall(2025, 6, 21), startTimezone: null },
    { start: { date: '2025-06-19' }, end: { date: '2025-06-22' }, reminders: { useDefault: true } },
  ],
  [
    'that repeats on the clock of this device',
    {
      startTimezone: null,
      recurrence: new RecurrenceRule({ frequency: 'weekly', until: DateTime.wall(2025, 7, 3) }),
    },
    {
      start: { timeZone: deviceTimeZone().name },
      recurrence: [expect.stringMatching(/^RRULE:FREQ=WEEKLY;UNTIL=2025070\dT\d{6}Z$/)],
    },
  ],
  [
    'with more reminders than Google takes',
    { reminders: [5, 10, 15, 30, 60, 120].map(reminderBefore) },
    {
      reminders: {
        useDefault: false,
        overrides: [5, 10, 15, 30, 60].map(minutes => ({ method: 'popup', minutes })),
      },
    },
  ],
  ['without reminders', { reminders: [] }, { reminders: { useDefault: false, overrides: [] } }],
])('a new event %s arrives as it is, and stays so', async (_, changes, there) => {
  await link();
  await app.events.addEvent(dentist(changes));
  await app.sent();
  expect(app.server.find('牙医')).toMatchObject(there);
  const before = shown();
  await app.update();
  expect(shown()).toEqual(before);
  const { reminders } = app.find('牙医');
  expect(reminders).toEqual(changes.reminders ?? null);
});

test('what the server refuses holds up none of its news, and arrives over them', async () => {
  const { server } = app;
  await link(meeting);
  server.mannerOf = target => (/^(?:PUT|PATCH)/.test(target) ? 400 : 'pass');
  await app.change('例会', { location: '三楼' });
  await app.refused();
  server.put({ id: 'meeting', summary: '周会' });
  await app.update();
  expect(app.find('周会').location).toBe('三楼');
  server.mannerOf = () => 'pass';
  await app.sent();
  expect(server.find('周会')).toMatchObject({
    location: '三楼',
  });
});
