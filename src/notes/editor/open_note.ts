import { withTimeLimit } from '../../base/async/time_limit.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel, Clock } from '../../base/time/clock.ts';
import { SqlError } from '../../platform/sqlite.ts';
import type { DeltaDocument } from '../../richtext/delta/delta_document.ts';
import { autoLinkDelta } from '../../richtext/delta/delta_links.ts';
import { deltaToPlainTextWithImagePlaceholder } from '../../richtext/delta/delta_text.ts';
import { deltaToNoteHtml } from '../../richtext/delta/delta_to_html.ts';
import { isWholeNoteHtml, noteHtmlToDelta } from '../../richtext/delta/html_to_delta.ts';
import { mergeNoteHtml } from '../../richtext/delta/merge_note_html.ts';
import type { ToastCenter } from '../../ui_common/feedback/toast_center.ts';
import type { Note } from '../store/note.ts';
import { draftOf, isSameDocument, type NoteDraftFile } from '../store/note_draft_file.ts';
import type { NoteManager } from '../store/note_manager.ts';
import { noteTitleAfterEdit } from '../store/note_title.ts';
import type { OpenNoteEditor, UndoSteps } from '../store/open_note_editors.ts';
import type { EditingSurface } from './surface/editing_surface.ts';

interface OpenNoteNeeds {
  readonly notes: NoteManager;
  readonly clock: Clock;
  readonly toasts: ToastCenter;
}

type NoteSurface = Pick<EditingSurface, 'show' | 'steps' | 'isComposing'>;

/** Unreadable: the stored text must not be overwritten. Gone: somebody has deleted the note. */
type OpenNotePhase = 'loading' | 'open' | 'unreadable' | 'gone';

const autosaveDelay = 1_200;
/** Whoever closes a note waits no longer than this for its save. */
const longestWait = 3_000;

const emptyDocument: DeltaDocument = [{ insert: '\n' }];

/**
 * A note that is being written: its document as the editor has it, and how that gets into the store. Outlives the
 * editor, until the last word is saved.
 */
export class OpenNote extends ChangeNotifier implements OpenNoteEditor {
  phase: OpenNotePhase = 'loading';
  /** The note as it was last stored. */
  note: Note | null;
  document: DeltaDocument = emptyDocument;
  isModified = false;
  isSaving = false;
  isSeen = true;
  /** Whether another device has locked the note. Only until the editor has given way. */
  isLocked = false;

  private surface: NoteSurface | null = null;
  private savedDocument = this.document;
  /** The stored text that the document was read from or saved as. By now another device may have changed it. */
  private savedContent = '';
  private draft: NoteDraftFile | null = null;
  private opening: Promise<void> | null = null;
  private savesWaiting: Promise<void> | null = null;
  private lastSave: Promise<void> = Promise.resolve();
  private cancelAutosave: Cancel = () => {};
  private isReleased = false;
  private isHandedOver = false;
  private readonly unregister: Cancel;

  constructor(
    readonly noteId: string,
    private readonly needs: OpenNoteNeeds,
  ) {
    super();
    this.note = needs.notes.getNoteById(noteId);
    this.unregister = needs.notes.editors.register(this);
  }

  /** Reads the note, together with words that were not stored because the app came to a sudden end. */
  open(): Promise<void> {
    this.opening ??= this.read();
    return this.opening;
  }

  private async read(): Promise<void> {
    const { notes } = this.needs;
    try {
      // A note that is in memory already is not kept waiting by a save that takes long.
      if (!notes.getNoteById(this.noteId)) await notes.whenLoaded();
    } catch {
      // The start has told the user why.
      this.enter('unreadable');
      return;
    }
    const note = notes.getNoteById(this.noteId);
    this.note = note;
    const stored = note && documentOf(note);
    if (!note || !stored) {
      this.enter(note ? 'unreadable' : 'gone');
      return;
    }
    this.draft = draftOf(notes.drafts, note);
    const draft = await this.draft.recover(stored);
    const handedOver = notes.editors.takeOver(this.noteId);
    this.savedContent = note.content;
    this.put(stored, handedOver ?? draft, this.keptSteps);
    this.enter('open');
    if (handedOver) void this.save();
  }

  /** Whether this is a new note in which nothing was written. */
  get isBlank(): boolean {
    const note = this.needs.notes.getNoteById(this.noteId);
    // All its words may lie in a draft that could not be read.
    if (this.phase !== 'open' || !this.draft?.isKnown || !note || textOf(this.document)) return false;
    return !note.remoteId && !note.title && !note.plainText;
  }

