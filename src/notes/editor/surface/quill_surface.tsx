import Quill, { Delta, Range } from 'quill/core.js';
import History, { type StackItem } from 'quill/modules/history.js';
import type { JsonObject } from '../../../base/text/json_object.ts';
import type { DeltaDocument } from '../../../richtext/delta/delta_document.ts';
import type { UnlinkedUrl } from '../../../richtext/delta/delta_links.ts';
import { deltaToPlainTextWithImagePlaceholder } from '../../../richtext/delta/delta_text.ts';
import { deltaToNoteHtml } from '../../../richtext/delta/delta_to_html.ts';
import { isSameDocument } from '../../store/note_draft_file.ts';
import type { UndoSteps } from '../../store/open_note_editors.ts';
import { isTooLong, longestNote, noteLength, withoutEnd } from '../note_length.ts';
import type { NotePictures } from '../pictures/note_pictures.tsx';
import type { EditingSurface, SurfaceEvents, TextRange } from './editing_surface.ts';
import { noteFormats, pictureViews } from './note_formats.tsx';

/** A history that takes up no change by which the note gets too long. */
class NoteHistory extends History {
  /** Undoes the change that was not taken up. */
  refusal: Delta | null = null;

  /** Replaces the steps by those of another time, or by none. */
  take({ undo = [], redo = [] }: Partial<UndoSteps> = {}): void {
    this.stack = { undo: [...undo] as StackItem[], redo: [...redo] as StackItem[] };
    this.cutoff();
  }

  override record(change: Delta, before: Delta): void {
    if (isTooLong(this.quill.getContents().ops, before.ops)) {
      this.refusal = change.invert(before);
      return;
    }
    const steps = this.stack.undo.length;
    super.record(change, before);
    // A slip that is corrected at once leaves no step. What is typed next must not join the step before it.
    if (this.stack.undo.length < steps) this.cutoff();
  }
}

Quill.register({ ...noteFormats, 'modules/history': NoteHistory }, true);

/** What was copied last, from whichever note. Other programs only get its text and HTML. */
let ownCopy: { readonly text: string; readonly document: DeltaDocument } | null = null;

const markName = 'note-match';

const keysOfTab = '列表中按 Tab 键调整层级；先按 Esc 键，再按 Tab 键离开';

/** The editor that the notes are written in. Knows nothing of notes but what they may look like. */
export class QuillSurface implements EditingSurface {
  private readonly quill: Quill;
  /** Whether Escape was the last key. */
  private isLeaving = false;

  constructor(
    container: HTMLElement,
    private readonly events: SurfaceEvents,
    private readonly pictures: NotePictures,
  ) {
    const quill = new Quill(container, {
      placeholder: '写点什么…',
      modules: {
        history: { userOnly: true },
        // No list begins by itself: what is typed stays as it is typed.
        keyboard: { bindings: { 'list autofill': false } },
        uploader: { handler: () => this.paste(null, true) },
      },
    });
    this.quill = quill;
    this.leaveFocusElsewhere();
    this.keepCaretBehindWord();
    pictureViews.set(quill.scroll, picture => void pictures.show(picture));
    quill.on(Quill.events.TEXT_CHANGE, (change, before, source) => this.changed(change, before, source));
    quill.on(Quill.events.SELECTION_CHANGE, () => events.selected());
    quill.on(Quill.events.COMPOSITION_END, () => queueMicrotask(() => events.selected()));
    // These come before the editor's own listeners, which leave alone what is handled already.
    container.addEventListener('copy', event => this.copy(event), true);
    container.addEventListener('cut', event => this.copy(event), true);
    container.addEventListener('paste', event => this.pasted(event), true);
    container.addEventListener('keydown', event => this.keyPressed(event), true);
    container.addEventListener('click', event => this.clicked(event));
    const { root } = quill;
    root.setAttribute('role', 'textbox');
    root.setAttribute('aria-multiline', 'true');
    root.setAttribute('aria-label', '便签内容');
    root.setAttribute('aria-description', keysOfTab);
    root.setAttribute('autocapitalize', 'sentences');
    root.spellcheck = false;
    root.addEventListener('focus', () => this.focused());
  }

  get document(): DeltaDocument {
    return this.quill.getContents().ops;
  }

  get selection(): TextRange {
    return this.quill.getSelection() ?? this.quill.selection.savedRange;
  }

  get isComposing(): boolean {
    return this.quill.composition.isComposing;
  }

  get styles() {
    const { index, length } = this.selection;
    return this.quill.getFormat(index, length);
  }

  get canUndo(): boolean {
    return this.quill.history.stack.undo.length > 0;
  }

  get canRedo(): boolean {
    return this.quill.history.stack.redo.length > 0;
  }

