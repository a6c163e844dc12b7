/*
 * Answers for single days of one June are turned into plans, and each plan is reduced to a short
 * text of new dates and dialog title. The 30th is today throughout, so how long ago a day lies can
 * be read from its number. The table covers yes and no answers around existing periods; the last
 * test checks the wording of the question and the refusal of a day to come.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { CycleDayRecord } from './cycle_day_record.ts';
import { estimateCycle } from './cycle_estimate.ts';
import { CyclePeriod } from './cycle_period.ts';
import { CycleSettings } from './cycle_settings.ts';
import { buildAnswerPlan } from './day_answer.ts';

const june = (day: number) => DateTime.wall(2025, 6, day);
const today = june(30);

/** A period in June: "3-7" has ended, "28-" is in progress. */
function periodOf(text: string): CyclePeriod {
  // Both "28-" and "28" would give an open period, since an empty end and a lacking one are
  // treated alike.
  const [start = '', end] = text.split('-');
  return new CyclePeriod({ start: june(Number(start)), end: end ? june(Number(end)) : null });
}

function dataWith(
  periods: readonly CyclePeriod[],
  noDays: readonly number[] = [],
  currentSettings = new CycleSettings(),
) {
  const dayRecords = noDays.map(day => new CycleDayRecord({ date: june(day) }).withMenstruating(false));
  // The estimate is worked out from the same periods, settings and day that the plan receives, so
  // the two cannot disagree.
  const estimate = estimateCycle(periods, currentSettings, today);
  return { periods, dayRecords, currentSettings, estimate, today };
}

// With the usual 5 days, a yes on the 10th fills 10-14, but one on the 28th would reach past today
// and stays open. A yes on the 9th would run to the 13th and meet the period beginning there, so
// that one is extended; with 4 days it ends on the 12th and stays separate.
test.each<[string, { on: number; periods?: string[]; no?: number[]; length?: number }, boolean, string]>([
  ['today begins one at once', { on: 30 }, true, '30-'],
  ['a day long ago: the usual length', { on: 10 }, true, '10-14 补记这次经期？'],
  ['up to the day before a 否', { on: 10, no: [12, 14] }, true, '10-11 补记这次经期？'],
  ['a few days ago: still in progress', { on: 28 }, true, '28- 补记这次经期？'],
  ['soon after one', { on: 9, periods: ['3-7'] }, true, '3-9 延长这次经期？'],
  ['shortly before one', { on: 10, periods: ['13-17'] }, true, '10-17 提前这次经期的开始日期？'],
  [
    'so long before that they would meet',
    { on: 9, periods: ['13-17'] },
    true,
    '9-17 提前这次经期的开始日期？',
  ],
  ['not so long', { on: 9, periods: ['13-17'], length: 4 }, true, '9-12 补记这次经期？'],
  ['between two: the earlier one', { on: 9, periods: ['11-13', '3-7'] }, true, '3-9 延长这次经期？'],
  ['within one: nothing changes', { on: 5, periods: ['3-7'] }, true, ''],
  ['否 outside all: nothing changes', { on: 9, periods: ['3-7'] }, false, ''],
  ['否 on its only day', { on: 3, periods: ['3-3'] }, false, 'gone 这一天没有来月经？'],
  ['否 on the day on which it began', { on: 30, periods: ['30-'] }, false, 'gone 这一天没有来月经？'],
  ['否 on its first day', { on: 28, periods: ['28-'] }, false, '29- 调整这次经期的开始日期？'],
  ['否 on a later day', { on: 5, periods: ['3-7'] }, false, '3-4 这次经期已经结束？'],
  ['否 long after its end was forgotten', { on: 30, periods: ['3-'] }, false, '3-7 这次经期已经结束？'],
])('%s', (_, { on, periods = [], no = [], length = 5 }, answer, expected) => {
  const data = dataWith(periods.map(periodOf), no, new CycleSettings({ periodLength: length }));
  const { oldPeriod, newPeriod, dialogTitle, dialogMessage } = buildAnswerPlan(june(on), answer, data);
  // An old period without a new one means removal, shown as "gone"; neither of them means that
  // nothing changes.
  const dates = newPeriod ? `${newPeriod.start.day}-${newPeriod.end?.day ?? ''}` : oldPeriod ? 'gone' : '';
  expect([dates, dialogTitle].filter(Boolean).join(' ')).toBe(expected);
  expect(dialogMessage === null).toBe(dialogTitle === null);
  // A changed period must keep its id, so that it remains the same record and does not become a
  // second one.
  if (oldPeriod && newPeriod) expect(newPeriod.uuid).toBe(oldPeriod.uuid);
});

test('the question says which days it is about', () => {
  const data = dataWith([periodOf('3-7')]);
  // June has 30 days, so 31 rolls over to the first of July, the day after today, and must be
  // refused.
  const messageFor = (day: number, answer: boolean) => buildAnswerPlan(june(day), answer, data).dialogMessage;
  expect(messageFor(15, true)).toContain('将补记6月15日至6月19日，共 5 天（通常经期 5 天）。');
  expect(messageFor(6, false)).toContain('6月5日将成为这次经期的最后一天，6月6日起不再标记为经期。');
  expect(() => messageFor(31, true)).toThrow('请选择已经发生的日期');
});
