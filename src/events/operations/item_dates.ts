import type { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import type { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import type { CalendarItem } from '../model/calendar_item.ts';
import { alignLegalDayMode } from '../series/legal_day_mode.ts';
import { alignRepeatSettings } from '../series/repeat_alignment.ts';

/** Whether the item ends before it starts, each time taken in its own zone. */
export function endsBeforeStart(item: CalendarItem): boolean {
  const start = item.deviceStart();
  return start !== null && item.deviceEnd()?.isBefore(start) === true;
}

/** The rule of a new item: the days that it leaves open are those of the start. */
export function ruleFromStart(item: CalendarItem, statutoryDays: StatutoryDayTable): RecurrenceRule | null {
  const { start, recurrence: rule, specialData } = item;
  if (!rule || !start) return null;
  return alignLegalDayMode(alignRepeatSettings(rule, start, specialData), start, statutoryDays);
}
