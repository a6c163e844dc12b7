import ArrowUpwardRounded from '@mui/icons-material/ArrowUpwardRounded';
import Button from '@mui/material/Button';
import { type KeyboardEvent, type ReactNode, type RefObject, useEffect, useRef } from 'react';
import type { Listenable } from '../../base/change/change_notifier.ts';
import { useKeepOpen } from '../../ui_common/dialogs/keep_open.tsx';
import { Hint } from '../../ui_common/hints/hint.tsx';
import { isEnter } from '../../ui_common/keyboard/enter_key.ts';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import styles from './form_frame.module.css';

/** What all forms of one item have in common. */
export interface FormStatus {
  readonly revision: Listenable;
  readonly isNew: boolean;
  readonly isSaving: boolean;
  /** What was typed earlier and never saved has come back. */
  readonly isRestored: boolean;
  /** Without a title, or a name, there is nothing to save. */
  readonly hasTitle: boolean;
  clear(): void;
}

interface FormPartProps {
  readonly form: FormStatus;
}

interface FormFrameProps extends FormPartProps {
  readonly onSave: () => void;
  readonly children: ReactNode;
}

/** Around the cards of a form: Ctrl+Enter saves from everywhere, and while that runs the form stays open. */
export function FormFrame({ form, onSave, children }: FormFrameProps) {
  useKeepOpen(useNotifier(form.revision, () => form.isSaving));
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
    <div ref={frame} className={styles.form} onKeyDownCapture={onKeyDown}>
      <RestoredNote form={form} />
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

function RestoredNote({ form }: FormPartProps) {
  const isRestored = useNotifier(form.revision, () => form.isRestored);
  if (!isRestored) return null;
  return (
    <p className={styles.note}>
      {form.isNew ? '这是上次没有保存的内容' : '这是上次没有保存的修改'}
      <Button size="small" onClick={() => form.clear()}>
        {form.isNew ? '清空' : '放弃修改'}
      </Button>
    </p>
  );
}

interface FormBarProps extends FormPartProps {
  readonly onSave: () => void;
  /** What the button says for a new item; without it there is an arrow. */
  readonly createLabel?: string;
  /** Where the item goes: its calendar or list. */
  readonly children: ReactNode;
}

/** The last line of a form, with the button that sends or saves. */
export function FormBar({ form, onSave, createLabel, children }: FormBarProps) {
  const isSaving = useNotifier(form.revision, () => form.isSaving);
  const hasTitle = useNotifier(form.revision, () => form.hasTitle);
  const isNew = useNotifier(form.revision, () => form.isNew);
  const name = isNew ? (createLabel ?? '发送') : '保存';
  const hasArrow = isNew && !createLabel;
  return (
    <footer className={styles.bar}>
      {children}
      <Hint title={hasTitle && hasArrow ? name : ''}>
        <span className={styles.send}>
          <Button
            variant="contained"
            aria-label={name}
            disabled={!hasTitle}
            // `disabled` would take the focus away.
            aria-disabled={isSaving}
            className={`${hasArrow ? styles.arrow : ''} ${isSaving ? styles.busy : ''}`}
            onClick={onSave}
          >
            {hasArrow ? <ArrowUpwardRounded /> : name}
          </Button>
        </span>
      </Hint>
    </footer>
  );
}
