/*
 * Draws the parts that item forms share: a frame around the cards, a button for smart dates and a
 * bottom bar with the send or save button. None of them keeps form state; they read it through
 * `useNotifier`, which ties their values to `form.revision`. The frame and the bar each get an
 * `onSave` callback, so the shortcut and the button lead to saving without either knowing how it
 * is done. The frame also shows a note with a reset button while the form holds restored content.
 */
import ArrowUpwardRounded from '@mui/icons-material/ArrowUpwardRounded';
import AutoFixHighRounded from '@mui/icons-material/AutoFixHighRounded';
import Button from '@mui/material/Button';
import Tooltip from '@mui/material/Tooltip';
import { type KeyboardEvent, type ReactNode, type RefObject, useEffect, useRef } from 'react';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { CalendarItem } from '../../events/model/calendar_item.ts';
import { useKeepOpen } from '../../ui_common/dialogs/keep_open.tsx';
import { isEnter } from '../../ui_common/keyboard/enter_key.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import type { ItemForm } from './item_form.ts';
import styles from './item_form_view.module.css';

interface FormPartProps {
  readonly form: ItemForm<CalendarItem>;
}

interface ItemFormFrameProps extends FormPartProps {
  readonly onSave: () => void;
  readonly children: ReactNode;
}

/** Around the cards of a form: Ctrl+Enter saves from everywhere, and while that runs the form stays open. */
export function ItemFormFrame({ form, onSave, children }: ItemFormFrameProps) {
  useKeepOpen(useNotifier(form.revision, () => form.isSaving));
  const frame = useRef<HTMLDivElement>(null);
  useFieldInSight(frame);

  function onKeyDown(event: KeyboardEvent) {
    // Ctrl and the Meta key both count, so Cmd+Enter works on a Mac. Any other key goes on to the
    // field untouched.
    if (!isEnter(event) || !(event.ctrlKey || event.metaKey)) return;
    // The title does something of its own at Enter.
    event.stopPropagation();
    // Without this the browser would still do its own thing at Enter, such as breaking the line in
    // a text area or pressing a focused button.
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
      // Focus outside this frame is left alone, and with no focused element `contains(null)` is
      // false. With `nearest` a field that is already in sight does not move.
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

export function SmartDateButton({ form }: FormPartProps) {
  const settings = useService(appSettingsKey);
  const isOn = useNotifier(form.revision, () => settings.aiSmartDateParseEnabled);
  return (
    <CvAppBarActionButton
      icon={<AutoFixHighRounded />}
      tooltip={isOn ? '已开启智能日期识别，点击关闭' : '已关闭智能日期识别，点击开启'}
      density="compact"
      className={isOn ? styles.smartOn : styles.smartOff}
      onClick={() => form.toggleSmartDates()}
    />
  );
}

interface FormBarProps extends FormPartProps {
  readonly onSave: () => void;
  /** Where the item goes: its calendar or list. */
  readonly children: ReactNode;
}

/** The last line of a form, with the button that sends or saves. */
export function FormBar({ form, onSave, children }: FormBarProps) {
  // This changes only the look and the `aria-disabled` state. A click still reaches `onSave`
  // during a save, so the callback has to cope with a second call.
  const isSaving = useNotifier(form.revision, () => form.isSaving);
  // A title of blanks counts as none: '  ' trims to '', which disables the button and leaves the
  // tooltip without text, so none is shown.
  const hasTitle = useNotifier(form.revision, () => form.title.text.trim() !== '');
  const isNew = useNotifier(form.revision, () => form.isNew);
  // Serves as tooltip and as `aria-label`. A new item shows just an arrow, so the label is what a
  // screen reader has to go by.
  const name = isNew ? '发送' : '保存';
  return (
    <footer className={styles.bar}>
      {children}
      <Tooltip title={hasTitle ? name : ''}>
        <span className={styles.send}>
          <Button
            variant="contained"
            aria-label={name}
            disabled={!hasTitle}
            // `disabled` would take the focus away.
            aria-disabled={isSaving}
            className={`${isNew ? styles.arrow : ''} ${isSaving ? styles.busy : ''}`}
            onClick={onSave}
          >
            {isNew ? <ArrowUpwardRounded /> : name}
          </Button>
        </span>
      </Tooltip>
    </footer>
  );
}
