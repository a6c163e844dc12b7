import { textHash } from '../../base/text/text_hash.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';

/** What a file said of an event when a calendar took it in. */
export interface FileNote {
  /** A short sum of each part. Earlier versions of the app have one sum for all of them. */
  readonly content: string;
  /** When the event was changed in the file, in milliseconds since 1970; 0 where the file does not say. */
  readonly changedAt: number;
}

export const fileParts = ['title', 'description', 'location', 'times', 'recurrence'] as const;
/**
 * A part of an event that a file may say anew without touching the others. Calendar, colour and reminders are the
 * user's own.
 */
export type FilePart = (typeof fileParts)[number];
export type PartSums = Readonly<Record<FilePart, string>>;

export function sumsOf(event: CalendarEvent): PartSums {
  const { title, description, location, allDay, start, end, startTimezone, recurrence } = event;
  const sumOf = (value: unknown) => textHash(JSON.stringify(value ?? null)).toString(36);
  return {
    title: sumOf(title.trim()),
    description: sumOf(description?.trim() || null),
    location: sumOf(location?.trim() || null),
    times: sumOf([start?.toIso(), end?.toIso(), allDay, startTimezone]),
    recurrence: sumOf(recurrence?.toJson()),
  };
}

export function fileNoteOf(event: CalendarEvent): FileNote {
  const sums = sumsOf(event);
  return { content: fileParts.map(part => sums[part]).join(' '), changedAt: event.updatedAt?.instant ?? 0 };
}

/** The note as a text that goes along with the event, to all devices of its user. */
export function markOfNote({ content, changedAt }: FileNote): string {
  return `${content} ${changedAt}`;
}

export function noteOfMark(mark: string): FileNote | undefined {
  const at = mark.lastIndexOf(' ');
  return at > 0 ? { content: mark.slice(0, at), changedAt: Number(mark.slice(at + 1)) || 0 } : undefined;
}

/**
 * What the file said, part by part. The note of an earlier version of the app only tells whether something was changed
 * since.
 */
export function notedSums({ content }: FileNote, ...known: readonly CalendarEvent[]): PartSums | null {
  const sums = content.split(' ');
  if (sums.length === fileParts.length) {
    return Object.fromEntries(fileParts.map((part, at) => [part, sums[at] ?? ''])) as Record<
      FilePart,
      string
    >;
  }
  const same = known.find(event => wholeSumOf(event) === content);
  return same ? sumsOf(same) : null;
}

function wholeSumOf(event: CalendarEvent): string {
  const { title, description, location, allDay, start, end, startTimezone, recurrence } = event;
  const texts = [title, description, location].map(text => text?.trim() || null);
  const times = [start, end].map(time => time?.toIso());
  return String(textHash(JSON.stringify([...texts, ...times, allDay, startTimezone, recurrence?.toJson()])));
}
