/*
 * Checks that two devices which change the same series apart from each other end up showing the
 * same days. Small builders turn a day, a scope and an edit into a piece of work for one device;
 * expectChangesApart gets `make` and `shown` and, for each case, a name, the work of either side
 * and the text to be shown. Where a case has two such texts, the works clash and each text shows
 * one way the clash can end. All tests share one pair of devices, so entries are told apart by the
 * id that the harness hands to `make`.
 */
import { test } from 'vitest';
import { expectChangesApart } from '../../../tests/harness/change_apart.ts';
import type { CloudDevice } from '../../../tests/harness/cloud_device.ts';
import { startTwoDevices } from '../../../tests/harness/two_devices.ts';
import { changeEffectsKey, type TakeBack } from '../../app_state/effects.ts';
import type { Changes } from '../../base/record/record_fields.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { CalendarEvent, type EventFields } from '../model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../model/event_reminder.ts';
import { deleteEventDay } from '../operations/delete_event.ts';
import { changeEventDay } from '../operations/save_event.ts';
import { agendaItemsKey } from '../range/agenda_items.ts';
import type { SeriesScope } from '../series/series_item.ts';
import { type EventManager, eventManagerKey } from '../store/event_manager.ts';

const devices = await startTwoDevices();
// What belongs together may come in several pages.
devices.service.fault('small_pages', { size: 1 });

/**
 * 6 June 2025 is a Friday, so a weekly series from that day has the 6th, 13th, 20th and 27th in
 * this month.
 */
const june = (day: number, hour = 0) => DateTime.wall(2025, 6, day, hour);
const eventsOf = ({ services }: CloudDevice) => services.get(eventManagerKey);

/**
 * Returns just the fields to change, worked out from the event as it is at that moment.
 */
type Edit = (event: CalendarEvent) => Changes<EventFields>;

/**
 * The day is named by the hour at which `weekly` starts, 9, even in cases where another piece of
 * work gives it a new hour.
 */
const change = (day: number, scope: SeriesScope, edit: Edit) => (device: CloudDevice, seriesId: string) =>
  changeEventDay(device.services, { seriesId, date: june(day, 9), scope }, event =>
    event.copyWith(edit(event)),
  );
type Work = (device: CloudDevice, id: string) => Promise<unknown>;
/**
 * Both run on the same device, the second after the first has been stored, so it meets what the
 * first left behind.
 */
const both =
  (first: Work, second: Work): Work =>
  (device, id) =>
    first(device, id).then(() => second(device, id));
/**
 * One day of a series is addressed by the id of the series, two underscores and the key of its
 * date.
 */
const remove = (day: number, scope: SeriesScope) => (device: CloudDevice, id: string) =>
  deleteEventDay(device.services, { id: `${id}__${june(day).formatDateKey()}`, date: june(day, 9) }, scope);
/**
 * The end is derived from the start as well, so the event has no length afterwards. The date
 * stays, and just the hour is replaced.
 */
const to =
  (hour: number): Edit =>
  ({ start }) => ({ start: start?.with({ hour }), end: start?.with({ hour }) });
/**
 * Shifts whole days and keeps the hour: by(1) turns 13 June at 9 into 14 June at 9.
 */
const by =
  (days: number): Edit =>
  ({ start, end }) => ({ start: start?.addDays(days), end: end?.addDays(days) });
const titled =
  (title: string): Edit =>
  () => ({ title });

/**
 * The description repeats the id. Days changed alone and later parts of a cut series become events
 * with ids of their own, and the description is what still ties them to the case.
 */
const weekly = {
  make: (device: CloudDevice, id: string) =>
    eventsOf(device).addEvent(
      new CalendarEvent({
        ...{ id, title: '', description: id, start: june(6, 9) },
        recurrence: new RecurrenceRule({ frequency: 'weekly' }),
      }),
    ),
  // Writes each entry as day, hour and title: '13.19x' is 13 June at 19 o'clock, titled x. The
  // empty title adds nothing, so an untouched series reads '6.9 13.9 20.9 27.9'. A day shown twice
  // would appear twice in the text.
  shown: ({ services }: CloudDevice, id: string) =>
    services
      .get(agendaItemsKey)
      .viewEntriesOfRange(june(1), june(30))
      .filter(({ description }) => description === id)
      .map(({ start, storedTitle }) => `${start.day}.${start.hour}${storedTitle}`)
      .join(' '),
};

