import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { RevisionCounter, ValueNotifier } from '../../base/change/change_notifier.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { normalizeLinkUrl } from '../../base/text/urls.ts';
import type { Cancel } from '../../base/time/clock.ts';
import { clockText } from '../../calendar_core/days/date_texts.ts';
import type { DeltaDocument } from '../../richtext/delta/delta_document.ts';
import { findUnlinkedUrlSpans } from '../../richtext/delta/delta_links.ts';
import { deltaToPlainTextWithImagePlaceholder } from '../../richtext/delta/delta_text.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { deleteNoteWithConfirm } from '../attributes/note_actions.ts';
import { noteFullDateText } from '../attributes/note_date_texts.ts';
import { noteManagerKey } from '../store/note_manager.ts';
import { FindInNote } from './find/find_in_note.ts';
import { outdatedLinks } from './links_in_writing.ts';
import { longestNote, noteLength } from './note_length.ts';
import { OpenNote } from './open_note.ts';
import { readPasted } from './pasted_document.ts';
import type { Edit, EditingSurface, PastedContent, SurfaceEvents } from './surface/editing_surface.ts';
import { isAttributeActive } from './toolbar/selection_style.ts';

export interface NoteEditorProps {
  readonly services: Services;
  readonly noteId: string;
  /** Called when the note has to close: it was deleted, or locked on another device. */
  readonly onGone?: (() => void) | undefined;
  /** Called with the open note when another one was asked for, but the words of this one are stored nowhere yet. */
  readonly onStays?: ((noteId: string) => void) | undefined;
}

const linkDelay = 350;

/** Joins the note, the surface in which it is written, its toolbar and its search. */
export class NoteEditorState extends ViewState<NoteEditorProps> implements SurfaceEvents {
  readonly find = new FindInNote(() => (this.note.phase === 'open' ? this.surface : null));
  /** Rises when the toolbar has to look different. */
  readonly toolbarRevision = new RevisionCounter();
  readonly characterCount = new ValueNotifier(0);
  styles: JsonObject = {};
  canUndo = false;
  canRedo = false;
  note = this.openNote();
  /** Colour of the note whose text is to be seen: until another note is read, that of the one before. */
  colorValue = this.note.note?.colorValue ?? 0;

  private surface: EditingSurface | null = null;
  private cancelLinks: Cancel = () => {};

  override start(): void {
    this.listen(this.props.services.get(noteManagerKey).revision, () => this.note.followStore());
    this.listen(this.note, () => this.noteChanged());
    this.listen(this.find, () => this.foundWord());
    this.note.isSeen = true;
    this.note.followStore();
    // The note may have been read before anybody listened.
    this.noteChanged();
  }

  override stop(): void {
    this.cancelLinks();
    void (this.isGone ? this.letGo(this.note) : this.note.hide());
  }

  override closedUnseen(): void {
    void this.letGo(this.note);
  }

  override propsChanged({ noteId }: NoteEditorProps): void {
    if (noteId !== this.props.noteId) void this.changeNote();
  }

  attachSurface(surface: EditingSurface): void {
    if (surface === this.surface) return;
    this.surface = surface;
    this.note.attach(surface);
    this.refreshToolbar();
  }

  edited(edit: Edit): void {
    const { surface, note } = this;
    if (!surface || note.phase !== 'open') return;
    if (edit.isByUser) surface.unlink(outdatedLinks(edit));
    note.edited(surface.document);
    this.characterCount.value = noteLength(note.document);
    this.refreshToolbar();
    this.find.run();
    this.linkSoon();
  }

  selected(): void {
    // Changes from the store have waited until a word was composed.
    this.note.followStore();
    this.refreshToolbar();
    this.find.run();
  }

  refused(): void {
    this.toasts.showOverlayToast(`已达字数上限 ${longestNote} 字`);
  }

  async pasted(content: PastedContent): Promise<void> {
    const { note, surface, toasts } = this;
    try {
      const { document, message } = await readPasted(content);
      // The user may have gone on to another note.
      if (this.note !== note || note.phase !== 'open' || this.isGone) return;
      const fitting = document && surface ? surface.fittingPart(document) : [];
      if (fitting.length > 0 && surface?.insert(fitting)) void note.save();
      else if (document) {
        this.refused();
        return;
      }
      if (document && fitting !== document)
        toasts.showWarningToast(`内容超出字数限制（${longestNote} 字），部分内容未能导入`);
      else if (message) toasts.showToast(message);
    } catch (error) {
      toasts.showErrorToast(`导入失败：${error instanceof Error ? error.message : error}`);
    }
  }

  async openLink(url: string): Promise<void> {
    const { links } = this.props.services.get(deviceKey);
    const isOpened = await links.open(normalizeLinkUrl(url)).catch(() => false);
    if (!isOpened) this.toasts.showErrorToast('无法打开链接');
  }

  /** Gives the selection this look. A second press takes it away again. */
  toggle(name: string, value: unknown): void {
    const isActive = isAttributeActive(this.surface?.styles ?? {}, name, value);
    this.format(name, isActive ? null : value);
  }

  format(name: string, value: unknown): void {
    this.surface?.format(name, value);
    // With nothing selected, the look counts for what is typed next.
    this.refreshToolbar();
  }

  undo(): void {
    this.surface?.undo();
  }

  redo(): void {
    this.surface?.redo();
  }

  /** Inserts day and time. Selected text stays as it is. */
  insertCurrentTime(): void {
    const { surface, note } = this;
    if (!surface || surface.isComposing || note.phase !== 'open') return;
    const { now } = this.props.services.get(deviceKey).clock;
    surface.select({ index: surface.selection.index, length: 0 });
    if (surface.insert([{ insert: `${noteFullDateText(now)} ${clockText(now)}` }])) void note.save();
    else this.refused();
  }

