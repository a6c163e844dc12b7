import type { DayStore } from '../../app_state/data_store.ts';
import type { ChangeEffects } from '../../app_state/effects.ts';
import { ServiceKey } from '../../app_state/services.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { UsageEvents } from '../../app_state/usage_events.ts';
import { inTurns } from '../../base/async/in_turns.ts';
import { RevisionCounter, ValueNotifier } from '../../base/change/change_notifier.ts';
import { KeywordMatcher } from '../../base/text/keyword_matcher.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { ChangeOptions } from '../../events/store/event_edit.ts';
import type { Device } from '../../platform/device.ts';
import type { DayChanges } from '../../storage/day_changes.ts';
import { deletedIds, savedItems } from '../../storage/item_edit.ts';
import { ItemIndex } from '../../storage/item_index.ts';
import { type RecordKind, RecordStore } from '../../storage/record_store.ts';
import { daysOf, notesToTell, recordUsage } from './follow_note_changes.ts';
import type { Note } from './note.ts';
import { NoteDrafts } from './note_drafts.ts';
import { NoteEdit } from './note_edit.ts';
import { NoteStore } from './note_store.ts';
import { NoteUploads } from './note_uploads.ts';
import { OpenNoteEditors } from './open_note_editors.ts';
import { sortNotes } from './sort_notes.ts';

interface NoteManagerNeeds {
  readonly device: Pick<Device, 'databases' | 'files' | 'clock' | 'isDemo'>;
  readonly settings: Pick<AppSettings, 'noteSortMode'>;
  /** The days of the calendar, which shows the notes that have one. */
  readonly days: DayChanges;
  readonly effects: ChangeEffects;
  readonly usage: UsageEvents;
}

interface SaveOptions extends ChangeOptions {
  /** Whether the user has written in the note. */
  readonly userEdit?: boolean;
}

/**
 * All notes of the user. Changes run one after the other, each on the notes as they are stored then. Memory follows once
 * the database has them: a change that cannot be stored fails and changes nothing.
 */
export class NoteManager extends ItemIndex<Note> implements DayStore {
  readonly label = 'NoteManager';
  readonly contents = { 'notes.db': '便签' };
  /** Rises with every change. */
  readonly revision = new RevisionCounter();
  /** The last tag that got another name, or none. */
  readonly renamedTag = new ValueNotifier({ tag: '', newTag: '' });
  readonly editors = new OpenNoteEditors();
  readonly drafts: NoteDrafts;

  private readonly database: NoteStore;
  protected readonly store: RecordStore<NoteEdit>;
  private readonly uploads: NoteUploads;
  private sorted: { readonly mode: string; readonly notes: readonly Note[] } | null = null;

  constructor(private readonly needs: NoteManagerNeeds) {
    super();
    const { device } = needs;
    this.drafts = new NoteDrafts(device);
    this.database = new NoteStore(device.databases);
    this.store = new RecordStore(this.kind(), needs);
    this.uploads = new NoteUploads(device.clock, previous => this.upload(previous));
  }

  /** All notes in the order that the user has chosen; the same list until something changes. */
  get notes(): readonly Note[] {
    const mode = this.needs.settings.noteSortMode;
    if (this.sorted?.mode !== mode) this.sorted = { mode, notes: sortNotes(this.items, mode) };
    return this.sorted.notes;
  }

  /** How many notes have each tag, the most frequent first. */
  get tagCounts(): ReadonlyMap<string, number> {
    const counts = new Map<string, number>();
    for (const { tag } of this.items) if (tag) counts.set(tag, (counts.get(tag) ?? 0) + 1);
    return new Map([...counts].sort(([, a], [, b]) => b - a));
  }

  getNoteById(id: string): Note | null {
    return this.stored(id) ?? null;
  }

  /** The notes in which the words are found. Of a locked note only title and tag are searched. */
  searchNotes(query: string, among = this.notes): readonly Note[] {
    const matcher = new KeywordMatcher(query);
    return among.filter(note => {
      const { title, tag, isLock } = note;
      return matcher.matches(title) || matcher.matches(tag) || (!isLock && matcher.matches(note.plainText));
    });
  }

  async loadDays(firstDay: DateTime, lastDay: DateTime): Promise<void> {
    const days = await this.readDays(this.database, firstDay, lastDay);
    if (days.length > 0) this.needs.days.report(days);
  }

  /** Stores all that waits, also what is still being written. */
  override async finishWrites(): Promise<void> {
    await this.editors.flush().catch(error => console.error('[NoteManager]', error));
    await super.finishWrites();
    await this.uploads.flush();
  }

  /** Stores a new note, and gives it with its id. */
  createNote(note: Note, options?: ChangeOptions): Promise<Note> {
    return this.change(edit => edit.createNote(note, options));
  }

