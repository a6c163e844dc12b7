/*
 * Draws a note as a compact row of title, marks and metadata, with an extra line when the keyword
 * is found in its text.
 */
import DescriptionOutlined from '@mui/icons-material/DescriptionOutlined';
import { StarAndLock } from '../../groups/page/star_and_lock.tsx';
import { HighlightedText } from '../../ui_common/rows/highlighted_text.tsx';
import styles from './note_compact_row.module.css';
import { type NoteItemProps, NoteMetadata, NoteTitle } from './note_item_parts.tsx';
import { foundInText } from './note_preview.ts';

/** A note in the compact list: without its text, unless something was found there. */
export function NoteCompactRow(item: NoteItemProps) {
  const { note, keyword, isSinglePane } = item;
  // Null means that there is nothing to show from the text, which is also the answer for a locked
  // note, so its content does not leak into the row through a search.
  const found = foundInText(note, keyword);
  return (
    <div className={styles.row} title={isSinglePane ? undefined : note.title}>
      <DescriptionOutlined className={styles.icon} />
      <div className={styles.texts}>
        <div className={styles.heading}>
          <NoteTitle item={item} className={styles.title} />
          <StarAndLock item={note} />
        </div>
        {found !== null && (
          <p className={styles.found}>
            <HighlightedText text={found} query={keyword} />
          </p>
        )}
        <NoteMetadata item={item} />
      </div>
    </div>
  );
}
