/*
 * Checks the drafts that templates make by turning a draft into one line of text: title, first
 * day, repeat and reminders, parted by spaces. The table hands in a day as today and no chosen
 * date, so it covers the first day that is worked out. The last test hands in a chosen date, which
 * takes the place of that day.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { describeReminder } from '../../events/texts/reminder_text.ts';
import { describeRecurrenceRule } from '../../events/texts/repeat_text.ts';
import { draftFromTemplate } from './common_reminder_draft.ts';
import { commonReminderTemplates } from './common_reminder_templates.ts';

/** What a template makes on a day; the date chosen in the form may be handed in. */
function draftOf(id: string, today: DateTime, chosenDate?: DateTime): string {
  const template = commonReminderTemplates.find(known => known.id === id);
  if (!template) throw new Error(id);
  const { title, date, recurrence, reminders } = draftFromTemplate(template, today, chosenDate);
  const repeat = recurrence ? describeRecurrenceRule(recurrence, { start: date, specialData: null }) : '单次';
  const reminded = reminders.map(({ trigger }) => describeReminder(trigger, true));
  return [title, date.formatDateKey(), repeat, ...reminded].join(' ');
}

test.each([
  ['rent_payment', [2027, 1, 31], '交房租 2027-02-28 每月28号 提前1天上午9点'],
  ['replace_toothbrush', [2027, 5, 10], '更换牙刷 2027-08-10 每3个月10号 当天上午9点'],
  [
    'vehicle_inspection',
    [2028, 2, 29],
    '车辆年检 2029-02-28 每年的2月28号 提前30天上午9点 提前7天上午9点 提前1天上午9点',
  ],
  [
    'id_card_renewal',
    [2027, 5, 10],
    '办理身份证换证 2027-05-10 单次 提前90天上午9点 提前30天上午9点 提前7天上午9点',
  ],
] as const)('%s begins with the next cycle', (id, [year, month, day], expected) => {
  // For rent_payment, one month after 31 January is February with 28 days, so the draft begins on
  // the 28th and its monthly rule names the 28th too, not the 31st.
  expect(draftOf(id, DateTime.wall(year, month, day))).toBe(expected);
});

test('a date that is chosen already is the first one', () => {
  // This is a Monday, hence 每周一 in the text. Without a chosen date the weekly template would begin
  // on 8 January, seven days after today.
  const chosen = DateTime.wall(2027, 3, 15, 14);
  expect(draftOf('weekly_review', DateTime.wall(2027, 1, 1), chosen)).toBe(
    '完成周复盘 2027-03-15 每周一 当天上午9点',
  );
});
