import type { UsageEvents } from '../../app_state/usage_events.ts';
import type { DaySpan } from '../../storage/day_changes.ts';
import { type Note, noteTime } from './note.ts';
import type { NoteChange } from './note_edit.ts';

/** What the cloud knows leaves a row behind, until it has been told. */
export function deletionsToTell(deleted: readonly NoteChange[], now: number): readonly Note[] {
  return deleted.flatMap(({ before, sync }) =>
    before?.remoteId && sync
      ? before.copyWith({ isDeleted: true, updatedAt: noteTime(now), syncStatus: 'pending' })
      : [],
  );
}

/** The days on which the calendar showed one of the notes, or shows it now. */
export function daysOf(changes: readonly NoteChange[]): readonly DaySpan[] {
  return changes
    .flatMap(({ before, after }) => [before?.date, after?.date])
    .flatMap(date => (date ? { first: date.epochDay, last: date.epochDay } : []));
}

export function recordUsage(usage: UsageEvents, changes: readonly NoteChange[]): void {
  for (const { before, after, sync } of changes) {
    if (!sync || (before && after)) continue;
    if (!before) {
      usage.record('create_note');
      continue;
    }
    usage.record('delete_note');
    usage.record('client_action', {
      action: 'action_note_delete',
      has_remote_id: String(before.remoteId !== ''),
      has_tag: String(before.tag.trim() !== ''),
      has_content: String(before.plainText !== ''),
    });
  }
}
