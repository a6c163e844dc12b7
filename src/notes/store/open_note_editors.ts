import { ServiceKey } from '../../app_state/services.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel } from '../../base/time/clock.ts';
import type { DeltaDocument } from '../../richtext/delta/delta_document.ts';

export interface OpenNoteEditor {
  readonly noteId: string;
  /** Holds words that are not stored. */
  readonly isModified: boolean;
  /** Not even a draft of them could be kept. */
  readonly wouldBeLost?: boolean;
  /** False while its page is out of sight: then a note that was deleted elsewhere goes. */
  readonly isSeen?: boolean;
  /** Stores them at once; fails when not even a draft of them could be kept. */
  flush(): Promise<void>;
  /** Another device has locked the note. */
  lock?(): void;
  /** Null unless the editor is closed and still has words to store. From then on it stores nothing any more. */
  handOver?(): DeltaDocument | null;
}

/** What can be undone of a document, as the surface keeps it. */
export interface UndoSteps {
  readonly document: DeltaDocument;
  readonly undo: readonly object[];
  readonly redo: readonly object[];
}

/** For whoever has to know what is being written: sign-out, a pull, the end of the window. */
export class OpenNoteEditors {
  /** Of notes that were left, as long as the app is open. */
  readonly undoSteps = new Map<string, UndoSteps>();
  /** Notes of which the cloud has a newer version that must wait, since somebody is writing. */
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

  /** Somebody has closed the note, or all that they have written in it is stored. */
  left(noteId: string): void {
    if (this.outdated.has(noteId)) this.releases.notify();
  }

  /** Who reads it here has yet to prove that it is theirs. */
  lock(noteId: string): void {
    for (const editor of this.editors) if (editor.noteId === noteId) editor.lock?.();
  }

  /** Whoever has opened a locked note has proved to be its owner. */
  isOpen(noteId: string, besides?: OpenNoteEditor): boolean {
    return [...this.editors].some(editor => editor.noteId === noteId && editor !== besides);
  }

  /** For an editor that opens the note again: two that store it would undo each other's words. */
  takeOver(noteId: string): DeltaDocument | null {
    const documents = this.modified.map(editor => (editor.noteId === noteId && editor.handOver?.()) || null);
    return documents.findLast(document => document !== null) ?? null;
  }

  /** Words would go with the window. */
  get wouldBeLost(): boolean {
    return this.modified.some(editor => editor.wouldBeLost);
  }

  /** Not all of it is stored. */
  isEditing(noteId: string): boolean {
    return this.modified.some(editor => editor.noteId === noteId);
  }

  /** One that fails does not keep the others from saving. */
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
