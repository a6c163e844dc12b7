import type { Versions } from '../../cloud/cloud_kind.ts';
import { linesOfNote, mergeNoteHtml } from '../../richtext/delta/merge_note_html.ts';
import type { Note } from '../store/note.ts';

type NoteVersions = Versions<Note> & { readonly theirs: Note };

interface MergedText {
  readonly content: string;
  /** Whether words of `theirs` had no place in the text. */
  readonly isApart: boolean;
}

/**
 * The text of a note that was changed here and elsewhere: all that was written, unless both have changed the same line.
 * `isOwn`: this device has sent `theirs` itself, be it with a request that arrived late.
 */
export function mergeNoteText({ mine, theirs, previous }: NoteVersions, isOwn: boolean): MergedText {
  const textOf = ({ content }: Note) => ({ content, isApart: false });
  if (theirs.content === (previous ?? mine).content) return textOf(mine);
  const isWritten = mine.content !== previous?.content;
  if (isOwn) return textOf(isWritten || !holdsAll(theirs, mine) ? mine : theirs);
  if (previous) {
    let isApart = false;
    const versions = { mine: mine.content, theirs: theirs.content, previous: previous.content };
    const content = mergeNoteHtml(versions, lines => {
      isApart = true;
      return lines.mine;
    });
    return content === null ? { content: mine.content, isApart: true } : { content, isApart };
  }
  if (holdsAll(mine, theirs)) return textOf(mine);
  return holdsAll(theirs, mine) ? textOf(theirs) : { content: mine.content, isApart: true };
}

export function holdsAll(note: Note, other: Note): boolean {
  const lines = new Set(linesOfNote(note.content).map(({ text }) => text));
  return linesOfNote(other.content).every(({ text }) => text === '' || lines.has(text));
}