test('a day that was moved alone and put back at another hour is there, as all days go on', () => {
  const make: Work = async (device, id) => {
    await weekly.make(device, id);
    // This belongs to `make`, so the 13th already stands alone on the 14th when the two works
    // begin.
    await change(13, 'single', by(1))(device, id);
  };
  const putBack: Work = async (device, id) => {
    // The moved day is an event without a recurrence, while the series with the same description
    // still has one.
    const day = eventsOf(device).events.find(event => event.description === id && !event.recurrence);
    // The inner copy goes back from the 14th to the 13th, and to(15) has to start from that copy.
    // Applied to the event itself it would set the hour on the 14th.
    await eventsOf(device).saveEvent(day?.id ?? '', event =>
      event.copyWith(to(15)(event.copyWith(by(-1)(event)))),
    );
  };
  return expectChangesApart(devices, { ...weekly, make }, [
    ['put back, all renamed', putBack, change(6, 'all', titled('x')), '6.9x 13.15x 20.9x 27.9x'],
  ]);
});

// A day keeps its place in the series even if the other side moves it. With all days put on
// Saturday, deleting Friday the 20th takes out the 21st, which leaves '7.9 14.9 28.9'. A part that
// was moved by itself does not follow a move of all: the 6th goes to 15 o'clock and the later days
// stay at 19. A day changed alone outlives the end or the deletion of its series, as '20.9x'
// shows.
test('a weekly event has each day once, as somebody left it', () =>
  expectChangesApart(devices, weekly, [
    ['later days moved, one deleted', change(13, 'future', to(19)), remove(20, 'single'), '6.9 13.19 27.19'],
    [
      'later days renamed, one deleted',
      change(13, 'future', titled('x')),
      remove(20, 'single'),
      '6.9 13.9x 27.9x',
    ],
    [
      'later days moved, one changed',
      change(13, 'future', by(1)),
      change(20, 'single', titled('x')),
      '6.9 14.9 20.9x 28.9',
    ],
    [
      'later days moved, one of them renamed with all after it',
      change(13, 'future', to(19)),
      change(20, 'future', titled('x')),
      '6.9 13.19 20.19x 27.19x',
    ],
    [
      'renamed from a day on, that day moved',
      change(20, 'future', titled('x')),
      change(20, 'single', to(19)),
      '6.9 13.9 20.19 27.9x',
    ],
    ['moved twice', change(13, 'future', to(19)), change(20, 'future', to(21)), '6.9 13.19 20.21 27.21'],
    [
      'moved from the same day on',
      change(13, 'future', to(19)),
      change(13, 'future', to(21)),
      '6.9 13.21 20.21 27.21',
      '6.9 13.19 20.19 27.19',
    ],
    [
      'later days moved, all renamed',
      change(13, 'future', to(19)),
      change(6, 'all', titled('x')),
      '6.9x 13.19x 20.19x 27.19x',
    ],
    [
      'later days moved, all too',
      change(13, 'future', to(19)),
      change(6, 'all', to(15)),
      '6.15 13.19 20.19 27.19',
    ],
    ['all moved, one deleted', change(6, 'all', by(-1)), remove(20, 'single'), '5.9 12.9 26.9'],
    [
      'all moved, one changed',
      change(6, 'all', by(-1)),
      change(20, 'single', titled('x')),
      '5.9 12.9 20.9x 26.9',
    ],
    [
      'all on another weekday, one deleted',
      change(13, 'all', ({ recurrence }) => ({ recurrence: recurrence?.copyWith({ byWeekdays: ['sa'] }) })),
      remove(20, 'single'),
      '7.9 14.9 28.9',
    ],
    ['ended, all moved', remove(20, 'future'), change(6, 'all', to(15)), '6.15 13.15'],
    ['ended, all moved to another day', remove(20, 'future'), change(6, 'all', by(-1)), '5.9 12.9'],
    ['ended, later days moved', remove(20, 'future'), change(13, 'future', to(15)), '6.9 13.15'],
    ['ended, a later day changed', remove(20, 'future'), change(27, 'single', titled('x')), '6.9 13.9 27.9x'],
    ['deleted, one day too', remove(6, 'all'), remove(20, 'single'), ''],
    ['deleted, one day changed', remove(6, 'all'), change(20, 'single', titled('x')), '20.9x'],
    [
      'later days renamed and the first one deleted, one later day deleted and another renamed',
      both(change(13, 'future', titled('x')), remove(6, 'single')),
      both(remove(20, 'single'), change(27, 'single', titled('y'))),
      '13.9x 27.9y',
    ],
    [
      'later days renamed and the first one deleted, all moved',
      both(change(13, 'future', titled('x')), remove(6, 'single')),
      change(6, 'all', to(15)),
      '13.15x 20.15x 27.15x',
    ],
    ['first day deleted, all others too', remove(6, 'single'), remove(13, 'future'), ''],
    [
      'moved from a day on, and one day after it changed',
      both(change(27, 'single', titled('x')), change(13, 'future', to(19))),
      both(change(27, 'single', to(15)), change(20, 'future', to(21))),
      '6.9 13.19 20.21 27.15x',
    ],
    [
      'moved from the same day on, and one day after it changed',
      both(change(27, 'single', titled('x')), change(13, 'future', to(19))),
      both(change(27, 'single', to(15)), change(13, 'future', to(21))),
      '6.9 13.21 20.21 27.15x',
      '6.9 13.19 20.19 27.15x',
    ],
    [
      'one day moved twice',
      change(20, 'single', by(1)),
      change(20, 'single', to(15)),
      '6.9 13.9 20.15 27.9',
      '6.9 13.9 21.9 27.9',
    ],
  ]));

