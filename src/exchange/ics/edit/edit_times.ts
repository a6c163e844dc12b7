import type { DateTime } from '../../../base/time/date_time.ts';
import { endTimezoneOf } from '../../../calendar_core/recurrence/repeating_item.ts';
import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { exclusionDateFor } from '../../../events/series/exclusion_dates.ts';
import { dayThere } from '../../../events/series/over_theirs.ts';
import { rhythmText } from '../write/rule_text.ts';
import { editedRule } from './edit_repeat.ts';
import type { ChangedDay, EventFile } from './event_file.ts';
import { type ComponentEdit, isSame, type View } from './field_changes.ts';
import type { IcsBlock } from './ics_block.ts';
import { IcsEditError } from './ics_edit_error.ts';

const startOf: View = ({ start, allDay, startTimezone }) => [start, allDay, allDay || startTimezone || ''];
const endOf: View = event => [event.end, event.allDay, event.allDay || endTimezoneOf(event) || ''];
const zoneOf: View = ({ startTimezone }) => startTimezone || '';
const timesOf: View = event => [startOf(event), endOf(event)];
/**
 * How an event repeats. The start belongs to it: where a month has no such day, the words for the rule depend on that.
 */
const ruleOf: View = ({ recurrence: rule, start }) =>
  rule && [rhythmText(rule, start), rule.until, rule.count, rule.skipHolidays, rule.skipAdjustedWorkdays];

/** Whether both take place at the same times, and repeat in the same way. */
export function hasSameTimes(one: CalendarEvent, other: CalendarEvent): boolean {
  return hasSameRule(one, other) && hasSameStartAndEnd(one, other);
}

export function hasSameRule(one: CalendarEvent, other: CalendarEvent): boolean {
  return isSame(one, other, ruleOf);
}

export function hasSameStartAndEnd(one: CalendarEvent, other: CalendarEvent): boolean {
  return isSame(one, other, timesOf);
}

/** Whether both leave out the same days. */
export function hasSameDaysLeft(
  { exDates: days }: CalendarEvent,
  { exDates: others }: CalendarEvent,
): boolean {
  return isAmong(days ?? [], others ?? []) && isAmong(others ?? [], days ?? []);
}

/** Writes when the event takes place, and how it repeats. False when there is nothing to do. */
export function editTimes(edit: ComponentEdit): boolean {
  const { file, block, wanted } = edit;
  if (wanted.recurrenceId !== '') return move(edit).isMoved;
  const left = daysLeftOut(file, block);
  const { isMoved, hasNewStart } = move(edit);
  const isRule = editRule(edit, hasNewStart);
  const isDays = editDaysLeftOut(edit, left, hasNewStart);
  return isMoved || isRule || isDays;
}

function move({ file, block, theirs, wanted }: ComponentEdit): { isMoved: boolean; hasNewStart: boolean } {
  const { start, end, allDay } = wanted;
  if (!start) throw new IcsEditError('没有开始时间的日程无法保存到这个日历');
  if (isSame(theirs, wanted, timesOf)) return { isMoved: false, hasNewStart: false };
  const times = { ...wanted, start, end: end ?? start };
  const hasNewStart = !isSame(theirs, wanted, startOf);
  const isOtherKind = theirs?.allDay !== allDay;
  if (hasNewStart) file.setStart(block, times);
  // An end that is told as a length has moved along; one without a zone would seem to be in the new one.
  const isOnOtherClock = !isSame(theirs, wanted, zoneOf) && block.linesOf('DTEND').length > 0;
  if (isOtherKind || isOnOtherClock || !isSame(file.read(block), wanted, endOf)) file.setEnd(block, times);
  if (isOtherKind) block.setLines('X-MICROSOFT-CDO-ALLDAYEVENT', []);
  return { isMoved: true, hasNewStart };
}

function editRule({ block, theirs, wanted }: ComponentEdit, hasNewStart: boolean): boolean {
  const [line] = block.linesOf('RRULE');
  // A last moment before the new time of day would cost the last day.
  const hasOtherEnd = hasNewStart && wanted.recurrence?.until && line;
  if (isSame(theirs, wanted, ruleOf) && !hasOtherEnd) return false;
  block.setLines('RRULE', editedRule(line, theirs, wanted));
  return true;
}

/** The days on which a series does not take place, as the file has them. */
interface DaysLeftOut {
  readonly excluded: readonly DateTime[];
  /** Days that were changed or cancelled alone. They need no exclusion: many programs would not show them. */
  readonly replaced: readonly ChangedDay[];
}

function daysLeftOut(file: EventFile, series: IcsBlock): DaysLeftOut {
  return {
    excluded: file.excludedDays(series),
    replaced: file.changedDays(series),
  };
}

function editDaysLeftOut(
  { file, block, theirs, wanted }: ComponentEdit,
  { excluded, replaced }: DaysLeftOut,
  hasNewStart: boolean,
): boolean {
  if (!wanted.start || !(wanted.recurrence || theirs?.recurrence)) return false;
  const shift = theirs?.start && hasNewStart ? wanted.start.daysSince(theirs.start) : 0;
  const left = wanted.exDates ?? [];
  const moved = (day: DateTime) => {
    const shifted = day.addDays(shift);
    if (shift === 0 || !theirs || isAmong([shifted], left)) return shifted;
    return dayThere(wanted, theirs, day) ?? shifted;
  };
  const known = (theirs?.exDates ?? []).map(moved);
  if (!hasNewStart && isAmong(known, left) && isAmong(left, known)) return false;

  const replacedDays = replaced.map(({ day }) => moved(day));
  const next = [
    ...excluded.map(moved).filter(day => !isAmong([day], known) || isAmong([day], left)),
    ...left.filter(day => !isAmong([day], known)),
  ]
    .filter(day => !isAmong([day], replacedDays))
    .map(day => exclusionDateFor(wanted, day));
  const times = { ...wanted, start: wanted.start, end: wanted.end ?? wanted.start };
  if (hasNewStart) {
    for (const [index, day] of replacedDays.entries()) {
      const line = file.timeLine('RECURRENCE-ID', times, exclusionDateFor(wanted, day));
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
