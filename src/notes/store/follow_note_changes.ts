import type { RecordChange } from '../../app_state/effects.ts';
import type { UsageEvents } from '../../app_state/usage_events.ts';
import type { DaySpan } from '../../storage/day_changes.ts';
import { changesToTell } from '../../storage/item_edit.ts';
import type { NoteChange } from './note_edit.ts';

/**
 * The changes that are sent at once: new notes that are not empty, and deletions. A note that is being written is sent
 * when the user pauses.
 */
export function notesToTell(changes: readonly NoteChange[]): readonly RecordChange[] {
  return changesToTell(
    'note',
    // The text is looked at last: for thousands of notes from the cloud, nobody needs it yet.
    changes.filter(({ before, after, sync }) => sync && (!after || (!before && after.plainText))),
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