  /** Replaces all text of the note. False when it would be too long. */
  replaceText(document: DeltaDocument): boolean {
    if (!this.surface?.replace(document)) return false;
    // The caret is elsewhere now.
    this.refreshToolbar();
    void this.note.save();
    return true;
  }

  async deleteNote(): Promise<void> {
    const { note } = this.note;
    if (note) await deleteNoteWithConfirm(this.props.services, note, '确定要删除这条便签吗？');
  }

  async saveNow(): Promise<void> {
    const { note } = this;
    await note.save();
    if (!note.isModified) this.toasts.showToast('保存成功', { type: 'success', owner: this });
  }

  /** Whether the editor may go: what was written is saved, or kept as a draft. */
  async mayClose(): Promise<boolean> {
    const kept = await this.note.finish();
    if (kept === 'draft')
      this.toasts.showOverlayToast('保存未完成，已保留本机草稿，下次打开此便签可继续编辑');
    return kept !== 'unsaved' || this.copyAndClose(this.note);
  }

  /** Closes the editor of a note once no word can be lost. Whoever chooses another group closes it without asking. */
  private async letGo(note: OpenNote): Promise<void> {
    while (!(await note.release())) await this.copyAndClose(note, false);
  }

  /** Offers to copy the text: the last resort, when neither the note nor a draft of it can be stored. */
  private async copyAndClose(note: OpenNote, isShown = true): Promise<boolean> {
    const { services } = this.props;
    const question = {
      title: '便签保存暂未完成',
      message: `本机草稿也未能写入。你可以复制正文和完整恢复数据后关闭，请及时粘贴到其他位置保存${isShown ? '；也可以返回继续编辑' : ''}。`,
      confirmLabel: '复制并关闭',
      cancelLabel: isShown ? '继续编辑' : '重试',
    };
    while (await services.get(presenterKey).showConfirmDialog(question)) {
      try {
        await services.get(deviceKey).clipboard.write({ text: recoveryText(note.document) });
        note.giveUp();
        return true;
      } catch {
        this.toasts.showOverlayToast('复制未完成，内容仍保留在编辑器中，请重试');
      }
    }
    return false;
  }

  private get toasts() {
    return this.props.services.get(toastCenterKey);
  }

  private openNote(): OpenNote {
    const { services, noteId } = this.props;
    const note = new OpenNote(noteId, {
      notes: services.get(noteManagerKey),
      clock: services.get(deviceKey).clock,
      toasts: this.toasts,
    });
    void note.open();
    return note;
  }

  private async changeNote(): Promise<void> {
    const { note } = this;
    // Whether the user has come back to the open note.
    const isWanted = () => note.noteId === this.props.noteId;
    if (isWanted()) return;
    const kept = await note.finish();
    if (this.note !== note || this.isGone || isWanted()) return;
    if (kept === 'unsaved') {
      this.toasts.showOverlayToast('本机草稿保留失败，请复制内容备份后重试');
      this.props.onStays?.(note.noteId);
      return;
    }
    void this.letGo(note);
    this.find.reset();
    this.note = this.openNote();
    // The caret of the former note means nothing in this one.
    this.surface?.select({ index: 0, length: 0 });
    if (this.surface) this.note.attach(this.surface);
    this.listen(this.note, () => this.noteChanged());
    this.update();
  }

  private foundWord(): void {
    this.surface?.mark(this.find.marked);
    this.refreshToolbar();
  }

  private noteChanged(): void {
    const { note, phase, document } = this.note;
    if (phase !== 'loading') this.colorValue = note?.colorValue ?? 0;
    this.characterCount.value = noteLength(document);
    this.refreshToolbar();
    // Another device may have changed the text.
    this.find.run();
    this.update();
    if (phase === 'gone') this.props.onGone?.();
    else if (this.note.isLocked) void this.leaveLocked();
  }

  /** Closes a note that another device has locked: whoever opens it again has to prove that it is theirs. */
  private async leaveLocked(): Promise<void> {
    const { note } = this;
    note.isLocked = false;
    if (!(await this.mayClose()) || this.note !== note || this.isGone) return;
    this.toasts.showOverlayToast('便签已在另一台设备上加锁');
    this.props.onGone?.();
  }

  private refreshToolbar(): void {
    const { surface } = this;
    if (!surface) return;
    const { styles, canUndo, canRedo } = surface;
    const isSame = canUndo === this.canUndo && canRedo === this.canRedo && isSameStyle(styles, this.styles);
    if (isSame) return;
    Object.assign(this, { styles, canUndo, canRedo });
    this.toolbarRevision.increment();
  }

  /** Links addresses once the user pauses, so that they are whole. */
  private linkSoon(): void {
    this.cancelLinks();
    this.cancelLinks = this.props.services.get(deviceKey).clock.after(linkDelay, () => {
      const { surface } = this;
      if (!surface || this.note.phase !== 'open') return;
      if (surface.isComposing || surface.selection.length > 0) this.linkSoon();
      else surface.link(findUnlinkedUrlSpans(surface.document));
    });
  }
}

function isSameStyle(one: JsonObject, other: JsonObject): boolean {
  return JSON.stringify(one) === JSON.stringify(other);
}

function recoveryText(document: DeltaDocument): string {
  const text = deltaToPlainTextWithImagePlaceholder(document);
  return `${text}\n——Corvel日历便签恢复数据，请一并保留——\n${JSON.stringify({ version: 1, delta: document })}`;
}
