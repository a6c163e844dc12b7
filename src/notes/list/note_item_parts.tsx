import CalendarTodayOutlined from '@mui/icons-material/CalendarTodayOutlined';
import FolderOutlined from '@mui/icons-material/FolderOutlined';
import TextFieldsRounded from '@mui/icons-material/TextFieldsRounded';
import type { ReactNode } from 'react';
import { HighlightedText } from '../../ui_common/rows/highlighted_text.tsx';
import { RowButton } from '../../ui_common/rows/row_button.tsx';
import type { NotesPageState } from '../page/notes_page.ts';
import type { Note } from '../store/note.ts';
import styles from './note_item_parts.module.css';

export interface NoteItemProps {
  readonly note: Note;
  readonly page: NotesPageState;
  readonly look: 'row' | 'compact' | 'card';
  /** Such as 今天; empty without a day. */
  readonly dateLabel: string;
  /** Such as 工作 / 周报; null where the group goes without saying. */
  readonly groupPath: string | null;
  readonly keyword: string;
  readonly previewLines: number;
  /** Whether the note is open or, while notes are being chosen, chosen. */
  readonly isHighlighted: boolean;
  readonly isSelecting: boolean;
  readonly isSinglePane: boolean;
}

/** The title, as the button of the whole item: a press anywhere counts. */
export function NoteTitle({
  item,
  className,
}: {
  readonly item: NoteItemProps;
  readonly className?: string | undefined;
}) {
  const { note, page, keyword, isHighlighted, isSelecting } = item;
  return (
    <RowButton
      className={className}
      tabIndex={-1}
      aria-pressed={isSelecting ? isHighlighted : undefined}
      aria-current={!isSelecting && isHighlighted ? 'true' : undefined}
      onClick={() => page.openNote(note.id)}
    >
      <HighlightedText text={note.title.trim() || '无标题'} query={keyword} />
    </RowButton>
  );
}

/** Says where the note belongs and how long it is. The length of a locked note is nobody's business. */
export function NoteMetadata({ item }: { readonly item: NoteItemProps }) {
  const { note, dateLabel, groupPath, keyword } = item;
  return (
    <span className={styles.metadata}>
      {dateLabel !== '' && <NoteDateChip text={dateLabel} />}
      {groupPath !== null && (
        <NoteChip icon={<FolderOutlined />} label="分组">
          {groupPath}
        </NoteChip>
      )}
      {note.tag !== '' && <TagChip tag={note.tag} keyword={keyword} />}
      {!note.isLock && !note.isUnreadable && (
        <span className={styles.length}>
          <TextFieldsRounded />
          {note.plainText.length}字
        </span>
      )}
    </span>
  );
}

export function NoteDateChip({ text }: { readonly text: string }) {
  return (
    <NoteChip icon={<CalendarTodayOutlined />} label="日期">
      {text}
    </NoteChip>
  );
}

export function TagChip({ tag, keyword }: { readonly tag: string; readonly keyword: string }) {
  return (
    <span className={styles.tag}>
      <HighlightedText text={tag} query={keyword} />
    </span>
  );
}

interface NoteChipProps {
  readonly icon: ReactNode;
  readonly label: string;
  readonly children: string;
}

export function NoteChip({ icon, label, children }: NoteChipProps) {
  return (
    <span className={styles.chip} title={`${label}：${children}`}>
      {icon}
      <span>{children}</span>
    </span>
  );
}
