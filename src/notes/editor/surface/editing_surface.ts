import type { JsonObject } from '../../../base/text/json_object.ts';
import type { DeltaDocument } from '../../../richtext/delta/delta_document.ts';
import type { UnlinkedUrl } from '../../../richtext/delta/delta_links.ts';
import type { UndoSteps } from '../../store/open_note_editors.ts';

/** In UTF-16 code units; a picture counts as one. */
export interface TextRange {
  readonly index: number;
  readonly length: number;
}

/** Where the user writes. */
export interface EditingSurface {
  readonly document: DeltaDocument;
  /** Also while something else has the focus. */
  readonly selection: TextRange;
  readonly isComposing: boolean;
  /** What all of the selection has, by the names of the delta attributes. */
  readonly styles: JsonObject;
  readonly canUndo: boolean;
  readonly canRedo: boolean;
  readonly steps: UndoSteps;
  /**
   * Gives it as the surface holds it. With the steps of the same note, also of an earlier text of it, those can still be
   * undone, and the caret stays where it is.
   */
  show(document: DeltaDocument, steps?: UndoSteps): DeltaDocument;
  /** Leaves the focus where it is, and brings the range into sight. */
  select(range: TextRange): void;
  /** Shows a range as selected while something else has the focus. */
  mark(range: TextRange | null): void;
  focus(): void;
  /** Null takes the attribute away. */
  format(name: string, value: unknown): void;
  /** Neither is a step of its own for undoing. */
  link(addresses: readonly UnlinkedUrl[]): void;
  unlink(ranges: readonly TextRange[]): void;
  /** As much of its beginning as there is room for in place of the selection. */
  fittingPart(document: DeltaDocument): DeltaDocument;
  /** In place of the selection; the caret goes behind it. False when the note would be too long. */
  insert(document: DeltaDocument): boolean;
  /** All of it, as one step for undoing. False when the note would be too long. */
  replace(document: DeltaDocument): boolean;
  undo(): void;
  redo(): void;
}

/** What the surface tells. */
export interface SurfaceEvents {
  edited(edit: Edit): void;
  selected(): void;
  /** A change that would have made the note too long. */
  refused(): void;
  pasted(content: PastedContent): void;
  openLink(url: string): void;
}

export interface Edit {
  readonly before: DeltaDocument;
  readonly after: DeltaDocument;
  /** Where it begins. */
  readonly index: number;
  readonly isByUser: boolean;
}

export interface PastedContent {
  readonly text: string;
  readonly html: string;
  readonly hasImage: boolean;
  /** Of the place where it is pasted; plain text takes them on. */
  readonly styles: JsonObject;
  /** When it was copied from a note. */
  readonly ownCopy: DeltaDocument | null;
}
