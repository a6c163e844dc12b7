import { formerFields } from '../../base/record/record_fields.ts';
import type { ChangeOptions } from '../../events/store/event_edit.ts';
import { type ItemChange, ItemEdit } from '../../storage/item_edit.ts';
import { type Note, noteTime } from './note.ts';

export type NoteChange = ItemChange<Note>;

/** Collects changes that belong together, on top of what is stored. */
export class NoteEdit extends ItemEdit<Note> {
  constructor(
    stored: (id: string) => Note | undefined,
    private readonly newId: () => string,
    private readonly now: number,
  ) {
    super(stored);
  }

  /** The note with the changes made so far. */
  getNote(id: string): Note | null {
    return this.current(id) ?? null;
  }

  /** Adds a note, and gives it as it will be stored, with its id. */
  createNote(note: Note, { sync = true, touch = true }: ChangeOptions = {}): Note {
    const now = touch ? noteTime(this.now) : undefined;
    const created = note.copyWith({
      id: note.id || this.newId(),
      createdAt: now,
      updatedAt: now,
      ...(sync && note.groupUuid !== '' && { groupDirty: true }),
    });
    this.note(created.id, created, sync);
    return created;
  }

  /**
   * Changes the note as it is now. Null when it is gone or cannot be read. With `touch` off, a note that goes to
   * another group counts as otherwise unchanged.
   */
  saveNote(
    id: string,
    change: (note: Note) => Note,
    { sync = true, touch = true }: ChangeOptions = {},
  ): Note | null {
    const previous = this.current(id);
    if (!previous || previous.isUnreadable) return null;
    const changed = change(previous);
    if (changed === previous) return previous;
    const isMoved = changed.groupUuid !== previous.groupUuid;
    const saved = changed.copyWith({
      id,
      updatedAt: touch ? noteTime(this.now) : undefined,
      ...(sync && isMoved && { groupDirty: true }),
      ...(sync && (touch || !isMoved) && { syncStatus: 'pending' }),
    });
    this.note(id, saved, sync);
    return saved;
  }

  takeBack({ id, before, after }: NoteChange): void {
    if (!before) this.deleteNote(id);
    // The note gets a new id, since nobody writes drafts for that of a deleted one any more.
    else if (!after) this.createNote(before.copyWith({ id: '', remoteId: '' }), { touch: false });
    // The note gets its former time back, and with it its former place in the list.
    else this.saveNote(id, note => note.copyWith(formerFields(note, { before, after })), { touch: false });
  }

  deleteNote(id: string, { sync = true }: ChangeOptions = {}): void {
    if (this.current(id)) this.note(id, null, sync);
  }
}
