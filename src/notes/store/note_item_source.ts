import type { Changes } from '../../base/record/record_fields.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { ItemSource, OtherItem } from '../../events/range/item_source.ts';
import { notePreviewText } from '../list/note_preview.ts';
import type { Note, NoteFields } from './note.ts';
import type { NoteManager } from './note_manager.ts';

const idPrefix = 'note_';

interface NoteItemActions {
  /** Opens a note; for a locked one, asks for a proof. */
  open(noteId: string): unknown;
  /** Changes a note. Tells the user when that fails. */
  change(noteId: string, fields: Changes<NoteFields>): Promise<unknown>;
}

/** Notes that have a day, as the calendar shows them. */
export class NoteItemSource implements ItemSource {
  private readonly items = new WeakMap<Note, CalendarEvent>();

  constructor(
    private readonly notes: NoteManager,
    private readonly actions: NoteItemActions,
  ) {}

  itemsBetween(firstDay: DateTime, lastDay: DateTime): readonly CalendarEvent[] {
    return this.notes.notes.flatMap(note => {
      const { date } = note;
      return date && !date.isBefore(firstDay) && !date.isAfter(lastDay) ? this.itemOf(note, date) : [];
    });
  }

  otherItem(id: string): OtherItem | null {
    if (!id.startsWith(idPrefix)) return null;
    const note = noteOfItem(this.notes, id);
    const date = note?.date;
    return {
      item: note && date ? this.itemOf(note, date) : null,
      goneText: '找不到便签',
      ...(note && {
        tag: note.tag.trim(),
        lockedText: note.isLock ? '在便签中解锁后查看' : undefined,
        open: () => this.actions.open(note.id),
        edit: async () => {
          this.actions.open(note.id);
          return false;
        },
        setDate: ({ year, month, day }) => this.actions.change(note.id, { year, month, day }),
        delete: () => this.notes.deleteNote(note.id),
      }),
    };
  }

  private itemOf(note: Note, start: DateTime): CalendarEvent {
    const item =
      this.items.get(note) ??
      new CalendarEvent({
        id: `${idPrefix}${note.id}`,
        title: note.title || '便签',
        // The text of a locked note is for its own page alone.
        description: note.isLock ? null : notePreviewText(note),
        allDay: true,
        start,
        categoryId: 'default_category_note',
        color: note.colorValue || null,
      });
    this.items.set(note, item);
    return item;
  }
}

/** Finds a note by its id on the calendar. */
export function noteOfItem(notes: NoteManager, itemId: string): Note | null {
  return itemId.startsWith(idPrefix) ? notes.getNoteById(itemId.slice(idPrefix.length)) : null;
}
