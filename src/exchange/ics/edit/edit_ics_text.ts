import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { noLink, replacedDate } from '../../../events/series/detached_exceptions.ts';
import { overTheirs, partThere, withTheirDays } from '../../../events/series/over_theirs.ts';
import { isRescheduled } from '../../../events/series/schedule_changes.ts';
import { IcsEvent } from '../read/ics_event.ts';
import { refuseUnheldRepeat } from './edit_repeat.ts';
import { isAmong } from './edit_times.ts';
import { EventFile, type EventName, nameInFile } from './event_file.ts';
import { type IcsChange, isSame } from './field_changes.ts';
import type { IcsBlock } from './ics_block.ts';
import { IcsEditError } from './ics_edit_error.ts';
import { stamp, textsInFile, writeEvent } from './write_event.ts';

/**
 * The file with what the user has changed, over what others have made of it since. All other lines stay as they are. A day
 * of a series that has no part of its own gets one. Null where the file does not have the event, or not any more.
 */
export function editIcsText(text: string, change: IcsChange): string | null {
  const file = new EventFile(text);
  const { record, series = null } = change;
  const name = series ? file.nameNow(record, series) : nameInFile(record);
  const own = (name && file.find(name)) ?? file.find(nameInFile(record));
  if (own) {
    if (new IcsEvent(own).isCancelled) return null;
    return editEvent(file, own, change) ? file.toString() : text;
  }
  if (!name || file.eventsOf(name.uid).length === 0 || file.isLeftOut(name)) return null;
  const day = name.recurrenceId === '' ? null : file.addDay(name);
  if (!day) {
    throw new IcsEditError('暂不支持直接修改 CalDAV 循环例外资源，请在原日历服务中编辑该事件');
  }
  // What was changed alone here is no usual day any more.
  const previous = file.hasTurn(name.uid) ? null : change.previous;
  const isChanged = editEvent(file, day, { ...change, previous });
  return isChanged || series ? file.toString() : text;
}

/**
 * A file of its own for a day or a later part of a series: with its guests, links and notes, and with what others have
 * changed since. `previous` is what it was there. Null where there is no such part any more.
 */
export function copyIcsText(
  text: string,
  change: IcsChange & { readonly previous: CalendarEvent },
): string | null {
  const { previous, record, series, instant } = change;
  const file = new EventFile(text);
  const block = file.find(nameInFile(previous));
  const whole = block && file.read(block);
  const theirs = whole && series ? partThere(whole, previous, series) : whole;
  if (!block || !theirs) return null;
  const wanted = overTheirs(change, theirs);
  file.remove(event => event !== block);
  block.setLines('UID', [`UID:${nameInFile(record).uid}`]);
  for (const name of ['RECURRENCE-ID', 'RDATE', 'EXDATE', 'SEQUENCE', 'CREATED']) block.setLines(name, []);
  writeEvent({ file, block, theirs: file.read(block), wanted: wanted.copyWith(noLink), instant });
  return file.toString();
}

/** An event as its file has it by now. */
export function readFromFile(text: string, event: CalendarEvent): CalendarEvent | null {
  const file = new EventFile(text);
  const block = file.find(nameInFile(event));
  return block && file.read(block);
}

/**
 * Whether a file says something of an event that the user would miss: neither that guests have answered, nor that a day was
 * cancelled.
 */
export function hasNewsFor(text: string, seen: CalendarEvent): boolean {
  const file = new EventFile(text);
  const block = file.find(nameInFile(seen));
  const theirs = block && file.read(block);
  if (!theirs) return false;
  const changed = file.changedDays(block).filter(one => !new IcsEvent(one.block).isCancelled);
  const isSeen = changed.every(({ day }) => isAmong([day], seen.exDates ?? []));
  const hasSameTexts = textsInFile.every(({ view }) => isSame(theirs, seen, view));
  return !isSeen || !hasSameTexts || isRescheduled(theirs, withTheirDays(seen, theirs));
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
function editEvent(file: EventFile, block: IcsBlock, change: IcsChange): boolean {
  const { record, instant } = change;
  if (record.recurrenceId !== '') refuseUnheldRepeat(record);
  const theirs = file.read(block);
  const wanted = theirs ? overTheirs(change, theirs) : record;
  return writeEvent({ file, block, theirs: theirs ?? change.previous, wanted, instant });
}