  get wouldBeLost(): boolean {
    return this.draft?.hasFailed === true;
  }

  /** Shows the note in this surface, where it is written from now on. */
  attach(surface: NoteSurface): void {
    this.surface = surface;
    if (this.phase === 'open')
      this.put(this.savedDocument, this.isModified ? this.document : null, this.keptSteps);
  }

  /** Called after each change of the user's. */
  edited(document: DeltaDocument): void {
    this.document = document;
    const isSame = isSameDocument(document, this.savedDocument);
    this.cancelAutosave();
    if (!isSame) {
      this.draft?.writeSoon(() => this.document);
      this.cancelAutosave = this.needs.clock.after(autosaveDelay, () => void this.save());
    } else if (this.isModified) {
      void this.forgetDraft();
    }
    this.setModified(!isSame || this.isSaving);
  }

  /** Stores the note. One save runs at a time; all that is asked for meanwhile is one more. */
  save(): Promise<void> {
    this.cancelAutosave();
    this.savesWaiting ??= this.lastSave.then(() => {
      this.savesWaiting = null;
      this.lastSave = this.store();
      return this.lastSave;
    });
    return this.savesWaiting;
  }

  /** Saves the note before the editor goes, for whatever reason. Unsaved: not even a draft could be kept. */
  async finish(): Promise<'saved' | 'draft' | 'unsaved'> {
    if (!this.isModified) return 'saved';
    const { document, needs } = this;
    await this.keepDraft();
    await withTimeLimit(needs.clock, longestWait, this.save()).catch(() =>
      console.warn('便签保存仍在等待，关闭时保留恢复草稿'),
    );
    if (this.isModified) return (await this.keepDraft()) ? 'draft' : 'unsaved';
    // The draft goes, too: a save may have ended before it was written, and a note with a draft is not synced.
    await this.draft
      ?.discardIfSaved(document)
      .catch(error => console.error(`便签恢复草稿清理失败：${error}`));
    needs.notes.editors.left(this.noteId);
    return 'saved';
  }

  /** Saves the note when its page is out of sight. */
  async hide(): Promise<void> {
    this.isSeen = false;
    this.keepSteps();
    await this.save();
    this.needs.notes.editors.left(this.noteId);
  }

  async flush(): Promise<void> {
    if ((await this.finish()) !== 'unsaved') return;
    throw new Error(`便签“${this.note?.title ?? ''}”自动保存和草稿备份均失败，请复制内容后重试`);
  }

  /**
   * Closes the note for good; a new note in which nothing was written is deleted. False: not even a draft of the last
   * words could be kept, and only this object has them.
   */
  async release(): Promise<boolean> {
    this.isReleased = true;
    this.keepSteps();
    // The surface may show another note from now on.
    this.surface = null;
    // Whoever leaves a new note at once has written nothing in it either.
    if (this.phase === 'loading') await this.opening;
    const { notes } = this.needs;
    if (this.isBlank && !notes.editors.isOpen(this.noteId, this)) {
      this.enter('gone');
      await notes.deleteNote(this.noteId, { sync: false }).catch(error => console.error('[OpenNote]', error));
    }
    await this.save();
    const isSafe = !this.isModified || (await this.keepDraft());
    if (isSafe) this.unregister();
    return isSafe;
  }

  /** Ends the saving: words that could not be stored are elsewhere by now. */
  giveUp(): void {
    this.cancelAutosave();
    this.savedDocument = this.document;
    this.isModified = false;
  }

  lock(): void {
    this.isLocked = true;
    this.notify();
  }

  handOver(): DeltaDocument | null {
    if (!this.isReleased || !this.isModified) return null;
    this.giveUp();
    this.isHandedOver = true;
    // The draft belongs to the other editor now.
    this.draft?.cancelWaiting();
    this.draft = null;
    return this.document;
  }

  /** Takes over what was changed in the stored note: its tag, its colour or, by another device, its text. */
  followStore(): void {
    const stored = this.needs.notes.getNoteById(this.noteId);
    // Nothing is replaced under an input method.
    if (this.phase === 'loading' || this.phase === 'gone' || this.surface?.isComposing) return;
    const isRewritten = stored !== null && !this.isModified && stored.content !== this.savedContent;
    if (stored === this.note && !isRewritten) return;
    this.note = stored;
    if (!stored) {
      this.cancelAutosave();
      this.enter('gone');
      return;
    }
    if (isRewritten) {
      const document = documentOf(stored);
      this.savedContent = stored.content;
      if (document) this.put(document, null, this.surface?.steps);
      this.phase = document ? 'open' : 'unreadable';
    }
    this.notify();
  }

