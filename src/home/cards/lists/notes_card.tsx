import AddRounded from '@mui/icons-material/AddRounded';
import type { CSSProperties } from 'react';
import { cssColor } from '../../../ui_common/look/color.ts';
import { RowButton } from '../../../ui_common/rows/row_button.tsx';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import wholeLines from '../../../ui_common/text_measure/whole_lines.module.css';
import type { SummaryRow } from '../../rows/summary_row.ts';
import { useOverviewSummary } from '../../rows/use_overview_summary.tsx';
import type { CardProps } from '../card_props.ts';
import styles from './notes_card.module.css';

/** 便签: the latest notes, or a button for a first one. */
export function NotesCard({ size, actions, cornerInset }: CardProps) {
  const notes = useNotifier(useOverviewSummary().notes);
  if (!notes) return null;
  if (notes.length === 0) {
    return (
      <button
        type="button"
        className={styles.create}
        inert={!actions}
        onClick={() => actions?.createNote?.()}
      >
        <AddRounded />
        <b>新建便签</b>
        记下一点灵感
      </button>
    );
  }
  return (
    <ul className={styles.notes} inert={!actions} style={{ '--corner': `${cornerInset}px` } as CSSProperties}>
      {notes.slice(0, size === 'small' ? 1 : 2).map(note => (
        <li key={note.key} className={styles.note} style={{ '--own': ownColor(note) } as CSSProperties}>
          <RowButton
            className={styles.texts}
            // Without a name, a screen reader would read all that is seen of the note.
            aria-label={note.title}
            onClick={event => actions?.openRow(note, event.currentTarget)}
          >
            <b className={styles.title}>{note.title}</b>
            <span className={styles.room}>
              <span className={`${wholeLines.lines} ${styles.preview}`}>{note.line}</span>
            </span>
          </RowButton>
        </li>
      ))}
    </ul>
  );
}

function ownColor({ color }: SummaryRow): string | undefined {
  return color === null ? undefined : cssColor(color);
}
