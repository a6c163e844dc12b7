import { compareTexts } from '../../base/text/compare_texts.ts';
import type { Note } from './note.ts';

/** Sorts notes by title, else the newest first: by creation or, unless told, by the last change. */
export function sortNotes(notes: readonly Note[], mode: string): readonly Note[] {
  const time = mode === 'createdAt' ? 'createdAt' : 'updatedAt';
  return [...notes].sort(
    (a, b) =>
      (mode === 'title' ? compareTexts(a.title, b.title) : b[time].compareTo(a[time])) ||
      Number(b.id) - Number(a.id),
  );
}
