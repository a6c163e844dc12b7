import Button from '@mui/material/Button';
import { type KeyboardEvent, type ReactNode, type RefObject, useEffect, useRef } from 'react';
import type { Listenable } from '../../base/change/change_notifier.ts';
import { useKeepOpen } from '../../ui_common/dialogs/keep_open.tsx';
import { SaveButton } from '../../ui_common/dialogs/save_button.tsx';
import { isEnter } from '../../ui_common/keyboard/enter_key.ts';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import styles from './form_frame.module.css';

/** What all forms of one item have in common. */
export interface FormStatus {
  readonly revision: Listenable;
  readonly isNew: boolean;
  readonly isSaving: boolean;
  /** What may take long, and goes on without the form. */
  readonly canCloseWhileSaving?: boolean;
  /** What was typed earlier and never saved has come back. */
  readonly isRestored: boolean;
  /** False while there is nothing to save. */
  readonly canSave: boolean;
  clear(): void;
}

interface FormPartProps {
  readonly form: FormStatus;
}

interface FormFrameProps extends FormPartProps {
  readonly onSave: () => void;
  readonly children: ReactNode;
}

/** Around the cards of a form: Ctrl+Enter saves from everywhere, and while that runs the form stays open, as a rule. */
export function FormFrame({ form, onSave, children }: FormFrameProps) {
  useKeepOpen(useNotifier(form.revision, () => form.isSaving && !form.canCloseWhileSaving));
  const frame = useRef<HTMLDivElement>(null);
  useFieldInSight(frame);

  function onKeyDown(event: KeyboardEvent) {
    if (!isEnter(event) || !(event.ctrlKey || event.metaKey)) return;
    // The title does something of its own at Enter.
    event.stopPropagation();
    event.preventDefault();
    onSave();
  }

  return (
    // Takes the focus from a press between the fields, so that the keys still work.
    <div ref={frame} tabIndex={-1} className={styles.form} onKeyDownCapture={onKeyDown}>
      <RestoredNote form={form} onCleared={() => frame.current?.querySelector('textarea')?.focus()} />
      {children}
    </div>
  );
}

/** The keyboard of a phone takes its room when the field has the focus already. */
function useFieldInSight(frame: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const show = () => {
      const field = document.activeElement;
      if (frame.current?.contains(field)) field?.scrollIntoView({ block: 'nearest' });
    };
    window.addEventListener('resize', show);
    return () => window.removeEventListener('resize', show);
  }, [frame]);
}

interface RestoredNoteProps extends FormPartProps {
  /** A new item is begun anew. */
  readonly onCleared: () => void;
}

function RestoredNote({ form, onCleared }: RestoredNoteProps) {
  const isRestored = useNotifier(form.revision, () => form.isRestored);
  if (!isRestored) return null;

  function clear() {
    form.clear();
    if (form.isNew) onCleared();
  }

  return (
    <p className={styles.note}>
      {form.isNew ? '这是上次没有保存的内容' : '这是上次没有保存的修改'}
      <Button size="small" onClick={clear}>
        {form.isNew ? '清空' : '放弃修改'}
      </Button>
    </p>
  );
}

interface FormBarProps extends FormPartProps {
  readonly onSave: () => void;
  /** Where more is to be said than 保存. */
  readonly label?: string | undefined;
  /** Where the item goes: its calendar or list. Without it the button takes the whole line. */
  readonly children?: ReactNode;
}

/** The last line of every form, which stays in sight, with the button that saves at its end. */
export function FormBar({ form, onSave, label = '保存', children }: FormBarProps) {
  const isSaving = useNotifier(form.revision, () => form.isSaving);
  const canSave = useNotifier(form.revision, () => form.canSave);
  return (
    <footer className={styles.bar}>
      {children}
      <span className={styles.save}>
        <SaveButton saving={isSaving} disabled={!canSave} onClick={onSave}>
          {label}
        </SaveButton>
      </span>
    </footer>
  );
}
