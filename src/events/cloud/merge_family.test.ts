/*
 * Checks `mergeFamily` with a table of cases, each giving the previous, own and other version of
 * one family of events. The helpers derive all versions from a single daily meeting by renaming,
 * moving, cancelling or cutting it. The merged events and those left over are turned into sorted
 * text, so that neither their order nor their ids matter to the comparison.
 */
import { expect, test } from 'vitest';
import { CalendarEvent } from '../model/calendar_event.ts';
import { seriesBefore, seriesFrom } from '../series/change_occurrence.ts';
import { outsideLink } from '../series/detached_exceptions.ts';
import { exDatesWith } from '../series/exclusion_dates.ts';
import { at, daysOf, ruleOf, seriesContext } from '../series/fixtures/series.ts';
import { idFromDay } from '../series/series_family.ts';
import { mergeFamily } from './merge_family.ts';

type Events = readonly CalendarEvent[];

/**
 * Six daily occurrences, from 4 to 9 January. Each case speaks of these days by their two digits.
 */
const meeting = new CalendarEvent({
  id: 'meeting',
  icsUid: 'uid',
  remoteId: '1.ics',
  title: '例会',
  start: at('2027-01-04T09:00'),
  end: at('2027-01-04T10:00'),
  recurrence: ruleOf({ frequency: 'daily', count: 6 }),
});

const named = (title: string) => (event: CalendarEvent) => event.copyWith({ title });
/**
 * Moves both ends, so the length stays one hour. It serves for a whole series as well as for a
 * single day.
 */
const later = (event: CalendarEvent) =>
  event.copyWith({ start: event.start?.with({ hour: 15 }), end: event.end?.with({ hour: 16 }) });

/** A day that was changed alone, beside its series. */
function withDay(series: CalendarEvent, day: string, edit: (event: CalendarEvent) => CalendarEvent): Events {
  // The date must be that of an occurrence as the given series has it: 15:00 once `later` has
  // moved the series, otherwise 09:00.
  const date = at(`2027-01-${day}T${series.start?.hour === 15 ? 15 : '09'}:00`);
  const usual = series.copyWith({ start: date, end: date.with({ hour: date.hour + 1 }), recurrence: null });
  // The link is spread last, so no edit can detach the day from its series. The id depends on the
  // day alone, so versions built by separate calls give the same day the same id.
  const changed = edit(usual).copyWith({ id: `day ${day}`, exDates: null, ...outsideLink(series, date) });
  // The series leaves out the replaced date, or the day would show twice.
  return [series.copyWith({ exDates: exDatesWith(series, date) }), changed];
}

/**
 * Cancels a day without putting another event in its place.
 */
const without = (day: string) => [meeting.copyWith({ exDates: [at(`2027-01-${day}T09:00`)] })];

/** The series with a later part that was cut off it, by somebody else or here. */
function cutOn(day: string, id: string, edit: (event: CalendarEvent) => CalendarEvent): Events {
  const date = at(`2027-01-${day}T09:00`);
  // The uid follows from the cut day, not from the id. Parts that both sides cut off on the same
  // day thus share a uid under different ids, by which the merge can tell that they are the same
  // part.
  const icsUid = idFromDay({ id: 'uid', start: meeting.start }, date);
  // Only a part called `theirs` has a name on the server; one cut off here has an empty
  // `remoteId`.
  const part = seriesFrom(seriesContext, meeting, date).copyWith({
    id,
    icsUid,
    remoteId: id === 'theirs' ? '2.ics' : '',
  });
  // The shortened series comes first and the part second. Some cases pick the part out by that
  // position.
  return [seriesBefore(meeting, date), edit(part)];
}

/**
 * Writes one entry per day, made of day, hour and title: the moved and renamed meeting on 8
 * January gives "08 15 周会". An event without days in this range adds nothing.
 */
const shown = (events: Events) =>
  events
    .flatMap(event =>
      daysOf(event, at('2027-02-01')).map(day => `${day.slice(8)} ${event.start?.hour} ${event.title}`),
    )
    .sort()
    .join();

/**
 * The meeting untouched. Cases in which little changes derive their expectation from it by
 * replacing text.
 */
const usual = '04 9 例会,05 9 例会,06 9 例会,07 9 例会,08 9 例会,09 9 例会';

