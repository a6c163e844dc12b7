import { parseInteger } from '../../../base/text/stored_values.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { valueAfterParameters } from '../../../calendar_core/ics/properties.ts';
import { escapeIcsText, formatIcsDateTime } from '../../../calendar_core/ics/values.ts';
import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { editAlarms, hasSameAlarms } from './edit_alarms.ts';
import { editTimes, hasSameDaysLeft, hasSameRule, hasSameStartAndEnd } from './edit_times.ts';
import { type ComponentEdit, isSame } from './field_changes.ts';
import type { IcsBlock } from './ics_block.ts';

/** Writes into a component what it does not say yet. False when it says it all. */
export function writeEvent(edit: ComponentEdit): boolean {
  const { block, wanted, theirs, instant } = edit;
  const isText = editTexts(edit);
  const isAlarm = !wanted.hasLocalReminderOverride && editAlarms(block, theirs, wanted);
  const isTime = editTimes(edit);
  if (isText || isAlarm || isTime) stamp(block, instant, isTime);
  return isText || isAlarm || isTime;
}

/**
 * The texts of an event, by the names that they have in a file. `others` say the same in the words of one program, and
 * would contradict the new text.
 */
export const textsInFile = [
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

type Comparison = (one: CalendarEvent, other: CalendarEvent) => boolean;

/** Whether a file would say the same of both, part by part, but for the days that they leave out. */
export const partsInFile: readonly Comparison[] = [
  ...textsInFile.map(
    ({ view }): Comparison =>
      (one, other) =>
        isSame(one, other, view),
  ),
  hasSameRule,
  hasSameStartAndEnd,
  (one, other) => one.hasLocalReminderOverride || other.hasLocalReminderOverride || hasSameAlarms(one, other),
];

export function isSameInFile(one: CalendarEvent, other: CalendarEvent): boolean {
  return hasSameDaysLeft(one, other) && partsInFile.every(isSamePart => isSamePart(one, other));
}

function editTexts({ block, theirs, wanted }: ComponentEdit): boolean {
  const changed = textsInFile.filter(({ view }) => !isSame(theirs, wanted, view));
  for (const { name, view, others } of changed) {
    const text = view(wanted);
    block.setLines(name, text === '' ? [] : [`${name}:${escapeIcsText(text)}`]);
    for (const other of others) block.setLines(other, []);
  }
  return changed.length > 0;
}

/**
 * Marks a new version of an event. Servers and guests tell by it which one is the latest, and whether they have to be
 * asked again.
 */
export function stamp(block: IcsBlock, instant: number, isRescheduled: boolean): void {
  const now = `${formatIcsDateTime(DateTime.fromInstant(instant))}Z`;
  block.setLines('DTSTAMP', [`DTSTAMP:${now}`]);
  if (block.linesOf('LAST-MODIFIED').length > 0) block.setLines('LAST-MODIFIED', [`LAST-MODIFIED:${now}`]);
  if (!isRescheduled) return;
  const sequence = parseInteger(valueAfterParameters(block.linesOf('SEQUENCE')[0] ?? '')) ?? 0;
  block.setLines('SEQUENCE', [`SEQUENCE:${sequence + 1}`]);
}
