import { expect, test } from 'vitest';
import { RecurrenceRule } from '../../../calendar_core/recurrence/recurrence_rule.ts';
import { at } from '../../../events/series/fixtures/series.ts';
import { writeIcsRecurrenceRule } from './rule_text.ts';

const start = at('2026-03-02T09:00');
const timed = { start, startTimezone: 'Asia/Shanghai', startTimezoneDefinition: null, allDay: false };
const until = at('2026-12-31');

test.each<[ConstructorParameters<typeof RecurrenceRule>[0], Partial<typeof timed>, string]>([
  [{ frequency: 'daily', interval: 2, byWeekdays: ['mo'], count: 3 }, {}, 'FREQ=DAILY;INTERVAL=2;COUNT=3'],
  [{ frequency: 'weekly', byWeekdays: ['mo', 'we'], weekStart: 'su' }, {}, 'FREQ=WEEKLY;BYDAY=MO,WE;WKST=SU'],
  [
    { frequency: 'monthly', monthlyType: { type: 'MonthlyDay', days: [1, -1] } },
    {},
    'FREQ=MONTHLY;BYMONTHDAY=1,-1',
  ],
  [
    { frequency: 'yearly', monthlyType: { type: 'MonthlyWeekday', weekNumber: -1, weekday: 'fr' } },
    {},
    'FREQ=YEARLY;BYMONTH=3;BYDAY=-1FR',
  ],
  [{ frequency: 'yearly', byMonths: ['jan', 'dec'] }, {}, 'FREQ=YEARLY;BYMONTH=1,12'],
  [
    { frequency: 'daily', interval: 3, dateFilter: 'legalWorkday', until, count: 5 },
    {},
    'FREQ=WEEKLY;BYDAY=MO,TU,WE,TH,FR;WKST=MO;UNTIL=20261231T155959Z',
  ],
  [{ frequency: 'daily', until }, { allDay: true }, 'FREQ=DAILY;UNTIL=20261231'],
  [{ frequency: 'daily', until }, { startTimezone: '' }, 'FREQ=DAILY;UNTIL=20261231T235959'],
])('%o of %o is %s', (rule, fields, text) => {
  expect(writeIcsRecurrenceRule(new RecurrenceRule(rule), { ...timed, ...fields })).toBe(`RRULE:${text}`);
});
