/*
 * Draws a note for the grid: title, a preview of its text, and a footer of marks and chips. The
 * parts shared with the other looks come from `note_item_parts.tsx`.
 */
import FolderOutlined from '@mui/icons-material/FolderOutlined';
import LockOutlined from '@mui/icons-material/LockOutlined';
import { StarAndLock } from '../../groups/page/star_and_lock.tsx';
import { HighlightedText } from '../../ui_common/rows/highlighted_text.tsx';
import styles from './note_card.module.css';
import { NoteChip, NoteDateChip, type NoteItemProps, NoteTitle, TagChip } from './note_item_parts.tsx';
import { shownPreview } from './note_preview.ts';

/** A note in the grid, on its colour. */
export function NoteCard(item: NoteItemProps) {
  const { note, keyword, dateLabel, groupPath } = item;
  // A locked note shows a lock where its text would be, and a note without a preview shows a dash.
  // The group path appears only during a search, even when `groupPath` is given, so a card without
  // a keyword leaves it out.
  return (
    <div className={styles.card}>
      <NoteTitle item={item} className={styles.title} />
      <div className={styles.content}>
        {note.isLock ? (
          <LockOutlined className={styles.lock} />
        ) : (
          <p className={styles.preview}>
            <HighlightedText text={shownPreview(note, keyword) || '—'} query={keyword} />
          </p>
        )}
      </div>
      <div className={styles.footer}>
        <StarAndLock item={note} />
        {keyword !== '' && groupPath !== null && (
          <NoteChip icon={<FolderOutlined />} label="分组">
            {groupPath}
          </NoteChip>
        )}
        {note.tag !== '' && <TagChip tag={note.tag} keyword={keyword} />}
        {dateLabel !== '' && (
          <span className={styles.date}>
            <NoteDateChip text={dateLabel} />
          </span>
        )}
      </div>
    </div>
  );
}