/** The day that was changed alone before. */
const changedDay =
  (work: (events: EventManager, id: string) => Promise<unknown>): Work =>
  (device, seriesId) => {
    const events = eventsOf(device);
    // A day that was changed alone is stored as an event without a recurrence, under an id made
    // when it was changed, so it has to be looked up on each device.
    const day = events.events.find(
      ({ description, recurrence }) => description === seriesId && recurrence === null,
    );
    return work(events, day?.id ?? '');
  };
/**
 * Works on the stored day itself and not through changeEventDay, as if somebody had opened that
 * one event.
 */
const saveChangedDay = (edit: Edit) =>
  changedDay((events, id) => events.saveEvent(id, event => event.copyWith(edit(event))));
/**
 * The series must not fill the gap afterwards: no case below expects its plain 20 June to come
 * back.
 */
const cancelChangedDay = changedDay((events, id) => events.deleteEvent(id));

// Fields that the changed day has for itself stay, and the rest follows the series. Renaming the
// later days gives it the x, but its hour remains 11 or becomes the 15 set on the other side. With
// by(1) on the series and by(2) on the day, the result is the 22nd, not the 23rd, since the day's
// own move holds.
test('what somebody does to a changed day holds, whatever becomes of its series meanwhile', () =>
  expectChangesApart(
    devices,
    {
      ...weekly,
      // The 20th is moved to 11 o'clock before the two works begin, so both sides know it as an
      // event of its own.
      make: (device, id) => weekly.make(device, id).then(() => change(20, 'single', to(11))(device, id)),
    },
    [
      [
        'renamed from a day on, cancelled',
        change(13, 'future', titled('x')),
        cancelChangedDay,
        '6.9 13.9x 27.9x',
      ],
      ['moved from a day on, cancelled', change(13, 'future', by(1)), cancelChangedDay, '6.9 14.9 28.9'],
      ['all renamed, cancelled', change(6, 'all', titled('x')), cancelChangedDay, '6.9x 13.9x 27.9x'],
      [
        'renamed from a day on, renamed',
        change(13, 'future', titled('x')),
        saveChangedDay(titled('y')),
        '6.9 13.9x 20.11y 27.9x',
      ],
      [
        'renamed from a day on, moved again',
        change(13, 'future', titled('x')),
        saveChangedDay(to(15)),
        '6.9 13.9x 20.15x 27.9x',
      ],
      [
        'moved from a day on, moved again',
        change(13, 'future', by(1)),
        saveChangedDay(by(2)),
        '6.9 14.9 22.11 28.9',
      ],
      [
        'renamed itself and from a day on, cancelled',
        both(saveChangedDay(titled('z')), change(13, 'future', titled('x'))),
        cancelChangedDay,
        '6.9 13.9x 27.9x',
        '6.9 13.9x 20.11z 27.9x',
      ],
    ],
  ));

