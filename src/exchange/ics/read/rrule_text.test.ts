import { RRuleTemporal } from 'rrule-temporal';
import { expect, test } from 'vitest';
import { DateTime } from '../../../base/time/date_time.ts';
import { StatutoryDayTable } from '../../../calendar_core/days/statutory_day_table.ts';
import { RecurrenceExpander } from '../../../calendar_core/recurrence/recurrence_expander.ts';
import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { parseIcsText } from './read_ics.ts';
import { parseRruleText } from './rrule_text.ts';

const expander = new RecurrenceExpander(new StatutoryDayTable());
const held = 0;
const asSingleDays = 1;

const datesOf = (start: string, rule: string) => `DTSTART;TZID=Asia/Shanghai:${start}T090000\nRRULE:${rule}`;

/** The days of a rule as another program reads it, from 2026 on for two years. */
function othersDays(start: string, rule: string): readonly string[] {
  return new RRuleTemporal({ rruleString: datesOf(start, rule) })
    .between(new Date('2026-01-01'), new Date('2028-01-01'))
    .map(day => day.toString().slice(0, 10));
}

function shownDays(events: readonly CalendarEvent[]): readonly string[] {
  const end = DateTime.wall(2028, 1, 1);
  return events
    .flatMap(event =>
      event.start ? [event.start, ...expander.expandOccurrences(event, event.start, end)] : [],
    )
    .filter(day => day.isBefore(end))
    .map(day => day.formatDateKey());
}

const readSeries = (start: string, rule: string) =>
  parseIcsText(`BEGIN:VEVENT\nSUMMARY:x\n${datesOf(start, rule)}\nEND:VEVENT`);

/** Each begins on its first day: programs differ on a start that the rule does not name. */
test.each<[string, string, typeof held | typeof asSingleDays]>([
  ['20260105', 'FREQ=DAILY;BYDAY=MO,TU,WE,TH,FR', held],
  ['20260105', 'FREQ=DAILY;INTERVAL=2;BYDAY=MO,TU,WE,TH,FR', asSingleDays],
  ['20260101', 'FREQ=DAILY;BYMONTH=1,7', asSingleDays],
  ['20260111', 'FREQ=WEEKLY;INTERVAL=2;BYDAY=SU,MO;WKST=SU;COUNT=20', held],
  ['20260105', 'FREQ=MONTHLY;BYDAY=MO', held],
  ['20260112', 'FREQ=MONTHLY;BYDAY=MO;BYSETPOS=2', held],
  ['20260131', 'FREQ=MONTHLY;BYDAY=SU,MO,TU,WE,TH,FR,SA;BYSETPOS=-1', held],
  ['20260130', 'FREQ=MONTHLY;BYDAY=MO,TU,WE,TH,FR;BYSETPOS=-1', asSingleDays],
  ['20260105', 'FREQ=MONTHLY;BYDAY=1MO,3MO;UNTIL=20270105T010000Z', asSingleDays],
  ['20260105', 'FREQ=MONTHLY;BYDAY=1MO,3MO;UNTIL=20270104T005959Z', asSingleDays],
  ['20260213', 'FREQ=MONTHLY;BYDAY=FR;BYMONTHDAY=13', asSingleDays],
  ['20260131', 'FREQ=MONTHLY', asSingleDays],
  ['20260130', 'FREQ=MONTHLY;BYMONTHDAY=30', asSingleDays],
  ['20260130', 'FREQ=MONTHLY;BYMONTHDAY=28,29,30;BYSETPOS=-1', held],
  ['20260131', 'FREQ=MONTHLY;BYMONTHDAY=28,29,30,31;BYSETPOS=-1', held],
  ['20260131', 'FREQ=YEARLY;BYMONTH=1,3;BYMONTHDAY=31', held],
  ['20260131', 'FREQ=YEARLY;BYMONTH=1,6;BYMONTHDAY=31', asSingleDays],
  ['20260115', 'FREQ=YEARLY;BYMONTHDAY=15', held],
  ['20260121', 'FREQ=MONTHLY;BYDAY=3WE;BYMONTH=1,2,9', held],
  ['20260115', 'FREQ=MONTHLY;INTERVAL=5;BYMONTH=1,6;BYMONTHDAY=15', asSingleDays],
  ['20261126', 'FREQ=YEARLY;BYMONTH=11;BYDAY=TH;BYSETPOS=4', held],
  ['20261004', 'FREQ=YEARLY;BYMONTH=10;BYDAY=SU', asSingleDays],
  ['20260105', 'FREQ=YEARLY;BYDAY=1MO,-1MO', asSingleDays],
  ['20260410', 'FREQ=YEARLY;BYYEARDAY=100,-1;COUNT=3', asSingleDays],
  ['20260511', 'FREQ=YEARLY;BYWEEKNO=20;BYDAY=MO', asSingleDays],
  ['20260517', 'FREQ=YEARLY;BYWEEKNO=20;BYDAY=SU;WKST=SU', asSingleDays],
])('from %s, %s shows the days that others show', (start, rule, singleDayRules) => {
  const read = readSeries(start, rule);
  expect(read.singleDayRules).toBe(singleDayRules);
  expect(shownDays(read.events)).toEqual(othersDays(start, rule));
});

