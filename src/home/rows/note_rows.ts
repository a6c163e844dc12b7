import { notePreviewText } from '../../notes/list/note_preview.ts';
import type { Note } from '../../notes/store/note.ts';
import type { SummaryRow } from './summary_row.ts';

const mostNotes = 2;
const longestLine = 300;

/** What others may see of a locked note, wherever it is listed. */
export const hiddenNote = {
  title: '已加密便签',
  line: '在便签中解锁后查看',
  color: null,
  source: { kind: 'lockedNote' },
} as const;

/** The latest notes, starred ones first. */
export function buildNoteRows(notes: readonly Note[]): readonly SummaryRow[] {
  return notes
    .toSorted((a, b) => Number(b.isStar) - Number(a.isStar) || b.updatedAt.compareTo(a.updatedAt))
    .slice(0, mostNotes)
    .map(noteRow);
}

function noteRow(note: Note): SummaryRow {
  const { id, title, colorValue } = note;
  const row = { key: id, trailing: '', isStarred: false, date: null };
  if (note.isLock) return { ...row, ...hiddenNote };
  return {
    ...row,
    title: title.trim() || '无标题便签',
    line: note.isUnreadable ? '内容暂时无法读取' : previewOf(note),
    color: colorValue || null,
    source: { kind: 'note', id },
  };
}

/** The beginning of a note. It is cut between whole characters: half an emoji would be drawn as a question mark. */
function previewOf(note: Note): string {
  const text = notePreviewText(note).replaceAll(/[ \t]+/g, ' ');
  return [...text.slice(0, 2 * longestLine)].slice(0, longestLine).join('');
}
