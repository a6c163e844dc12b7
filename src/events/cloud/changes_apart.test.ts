/*
 * Tries edits of the same event made on two devices that do not know of each other, for ordinary
 * events and for special days. A `PairKind` tells `tryPairs` how to make an event, how to read it
 * and which edits there are; a list of findings comes back, and it has to be empty. Edits take
 * `who`, 0 or 1, so that the two sides can write different values. Both tests share the devices
 * and `about`, which goes into the ids, so they have to run one after the other.
 */
import { expect, test } from 'vitest';
import { type PairKind, tryPairs } from '../../../tests/harness/pairs.ts';
import { startTwoDevices } from '../../../tests/harness/two_devices.ts';
import type { Changes } from '../../base/record/record_fields.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { defaultAccountId } from '../calendars/built_in_calendars.ts';
import { calendarAccountManagerKey } from '../calendars/calendar_account_manager.ts';
import { CalendarCategory } from '../calendars/calendar_category.ts';
import { CalendarEvent, type EventFields } from '../model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../model/event_reminder.ts';
import { eventManagerKey } from '../store/event_manager.ts';

const devices = await startTwoDevices();

type Edits = PairKind['edits'];

const june = (day: number, hour = 0) => DateTime.wall(2025, 6, day, hour);
/**
 * Minutes become microseconds here, and `ringing` turns them back, so results can be read in
 * minutes.
 */
const before = (minutes: number) =>
  new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', minutes * microsPerMinute) });
/**
 * An event without reminders gives an empty list, whether it has null or none.
 */
const ringing = ({ reminders }: CalendarEvent) =>
  (reminders ?? []).map(({ trigger }) => trigger.offset / microsPerMinute);

/** What is tried now: all kinds of day have the same names for their cases. */
let about = '';
/**
 * `about` is read at the time of the call, so an edit built once gets the ids of the kind that is
 * being tried.
 */
const idOf = (name: string) => `${about} ${name}`;

/**
 * The change is worked out from the event as the device has it at that moment. Edits that add to a
 * value, such as another excluded day, depend on this.
 */
const save =
  (change: (event: CalendarEvent, who: number) => Changes<EventFields>): Edits[string] =>
  ({ services }, name, who) =>
    services.get(eventManagerKey).saveEvent(idOf(name), event => event.copyWith(change(event, who)));

/**
 * Title, text and reminder differ by side: a reminder is at 30 minutes for 0 and at 60 for 1,
 * while the event starts with 15. Star and `noReminder` are the same on both sides, so they only
 * clash with other edits.
 */
const common: Edits = {
  title: save((_, who) => ({ title: `跑步${who}` })),
  text: save((_, who) => ({ description: `绕湖${who}` })),
  star: save(() => ({ star: true })),
  reminder: save((_, who) => ({ reminders: [before(30 + 30 * who)] })),
  noReminder: save(() => ({ reminders: null })),
  deletion: ({ services }, name) => services.get(eventManagerKey).deleteEvent(idOf(name)),
};

/** What a person sees of an event, whatever its kind. */
function commonFields(event: CalendarEvent) {
  // Dates and the rule are turned into plain texts and JSON, so that results are compared by
  // value.
  const { title, description, star, start, end, allDay, startTimezone, recurrence } = event;
  return {
    ...{ title, description, star, allDay, startTimezone, ringing: ringing(event) },
    ...{ start: start?.toIso(), end: end?.toIso(), rule: recurrence?.toJson() },
  };
}

/**
 * These are keys of what `commonFields` returns, not of the event: `rule` is its recurrence. A key
 * renamed there has to be renamed here too.
 */
const dates = ['start', 'end', 'allDay', 'startTimezone', 'rule'];

