import type { JsonObject } from '../../../base/text/json_object.ts';
import type { DeltaDocument } from '../../../richtext/delta/delta_document.ts';
import type { UnlinkedUrl } from '../../../richtext/delta/delta_links.ts';
import type { UndoSteps } from '../../store/open_note_editors.ts';

/** A part of a document, in UTF-16 code units; a picture counts as one. */
export interface TextRange {
  readonly index: number;
  readonly length: number;
}

/** The control in which the user writes. */
export interface EditingSurface {
  readonly document: DeltaDocument;
  /** Known also while something else has the focus. */
  readonly selection: TextRange;
  readonly isComposing: boolean;
  /** The attributes that all of the selection has, by their names in the document. */
  readonly styles: JsonObject;
  readonly canUndo: boolean;
  readonly canRedo: boolean;
  readonly steps: UndoSteps;
  /**
   * Shows a document, and gives it back as the surface holds it. With the steps of the same note, also of an earlier
   * text of it, those can still be undone, and the caret stays where it is.
   */
  show(document: DeltaDocument, steps?: UndoSteps): DeltaDocument;
  /** Selects a range and brings it into sight. The focus stays where it is. */
  select(range: TextRange): void;
  /** Shows a range as selected while something else has the focus. */
  mark(range: TextRange | null): void;
  focus(): void;
  /** Gives the selection an attribute; null takes it away. */
  format(name: string, value: unknown): void;
  /** Links addresses. Like `unlink`, it is no step of its own for undoing. */
  link(addresses: readonly UnlinkedUrl[]): void;
  unlink(ranges: readonly TextRange[]): void;
  /** As much of the document's beginning as there is room for in place of the selection. */
  fittingPart(document: DeltaDocument): DeltaDocument;
  /** Puts a document in place of the selection, and the caret behind it. False when the note would be too long. */
  insert(document: DeltaDocument): boolean;
  /** Replaces all text, as one step for undoing. False when the note would be too long. */
  replace(document: DeltaDocument): boolean;
  undo(): void;
  redo(): void;
}

/** What the surface tells the editor. */
export interface SurfaceEvents {
  edited(edit: Edit): void;
  selected(): void;
  /** A change was refused, since it would have made the note too long. */
  refused(): void;
  pasted(content: PastedContent): void;
  openLink(url: string): void;
}

export interface Edit {
  readonly before: DeltaDocument;
  readonly after: DeltaDocument;
  /** The place where the change begins. */
  readonly index: number;
  readonly isByUser: boolean;
}

export interface PastedContent {
  readonly text: string;
  readonly html: string;
  readonly hasImage: boolean;
  /** The look of the text where it is pasted; plain text takes it on. */
  readonly styles: JsonObject;
  /** The copied document, when it comes from a note. */
  readonly ownCopy: DeltaDocument | null;
}
