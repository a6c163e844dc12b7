/*
 * Draws every note as a card, or a hint with a button when there are none. The page redraws from
 * the note manager's revision and keeps no state of its own; a press on a card or on the button
 * hands over to the functions that open or create a note. What a card shows is worked out from the
 * note alone, apart from the current year, which decides how its date is written.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import LockOutlined from '@mui/icons-material/LockOutlined';
import StickyNote2Outlined from '@mui/icons-material/StickyNote2Outlined';
import Button from '@mui/material/Button';
import ButtonBase from '@mui/material/ButtonBase';
import { type CSSProperties, useContext } from 'react';
import { deviceKey } from '../app_state/device_services.ts';
import { cssColor } from '../ui_common/look/color.ts';
import { usePhoneLayout } from '../ui_common/look/use_phone_layout.tsx';
import { ServicesContext } from '../ui_common/state/services_context.tsx';
import { useNotifier } from '../ui_common/state/use_notifier.tsx';
import { createNoteFor, openNotePage } from './editor/open_note_page.ts';
import styles from './recent_notes_page.module.css';
import type { Note } from './store/note.ts';
import { noteManagerKey } from './store/note_manager.ts';

/** All notes, the newest first. */
export function RecentNotesPage() {
  const services = useContext(ServicesContext);
  const manager = services.get(noteManagerKey);
  // The revision is what triggers a new drawing; the list is then read afresh from the manager.
  // Its order is taken as it comes, nothing is sorted here.
  const notes = useNotifier(manager.revision, () => manager.notes);
  const isPhone = usePhoneLayout();
  // Used in two places that exclude each other: the header when there are notes and the layout is
  // not the phone's, and the hint for an empty list in both layouts.
  const create = (
    <Button variant="contained" startIcon={<AddRounded />} onClick={() => createNoteFor(services)}>
      新建便签
    </Button>
  );
  return (
    <div className={styles.page}>
      <header className={styles.header}>
        <h1>便签</h1>
        {!isPhone && notes.length > 0 && create}
      </header>
      {notes.length > 0 ? (
        <ul className={styles.notes}>
          {notes.map(note => (
            <li key={note.id}>
              <NoteCard note={note} onClick={() => openNotePage(services, note)} />
            </li>
          ))}
        </ul>
      ) : (
        <div className={styles.empty}>
          <StickyNote2Outlined />
          <p>还没有便签</p>
          {create}
        </div>
      )}
    </div>
  );
}

function NoteCard({ note, onClick }: { readonly note: Note; readonly onClick: () => void }) {
  const services = useContext(ServicesContext);
  const { year } = services.get(deviceKey).clock.today;
  const { title, tag, isLock, plainText, colorValue } = note;
  const updatedAt = note.updatedAt.toDeviceTime();
  // The first line is left out, and a locked note gives nothing away. "买菜\n牛奶\n鸡蛋" becomes "牛奶
  // 鸡蛋". The cut to 300 characters comes before the split, which spares long notes the work; a
  // first line that fills all 300 leaves no preview.
  const preview = isLock ? '' : plainText.slice(0, 300).split('\n').slice(1).join(' ').trim();
  // The year is written only when it is not the current one: with today in 2025, 5 March 2024
  // gives "2024年3月5日" and 5 March 2025 gives "3月5日".
  const date = `${updatedAt.year === year ? '' : `${updatedAt.year}年`}${updatedAt.month}月${updatedAt.day}日`;
  // 0 stands for no colour: the property is then not set at all, and the stylesheet decides.
  const style = colorValue === 0 ? {} : ({ '--note-color': cssColor(colorValue) } as CSSProperties);
  return (
    <ButtonBase className={styles.card} style={style} onClick={onClick}>
      <span className={styles.title}>
        {isLock && <LockOutlined aria-label="已加锁" />}
        {title || '无标题'}
      </span>
      {preview !== '' && <span className={styles.preview}>{preview}</span>}
      <span className={styles.details}>{[date, tag].filter(text => text !== '').join(' · ')}</span>
    </ButtonBase>
  );
}
