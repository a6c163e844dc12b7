import type { Cancel } from '../../base/time/clock.ts';

export interface OpenNoteEditor {
  readonly noteId: string;
  /** Holds words that are not stored. */
  readonly isModified: boolean;
  /** Stores them at once; fails when not even a draft of them could be kept. */
  flush(): Promise<void>;
}

/** For whoever has to know what is being written: sign-out, a pull, the end of the window. */
export class OpenNoteEditors {
  private readonly editors = new Set<OpenNoteEditor>();

  register(editor: OpenNoteEditor): Cancel {
    this.editors.add(editor);
    return () => this.editors.delete(editor);
  }

  /** Whoever has opened a locked note has proved to be its owner. */
  isOpen(noteId: string): boolean {
    return [...this.editors].some(editor => editor.noteId === noteId);
  }

  get hasUnsavedEdits(): boolean {
    return this.modified.length > 0;
  }

  /** A pull leaves such a note alone. */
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
