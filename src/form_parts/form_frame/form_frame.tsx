import CloseRounded from '@mui/icons-material/CloseRounded';
import Button from '@mui/material/Button';
import { type KeyboardEvent, type ReactNode, type RefObject, useEffect, useRef } from 'react';
import type { Listenable } from '../../base/change/change_notifier.ts';
import { useKeepOpen } from '../../ui_common/dialogs/keep_open.tsx';
import { SaveButton } from '../../ui_common/dialogs/save_button.tsx';
import { isEnter } from '../../ui_common/keyboard/enter_key.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import type { LeftText } from '../drafts/left_text.ts';
import styles from './form_frame.module.css';

/** What frame and bar need to know of a form. */
export interface FormStatus {
  readonly revision: Listenable;
  readonly isNew: boolean;
  readonly isSaving: boolean;
  /** Whether saving may take long, and goes on without the form. */
  readonly canCloseWhileSaving?: boolean;
  /** What an earlier form has left. */
  readonly left: LeftText | null;
  /** Whether there is something to save. */
  readonly canSave: boolean;
}

interface FormPartProps {
  readonly form: FormStatus;
}

interface FormFrameProps extends FormPartProps {
  readonly onSave: () => void;
  readonly children: ReactNode;
}

/**
 * Stands around the cards of a form: Ctrl+Enter saves from everywhere, and while that runs the form stays open, as a
 * rule.
 */
export function FormFrame({ form, onSave, children }: FormFrameProps) {
  useKeepOpen(useNotifier(form.revision, () => form.isSaving && !form.canCloseWhileSaving));
  const left = useNotifier(form.revision, () => form.left);
  const isSaving = useNotifier(form.revision, () => form.isSaving);
  const frame = useRef<HTMLDivElement>(null);
  useFieldInSight(frame);

  function onKeyDown(event: KeyboardEvent) {
    if (!isEnter(event) || !(event.ctrlKey || event.metaKey)) return;
    // The title must not get this key: it does something of its own at Enter.
    event.stopPropagation();
    event.preventDefault();
    onSave();
  }

  return (
    // The frame takes the focus from a press between the fields, so that the keys still work.
    <div ref={frame} tabIndex={-1} className={styles.form} onKeyDownCapture={onKeyDown}>
      {left && <LeftLine left={left} isSaving={isSaving} frame={frame} />}
      {children}
    </div>
  );
}

/** Scrolls to the field that has the focus when a phone's keyboard takes its room, which is only after that. */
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

interface LeftLineProps {
  readonly left: LeftText;
  readonly isSaving: boolean;
  /** The frame of the form, which takes the focus when the line goes. */
  readonly frame: RefObject<HTMLElement | null>;
}

function LeftLine({ left, isSaving, frame }: LeftLineProps) {
  const text = useNotifier(left.revision, () => left.offered);
  if (text === null) return null;

  function goOn() {
    left.goOn();
    frame.current?.querySelector('textarea')?.focus();
  }

  function forget() {
    left.offer(null);
    frame.current?.focus();
  }

  return (
    <div inert={isSaving} className={styles.left}>
      <p>{text === '' ? '上次有内容没有保存' : `上次没有保存：${text}`}</p>
      <Button size="small" onClick={goOn}>
        继续编辑
      </Button>
      <CvAppBarActionButton
        icon={<CloseRounded />}
        tooltip="不再保留"
        density="dense"
        iconSize={18}
        onClick={forget}
      />
    </div>
  );
}

interface FormBarProps extends FormPartProps {
  readonly onSave: () => void;
  /** What the button says, where that is more than 保存. */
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
