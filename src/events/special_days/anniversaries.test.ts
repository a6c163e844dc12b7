/*
 * Pins down how anniversaries turn into milestone items, a next date and a sorted list. The tests
 * that depend on the present day pass a fixed `today`, so the clock has no part in the results.
 * `milestones` builds the stored JSON form, so its cases also run through the reading in
 * `AnniversaryMilestones.fromItem`.
 */
import { describe, expect, test } from 'vitest';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { buildAnniversaryEntries, buildAnniversaryEntry, nextAnniversaryDate } from './anniversaries.ts';
import { anniversaryMilestoneItems } from './anniversary_milestone_items.ts';
import { AnniversaryMilestones, milestoneDays } from './anniversary_milestones.ts';
import { day, specialEvent } from './fixtures/special_event.ts';

type Milestones = ConstructorParameters<typeof AnniversaryMilestones>[0];

/**
 * `fields` come last and replace the defaults, `nodes` as a whole. The empty label leaves the
 * second milestone to be named by its days.
 */
const milestones = (fields: Milestones) => ({
  anniversary: new AnniversaryMilestones({
    enabled: true,
    nodes: [milestoneDays(100, '百日'), milestoneDays(1000, '')],
    ...fields,
  }).toJson(),
});

describe('milestone items', () => {
  test('stand for the anniversary on their days', () => {
    const wedding = specialEvent(
      'anniversary',
      '2025-01-01',
      { originYear: 2025, coverPresetKey: 'sea', ...milestones({ reminder: 2 }) },
      {
        id: 'a1b2',
        title: '结婚',
        categoryId: 'mine',
        color: 1,
        star: true,
        remoteId: '7',
        location: '云南',
      },
    );
    const [first, second, ...others] = anniversaryMilestoneItems(wedding);
    expect(others).toEqual([]);
    // 2025-01-01 is day 0, so 100 full days end on 2025-04-11. `originYear` is 0 and `anniversary`
    // null because the item gets fresh special data, with only the cover taken over.
    expect(first).toMatchObject({
      id: 'a1b2__2025-04-11__milestone_100',
      title: '结婚 · 百日（满100天）',
      start: day('2025-04-11'),
      end: day('2025-04-11'),
      allDay: true,
      recurrence: null,
      categoryId: 'mine',
      color: 1,
      star: true,
      remoteId: '7',
      location: '云南',
      specialData: { type: 'anniversary', originYear: 0, coverPresetKey: 'sea', anniversary: null },
      milestoneDays: 100,
      milestoneSourceId: 'a1b2',
    });
    expect(first?.reminders?.map(reminder => reminder.trigger.absoluteTime)).toEqual([
      day('2025-04-11T09:00'),
      day('2025-04-10T09:00'),
    ]);
    expect(second?.title).toBe('结婚 · 1000天（满1000天）');
    // A milestone item is of type anniversary too, but without settings, which read as switched
    // off. So milestones do not breed further milestones.
    expect(first && anniversaryMilestoneItems(first)).toEqual([]);
  });

  // Expected are the dates of days 100 and 1000, or an empty string for no items. Counting the
  // start as day 1 moves both a day forward, from 2025-04-11 to 2025-04-10. In the first lunar
  // case the item starts in 2026, but the count runs from the lunar date in 2025, which is
  // 2025-07-25, and so agrees with the case after it.
  test.each<[string, CalendarEvent, string]>([
    [
      'the first day is day 1',
      specialEvent('anniversary', '2025-01-01', milestones({ includeStart: true })),
      '2025-04-10 2027-09-27',
    ],
    [
      'from a lunar date',
      // The first day of the leap sixth month of 2025.
      specialEvent('anniversary', '2026-07-14', {
        isLunar: true,
        isLeapMonth: true,
        originYear: 2025,
        lunarMonth: 6,
        lunarDay: 1,
        ...milestones({}),
      }),
      '2025-11-02 2028-04-20',
    ],
    [
      'from a lunar start without a date of its own',
      specialEvent('anniversary', '2025-07-25', { isLunar: true, ...milestones({}) }),
      '2025-11-02 2028-04-20',
    ],
    ['switched off', specialEvent('anniversary', '2025-01-01', milestones({ enabled: false })), ''],
    [
      'deleted',
      specialEvent('anniversary', '2025-01-01', milestones({}), { deletedAt: day('2025-02-01') }),
      '',
    ],
    ['of a birthday', specialEvent('birthday', '2025-01-01', milestones({})), ''],
  ])('%s', (_, item, dates) => {
    expect(
      anniversaryMilestoneItems(item)
        .map(({ start }) => start?.formatDateKey())
        .join(' '),
    ).toBe(dates);
  });
});

