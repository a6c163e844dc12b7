import type { Versions } from '../../cloud/cloud_kind.ts';
import { noteHtmlToDelta } from '../../richtext/delta/html_to_delta.ts';
import type { Note } from '../store/note.ts';

type NoteVersions = Versions<Note> & { readonly theirs: Note };

/**
 * Whose text a note gets that was changed here and elsewhere. What is written in both stands in one of them; null when each
 * has lines that the other lacks. `isOwn`: this device has sent `theirs` itself, be it with a request that arrived late.
 */
export function wholeText({ mine, theirs, previous }: NoteVersions, isOwn: boolean): Note | null {
  if (theirs.content === (previous ?? mine).content) return mine;
  const isWritten = mine.content !== previous?.content;
  if (isOwn) return isWritten || !holdsAll(theirs, mine) ? mine : theirs;
  if (!isWritten) return theirs;
  if (holdsAll(mine, theirs)) return mine;
  return holdsAll(theirs, mine) ? theirs : null;
}

export function holdsAll(note: Note, other: Note): boolean {
  const lines = linesOf(note);
  return [...linesOf(other)].every(line => lines.has(line));
}

/** Pictures count by their addresses. */
function linesOf({ content }: Note): ReadonlySet<string> {
  const text = noteHtmlToDelta(content)
    .map(({ insert }) => (typeof insert === 'string' ? insert : JSON.stringify(insert)))
    .join('');
  return new Set(
    text
      .split('\n')
      .map(line => line.trim())
      .filter(Boolean),
  );
}
