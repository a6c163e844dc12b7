/*
 * Draws one note as a row: a heading with marks and title, then a preview, then the metadata. With
 * zero preview lines the preview is left out altogether.
 */
import LockOutlined from '@mui/icons-material/LockOutlined';
import { StarAndLock } from '../../groups/page/star_and_lock.tsx';
import { HighlightedText } from '../../ui_common/rows/highlighted_text.tsx';
import { type NoteItemProps, NoteMetadata, NoteTitle } from './note_item_parts.tsx';
import { shownPreview } from './note_preview.ts';
import styles from './note_row.module.css';

/** A note in the list, with the beginning of its text. */
export function NoteRow(item: NoteItemProps) {
  const { note, keyword, previewLines } = item;
  return (
    <div className={styles.row}>
      <div className={styles.heading}>
        <StarAndLock item={note} />
        <NoteTitle item={item} className={styles.title} />
      </div>
      {previewLines > 0 && <Preview {...{ note, keyword, previewLines }} />}
      <NoteMetadata item={item} />
    </div>
  );
}

function Preview({ note, keyword, previewLines }: Pick<NoteItemProps, 'note' | 'keyword' | 'previewLines'>) {
  // The lock is asked about first, so a note that is both locked and unreadable shows only the
  // lock, and its text is never fetched for the row.
  if (note.isLock) {
    return (
      <p className={styles.hidden}>
        <LockOutlined /> 已加锁
      </p>
    );
  }
  if (note.isUnreadable) return <p className={styles.hidden}>内容暂时无法读取</p>;
  // Cut around the first match while searching, so that a match far into a long text is still part
  // of what is drawn.
  const text = shownPreview(note, keyword);
  if (text === '') return null;
  return (
    <p className={styles.preview} style={{ WebkitLineClamp: previewLines }}>
      <HighlightedText text={text} query={keyword} />
    </p>
  );
}
