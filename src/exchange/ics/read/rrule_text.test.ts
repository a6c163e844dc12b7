import { RRuleTemporal } from 'rrule-temporal';
import { expect, test } from 'vitest';
import { DateTime } from '../../../base/time/date_time.ts';
import { StatutoryDayTable } from '../../../calendar_core/days/statutory_day_table.ts';
import { RecurrenceExpander } from '../../../calendar_core/recurrence/recurrence_expander.ts';
import { parseIcsText } from './read_ics.ts';
import { parseRruleText } from './rrule_text.ts';

const expander = new RecurrenceExpander(new StatutoryDayTable());
const held = 0;
const asSingleDays = 1;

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
  ['20260121', 'FREQ=MONTHLY;BYDAY=3WE;BYMONTH=1,2,9', held],
  ['20260115', 'FREQ=MONTHLY;INTERVAL=5;BYMONTH=1,6;BYMONTHDAY=15', asSingleDays],
  ['20261126', 'FREQ=YEARLY;BYMONTH=11;BYDAY=TH;BYSETPOS=4', held],
  ['20261004', 'FREQ=YEARLY;BYMONTH=10;BYDAY=SU', asSingleDays],
  ['20260105', 'FREQ=YEARLY;BYDAY=1MO,-1MO', asSingleDays],
  ['20260410', 'FREQ=YEARLY;BYYEARDAY=100,-1;COUNT=3', asSingleDays],
  ['20260511', 'FREQ=YEARLY;BYWEEKNO=20;BYDAY=MO', asSingleDays],
])('from %s, %s shows the days that others show', (start, rule, singleDayRules) => {
  const dates = `DTSTART;TZID=Asia/Shanghai:${start}T090000\nRRULE:${rule}`;
  const end = DateTime.wall(2028, 1, 1);
  const others = new RRuleTemporal({ rruleString: dates }).between(
    new Date('2026-01-01'),
    new Date('2028-01-01'),
  );

  const read = parseIcsText(`BEGIN:VEVENT\nSUMMARY:x\n${dates}\nEND:VEVENT`);
  expect(read.singleDayRules).toBe(singleDayRules);
  const days = read.events
    .flatMap(event =>
      event.start ? [event.start, ...expander.expandOccurrences(event, event.start, end)] : [],
    )
    .filter(day => day.isBefore(end));
  expect(days.map(day => day.formatDateKey())).toEqual(others.map(day => day.toString().slice(0, 10)));
});

test.each([
  ['RRULE:freq=monthly;BYDAY=-1FR', { frequency: 'monthly', monthlyType: { weekNumber: -1, weekday: 'fr' } }],
  ['FREQ=WEEKLY;BYDAY=MO,XX,WE;WKST=SU', { byWeekdays: ['mo', 'we'], weekStart: 'su' }],
  ['FREQ=YEARLY;BYMONTH=2,13;INTERVAL=x', { frequency: 'yearly', byMonths: ['feb'], interval: 1 }],
  ['rubbish;FREQ=DAILY;COUNT=5;UNTIL=20260105', { count: 5, until: DateTime.wall(2026, 1, 5) }],
  ['FREQ=DAILY;UNTIL=20260105T010000Z', { until: DateTime.utc(2026, 1, 5, 1) }],
  ['FREQ=HOURLY', null],
  ['INTERVAL=2', null],
])('%s', (text, rule) => {
  const read = parseRruleText(text);
  if (rule) expect(read).toMatchObject(rule);
  else expect(read).toBeNull();
});