test('300 random rules of other programs show their own days', () => {
  let state = 7;
  const below = (limit: number) => {
    state = (state * 48_271) % 2_147_483_647;
    return state % limit;
  };
  const some = (values: string) => {
    const all = values.split(' ');
    return [...new Set(Array.from({ length: 1 + below(4) }, () => all[below(all.length)]))].join();
  };
  const weekdays = 'MO TU WE TH FR SA SU';
  const wrong: string[] = [];
  for (let number = 0; number < 300; number++) {
    const isCounted = below(3) > 0;
    const days = [
      `BYDAY=${some(weekdays)}`,
      `BYMONTHDAY=${some('1 13 15 28 29 30 31 -1 -2 -31')}`,
      `BYDAY=${some('1MO 2TU 3WE 5FR -1FR -2SU')}`,
      `BYDAY=${some(weekdays)};BYSETPOS=${some('1 2 3 -1 -2')}`,
    ].slice(0, isCounted ? 4 : 1);
    const rule = [
      `FREQ=${(isCounted ? ['MONTHLY', 'YEARLY'] : ['DAILY', 'WEEKLY'])[below(2)]}`,
      `INTERVAL=${1 + below(3)}`,
      ...(below(3) === 0 ? [`BYMONTH=${some('1 2 3 4 9 12')}`] : []),
      ...(below(4) > 0 ? [days[below(days.length)]] : []),
      ...(below(3) === 0 ? [`COUNT=${1 + below(20)}`] : []),
    ].join(';');
    const month = ['01', '02', '05', '12'][below(4)];
    const start = othersDays(`2026${month}${['01', '13', '28'][below(3)]}`, rule)[0]?.replaceAll('-', '');
    if (!start) continue;
    const shown = shownDays(readSeries(start, rule).events);
    if (String(shown) !== String(othersDays(start, rule))) wrong.push(`${start} ${rule}`);
  }
  expect(wrong).toEqual([]);
});

test.each([
  ['RRULE:freq=monthly;BYDAY=-1FR', { frequency: 'monthly', monthlyType: { weekNumber: -1, weekday: 'fr' } }],
  ['FREQ=WEEKLY;BYDAY=MO, XX , WE;WKST=SU', { byWeekdays: ['mo', 'we'], weekStart: 'su' }],
  ['FREQ=YEARLY;BYMONTH=2,13;INTERVAL=x', { frequency: 'yearly', byMonths: ['feb'], interval: 1 }],
  ['rubbish;FREQ=DAILY;COUNT=5;UNTIL=20260105', { count: 5, until: DateTime.wall(2026, 1, 5) }],
  ['FREQ=DAILY;UNTIL=20260105T010000Z', { until: DateTime.utc(2026, 1, 5, 1) }],
  ['FREQ=HOURLY', null],
  ['INTERVAL=2', null],
])('%s', (text, rule) => {
  const read = parseRruleText(text, DateTime.wall(2026, 1, 5, 9));
  if (rule) expect(read).toMatchObject(rule);
  else expect(read).toBeNull();
});
