import { parseInteger } from '../../../base/text/stored_values.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { valueAfterParameters } from '../../../calendar_core/ics/properties.ts';
import { escapeIcsText, formatIcsDateTime } from '../../../calendar_core/ics/values.ts';
import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { replacedDate } from '../../../events/series/detached_exceptions.ts';
import { IcsEvent } from '../read/ics_event.ts';
import { editAlarms } from './edit_alarms.ts';
import { refuseUnheldRepeat } from './edit_repeat.ts';
import { editTimes, isAmong } from './edit_times.ts';
import { EventFile, type EventName } from './event_file.ts';
import { type Edit, type IcsChange, isNews } from './field_changes.ts';
import type { IcsBlock } from './ics_block.ts';
import { IcsEditError } from './ics_edit_error.ts';

/** What names the event in its file. */
export function nameInFile({ id, icsUid, recurrenceId }: CalendarEvent): EventName {
  return { uid: icsUid || id, recurrenceId };
}

/**
 * The file with what the user has changed. All other lines stay as they are, also what somebody else has changed since.
 * A day of a series that has no part of its own gets one. Null where the file does not have the event.
 */
export function editIcsText(text: string, change: IcsChange): string | null {
  const file = new EventFile(text);
  const { record, previous } = change;
  const name = nameInFile(record);
  // A series that moves takes its days along, before or after they are sent.
  const formerName = previous && record.recurrenceId && previous.recurrenceId ? nameInFile(previous) : null;
  const own = file.find(name) ?? (formerName && file.find(formerName));
  if (own) return editEvent({ ...change, file, block: own }) ? file.toString() : text;

  const isLeftOut = file.isLeftOut(name);
  const day = name.recurrenceId === '' ? null : file.addDay(name);
  if (!day) {
    if (file.eventsOf(name.uid).length === 0) return null;
    throw new IcsEditError('暂不支持直接修改 CalDAV 循环例外资源，请在原日历服务中编辑该事件');
  }
  // What was deleted there comes back as a whole, and what was changed alone here is no usual day any more.
  const isOther = isLeftOut || file.hasTurn(name.uid);
  const isChanged = editEvent({ ...change, previous: isOther ? null : previous, file, block: day });
  const isOwn = isLeftOut || previous?.recurrenceId !== record.recurrenceId;
  return isChanged || isOwn ? file.toString() : text;
}

/** A file of its own for an event that has left a series: with the guests, links and notes of that. */
export function copyIcsText(
  text: string,
  change: IcsChange & { readonly previous: CalendarEvent },
): string | null {
  const { previous, record } = change;
  const file = new EventFile(text);
  const block = file.find(nameInFile(previous));
  if (!block) return null;
  file.remove(event => event !== block);
  block.setLines('UID', [`UID:${nameInFile(record).uid}`]);
  for (const name of ['RECURRENCE-ID', 'RDATE', 'EXDATE', 'SEQUENCE', 'CREATED']) block.setLines(name, []);
  // Somebody may have cut the series since: what the user sees of the copy counts.
  editEvent({ ...change, previous: null, file, block });
  return file.toString();
}

/** The file without the event. Null when nothing is left of it. */
export function removeFromIcsText(text: string, name: EventName, instant: number): string | null {
  const file = new EventFile(text);
  const block = file.find(name);
  const series = file.find({ ...name, recurrenceId: '' });
  // Days that were added one by one stay when the first one goes.
  const isDay =
    block !== series || (series?.linesOf('RRULE').length === 0 && series.linesOf('RDATE').length > 0);
  if (!isDay) {
    const gone = new Set(series && file.eventsOf(name.uid));
    file.remove(event => gone.has(event));
  } else {
    const changed = series ? file.changedDays(series) : [];
    const day = changed.find(one => one.block === block)?.day ?? file.dayNamed(name);
    if (block !== series) file.remove(event => event === block);
    const times = series && file.timesOf(series);
    if (times && day && !file.isExcluded(series, day)) {
      file.addExcludedDays(series, times, [day]);
      stamp(series, instant, true);
    }
  }
  return file.events.length > 0 ? file.toString() : null;
}

/**
 * What the file calls a changed day that was deleted here. A series that moves takes its changed days along: then it is the
 * one that the series leaves out and that nobody in its family stands for. Null when it is gone.
 */
export function nameOfDeletedDay(
  text: string,
  name: EventName,
  series: CalendarEvent,
  family: readonly CalendarEvent[],
): EventName | null {
  const file = new EventFile(text);
  const block = file.find({ ...name, recurrenceId: '' });
  const start = block && file.timesOf(block)?.start;
  if (!start || !series.start?.isSameDay(start)) return name;
  const here = family.flatMap(one => (one === series ? [] : (replacedDate(one, series) ?? [])));
  const unknown = file.changedDays(block).filter(({ day }) => !isAmong([day], here));
  const day = file.dayNamed(name);
  const isNamed = unknown.some(one => day?.isSameDay(one.day));
  const excluded = series.exDates ?? [];
  const isLeftOut = day !== null && isAmong([day], excluded) && !isAmong([day], here);
  if (isNamed || isLeftOut) return name;
  const moved = unknown.find(one => isAmong([one.day], excluded));
  return moved ? { ...name, recurrenceId: new IcsEvent(moved.block).recurrenceId?.dt ?? '' } : null;
}

/** False when the file says it all already. */
function editEvent(edit: Edit): boolean {
  const { file, block, record, previous, instant } = edit;
  if (record.recurrenceId !== '') refuseUnheldRepeat(record);
  const current = file.read(block);
  const isText = editTexts(edit, current);
  const isAlarm = !record.hasLocalReminderOverride && editAlarms(block, previous ?? current, record);
  const isTime = editTimes(edit, current);
  if (isText || isAlarm || isTime) stamp(block, instant, isTime);
  return isText || isAlarm || isTime;
}

/** What says the same in the words of one program would contradict the new text. */
const texts = [
  { name: 'SUMMARY', view: ({ title }: CalendarEvent) => title, others: [] },
  {
    name: 'DESCRIPTION',
    view: ({ description }: CalendarEvent) => description ?? '',
    others: ['X-ALT-DESC'],
  },
  {
    name: 'LOCATION',
    view: ({ location }: CalendarEvent) => location ?? '',
    others: ['GEO', 'X-APPLE-STRUCTURED-LOCATION'],
  },
] as const;

function editTexts(edit: Edit, current: CalendarEvent | null): boolean {
  const { block, record } = edit;
  const changed = texts.filter(({ view }) => isNews(edit, current, view));
  for (const { name, view, others } of changed) {
    const text = view(record);
    block.setLines(name, text === '' ? [] : [`${name}:${escapeIcsText(text)}`]);
    for (const other of others) block.setLines(other, []);
  }
  return changed.length > 0;
}

/** Servers and guests tell by it which version is the latest, and whether they have to be asked again. */
function stamp(block: IcsBlock, instant: number, isRescheduled: boolean): void {
  const now = `${formatIcsDateTime(DateTime.fromInstant(instant))}Z`;
  block.setLines('DTSTAMP', [`DTSTAMP:${now}`]);
  if (block.linesOf('LAST-MODIFIED').length > 0) block.setLines('LAST-MODIFIED', [`LAST-MODIFIED:${now}`]);
  if (!isRescheduled) return;
  const sequence = parseInteger(valueAfterParameters(block.linesOf('SEQUENCE')[0] ?? '')) ?? 0;
  block.setLines('SEQUENCE', [`SEQUENCE:${sequence + 1}`]);
}
