/*
 * Turns a repeat rule into a short Chinese phrase and reads such a phrase back. Both directions
 * share the weekday signs and have to change together, because `eventsForCsv` reads its own words
 * again to see whether a rule survives them. The part before the first comma says how often and on
 * which days, the part after it where the rule ends.
 */
import { Month, Weekday } from '../../app_state/enumerations.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { type MonthlyRule, RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';

// A repeat rule in the words of a table: 每2周一、三 or 每1月15号、倒数第1天,共6次.

const weekdayTexts = [...'一二三四五六日'];
const once = '单次';

/**
 * Writes a rule in these words. What they cannot say is left out: `eventsForCsv` sees to it that such rules do not get
 * here.
 */
export function describeRecurrenceForCsv(rule: RecurrenceRule): string {
  const { frequency, interval, byWeekdays, byMonths, monthlyType, until, count } = rule;
  // 单次 is read back as a plain daily rule with count 1, so it may stand for nothing else. With
  // interval 2 the text is 每2天,共1次.
  const isDaily = frequency === 'daily' && interval === 1 && !byWeekdays?.length && !monthlyType;
  if (isDaily && count === 1 && !until) return once;
  // A count goes before an end date, and of a rule with both only the count is written.
  const end = count ? `,共${count}次` : until ? `,直到${until.formatDateKey()}` : '';
  switch (frequency) {
    case 'daily':
      return `每${interval}天${end}`;
    case 'weekly':
      return `每${interval}周${byWeekdays?.map(weekdayText).join('、') ?? ''}${end}`;
    case 'monthly':
      return `每${interval}月${dayText(monthlyType)}${end}`;
    case 'yearly': {
      // There is room for one month: January and December together would leave only 1月.
      const [month] = byMonths ?? [];
      return `每${interval}年${month ? `${Month.indexOf(month) + 1}月` : ''}${dayText(monthlyType)}${end}`;
    }
  }
}

function weekdayText(weekday: Weekday): string {
  // The signs run parallel to `Weekday.values`, here and in the reader, so the order of both lists
  // must match.
  return weekdayTexts[Weekday.indexOf(weekday)] ?? '';
}

function dayText(rule: MonthlyRule | null): string {
  if (rule?.type === 'MonthlyWeekday') return `第${rule.weekNumber}个周${weekdayText(rule.weekday)}`;
  return rule?.days.map(day => (day < 0 ? `倒数第${-day}天` : `${day}号`)).join('、') ?? '';
}

/** Reads a rule in these words. Null for a text that is no such rule. */
export function parseRecurrenceText(text: string): RecurrenceRule | null {
  // The group in the pattern keeps what follows the first comma: 每1周,共2次 becomes 每1周 and 共2次.
  const [head = '', end = ''] = text.split(/,(.*)/s).map(part => part.trim());
  if (text.trim() === once) return new RecurrenceRule({ frequency: 'daily', count: 1 });
  const [, number, unit, days = ''] = /^每(\d{1,9})([天周月年])(.*)$/.exec(head) ?? [];
  // An end that cannot be read does not spoil the rule; it is read as one without that end.
  const shared = {
    interval: Number(number),
    count: Number(/^共\s*(\d{1,9})\s*次$/.exec(end)?.[1] ?? 0),
    until: DateTime.parse(/^直到(.*)$/.exec(end)?.[1]?.trim() ?? ''),
  };
  switch (unit) {
    case '天':
      return days === '' ? new RecurrenceRule({ frequency: 'daily', ...shared }) : null;
    case '周':
      if (!/^[一二三四五六日、]*$/.test(days)) return null;
      return new RecurrenceRule({
        frequency: 'weekly',
        byWeekdays: days ? readWeekdays(days) : null,
        ...shared,
      });
    case '月':
      return new RecurrenceRule({ frequency: 'monthly', monthlyType: readDays(days), ...shared });
    case '年': {
      // 3月第2个周日 gives month 3 and the rest 第2个周日. Without a month, `rest` falls back to the whole
      // text.
      const [, month, rest = days] = /^(\d+)月(.*)$/.exec(days.trim()) ?? [];
      // A month that is missing, 0 or above 12 finds no member, and the rule then names none.
      const member = Month.values[Number(month) - 1];
      return new RecurrenceRule({
        frequency: 'yearly',
        byMonths: member ? [member] : null,
        monthlyType: readDays(rest),
        ...shared,
      });
    }
    default:
      return null;
  }
}

function readWeekdays(text: string): readonly Weekday[] {
  return text.split('、').flatMap(name => Weekday.values[weekdayTexts.indexOf(name)] ?? []);
}

function readDays(text: string): MonthlyRule | null {
  const [, weekNumber, name = ''] = /^第(-?\d{1,2})个周([一二三四五六日])$/.exec(text.trim()) ?? [];
  const weekday = Weekday.values[weekdayTexts.indexOf(name)];
  if (weekday) return { type: 'MonthlyWeekday', weekNumber: Number(weekNumber), weekday };
  // 倒数第1天 becomes -1 and 15号 becomes 15. Parts that are no number drop out, but the range is not
  // checked here.
  const days = text.split('、').flatMap(day => {
    const fromEnd = /^\s*倒数第(\d+)天\s*$/.exec(day)?.[1];
    return parseInteger(fromEnd ? `-${fromEnd}` : day.replace('号', '')) ?? [];
  });
  return { type: 'MonthlyDay', days };
}