  /** Shows the document. The surface gives it back as it holds it, and later ones are compared with that. */
  private put(stored: DeltaDocument, written: DeltaDocument | null, steps?: UndoSteps): void {
    const { surface } = this;
    this.savedDocument = surface?.show(stored, steps) ?? stored;
    this.document = written ? (surface?.show(written, surface.steps) ?? written) : this.savedDocument;
    this.isModified = !isSameDocument(this.document, this.savedDocument);
  }

  /** Keeps what can be undone: whoever has wiped out a text by mistake may see it only when they come back. */
  private keepSteps(): void {
    if (this.surface && this.phase === 'open')
      this.needs.notes.editors.undoSteps.set(this.noteId, this.surface.steps);
  }

  private get keptSteps(): UndoSteps | undefined {
    return this.needs.notes.editors.undoSteps.get(this.noteId);
  }

  private async store(): Promise<void> {
    if (this.phase !== 'open' || !this.isModified) return;
    const { notes } = this.needs;
    const { document } = this;
    this.isSaving = true;
    this.notify();
    let isStored = false;
    try {
      await this.draft?.write(document).catch(error => console.error(`便签恢复草稿写入失败：${error}`));
      const text = textOf(document);
      const content = deltaToNoteHtml(autoLinkDelta(document));
      const stored = notes.getNoteById(this.noteId);
      const isStillEmpty = !text && !stored?.plainText;
      if (stored?.content !== content && !isStillEmpty) {
        this.note = await notes.saveNote(this.noteId, current => this.withText(current, content), {
          userEdit: true,
        });
        this.savedContent = content;
      }
      this.savedDocument = document;
      isStored = true;
      await this.draft
        ?.discardIfSaved(document)
        .catch(error => console.error(`便签恢复草稿清理失败：${error}`));
    } catch (error) {
      if (!this.isGone) this.tellFailure(error);
    }
    this.isSaving = false;
    this.setModified(!this.isGone && !isSameDocument(this.document, this.savedDocument));
    if (isStored && this.isModified) void this.save();
    else this.followStore();
  }

  /**
   * The stored note with the new text alone, since the rest may have been changed meanwhile. Lines that have come in
   * the same moment stay.
   */
  private withText(current: Note, mine: string): Note {
    if (this.isHandedOver) return current;
    const versions = { mine, theirs: current.content, previous: this.savedContent };
    const changed = current.copyWith({ content: mergeNoteHtml(versions) ?? mine });
    return changed.copyWith({ title: noteTitleAfterEdit(current, changed.plainText) });
  }

  private tellFailure(error: unknown): void {
    console.error(
      `${this.isReleased ? '便签关闭时保存失败，恢复草稿已保留：' : '❌ 保存笔记失败: '}${error}`,
    );
    // The store has said why the database refused the change.
    if (error instanceof SqlError || this.isReleased) return;
    this.needs.toasts.showErrorToast('便签保存失败，请重试');
  }

  /** Whether the note is deleted. That may happen while a save is under way. */
  private get isGone(): boolean {
    return this.phase === 'gone' || !this.needs.notes.getNoteById(this.noteId);
  }

  private async keepDraft(): Promise<boolean> {
    if (!this.draft) return false;
    try {
      await this.draft.write(this.document);
      return true;
    } catch (error) {
      console.error(`便签草稿保留失败：${error}`);
      return false;
    }
  }

  /** Removes the draft when the user has taken back what was written: it would return with the next opening. */
  private async forgetDraft(): Promise<void> {
    const { document } = this;
    if (await this.keepDraft()) await this.draft?.discardIfSaved(document).catch(() => {});
  }

  private setModified(isModified: boolean): void {
    if (this.isModified === isModified && !this.isSaving) return;
    this.isModified = isModified;
    this.notify();
    if (!isModified) this.needs.notes.editors.left(this.noteId);
  }

  private enter(phase: OpenNotePhase): void {
    this.phase = phase;
    // There is no note left in which the words could be stored.
    if (phase === 'gone') {
      this.isModified = false;
      this.draft?.cancelWaiting();
    }
    this.notify();
  }
}

function textOf(document: DeltaDocument): string {
  return deltaToPlainTextWithImagePlaceholder(document).trim();
}

/** The text of a stored note. Null when not all of it can be read. */
function documentOf({ isUnreadable, content }: Note): DeltaDocument | null {
  if (isUnreadable || !isWholeNoteHtml(content)) return null;
  const document = noteHtmlToDelta(content);
  return document.length > 0 ? document : emptyDocument;
}