test('changes made apart: each thing about an event is as somebody has left it', async () => {
  const calendars = devices.a.services.get(calendarAccountManagerKey);
  // The `calendar` edit moves events to these ids, 甲 for side 0 and 乙 for side 1, so they have to
  // exist before the pairs are tried.
  for (const id of ['甲', '乙']) {
    await calendars.addCategory(new CalendarCategory({ id, name: id, accountId: defaultAccountId }));
  }
  const repeat = (frequency: RecurrenceRule['frequency']) => new RecurrenceRule({ frequency });
  // The edits overlap on purpose: `hour`, `end` and `allDay` all write the end. For side 1 they
  // give 16:00, 12:00 and 21 June, so a mixture of two edits would show as a time that nobody has
  // set.
  const kind: PairKind = {
    make: ({ services }, name) =>
      services.get(eventManagerKey).addEvent(
        new CalendarEvent({
          ...{
            id: idOf(name),
            title: '跑步',
            start: june(20, 9),
            end: june(20, 10),
            startTimezone: 'Asia/Shanghai',
          },
          ...{ recurrence: repeat('weekly'), reminders: [before(15)] },
        }),
      ),
    read({ services }, name) {
      const event = services.get(eventManagerKey).getEvent(idOf(name));
      if (!event) return null;
      // Each side excludes another day, 27 June or 4 July. Sorted keys make the result independent
      // of which was added first.
      const without = (event.exDates ?? []).map(day => day.formatDateKey()).sort();
      return { ...commonFields(event), categoryId: event.categoryId, without };
    },
    edits: {
      ...common,
      hour: save((_, who) => ({ start: june(20, 14 + who), end: june(20, 15 + who) })),
      end: save((_, who) => ({ end: june(20, 11 + who) })),
      allDay: save((_, who) => ({ allDay: true, start: june(20), end: june(20 + who) })),
      zone: save((_, who) => ({ startTimezone: who === 0 ? 'America/New_York' : 'Europe/Berlin' })),
      repeat: save((_, who) => ({ recurrence: repeat(who === 0 ? 'monthly' : 'daily') })),
      once: save(() => ({ recurrence: null })),
      day: save(({ exDates }, who) => ({ exDates: [...(exDates ?? []), june(27).addDays(7 * who)] })),
      calendar: save((_, who) => ({ categoryId: who === 0 ? '甲' : '乙' })),
    },
    groups: [dates],
    free: ['without'],
    light: ['day'],
    quick: ['hour', 'repeat', 'reminder', 'deletion'],
  };
  // Comparing with an empty list, and not just its length, prints the findings when the test
  // fails.
  expect(await tryPairs(kind, devices)).toEqual([]);
});

/** Birthdays and countdowns have no more than anniversaries, and are tried only on request. */
const types =
  process.env.PAIRS === 'all'
    ? (['birthday', 'anniversary', 'countdown'] as const)
    : (['anniversary'] as const);

test.each(types)(
  'changes made apart: each thing about a special day is as somebody has left it (%s)',
  async type => {
    // Has to be set before the pairs are tried, as the ids of the events begin with it.
    about = type;
    // A countdown is a single day in 2025 without a rule; the other kinds begin in 1990 and repeat
    // each year.
    const year = type === 'countdown' ? 2025 : 1990;
    const recurrence = type === 'countdown' ? null : new RecurrenceRule({ frequency: 'yearly' });
    // Copies the data that the event has, so an edit of the cover leaves the date and the
    // milestones as they are.
    const special = (change: (who: number) => Changes<SpecialDateData>) =>
      save(({ specialData }, who) => ({ specialData: specialData?.copyWith(change(who)) }));
    // Builds the special data afresh: whatever is not passed in `lunar` is gone afterwards.
    // `originYear` is 0 for a countdown, whose year is only in `start`.
    const onDay = (originYear: number, day: number, lunar = {}) => ({
      ...{ start: DateTime.wall(originYear, 6, day), end: DateTime.wall(originYear, 6, day) },
      specialData: new SpecialDateData({ type, originYear: type === 'countdown' ? 0 : originYear, ...lunar }),
    });
    const kind: PairKind = {
      make: ({ services }, name) =>
        services.get(eventManagerKey).addEvent(
          new CalendarEvent({
            ...{
              id: idOf(name),
              title: '妈妈',
              categoryId: `default_category_${type}`,
              allDay: true,
              recurrence,
            },
            ...{ reminders: [before(15)], ...onDay(year, 28) },
          }),
        ),
      read({ services }, name) {
        const event = services.get(eventManagerKey).getEvent(idOf(name));
        if (!event) return null;
        // Cover and milestones are taken out as things of their own. What remains in `data`
        // belongs to the date and is grouped with the date fields below.
        const { coverPresetKey, anniversary, ...data } = event.specialData?.toJson() ?? {};
        return { ...commonFields(event), coverPresetKey, anniversary, data };
      },
      edits: {
        ...common,
        date: save(({ specialData }, who) => {
          // Carries over the cover and the milestones, which `onDay` would otherwise drop, but not
          // the lunar fields, so the day becomes a solar one. An anniversary of 1990 moves to 1
          // June 1991 for side 0 and to 2 June 1992 for side 1.
          const { coverPresetKey, anniversary } = specialData ?? {};
          return onDay(year + 1 + who, 1 + who, { coverPresetKey, anniversary });
        }),
        lunar: special(who => ({ isLunar: true, lunarMonth: 5, lunarDay: 7 + who })),
        cover: special(who => ({ coverPresetKey: `cover${who}` })),
        ...(type === 'anniversary' && {
          milestones: special(who => ({
            anniversary: { enabled: true, annual: true, nodes: [{ days: 100 + who }] },
          })),
        }),
      },
      groups: [[...dates, 'data']],
      quick: ['date', 'milestones', 'cover'],
    };
    expect(await tryPairs(kind, devices)).toEqual([]);
  },
);
