import { ServiceKey } from '../../app_state/services.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel } from '../../base/time/clock.ts';
import type { DeltaDocument } from '../../richtext/delta/delta_document.ts';

export interface OpenNoteEditor {
  readonly noteId: string;
  /** Whether the editor holds words that are not stored. */
  readonly isModified: boolean;
  /** Whether not even a draft of these words could be kept. */
  readonly wouldBeLost?: boolean;
  /** False while the page of the editor is out of sight: a note that was deleted elsewhere then goes. */
  readonly isSeen?: boolean;
  /** Stores these words at once. Fails when not even a draft of them could be kept. */
  flush(): Promise<void>;
  /** Called when another device has locked the note. */
  lock?(): void;
  /**
   * Gives the unsaved words of an editor that is closed, and null for any other. From then on it stores nothing any
   * more.
   */
  handOver?(): DeltaDocument | null;
}

/** The steps of a document that can be undone and redone, as the surface keeps them. */
export interface UndoSteps {
  readonly document: DeltaDocument;
  readonly undo: readonly object[];
  readonly redo: readonly object[];
}

/**
 * The editors of open notes, for whoever has to know what is being written: sign-out, a pull, the end of the window.
 */
export class OpenNoteEditors {
  /** Steps of notes that were left, kept as long as the app is open. */
  readonly undoSteps = new Map<string, UndoSteps>();
  /** Notes of which the cloud has a newer version, which has to wait while somebody is writing. */
  readonly outdated = new Set<string>();
  /** Tells when such a version may be taken in. */
  readonly releases = new ChangeNotifier();
  private readonly editors = new Set<OpenNoteEditor>();

  register(editor: OpenNoteEditor): Cancel {
    this.editors.add(editor);
    return () => {
      this.editors.delete(editor);
      this.left(editor.noteId);
    };
  }

  isSeen(noteId: string): boolean {
    return [...this.editors].some(editor => editor.noteId === noteId && editor.isSeen !== false);
  }

  /** Called when somebody has closed the note, or all that they have written in it is stored. */
  left(noteId: string): void {
    if (this.outdated.has(noteId)) this.releases.notify();
  }

  /** Closes the note in all editors: whoever reads it here has yet to prove that it is theirs. */
  lock(noteId: string): void {
    for (const editor of this.editors) if (editor.noteId === noteId) editor.lock?.();
  }

  /** Whether the note is open. Whoever has opened a locked one has proved to be its owner. */
  isOpen(noteId: string, besides?: OpenNoteEditor): boolean {
    return [...this.editors].some(editor => editor.noteId === noteId && editor !== besides);
  }

  /**
   * Gives the unsaved words to an editor that opens the note again: two that store it would undo each other's words.
   */
  takeOver(noteId: string): DeltaDocument | null {
    const documents = this.modified.map(editor => (editor.noteId === noteId && editor.handOver?.()) || null);
    return documents.findLast(document => document !== null) ?? null;
  }

  /** Whether words would be lost with the window. */
  get wouldBeLost(): boolean {
    return this.modified.some(editor => editor.wouldBeLost);
  }

  /** Whether words of the note are not stored yet. */
  isEditing(noteId: string): boolean {
    return this.modified.some(editor => editor.noteId === noteId);
  }

  /** Stores what is being written in all editors. One that fails does not keep the others from saving. */
  async flush(): Promise<void> {
    const failures: unknown[] = [];
    for (const editor of this.modified) await editor.flush().catch(error => failures.push(error));
    if (failures.length > 0) throw failures[0];
  }

  private get modified(): readonly OpenNoteEditor[] {
    return [...this.editors].filter(({ isModified }) => isModified);
  }
}

export const openNoteEditorsKey = new ServiceKey<OpenNoteEditors>('openNoteEditors');
