/*
 * Describes notes to the cloud synchronisation as one kind of record: how to list and find them,
 * which of them have to be sent or must wait, and how answers and incoming notes reach the store.
 * The members ask the note manager when they are called, so no copy of the notes is kept here. The
 * group store and the waiting queue entries only help to decide whether a note may go yet.
 */
import { entryKey } from '../../cloud/queue/sync_queue_entry.ts';
import type { SyncQueueManager } from '../../cloud/queue/sync_queue_manager.ts';
import type { SyncedKind } from '../../cloud/synced_kind.ts';
import type { EntityGroupStore } from '../../groups/store/entity_group_store.ts';
import { isGroupMissingInCloud } from '../../groups/store/synced_groups.ts';
import type { Note } from './note.ts';
import { noteFromJson, noteToMap } from './note_forms.ts';
import type { NoteManager } from './note_manager.ts';

export function syncedNotes(
  notes: NoteManager,
  groups: EntityGroupStore,
  queue: Pick<SyncQueueManager, 'waiting'>,
): SyncedKind<Note> {
  /** Whether there is nothing to send yet: a new note that was only opened, or emptied before it was sent. */
  const isNothing = (note: Note) =>
    note.remoteId === '' &&
    note.plainText === '' &&
    !queue.waiting.some(
      ({ entityType, entityId, firstCreate }) => entityType === 'note' && entityId === note.id && firstCreate,
    );
  return {
    entityType: 'note',
    priority: 36,
    get isLoaded() {
      return notes.isLoaded;
    },
    records: () => notes.notes,
    find: id => notes.getNoteById(id),
    idOf: ({ id }) => id,
    remoteIdOf: ({ remoteId }) => remoteId.trim(),
    // A note that is itself synced still counts as unsent while its group is dirty.
    isUnsent: note =>
      (note.syncStatus !== 'synced' || note.groupDirty) && !note.isUnreadable && !isNothing(note),
    // Asks for more than the helper it calls: a new note with a title but no text is held back
    // from sending, yet is not nothing here.
    isNothing: note => isNothing(note) && note.title === '',
    titleOf: ({ title }) => title,
    toPayload: noteToMap,
    fromPayload: noteFromJson,
    placesOf: ({ groupUuid }) => [entryKey('noteGroup', `group:${groupUuid}`)],
    isWaitingForParent(note) {
      const { id, groupDirty, groupUuid, syncStatus } = note;
      const isOnlyMoved = groupDirty && syncStatus === 'synced';
      return (
        (groupDirty && isGroupMissingInCloud(groups, groupUuid)) ||
        (isOnlyMoved && !groups.groupsSupported) ||
        // The user has yet to see what another device has written in the note.
        notes.editors.outdated.has(id) ||
        isNothing(note)
      );
    },
    acknowledge: (sent, answered) => notes.acknowledgeUpload(sent, answered),
    // The editors are flushed first, so that the clean-up and the returned ids take in what was
    // still being typed.
    async saveDrafts() {
      await notes.editors.flush();
      const { cleanUpDrafts } = await import('./clean_up_drafts.ts');
      await cleanUpDrafts(notes.drafts, notes.notes);
      return notes.drafts.noteIdsWithDrafts(0);
    },
    takeOff: goes => notes.deleteSyncedNotes(goes),
    takeIn(own) {
      notes.drafts.expectAgain(own);
      return notes.change(edit => {
        for (const note of own) edit.createNote(note, { sync: false, touch: false });
      });
    },
  };
}
