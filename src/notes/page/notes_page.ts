import { areLoaded } from '../../app_state/data_store.ts';
import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { type AppSettings, appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { noUsageEvents, usageEventsKey } from '../../app_state/usage_events.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import type { Changes } from '../../base/record/record_fields.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { noteGroupsKey } from '../../groups/store/entity_group_store.ts';
import { tellNotStored } from '../../ui_common/feedback/stored_or_told.ts';
import { type SearchedPage, sayFound, searchedPagesKey } from '../../ui_common/pages/searched_page.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import type { NoteEditorState } from '../editor/note_editor.ts';
import { openNote } from '../editor/open_note_page.ts';
import { Note, type NoteFields } from '../store/note.ts';
import { noteManagerKey } from '../store/note_manager.ts';
import { createActionsKey } from './create_actions.ts';
import { countNotes, type NoteCounts } from './note_counts.ts';
import { filterNotesForView, type NoteViewFilter } from './note_filter.ts';

export interface NotesPageProps {
  readonly services: Services;
  /** Whether there is room for the list or a note, not for both. */
  readonly isSinglePane: boolean;
}

/** Which notes the user looks at, which one is open, and which ones are chosen to be organised together. */
export class NotesPageState extends ViewState<NotesPageProps> implements SearchedPage {
  /** Rises with each change, for whoever shows a part of the page outside it, such as in a sheet. */
  readonly changes = new RevisionCounter();
  /** Whether all notes are read. Until then nobody knows whether there are none. */
  isLoaded = this.notes.isLoaded;
  today: DateTime = this.clock.today;

  /** The note that is open; null for none. */
  selectedNoteId: string | null = null;
  /** Whether the open note takes the whole page. */
  editorExpanded = false;
  /** The editor of the open note, once it is drawn. */
  editor: NoteEditorState | null = null;

  viewFilter: NoteViewFilter = 'all';
  /** The chosen group: null for all, '' for the default one. */
  groupFilter: string | null = null;
  tagFilter: string | null = null;
  isSearchOpen = false;
  searchText = '';
  /** The words that are searched for; empty when there is no search. */
  keyword = '';

  /** What the list shows, in its order. */
  visibleNotes = this.listNotes();
  private listedRevision = this.revision;

  /** Whether several notes are being chosen. A press on a note then chooses it. */
  selectionMode = false;
  /** The chosen notes. Deleted ones are not among them. */
  selectedNoteIds: ReadonlySet<string> = new Set();

  private counted: NoteCounts | null = null;
  private isCreating = false;
  /** The note whose last words are being saved before it is closed. */
  private closingNoteId: string | null = null;

  override start(): void {
    const { services } = this.props;
    // Another device may have locked the open note meanwhile.
    this.leaveLockedNote();
    this.listen(this.notes.revision, () => this.notesChanged());
    this.listen(this.groups.revision, () => this.notesChanged());
    this.listen(services.get(tickerKey).days, () => this.notesChanged());
    this.listen(this.settings.settingsChanges, () => this.update());
    this.own(services.get(searchedPagesKey).show(this));
    const createActions = services.get(createActionsKey);
    createActions.note = () => void this.createNote();
    this.own(() => {
      createActions.note = null;
    });
    this.listen(this.notes.renamedTag, () => this.followTag());
    // The chosen tag may have been renamed in a note that was opened elsewhere.
    this.followTag();
    if (this.listedRevision !== this.revision) this.notesChanged();
    if (!this.isLoaded) void this.showLoaded();
  }

  override stop(): void {
    if (!this.isGone) this.leaveLockedNote();
  }

  /** Called when the window has become narrow or wide. */
  override propsChanged(): void {
    this.update();
  }

  /** The numbers in the navigation, worked out once for each change of the notes or the filter. */
  get counts(): NoteCounts {
    this.counted ??= countNotes(this.notes.notes, this, this.groups, this.clock.instant);
    return this.counted;
  }

  /** Creates a note in the chosen group and opens it. */
  async createNote(fields: Changes<NoteFields> = {}): Promise<void> {
    if (this.isCreating) return;
    this.isCreating = true;
    const groupUuid = this.keyword === '' ? (this.groupFilter ?? '') : '';
    const note = new Note({ colorValue: 0, groupUuid, groupDirty: groupUuid !== '', ...fields });
    try {
      const { id } = await this.notes.createNote(note);
      console.info(`✨ 创建新笔记: noteId=${id}`);
      this.showNote(id);
    } catch (error) {
      tellNotStored(this.props.services, error, '创建便签失败，请重试');
    } finally {
      this.isCreating = false;
    }
  }

  /** Opens a note, a locked one only for its owner. While notes are being chosen, chooses it instead. */
  async openNote(id: string): Promise<void> {
    if (this.selectionMode) this.toggleSelected(id);
    else if (id !== this.selectedNoteId) {
      await openNote(this.props.services, id, opened => this.showNote(opened));
    } else {
      // The note was pressed while it was being closed.
      this.closingNoteId = null;
    }
  }

  /** Shows a note without a question: the caller has seen to it that the user may read it. */
  showNote(id: string): void {
    this.update(() => {
      this.selectedNoteId = id;
    });
  }

  /** Closes the open note once what was written in it is safe. A second press meanwhile asks nothing again. */
  async closeNote(): Promise<void> {
    const { selectedNoteId, editor } = this;
    if (this.closingNoteId === selectedNoteId) return;
    this.closingNoteId = selectedNoteId;
    try {
      const mayClose = !editor || (await editor.mayClose());
      const isWanted = this.closingNoteId !== selectedNoteId || this.selectedNoteId !== selectedNoteId;
      if (mayClose && !isWanted) this.update(() => this.leaveNote());
    } finally {
      this.closingNoteId = null;
    }
  }

  toggleExpanded(): void {
    this.update(() => {
      this.editorExpanded = !this.editorExpanded;
    });
  }

  /** Narrows the list to a group: null for all notes, '' for the default one. Ends the search and all other filters. */
  selectGroup(uuid: string | null): void {
    const { groupFilter, viewFilter, tagFilter, keyword } = this;
    const isSame = groupFilter === uuid && viewFilter === 'all' && tagFilter === null && keyword === '';
    if (!isSame) this.leaveNote();
    this.selectedNoteIds = new Set();
    this.selectionMode = false;
    this.endSearch();
    this.narrow({ groupFilter: uuid, viewFilter: 'all', tagFilter: null });
  }

  /** Narrows the list to a view over all groups. */
  selectView(viewFilter: NoteViewFilter): void {
    this.selectGroup(null);
    this.leaveNote();
    this.narrow({ viewFilter });
  }

  /** Narrows the list to a tag, within the chosen group and view. A second press takes it back. */
  toggleTag(tag: string): void {
    this.selectedNoteId = null;
    this.endSearch();
    this.narrow({ tagFilter: this.tagFilter === tag ? null : tag });
  }

  /** Ends all filters but the view. */
  clearFilters(): void {
    this.endSearch();
    this.narrow({ groupFilter: null, tagFilter: null });
  }

  openSearch(): void {
    const usage = this.props.services.find(usageEventsKey) ?? noUsageEvents;
    usage.record('client_action', { action: 'action_search_open', module: 'note' });
    this.update(() => {
      this.isSearchOpen = true;
    });
  }

  /** Closes the search field. What was found stays listed. */
  closeSearch(): void {
    this.update(() => {
      this.isSearchOpen = false;
    });
  }

  cancelSearch(): void {
    this.endSearch();
    this.reload();
  }

  search(text: string): void {
    this.searchText = text;
    if (text.trim() === this.keyword) {
      this.update();
      return;
    }
    const former = this.keyword;
    this.keyword = text.trim();
    // All notes with the longer word were found with the shorter one, too.
    if (former !== '' && this.keyword.includes(former)) {
      this.update(() => {
        this.visibleNotes = this.notes.searchNotes(this.keyword, this.visibleNotes);
      });
    } else this.reload();
    if (this.keyword !== '') sayFound(this.props.services, this.visibleNotes.length);
  }

  setNoteDisplayMode(noteDisplayMode: AppSettings['noteDisplayMode']): void {
    this.settings.change({ noteDisplayMode });
  }

  /** Chooses between rows with and without the beginning of the text. Both are a list. */
  setNoteListTitleOnly(noteListTitleOnly: boolean): void {
    this.settings.change({ noteListTitleOnly, noteDisplayMode: 'list' });
  }

  resizeList(noteBrowserListWidth: number): void {
    this.update(() => this.settings.change({ noteBrowserListWidth }));
  }

  /** Lets the user choose several notes; the one that is named is chosen already. */
  startOrganising(firstId?: string): void {
    this.selectionMode = true;
    this.selectNotes(firstId === undefined ? [] : [...this.selectedNoteIds, firstId]);
  }

  endOrganising(): void {
    this.selectionMode = false;
    this.selectNotes([]);
  }

  toggleSelected(id: string): void {
    const ids = new Set(this.selectedNoteIds);
    if (!ids.delete(id)) ids.add(id);
    this.selectNotes(ids);
  }

  /** Chooses these notes in place of the former ones. */
  selectNotes(ids: Iterable<string>): void {
    this.update(() => {
      this.selectedNoteIds = new Set(ids);
    });
  }

  protected override update(change?: () => void): void {
    super.update(change);
    this.changes.increment();
  }

  /** Changes with all that the list depends on, apart from the filter. */
  private get revision(): string {
    return [this.notes.revision.value, this.groups.revision.value, this.clock.today.epochDay].join();
  }

  private get notes() {
    return this.props.services.get(noteManagerKey);
  }

  private get groups() {
    return this.props.services.get(noteGroupsKey);
  }

  private get clock() {
    return this.props.services.get(deviceKey).clock;
  }

  private get settings() {
    return this.props.services.get(appSettingsKey);
  }

  /** Closes a locked note: whoever comes back to the page later has to prove again that it is theirs. */
  private leaveLockedNote(): void {
    const { selectedNoteId: id } = this;
    if (id !== null && this.notes.getNoteById(id)?.isLock) this.update(() => this.leaveNote());
  }

  private leaveNote(): void {
    this.selectedNoteId = null;
    this.editorExpanded = false;
  }

  private endSearch(): void {
    this.isSearchOpen = false;
    this.searchText = '';
    this.keyword = '';
  }

  private narrow(filter: Partial<Pick<NotesPageState, 'groupFilter' | 'viewFilter' | 'tagFilter'>>): void {
    Object.assign(this, filter);
    this.counted = null;
    this.reload();
  }

  /** Called after changes of the notes, their groups, their order or the day. */
  private notesChanged(): void {
    const { notes, groups, selectedNoteId, groupFilter } = this;
    this.today = this.clock.today;
    if (this.isLoaded && selectedNoteId !== null && !notes.getNoteById(selectedNoteId)) this.leaveNote();
    if (groupFilter) this.groupFilter = groups.nearestLiveGroup(groupFilter);
    const chosenIds = [...this.selectedNoteIds].filter(id => notes.getNoteById(id));
    if (chosenIds.length < this.selectedNoteIds.size) this.selectedNoteIds = new Set(chosenIds);
    this.counted = null;
    this.reload();
  }

  private followTag(): void {
    const { tag, newTag } = this.notes.renamedTag.value;
    // By now there may be another tag of that name.
    const isGone = this.tagFilter === tag && !this.notes.tagCounts.has(tag);
    if (isGone) this.narrow({ tagFilter: newTag || null });
  }

  private reload(): void {
    this.update(() => {
      this.visibleNotes = this.listNotes();
      this.listedRevision = this.revision;
    });
  }

  private listNotes(): readonly Note[] {
    const { notes, groups, keyword, clock } = this;
    return keyword
      ? notes.searchNotes(keyword)
      : filterNotesForView(notes.notes, this, groups, clock.instant);
  }

  private async showLoaded(): Promise<void> {
    const isRead = await areLoaded(this.notes);
    if (!isRead || this.isLoaded) return;
    this.isLoaded = true;
    this.notesChanged();
  }
}
