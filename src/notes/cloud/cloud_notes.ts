import { isJsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import { type CloudKind, NotYetError, type PulledEdit, type PulledRow } from '../../cloud/cloud_kind.ts';
import { isEarlierCopy, mergeFields } from '../../cloud/pull/apply_rows.ts';
import type { SyncQueueManager } from '../../cloud/queue/sync_queue_manager.ts';
import type { SyncedKind } from '../../cloud/synced_kind.ts';
import { unknownFieldsOf, withUnknownFields } from '../../events/cloud/unknown_fields.ts';
import type { EntityGroupStore } from '../../groups/store/entity_group_store.ts';
import { Note } from '../store/note.ts';
import type { NoteEdit } from '../store/note_edit.ts';
import { noteFieldsFromCloud, noteToJson } from '../store/note_forms.ts';
import type { NoteManager } from '../store/note_manager.ts';
import { noteTitleAfterEdit } from '../store/note_title.ts';
import { holdsAll, mergeNoteText } from './merge_note.ts';

interface CloudNoteNeeds {
  readonly notes: NoteManager;
  readonly groups: EntityGroupStore;
  readonly synced: SyncedKind<Note>;
  readonly queue: Pick<SyncQueueManager, 'isWaiting' | 'queue'>;
  /** The id of this device at the service; empty until it is known. */
  deviceId(): string;
  /** Tells the user that another device has written the same line anew, and that its text is a note of its own now. */
  tellOfOther(title: string): void;
}

/** The fields of the cloud that this version knows, also by the names that earlier versions gave them. */
const known = { ...noteToJson(new Note({})), color: 0, create_time: 0, update_time: 0, device_id: '' };

export function cloudNotes(needs: CloudNoteNeeds): CloudKind<Note> {
  const { notes, groups, synced, queue, deviceId } = needs;
  /** Notes as this device itself has sent them: their text is the beginning of what is here now. */
  const ownVersions = new WeakSet<Note>();
  const kind: CloudKind<Note> = {
    entityType: 'note',
    label: '便签',
    after: ['noteGroup'],
    together: [['year', 'month', 'day']],
    // Whoever deletes a group or renames a tag has not looked at the notes in it.
    byProducts: ['group_uuid', 'group_dirty', 'tag'],
    toPushItem(note) {
      const { groupsSupported: withGroup } = groups;
      // The note's group may have been deleted meanwhile.
      const placed = note.groupDirty
        ? note.copyWith({ groupUuid: groups.nearestLiveGroup(note.groupUuid) })
        : note;
      // Devices number their notes alike: without its own id, the same text from two devices would be taken for one
      // note.
      const data = { ...noteToJson(placed, { withGroup }), device_id: deviceId() };
      return {
        clientId: note.id,
        data: withUnknownFields(data, note.unknownCloudFields),
        ...(withGroup && note.groupDirty && { changedFields: ['groupUuid'] }),
      };
    },
    withRemoteId: (note, remoteId) => note.copyWith({ remoteId }),
    asChanged: (note, previous) =>
      note.copyWith({ syncStatus: 'pending', groupDirty: note.groupUuid !== previous?.groupUuid }),
    withAnswer(note, answer) {
      const { note_group_schema_version: version, note_group_membership_mode: mode } = answer;
      if (version !== 2 || mode !== 'note') return note;
      const bindings = Array.isArray(answer.note_group_bindings) ? answer.note_group_bindings : [];
      const binding = bindings.find(({ id }) => String(id) === note.remoteId);
      if (!binding) throw new Error('便签归属确认未完整返回，请重试同步');
      const groupUuid = textForm(binding.groupUuid) ?? '';
      const isThere = !note.groupDirty || groupUuid === groups.nearestLiveGroup(note.groupUuid);
      return isThere ? note.copyWith({ groupUuid, groupDirty: false }) : note;
    },
    fromRow({ id, data }, present) {
      if (!isJsonObject(data)) throw new Error(`便签 remoteId=${id} 的数据为空或格式无效`);
      const fields = noteFieldsFromCloud(data);
      const note = (present ?? new Note({ colorValue: 0 })).copyWith({
        ...fields,
        remoteId: id,
        createdAt: isSameSecond(fields.createdAt?.instant, present?.createdAt.instant)
          ? undefined
          : fields.createdAt,
        groupUuid: present?.groupDirty ? undefined : fields.groupUuid,
        isUnreadable: false,
        unknownCloudFields: unknownFieldsOf(data, known),
      });
      if (data.device_id && data.device_id === deviceId()) ownVersions.add(note);
      return note;
    },
    change: work =>
      notes.applyPulledNotes((edit, idsWithDrafts) =>
        work(pulledNotes({ notes, ownVersions, idsWithDrafts }, edit)),
      ),
    merge(versions, edit) {
      const { mine, theirs } = versions;
      const isOnlyMoved = mine.syncStatus === 'synced';
      if (!theirs) return isOnlyMoved ? null : mine;
      // An id of the service tells when it got the note. No copy there holds what was written here later.
      const isWrittenSince = mine.updatedAt.instant > Number(theirs.remoteId);
      const isOlder = isOnlyMoved || (isEarlierCopy(mine, theirs, mine.remoteId) && !isWrittenSince);
      const previous = versions.previous ?? (isOlder ? mine : null);
      const { content, isApart } = mergeNoteText({ mine, theirs, previous }, ownVersions.has(theirs));
      if (isApart) keepText(theirs, mine, edit);
      const { groupUuid, groupDirty } = mine.groupDirty ? mine : theirs;
      const { syncStatus } = mine;
      const { unknownCloudFields } = theirs;
      const merged = mergeFields(kind, synced, { mine, theirs, previous });
      // As a rule a title is the beginning of its text, but somebody may have changed it alone.
      const isTextOfOne = [mine, theirs].some(note => note.content === previous?.content);
      const { title } = merged;
      const { plainText } = merged.copyWith({ content });
      // Where nobody knows what was changed here, the note stays locked if either side has locked it.
      const isLock = merged.isLock || (!previous && theirs.isLock);
      return merged.copyWith({
        title: isTextOfOne ? title : noteTitleAfterEdit({ title, plainText: mine.plainText }, plainText),
        content,
        isLock,
        groupUuid,
        groupDirty,
        syncStatus,
        unknownCloudFields,
      });
    },
    outlives: (theirs, previous) => !ownVersions.has(theirs) && !holdsAll(previous, theirs),
    async afterPull() {
      // Notes went without their group while nobody knew whether the service keeps groups.
      const moved = notes.notes.filter(({ id, groupDirty }) => groupDirty && !queue.isWaiting('note', id));
      if (!groups.groupsSupported || moved.length === 0) return;
      await queue.queue(
        moved.map(record => ({
          kind: 'note',
          operation: 'update',
          id: record.id,
          record,
          previous: record.copyWith({ groupDirty: false }),
        })),
      );
    },
  };
  return kind;

  /** Makes the other device's text a note of its own: it must not disappear because both have written the same line. */
  function keepText(theirs: Note, mine: Note, edit: PulledEdit<Note>): void {
    // A pull that was cut off may have done so already.
    if (notes.notes.some(({ content }) => content === theirs.content)) return;
    const isLock = theirs.isLock || mine.isLock;
    const title = `${theirs.title}（另一份）`;
    edit.put(theirs.copyWith({ id: '', remoteId: '', title, syncStatus: 'pending', isLock }), null, true);
    needs.tellOfOther(title);
  }
}

interface PulledNoteNeeds {
  readonly notes: NoteManager;
  readonly ownVersions: Pick<WeakSet<Note>, 'has'>;
  readonly idsWithDrafts: ReadonlySet<string>;
}

function pulledNotes(
  { notes, ownVersions, idsWithDrafts }: PulledNoteNeeds,
  edit: NoteEdit,
): PulledEdit<Note> {
  const { editors } = notes;
  /** Whether words of this note are yet to be stored: they would replace what has come. */
  const isBeingWritten = (id: string) => editors.isEditing(id) || idsWithDrafts.has(id);
  const wait = (id: string) => {
    editors.outdated.add(id);
    throw new NotYetError();
  };
  return {
    find(row) {
      const copy = edit.getNote(row.clientId);
      const note =
        edit.getNote(notes.findByRemoteId(row.id)?.id ?? '') ?? (copy && isCopyOf(copy, row) ? copy : null);
      if (note) editors.outdated.delete(note.id);
      return note;
    },
    put(note, present, isUnsent) {
      // A request from here has arrived after a later one, so what is here is sent once more.
      if (present && !isUnsent && ownVersions.has(note) && present.updatedAt.isAfter(note.updatedAt)) {
        edit.saveNote(present.id, current => current.copyWith({}), { touch: false });
        return;
      }
      if (present && note.isLock && !present.isLock) editors.lock(present.id);
      if (present && note.content !== present.content && isBeingWritten(present.id)) {
        const { title, content } = present;
        // Changes made here stay as they are: they are compared with the row when it is read again.
        const shown = isUnsent
          ? present.copyWith({ isLock: present.isLock || note.isLock })
          : note.copyWith({ title, content });
        edit.createNote(shown, { sync: false, touch: false });
        wait(present.id);
      }
      // The note gets a new id, not that of a deleted one: nobody writes drafts for that any more.
      const stored = present ? note : note.copyWith({ id: '' });
      edit.createNote(stored, { sync: !present && isUnsent, touch: false });
    },
    remove(_, present) {
      if (!present) return;
      // Nobody loses a note that they are reading or writing.
      if (isBeingWritten(present.id) || editors.isSeen(present.id)) wait(present.id);
      edit.deleteNote(present.id, { sync: false });
    },
  };
}

/**
 * Whether the row is this note, which was never sent from here. That happens only in a copied data folder: elsewhere
 * each device numbers its notes by itself, and the times differ.
 */
function isCopyOf({ remoteId, createdAt }: Note, { data }: PulledRow): boolean {
  if (remoteId !== '' || !isJsonObject(data)) return false;
  return noteFieldsFromCloud(data).createdAt?.instant === createdAt.instant;
}

/** Whether both times are the same but for the milliseconds, which not all services keep. */
function isSameSecond(theirs = 0, mine = 0): boolean {
  return theirs % 1000 === 0 && theirs === mine - (mine % 1000);
}
