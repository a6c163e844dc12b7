import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import type { NoteEditorState } from '../note_editor.ts';
import { longestNote } from '../note_length.ts';
import styles from './character_counter.module.css';

/** From this number on the user is told how much room is left. */
const nearlyFull = 0.9 * longestNote;

interface CharacterCounterProps {
  readonly editor: NoteEditorState;
  /** Whether the counter stands between the buttons of a phone. */
  readonly compact?: boolean;
  readonly showsLimit?: boolean;
}

export function CharacterCounter({ editor, compact = false, showsLimit = false }: CharacterCounterProps) {
  const count = useNotifier(editor.characterCount);
  const hasLimit = compact ? count >= nearlyFull : showsLimit;
  const state = count >= longestNote ? styles.full : count >= nearlyFull ? styles.nearlyFull : '';
  return (
    <span className={`${styles.counter} ${compact ? styles.compact : ''} ${state}`}>
      {count}
      {hasLimit && `/${longestNote}`}
      {compact ? '字' : ' 字'}
    </span>
  );
}