// The `true` at the end asks the harness for the service to be put back. The four cases also stand
// in the longer test above with the same texts, so a changed expectation there concerns this test
// too.
test('a weekly event has each day once, though the service was put back after the first change', () =>
  expectChangesApart(
    devices,
    weekly,
    [
      [
        'later days moved, one deleted',
        change(13, 'future', to(19)),
        remove(20, 'single'),
        '6.9 13.19 27.19',
      ],
      ['moved twice', change(13, 'future', to(19)), change(20, 'future', to(21)), '6.9 13.19 20.21 27.21'],
      [
        'moved from the same day on',
        change(13, 'future', to(19)),
        change(13, 'future', to(21)),
        '6.9 13.21 20.21 27.21',
        '6.9 13.19 20.19 27.19',
      ],
      ['deleted, one day too', remove(6, 'all'), remove(20, 'single'), ''],
    ],
    true,
  ));

// In years without a 29 February the series falls on 1 March. A later part that begins on 1 March
// 2022 must still know the day it came from: 2024 is expected as '24.2', and a series that simply
// started again on 1 March would show '24.3'.
test('a 29 February that goes on as another series has each year once', () => {
  const march = (year: number) => DateTime.wall(year, 3, 1);
  const changeFrom = (year: number, title: string) => (device: CloudDevice, seriesId: string) =>
    changeEventDay(device.services, { seriesId, date: march(year), scope: 'future' }, event =>
      event.copyWith({ title }),
    );
  // The key names 1 March, so it fits just the years without a leap day; the cases use 2021 and
  // 2023.
  const removeOnly = (year: number) => (device: CloudDevice, id: string) =>
    deleteEventDay(device.services, { id: `${id}__${year}-03-01`, date: march(year) }, 'single');
  return expectChangesApart(
    devices,
    {
      make: (device, id) =>
        eventsOf(device).addEvent(
          new CalendarEvent({
            ...{ id, title: '', description: id, start: DateTime.wall(2020, 2, 29), allDay: true },
            recurrence: new RecurrenceRule({ frequency: 'yearly' }),
          }),
        ),
      // Each year is searched from 28 February to 1 March, which covers both possible days. If the
      // old series and the new one both had an entry, the year would be listed twice.
      shown: ({ services }, id) =>
        [2020, 2021, 2022, 2023, 2024, 2025]
          .flatMap(year =>
            services.get(agendaItemsKey).viewEntriesOfRange(DateTime.wall(year, 2, 28), march(year)),
          )
          .filter(({ description }) => description === id)
          .map(({ start, storedTitle }) => `${start.year % 100}.${start.month}${storedTitle}`)
          .join(' '),
    },
    [
      [
        'later years renamed, one deleted',
        changeFrom(2022, 'x'),
        removeOnly(2023),
        '20.2 21.3 22.3x 24.2x 25.3x',
      ],
      [
        'later years renamed, an earlier one deleted',
        changeFrom(2023, 'x'),
        removeOnly(2021),
        '20.2 22.3 23.3x 24.2x 25.3x',
      ],
      [
        'renamed from two years on',
        changeFrom(2022, 'x'),
        changeFrom(2023, 'y'),
        '20.2 21.3 22.3x 23.3y 24.2y 25.3y',
      ],
    ],
  );
});

