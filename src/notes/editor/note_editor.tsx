import CircularProgress from '@mui/material/CircularProgress';
import type { CSSProperties, KeyboardEvent, ReactNode } from 'react';
import { cssColor } from '../../ui_common/look/color.ts';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { FindBar } from './find/find_bar.tsx';
import styles from './note_editor.module.css';
import type { NoteEditorState } from './note_editor.ts';
import { NoteSurface } from './surface/note_surface.tsx';
import { type FullScreenToggle, NoteToolbar } from './toolbar/note_toolbar.tsx';

interface NoteEditorProps {
  readonly editor: NoteEditorState;
  readonly isWide: boolean;
  /** Stands before the toolbar. */
  readonly leading?: ReactNode;
  readonly fullScreen?: FullScreenToggle | undefined;
  readonly statusBar?: ReactNode;
}

/** The open note with its toolbar. */
export function NoteEditor({ editor, isWide, leading, fullScreen, statusBar }: NoteEditorProps) {
  const { find, note } = editor;
  const isFindOpen = useNotifier(find, () => find.isOpen);
  if (note.phase === 'unreadable') {
    return (
      <div role="alert" className={styles.message}>
        <strong>这条便签暂时无法读取</strong>
        <p>保存的内容没有改动。</p>
      </div>
    );
  }

  /** Before the browser or the page around acts on them. */
  function pressed(event: KeyboardEvent): void {
    if (event.nativeEvent.isComposing) return;
    const isCommand = event.ctrlKey || event.metaKey;
    const key = event.key.toLowerCase();
    if (isCommand && key === 'f') find.open();
    else if (isCommand && key === 's') void editor.saveNow();
    else if (key === 'f3') find.step(event.shiftKey);
    else if (key === 'escape' && find.isOpen) find.close();
    else return;
    event.preventDefault();
    event.stopPropagation();
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the focus is that of the text or a button in it.
    <div
      className={`${styles.editor} ${isFindOpen ? styles.finding : ''}`}
      style={noteColors(note.note?.colorValue ?? 0)}
      onKeyDown={pressed}
    >
      <NoteToolbar editor={editor} isWide={isWide} leading={leading} fullScreen={fullScreen} />
      {isFindOpen && <FindBar find={find} />}
      {note.phase === 'loading' && (
        <CircularProgress size={28} aria-label="正在打开" className={styles.waiting} />
      )}
      <NoteSurface editor={editor} />
      {statusBar && <div className={styles.status}>{statusBar}</div>}
    </div>
  );
}

/** For the styles of whatever takes on the colour of a note. */
export function noteColors(color: number): CSSProperties {
  return color === 0 ? {} : ({ '--note-color': cssColor(color) } as CSSProperties);
}
