/*
 * Lays out one note from the state in `editor`. The phase of the note decides between an alert and
 * the editing column, and `isWide` picks the header and status bar that go with it. Keys pressed
 * in the text or on a button bubble up to one handler on the root element, which passes them to
 * the find state or to the save.
 */
import CircularProgress from '@mui/material/CircularProgress';
import type { KeyboardEvent } from 'react';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { NoteAiButton } from '../ai_help/note_ai_button.tsx';
import { noteColors } from '../list/note_colors.tsx';
import { FindBar } from './find/find_bar.tsx';
import styles from './note_editor.module.css';
import type { NoteEditorState } from './note_editor.ts';
import { NotePhoneHeader } from './note_phone_header.tsx';
import { PhoneStatusBar, WideStatusBar } from './status/note_status_bar.tsx';
import { NoteSurface } from './surface/note_surface.tsx';
import { type FullScreen, NoteToolbar } from './toolbar/note_toolbar.tsx';

interface NoteEditorProps {
  readonly editor: NoteEditorState;
  /**
   * On false, the phone header appears and the status bar is the phone one.
   */
  readonly isWide: boolean;
  /** Leaves the note. The button for it stands above the note on phones. */
  readonly onBack?: (() => unknown) | undefined;
  /**
   * When it is left out, the wide status bar is told that full screen is off.
   */
  readonly fullScreen?: FullScreen | undefined;
}

/** The open note with its toolbar. */
export function NoteEditor({ editor, isWide, onBack, fullScreen }: NoteEditorProps) {
  const { find, note } = editor;
  // The find state has a notifier of its own, so this component listens to it directly to show or
  // remove the bar.
  const isFindOpen = useNotifier(find, () => find.isOpen);
  /** Takes the keys of the editor before the browser or the page around acts on them. */
  function pressed(event: KeyboardEvent): void {
    // During composition the keys belong to the input method: Escape there drops the candidate and
    // must not close the find bar.
    if (event.nativeEvent.isComposing) return;
    const isCommand = event.ctrlKey || event.metaKey;
    // Shift or Caps Lock turns "f" into "F"; in lower case both match, and so do "F3" and "Escape"
    // below.
    const key = event.key.toLowerCase();
    if (isCommand && key === 'f') find.open();
    else if (isCommand && key === 's') void editor.saveNow();
    else if (key === 'f3') find.step(event.shiftKey);
    else if (key === 'escape' && find.isOpen) find.close();
    else return;
    // Only handled keys get here. Escape with the find bar closed has returned above, so a
    // surrounding element can still act on it, while Ctrl+S no longer brings up the browser's own
    // save dialog.
    event.preventDefault();
    event.stopPropagation();
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the focus is that of the text or a button in it.
    <div
      className={isWide ? styles.body : styles.phone}
      style={noteColors(editor.colorValue)}
      onKeyDown={pressed}
    >
      {!isWide && <NotePhoneHeader editor={editor} onBack={onBack} />}
      {note.phase === 'unreadable' ? (
        <div role="alert" className={styles.message}>
          <strong>这条便签暂时无法读取</strong>
          <p>保存的内容没有改动。</p>
          {note.note?.plainText && <p className={styles.readable}>{note.note.plainText}</p>}
        </div>
      ) : (
        <div className={`${styles.editor} ${isFindOpen ? styles.finding : ''}`}>
          <NoteToolbar editor={editor} isWide={isWide} fullScreen={fullScreen} />
          {isFindOpen && <FindBar find={find} />}
          {note.phase === 'loading' && (
            <CircularProgress size={28} aria-label="正在打开" className={styles.waiting} />
          )}
          <NoteSurface editor={editor} />
          {note.phase === 'open' && <NoteAiButton editor={editor} />}
          {note.note && (
            <div className={styles.status}>
              {isWide ? (
                <WideStatusBar editor={editor} note={note.note} isFullScreen={fullScreen?.isOn === true} />
              ) : (
                <PhoneStatusBar editor={editor} note={note.note} />
              )}
            </div>
          )}
        </div>
      )}
    </div>
  );
}
