import type { DateTime } from '../../../base/time/date_time.ts';
import { endTimezoneOf } from '../../../calendar_core/recurrence/repeating_item.ts';
import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { exclusionDateFor } from '../../../events/series/exclusion_dates.ts';
import { rhythmText } from '../write/rule_text.ts';
import { editedRule } from './edit_repeat.ts';
import type { ChangedDay, EventFile } from './event_file.ts';
import { type Edit, isNews, isSame, type View } from './field_changes.ts';
import type { IcsBlock } from './ics_block.ts';
import { IcsEditError } from './ics_edit_error.ts';

const startOf: View = ({ start, allDay, startTimezone }) => [start, allDay, allDay || startTimezone || ''];
const endOf: View = event => [event.end, event.allDay, event.allDay || endTimezoneOf(event) || ''];
const zoneOf: View = ({ startTimezone }) => startTimezone || '';
const timesOf: View = event => [startOf(event), endOf(event)];
/** Where a month has no such day, the words for it depend on the start. */
const ruleOf: View = ({ recurrence: rule, start }) =>
  rule && [rhythmText(rule, start), rule.until, rule.count, rule.skipHolidays, rule.skipAdjustedWorkdays];

/** When the event takes place, and how it repeats. False when there is nothing to do. */
export function editTimes(edit: Edit, current: CalendarEvent | null): boolean {
  const { file, block, record } = edit;
  if (record.recurrenceId !== '') return move(edit, current).isMoved;
  const left = daysLeftOut(file, block);
  const { isMoved, hasNewStart } = move(edit, current);
  const isRule = editRule(edit, current, hasNewStart);
  const isDays = editDaysLeftOut(edit, current, left, hasNewStart);
  return isMoved || isRule || isDays;
}

function move(edit: Edit, current: CalendarEvent | null): { isMoved: boolean; hasNewStart: boolean } {
  const { file, block, record } = edit;
  const { start, end, allDay } = record;
  if (!start) throw new IcsEditError('没有开始时间的日程无法保存到这个日历');
  if (!isNews(edit, current, timesOf)) return { isMoved: false, hasNewStart: false };
  const times = { ...record, start, end: end ?? start };
  const hasNewStart = !isSame(current, record, startOf);
  const isOtherKind = current?.allDay !== allDay;
  if (hasNewStart) file.setStart(block, times);
  // An end that is told as a length has moved along; one without a zone would seem to be in the new one.
  const isOnOtherClock = !isSame(current, record, zoneOf) && block.linesOf('DTEND').length > 0;
  if (isOtherKind || isOnOtherClock || !isSame(file.read(block), record, endOf)) file.setEnd(block, times);
  if (isOtherKind) block.setLines('X-MICROSOFT-CDO-ALLDAYEVENT', []);
  return { isMoved: true, hasNewStart };
}

function editRule(edit: Edit, current: CalendarEvent | null, hasNewStart: boolean): boolean {
  const { block, record, previous } = edit;
  const [line] = block.linesOf('RRULE');
  const isNew = isNews(edit, current, ruleOf);
  const theirs = isNew || isSame(current, record, ruleOf) ? null : current;
  const { recurrence: rule, start } = theirs ?? record;
  if (!isNew && !(hasNewStart && rule?.until && line)) return false;
  // The end goes along with the start: somebody else may have changed one of the two.
  const newStart = hasNewStart ? record.start : current?.start;
  const until = rule?.until?.addDays(start && newStart ? newStart.daysSince(start) : 0);
  const before = theirs ?? previous ?? current;
  const next = record.copyWith({ recurrence: rule?.copyWith({ until }) ?? null });
  block.setLines('RRULE', editedRule(line, before, next));
  return true;
}

/** The days on which a series does not take place, as the file has them. */
interface DaysLeftOut {
  readonly start: DateTime | null;
  readonly excluded: readonly DateTime[];
  /** Those that were changed or cancelled alone need no exclusion: many programs would not show them. */
  readonly replaced: readonly ChangedDay[];
}

function daysLeftOut(file: EventFile, series: IcsBlock): DaysLeftOut {
  return {
    start: file.timesOf(series)?.start ?? null,
    excluded: file.excludedDays(series),
    replaced: file.changedDays(series),
  };
}

function editDaysLeftOut(
  { file, block, record, previous }: Edit,
  current: CalendarEvent | null,
  { start, excluded, replaced }: DaysLeftOut,
  hasNewStart: boolean,
): boolean {
  const before = previous ?? current;
  if (!record.start || !(record.recurrence || before?.recurrence)) return false;
  const known = before?.exDates ?? [];
  const wanted = record.exDates ?? [];
  const isEdited = !isAmong(known, wanted) || !isAmong(wanted, known);
  if (!isEdited && !hasNewStart) return false;

  const shift = hasNewStart && start ? record.start.daysSince(start) : 0;
  const shifted = (days: readonly DateTime[]) => days.map(day => day.addDays(shift));
  const knownNow = shifted(known);
  const replacedDays = shifted(replaced.map(({ day }) => day));
  const next = [
    ...shifted(excluded).filter(day => !isAmong([day], knownNow) || isAmong([day], wanted)),
    ...wanted.filter(day => !isAmong([day], knownNow)),
  ]
    .filter(day => !isAmong([day], replacedDays))
    .map(day => exclusionDateFor(record, day));
  const times = { ...record, start: record.start, end: record.end ?? record.start };
  if (hasNewStart) {
    for (const [index, day] of replacedDays.entries()) {
      const line = file.timeLine('RECURRENCE-ID', times, exclusionDateFor(record, day));
      replaced[index]?.block.setLines('RECURRENCE-ID', [line]);
    }
  }
  const isNew = (day: DateTime) => !isAmong([day], excluded);
  if (hasNewStart || !isAmong(excluded, next)) file.setExcludedDays(block, times, next);
  else if (next.some(isNew)) file.addExcludedDays(block, times, next.filter(isNew));
  else return false;
  return true;
}

/** Whether others have all these days. */
export function isAmong(days: readonly DateTime[], others: readonly DateTime[]): boolean {
  return days.every(day => others.some(other => other.isSameDay(day)));
}