  get steps(): UndoSteps {
    const { undo, redo } = this.quill.history.stack;
    return { document: this.document, undo: [...undo], redo: [...redo] };
  }

  show(document: DeltaDocument, steps?: UndoSteps): DeltaDocument {
    const { quill } = this;
    if (!steps || !isSameDocument(steps.document, this.document)) {
      const { index } = this.selection;
      quill.setContents(new Delta([...(steps?.document ?? document)]), 'silent');
      this.putCaret({ index: Math.min(index, quill.getLength() - 1), length: 0 });
    }
    (quill.history as NoteHistory).take(steps);
    const { index, length } = this.selection;
    const change = quill.getContents().diff(new Delta([...document]));
    // The history adapts its steps by itself.
    quill.updateContents(change, 'silent');
    const start = change.transformPosition(index);
    this.putCaret({ index: start, length: change.transformPosition(index + length) - start });
    return this.document;
  }

  private putCaret({ index, length }: TextRange): void {
    const { quill } = this;
    const range = new Range(index, length);
    if (quill.hasFocus()) quill.setSelection(range, 'silent');
    else quill.selection.savedRange = range;
  }

  select({ index, length }: TextRange): void {
    const { quill } = this;
    this.putCaret({ index, length });
    const bounds = quill.selection.getBounds(index, length);
    if (bounds) quill.scrollRectIntoView(bounds);
  }

  /** Shows a range as selected while the focus is elsewhere: the browser does not. */
  mark(range: TextRange | null): void {
    CSS.highlights.delete(markName);
    if (!range) return;
    const [start, startOffset, end, endOffset] = this.quill.selection.rangeToNative(
      new Range(range.index, range.length),
    );
    if (!start || !end) return;
    const marked = document.createRange();
    marked.setStart(start, startOffset);
    marked.setEnd(end, endOffset);
    CSS.highlights.set(markName, new Highlight(marked));
  }

  enable(isEnabled: boolean): void {
    this.quill.enable(isEnabled);
  }

  focus(): void {
    this.quill.focus();
  }

  format(name: string, value: unknown): void {
    this.quill.focus();
    this.quill.format(name, value, 'user');
  }

  link(addresses: readonly UnlinkedUrl[]): void {
    if (addresses.length === 0) return;
    this.forgetNativeCaret();
    for (const { start, length, url } of addresses) this.quill.formatText(start, length, 'link', url, 'api');
  }

  unlink(ranges: readonly TextRange[]): void {
    if (ranges.length === 0) return;
    this.afterChange(() => {
      for (const { index, length } of ranges) this.quill.formatText(index, length, 'link', false, 'api');
    });
  }

  fittingPart(document: DeltaDocument): DeltaDocument {
    const { ops } = this.quill.getContents().compose(this.insertion(document));
    return isTooLong(ops, this.document) ? withoutEnd(document, noteLength(ops) - longestNote) : document;
  }

  private insertion(document: DeltaDocument): Delta {
    const { index, length } = this.selection;
    return new Delta()
      .retain(index)
      .delete(length)
      .concat(new Delta([...document]));
  }

  insert(document: DeltaDocument): boolean {
    const { quill } = this;
    const { index } = this.selection;
    const before = quill.getContents();
    const change = this.insertion(document);
    if (isTooLong(before.compose(change).ops, before.ops)) return false;
    quill.history.cutoff();
    quill.updateContents(change, 'user');
    quill.history.cutoff();
    quill.focus();
    quill.setSelection(index + new Delta([...document]).length(), 0, 'api');
    return true;
  }

  replace(document: DeltaDocument): boolean {
    const { quill } = this;
    if (isTooLong(document, this.document)) return false;
    quill.history.cutoff();
    quill.setContents(new Delta([...document]), 'user');
    quill.history.cutoff();
    this.select({ index: quill.getLength() - 1, length: 0 });
    return true;
  }

  undo(): void {
    this.quill.focus();
    this.quill.history.undo();
  }

  redo(): void {
    this.quill.focus();
    this.quill.history.redo();
  }

  private changed(change: Delta, before: Delta, source: string): void {
    const history = this.quill.history as NoteHistory;
    const { refusal } = history;
    if (refusal) {
      history.refusal = null;
      this.afterChange(() => {
        this.quill.updateContents(refusal, 'silent');
        this.events.refused();
      });
      return;
    }
    const [first] = change.ops;
    this.events.edited({
      before: before.ops,
      after: this.document,
      index: typeof first?.retain === 'number' ? first.retain : 0,
      isByUser: source === 'user',
    });
  }

  /**
   * Runs what answers a change. Before the change is over, the caret would go astray, and while an input method is
   * composing, nothing may be touched.
   */
  private afterChange(answer: () => void): void {
    const run = () => queueMicrotask(answer);
    if (this.isComposing) this.quill.once(Quill.events.COMPOSITION_END, run);
    else run();
  }