// Dates and special data merge field by field, but one replaced reminder is one thing. When 15
// becomes 30 here and 60 there, one of them remains and never both. The added 1440 is a thing of
// its own and stays in either outcome, and a replacement holds against a removal.
test('what is one thing comes from one device, and nothing else with it', () => {
  const before = (minutes: number) =>
    new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', minutes * microsPerMinute) });
  const save = (edit: Edit) => (device: CloudDevice, id: string) =>
    eventsOf(device).saveEvent(id, event => event.copyWith(edit(event)));
  // Sets the whole list, so ring(30) takes the 15 of `make` away and ring() leaves no reminder.
  const ring = (...minutes: number[]) => save(() => ({ reminders: minutes.map(before) }));
  // Builds on the special data of the event at hand and touches the anniversary part alone, so the
  // move by three days on the other device does not collide with it.
  const milestones = save(({ specialData }) => ({
    specialData: specialData?.copyWith({ anniversary: { enabled: true, nodes: [100] } }),
  }));
  return expectChangesApart(
    devices,
    {
      make: (device, id) =>
        eventsOf(device).addEvent(
          new CalendarEvent({
            ...{ id, title: '', categoryId: 'default_category_anniversary', start: june(6), allDay: true },
            recurrence: new RecurrenceRule({ frequency: 'yearly' }),
            specialData: new SpecialDateData({ type: 'anniversary', originYear: 2025 }),
            reminders: [before(15)],
          }),
        ),
      // Gives the day, whether milestones are on, and the reminders in minutes: '9 true 15' is the
      // 6th moved by three days, with the first reminder untouched.
      shown(device, id) {
        const { start, specialData, reminders } = eventsOf(device).getEvent(id) ?? {};
        const times = (reminders ?? []).map(({ trigger }) => trigger.offset / microsPerMinute);
        return [start?.day, specialData?.anniversary?.enabled === true, ...times].join(' ');
      },
    },
    [
      ['date, milestones', save(by(3)), milestones, '9 true 15'],
      ['a reminder replaced on both', ring(30), ring(60), '6 false 60', '6 false 30'],
      ['replaced, and one more added', ring(30, 1440), ring(60), '6 false 1440 60', '6 false 30 1440'],
      ['replaced, added', ring(30), ring(15, 60), '6 false 30 60', '6 false 60 30'],
      ['replaced, taken', ring(30), ring(), '6 false 30'],
    ],
  );
});

test('a day that somebody takes back is there again, whatever others have done to its series meanwhile', async () => {
  // Kept by series id, because `make` stores the way back and the work of a case fetches it later.
  const takeBacks = new Map<string, TakeBack>();
  const takeBack = (_: CloudDevice, id: string) => Promise.resolve(takeBacks.get(id)?.());
  const changed = (work: Work) => ({
    ...weekly,
    async make(device: CloudDevice, id: string) {
      // The series is made before anyone listens, so the stored way back belongs to the change of
      // the day and not to the creation.
      await weekly.make(device, id);
      const effects = device.services.get(changeEffectsKey);
      const leave = effects.join({ stored: (_, __, undo) => takeBacks.set(id, undo) });
      await work(device, id);
      // Leaving at once keeps the changes of the case from replacing the stored way back.
      leave();
    },
  });
  // Deleted or renamed, the 20th has to return as a plain day of the series and take on what the
  // other device did: '20.19' after the move, '20.9y' after the renaming, and no x anywhere.
  for (const work of [remove(20, 'single'), change(20, 'single', titled('x'))]) {
    await expectChangesApart(devices, changed(work), [
      ['later days moved', takeBack, change(13, 'future', to(19)), '6.9 13.19 20.19 27.19'],
      ['later days renamed', takeBack, change(13, 'future', titled('y')), '6.9 13.9y 20.9y 27.9y'],
      ['all renamed', takeBack, change(6, 'all', titled('y')), '6.9y 13.9y 20.9y 27.9y'],
    ]);
  }
});
