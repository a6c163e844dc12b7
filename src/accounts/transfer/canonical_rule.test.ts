import { expect, test } from 'vitest';
import { at } from '../../events/series/fixtures/series.ts';
import { canonicalRecurrenceRule } from './canonical_rule.ts';

const tuesday = {
  start: at('2024-03-05T09:00:00'),
  startTimezone: 'Asia/Shanghai',
  startTimezoneDefinition: null,
};
const timed = { ...tuesday, allDay: false };
const allDay = { ...tuesday, start: at('2024-03-05'), startTimezone: null, allDay: true };

test.each([
  ['RRULE:FREQ=WEEKLY;WKST=SU;BYDAY=WE,MO', 'BYDAY=MO,WE;FREQ=WEEKLY'],
  ['freq=weekly;interval=1', 'BYDAY=TU;FREQ=WEEKLY'],
  ['FREQ=WEEKLY;INTERVAL=2;WKST=SU;BYDAY=MO', 'BYDAY=MO;FREQ=WEEKLY;INTERVAL=2;WKST=SU'],
  ['FREQ=WEEKLY;INTERVAL=2;WKST=MO;BYDAY=MO', 'BYDAY=MO;FREQ=WEEKLY;INTERVAL=2'],
  ['FREQ=MONTHLY;BYDAY=-1FR', 'BYDAY=FR;BYSETPOS=-1;FREQ=MONTHLY'],
  ['FREQ=MONTHLY;BYDAY=FR;BYSETPOS=-1', 'BYDAY=FR;BYSETPOS=-1;FREQ=MONTHLY'],
  ['FREQ=YEARLY;BYMONTH=3;BYMONTHDAY=5;COUNT=4', 'COUNT=4;FREQ=YEARLY'],
  ['FREQ=MONTHLY;BYMONTHDAY=6', 'BYMONTHDAY=6;FREQ=MONTHLY'],
  // The day is that on which the last occurrence can begin. In the second rule the end comes before that of its day.
  ['FREQ=DAILY;UNTIL=20241231T155959Z', 'FREQ=DAILY;UNTIL=2024-12-31'],
  ['FREQ=DAILY;UNTIL=20241231T000000Z', 'FREQ=DAILY;UNTIL=2024-12-30'],
])('%s', (written, canonical) => {
  expect(canonicalRecurrenceRule(written, timed)).toBe(canonical);
});

test('a day ends with its date', () => {
  expect(canonicalRecurrenceRule('FREQ=DAILY;UNTIL=20241231', allDay)).toBe('FREQ=DAILY;UNTIL=2024-12-31');
});