  /**
   * Changes a note, and gives it as it is now stored. Fails when there is none to change: what was written must not
   * seem saved.
   */
  async saveNote(
    id: string,
    change: (note: Note) => Note,
    { userEdit = false, ...options }: SaveOptions = {},
  ): Promise<Note> {
    const saved = await this.change(edit => edit.saveNote(id, change, options));
    if (!saved) throw new Error('便签未能保存到本机，记录可能已被删除，请保留草稿后重试');
    if (userEdit && !this.needs.device.isDemo) {
      const counted = { feature_schema: 'features_v1', feature: 'note', trigger: 'user', result: 'success' };
      this.needs.usage.record('update_note', counted);
    }
    return saved;
  }

  deleteNote(id: string, options?: ChangeOptions): Promise<void> {
    return this.change(edit => edit.deleteNote(id, options));
  }

  /** Renames a tag; an empty new name takes it from its notes. */
  async renameTag(tag: string, newTag: string): Promise<void> {
    await this.change(edit => {
      for (const note of this.notes) {
        if (note.tag === tag) edit.saveNote(note.id, current => current.copyWith({ tag: newTag }));
      }
    });
    this.renamedTag.value = { tag, newTag };
  }

  /** Removes the notes that leave with an account. */
  deleteSyncedNotes(goes: (note: Note) => boolean): Promise<void> {
    return this.change(edit => {
      const leaving = this.items.filter(goes);
      for (const { id } of leaving) edit.deleteNote(id, { sync: false });
      this.editors.outdated.clear();
      console.info(`NoteManager: 已删除 ${leaving.length} 条已同步笔记`);
    });
  }

  /** Stores what comes from the cloud. By then the queue knows all that was written here, and what it was before. */
  async applyPulledNotes(work: (edit: NoteEdit, idsWithDrafts: ReadonlySet<string>) => void): Promise<void> {
    // Read before the change begins: what the user does meanwhile would wait, and meet texts that nobody has seen.
    const idsWithDrafts = await this.drafts.noteIdsWithDrafts(0);
    await this.change(async edit => {
      await this.uploads.flush();
      work(edit, idsWithDrafts);
    });
  }

  /** Stores that the cloud has `sent`. What was changed since stays unsent. */
  acknowledgeUpload(sent: Note, answered: Note): Promise<void> {
    const { remoteId, groupUuid, groupDirty } = answered;
    const synced = { remoteId, syncStatus: 'synced', syncError: '', groupDirty: false } as const;
    return this.change(edit => {
      edit.acknowledge(sent.id, note => {
        // The user does not want this note to be sent.
        if (note === answered) return note.copyWith(synced);
        const isPlaced = note.groupUuid === sent.groupUuid;
        const changes = note === sent ? synced : { remoteId };
        return note.copyWith({
          ...changes,
          ...(isPlaced ? { groupUuid, groupDirty } : { groupDirty: true }),
        });
      });
      this.uploads.noteSent(sent.copyWith(synced));
    });
  }

  /** Makes changes that belong together: all are stored or none. The work must not wait for another change. */
  change<T>(work: (edit: NoteEdit) => T | Promise<T>): Promise<T> {
    return this.store.change(work);
  }

  /** Works out the texts of all notes: the first search would otherwise wait for thousands of them. */
  prepareSearch(): Promise<void> {
    return inTurns(this.items, note => void note.plainText);
  }

  /** Called after another order was chosen. */
  onSortModeChanged(): void {
    this.revision.increment();
  }

  protected override updateIndex(id: string, note: Note | null): void {
    super.updateIndex(id, note);
    this.sorted = null;
  }

  private kind(): RecordKind<NoteEdit> {
    const { device, usage } = this.needs;
    const { database } = this;
    return {
      kind: 'note',
      label: this.label,
      untold: database.untold,
      read: () => this.read(),
      newEdit: () => new NoteEdit(this.stored, () => database.newId(), device.clock.instant),
      changesToTell: ({ changes }) => notesToTell(changes),
      write: ({ changes }, statements) =>
        database.write(savedItems(changes), deletedIds(changes), statements),
      show: ({ changes }) => {
        this.updateItems(changes);
        this.revision.increment();
      },
      takeBack: (edit, change) => edit.takeBack(change),
      followers: [
        ['便签等待下次同步', ({ changes }) => this.uploads.follow(changes)],
        ['便签的草稿没有删除', ({ changes }) => this.removeDrafts(deletedIds(changes))],
      ],
      changedDays: ({ changes }) => daysOf(changes),
      isOnWidgets: ({ changes }) => daysOf(changes).length > 0,
      count: ({ changes }) => recordUsage(usage, changes),
    };
  }

  private async read(): Promise<void> {
    this.needs.days.report(await this.readAll(this.database));
    this.revision.increment();
  }

  private async removeDrafts(noteIds: readonly string[]): Promise<void> {
    for (const id of noteIds) this.editors.undoSteps.delete(id);
    if (noteIds.length > 0) await this.drafts.removeOf(noteIds);
  }

  private async upload(previous: Note): Promise<void> {
    const { id } = previous;
    const record = this.stored(id);
    if (record) await this.needs.effects.queue([{ kind: 'note', operation: 'update', id, record, previous }]);
  }
}

export const noteManagerKey = new ServiceKey<NoteManager>('noteManager');