  /**
   * A moment after a word was composed, Quill puts the caret behind it, and would take back the focus of whoever has
   * gone on to a search by then.
   */
  private leaveFocusElsewhere(): void {
    const { selection } = this.quill;
    const setNativeRange = selection.setNativeRange.bind(selection);
    selection.setNativeRange = (...range) => {
      if (selection.hasFocus()) setNativeRange(...range);
    };
  }

  /**
   * Puts the caret behind a composed word as soon as the user types on. Quill does so a moment later, and would throw
   * it back into what was typed since.
   */
  private keepCaretBehindWord(): void {
    const { root, selection } = this.quill;
    const { cursor } = selection;
    const restore = cursor.restore.bind(cursor);
    let word: ReturnType<typeof restore> = null;
    const placeCaret = () => {
      if (word) selection.setNativeRange(word.startNode, word.startOffset, word.endNode, word.endOffset);
      word = null;
    };
    cursor.restore = () => {
      const range = restore();
      // While a word is composed, only its end gives a range.
      if (!range || !this.isComposing) return range;
      word = range;
      setTimeout(placeCaret, 1);
      return null;
    };
    for (const input of ['keydown', 'beforeinput']) root.addEventListener(input, placeCaret, true);
  }

  /**
   * Drops the browser's caret while a dialog has the focus. When a word becomes a link, Quill does not hold that caret
   * in its place, and would take it for the user's. The saved range is right.
   */
  private forgetNativeCaret(): void {
    const { quill } = this;
    if (!quill.hasFocus() && quill.getSelection()) getSelection()?.removeAllRanges();
  }

  /**
   * Puts the caret where it was. A dialog only gives back the focus, and the browser would put the caret before the
   * first word.
   */
  private focused(): void {
    const { selection } = this.quill;
    // With a press, the browser puts the caret where the user wants it.
    if (!selection.mouseDown) selection.setRange(selection.savedRange, 'silent');
  }

  /** Tab leads on as it does everywhere. In a list it changes the level of the items, unless Escape came before it. */
  private keyPressed(event: KeyboardEvent): void {
    const { key, shiftKey } = event;
    if (key === 'Shift') return;
    const { isLeaving } = this;
    this.isLeaving = key === 'Escape';
    if (key !== 'Tab' || event.ctrlKey || event.altKey || event.metaKey || event.isComposing) return;
    event.stopPropagation();
    const { list, indent } = this.styles;
    if (!list || isLeaving || (shiftKey && !indent)) return;
    event.preventDefault();
    this.quill.format('indent', shiftKey ? '-1' : '+1', 'user');
  }

  private copy(event: ClipboardEvent): void {
    const { quill } = this;
    const range = quill.getSelection();
    if (!range || range.length === 0 || !event.clipboardData) return;
    event.preventDefault();
    const document = quill.getContents(range.index, range.length).ops;
    ownCopy = { document, text: deltaToPlainTextWithImagePlaceholder(document) };
    event.clipboardData.setData('text/plain', ownCopy.text);
    event.clipboardData.setData('text/html', deltaToNoteHtml(document));
    if (event.type === 'cut') quill.deleteText(range.index, range.length, 'user');
  }

  private pasted(event: ClipboardEvent): void {
    if (!this.quill.isEnabled() || !event.clipboardData) return;
    event.preventDefault();
    const files = [...event.clipboardData.files];
    this.paste(
      event.clipboardData,
      files.some(({ type }) => type.startsWith('image/')),
    );
  }

  private paste(data: DataTransfer | null, hasImage: boolean): void {
    const text = (data?.getData('text/plain') ?? '').replaceAll('\r\n', '\n');
    this.events.pasted({
      text,
      html: data?.getData('text/html') ?? '',
      hasImage,
      styles: this.stylesToPaste(),
      ownCopy: text !== '' && text === ownCopy?.text ? ownCopy.document : null,
    });
  }

  /** The look that pasted text takes on. Behind a link it is no part of that link, as when it is typed. */
  private stylesToPaste(): JsonObject {
    const { index, length } = this.selection;
    const { link, ...styles } = this.quill.getFormat(index);
    const isWithinLink = link !== undefined && this.quill.getFormat(index + length, 1).link === link;
    return isWithinLink ? { ...styles, link } : styles;
  }

  private clicked({ target }: MouseEvent): void {
    if (!(target instanceof Element)) return;
    const failed = target.closest<HTMLElement>('[data-state="failed"]');
    if (failed) void this.pictures.show(failed);
    const url = target.closest('a')?.getAttribute('href');
    const isSelecting = this.selection.length > 0;
    if (url && !isSelecting && /^\s*(?:https?:\/\/|www\.)/i.test(url)) this.events.openLink(url);
  }
}