// Years are the year of the next date less `originYear`: 2026 - 2019 = 7. The lunar case takes the
// lunar year, still 2025 on 2026-01-26, so it gives 2025 - 2020 = 5 and not 6. A milestone wins
// when it comes no later than the next return: 2026-06-09 beats 2027-03-01, but on 2026-06-10 it
// is past. The last case has nothing ahead and falls back to its first day.
test.each<[string, CalendarEvent, string, string]>([
  ['still to begin', specialEvent('anniversary', '2027-05-01'), '2026-06-01', '2027-05-01, 0 years'],
  [
    'on the day',
    specialEvent('anniversary', '2025-06-01', { originYear: 2019 }),
    '2026-06-01',
    '2026-06-01, 7 years',
  ],
  [
    'just over',
    specialEvent('anniversary', '2025-05-31', { originYear: 2019 }),
    '2026-06-01',
    '2027-05-31, 8 years',
  ],
  ['without a year', specialEvent('anniversary', '2025-07-01'), '2026-06-01', '2026-07-01, 0 years'],
  [
    'on a lunar day in January',
    specialEvent('anniversary', '2021-01-20', {
      isLunar: true,
      originYear: 2020,
      lunarMonth: 12,
      lunarDay: 8,
    }),
    '2026-01-01',
    '2026-01-26, 5 years',
  ],
  [
    'with a milestone before the next return',
    specialEvent('anniversary', '2026-03-01', { originYear: 2026, ...milestones({}) }),
    '2026-06-01',
    '2026-06-09, 0 years, 百日',
  ],
  [
    'with a milestone after it',
    specialEvent('anniversary', '2026-03-01', { originYear: 2026, ...milestones({}) }),
    '2026-06-10',
    '2027-03-01, 1 years',
  ],
  [
    'that does not return',
    specialEvent('anniversary', '2026-03-01', { originYear: 2020, ...milestones({ annual: false }) }),
    '2026-06-01',
    '2020-03-01, 0 years',
  ],
])('an anniversary %s', (_, item, today, expected) => {
  const entry = buildAnniversaryEntry(item, day(today));
  const milestone = entry?.milestone ? ', 百日' : '';
  expect(`${entry?.nextDate.formatDateKey()}, ${entry?.years} years${milestone}`).toBe(expected);
  // Negative in the last case, whose day is over.
  expect(entry?.daysLeft).toBe(entry?.nextDate.daysSince(day(today)));
});

test('an anniversary that does not return has no next date once it has begun', () => {
  const item = specialEvent('anniversary', '2026-03-01', milestones({ annual: false }));
  // The first day still counts as ahead on the day itself; a day later nothing is left to come.
  expect(nextAnniversaryDate(item, day('2026-03-01'))).toEqual(day('2026-03-01'));
  expect(nextAnniversaryDate(item, day('2026-03-02'))).toBeNull();
});

test('starred ones lead the list, those that are over end it', () => {
  const items = [
    specialEvent('anniversary', '2020-01-01', milestones({ annual: false, nodes: [] }), { title: 'over' }),
    specialEvent('anniversary', '2020-07-01', {}, { title: 'b' }),
    specialEvent('anniversary', '2020-07-01', {}, { title: 'B' }),
    specialEvent('anniversary', '2020-06-02', {}, { title: 'tomorrow' }),
    specialEvent('anniversary', '2020-05-31', {}, { title: 'starred', star: true }),
    specialEvent('birthday', '2020-06-02', {}, { title: 'no anniversary' }),
  ];
  const entries = buildAnniversaryEntries(items, day('2026-06-01'));
  // `starred` leads although its next date, 2027-05-31, is the furthest ahead. `b` is put in
  // before `B`, so a tie-break and not the order of input has to place `B` first.
  expect(entries.map(({ item }) => item.title)).toEqual(['starred', 'tomorrow', 'B', 'b', 'over']);
});