// Where the last column is missing, nothing may be left over. In the case of a day changed here
// and cancelled by others, their series leaves out the 6th and the previous one does not, so the
// merged text lacks that day, and the renamed event turns up as left over.
test.each<[string, previous: Events, mine: Events, theirs: Events, merged: string, left?: string]>([
  [
    'a day that was set back as its series moved stays there, wherever others have put the rest',
    [meeting],
    withDay(later(meeting), '06', event =>
      event.copyWith({ start: at('2027-01-06T09:00'), end: at('2027-01-06T10:00') }),
    ),
    [named('周会')(meeting)],
    '04 15 周会,05 15 周会,06 9 周会,07 15 周会,08 15 周会,09 15 周会',
  ],
  [
    'a change of all days also holds for those that others have cut off',
    [meeting],
    [later(meeting)],
    cutOn('08', 'theirs', named('周会')),
    '04 15 例会,05 15 例会,06 15 例会,07 15 例会,08 15 周会,09 15 周会',
  ],
  [
    'of two that were cut off on the same day one is left',
    [meeting],
    cutOn('08', 'meeting~1', later),
    cutOn('08', 'theirs', named('周会')),
    '04 9 例会,05 9 例会,06 9 例会,07 9 例会,08 15 周会,09 15 周会',
  ],
  [
    'a changed day that others have cancelled stays away when its series is cut here',
    withDay(meeting, '08', named('改期')),
    [
      seriesBefore(meeting, at('2027-01-07')),
      ...withDay(cutOn('07', 'meeting~1', later)[1] ?? meeting, '08', named('改期')),
    ],
    without('08'),
    '04 9 例会,05 9 例会,06 9 例会,07 15 例会,09 15 例会',
  ],
  [
    'a day that was deleted here, and changed by others, stays',
    [meeting],
    without('06'),
    withDay(meeting, '06', named('改期')),
    usual.replace('06 9 例会', '06 9 改期'),
  ],
  [
    'a day that was changed here, and cancelled by others, is left',
    [meeting],
    withDay(meeting, '06', named('改期')),
    without('06'),
    usual.replace('06 9 例会,', ''),
    '06 9 改期',
  ],
  [
    'a deletion gives way to what its user has not seen',
    [meeting],
    [],
    [named('周会')(meeting)],
    usual.replaceAll('例会', '周会'),
  ],
  ['a deletion holds where others have only cancelled a day', [meeting], [], without('06'), ''],
  [
    'a series that was cut here from its first day that is left, and a day of it that others have changed',
    without('04'),
    cutOn('05', 'meeting~1', later).slice(1),
    withDay(without('04')[0] ?? meeting, '07', named('改期')),
    '05 15 例会,06 15 例会,07 15 改期,08 15 例会,09 15 例会',
  ],
  [
    'a series that was ended on both sides ends with the first',
    [meeting],
    [seriesBefore(meeting, at('2027-01-07'))],
    [meeting.copyWith({ recurrence: ruleOf({ frequency: 'daily', count: 2 }) })],
    '04 9 例会,05 9 例会',
  ],
  [
    'a changed day that was deleted here stays away when another program changes its series',
    withDay(meeting, '06', later),
    without('06'),
    [...withDay(named('周会')(meeting), '06', later).slice(0, 1), ...withDay(meeting, '06', later).slice(1)],
    '04 9 周会,05 9 周会,07 9 周会,08 9 周会,09 9 周会',
  ],
  [
    'a changed day that was deleted here stays away when it has followed its series elsewhere',
    withDay(meeting, '06', later),
    without('06'),
    withDay(named('周会')(meeting), '06', later),
    '04 9 周会,05 9 周会,07 9 周会,08 9 周会,09 9 周会',
  ],
  ['what others have deleted stays so', [meeting], [meeting], [], ''],
  [
    'what others have deleted and the user has worked on is left',
    [meeting],
    [named('周会')(meeting)],
    [],
    '',
    usual.replaceAll('例会', '周会'),
  ],
  [
    'what was cut off here behind the end that others have set is left',
    [meeting],
    cutOn('08', 'meeting~1', named('周会')),
    [seriesBefore(meeting, at('2027-01-06'))],
    '04 9 例会,05 9 例会',
    '08 9 周会,09 9 周会',
  ],
])('%s', (_, previous, mine, theirs, merged, left = '') => {
  const result = mergeFamily(seriesContext, { previous, mine, theirs });
  // Compared as a pair, so a failure shows at once whether an event was lost or only moved to the
  // other list.
  expect([shown(result.events), shown(result.left)]).toEqual([merged, left]);
});
