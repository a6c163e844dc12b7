/*
 * Draws the reminder list of one item and connects it to its state. Rows for the presets and the
 * custom times call the state directly, while adding and editing go through the editor dialog,
 * whose answer is handed back to the state. The opener receives the state after mounting and can
 * read it while the dialog is open. Confirming closes with the finished reminders, cancelling with
 * null.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import EditOutlined from '@mui/icons-material/EditOutlined';
import Button from '@mui/material/Button';
import Checkbox from '@mui/material/Checkbox';
import { useEffect } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { ReminderTriggerType } from '../../app_state/enumerations.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import { describeReminder } from '../../events/texts/reminder_text.ts';
import { DialogButtons } from '../../ui_common/dialogs/dialog_buttons.tsx';
import { type Close, presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { StickyFoot } from '../../ui_common/dialogs/sticky_foot.tsx';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { LabeledRow } from '../../ui_common/rows/labeled_row.tsx';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import styles from './reminder_chooser.module.css';
import { type ReminderChooserOptions, ReminderChooserState } from './reminder_chooser.ts';
import { showReminderEditor } from './show_reminder_editor.tsx';

interface ReminderChooserProps extends ReminderChooserOptions {
  /** Gets the state, by which the opener knows what is ticked. Null: nothing of it counts. */
  readonly onShown: (chooser: ReminderChooserState | null) => void;
  /**
   * Null means cancelled, whereas an empty list is a valid answer: the item shall have no
   * reminders.
   */
  readonly close: Close<readonly EventReminder[]>;
}

/** The list in which reminders are chosen. Shown by `showReminderChooser`. */
export function ReminderChooser({ close, onShown, ...options }: ReminderChooserProps) {
  const presenter = useService(presenterKey);
  // Decides whether the switch for continuous reminders is drawn at all. The state works the same
  // without it.
  const { ringsWhenClosed } = useService(deviceKey).abilities;
  const chooser = useViewState(ReminderChooserState, {
    ...options,
    presenter,
    settings: useService(appSettingsKey),
    toasts: useService(toastCenterKey),
    pages: useService(pageOpenerKey),
  });
  // Handed over in an effect, not while drawing, as it calls into the opener. A new `onShown`
  // function gets the state again.
  useEffect(() => onShown(chooser), [onShown, chooser]);

  function cancel() {
    // Comes before closing, so that the opener has let go of the state by the time it learns of
    // the null answer.
    onShown(null);
    close(null);
  }

  // Null stands for a new reminder. Nothing is stored until the editor answers, so the row being
  // edited stays as it is meanwhile.
  async function edit(edited: ReminderTrigger | null) {
    // Null for an item with times, and for an all-day reminder that falls on no full hour.
    const day = chooser.dayOf(edited);
    const types = ReminderTriggerType.values;
    const trigger = await showReminderEditor(presenter, { trigger: edited, types, day });
    // Without an answer nothing changes. `take` needs the old trigger too, to replace that
    // reminder and not add a second one.
    if (trigger) chooser.take(trigger, edited);
  }

  // The trigger's JSON text is the key of a row, so a custom row whose time was edited is a new
  // row to React. An empty choice takes the change handler from the switch and hides the button
  // that clears, as there is nothing for them to act on. The confirming button reads the reminders
  // at the press, with the switch already applied to them.
  return (
    <>
      <ul className={styles.rows}>
        {chooser.presets.map(trigger => (
          <Row key={JSON.stringify(trigger)} chooser={chooser} trigger={trigger} />
        ))}
        {chooser.custom.map(trigger => (
          <Row
            key={JSON.stringify(trigger)}
            chooser={chooser}
            trigger={trigger}
            onEdit={() => edit(trigger)}
          />
        ))}
        <li>
          <button type="button" className={styles.add} onClick={() => edit(null)}>
            <AddRounded />
            添加自定义提醒
          </button>
        </li>
      </ul>
      <StickyFoot className={styles.footer}>
        {ringsWhenClosed && (
          <SettingsSwitchRow
            title="持续提醒"
            value={chooser.isContinuous}
            onChange={chooser.isEmpty ? undefined : isOn => chooser.setContinuous(isOn)}
          />
        )}
        <DialogButtons>
          {!chooser.isEmpty && (
            <Button color="error" className={styles.clear} onClick={() => chooser.clear()}>
              清除全部
            </Button>
          )}
          <Button onClick={cancel}>取消</Button>
          <Button variant="contained" onClick={() => close(chooser.reminders)}>
            确定
          </Button>
        </DialogButtons>
      </StickyFoot>
    </>
  );
}

interface RowProps {
  readonly chooser: ReminderChooserState;
  /**
   * The row stands for a time and not for one reminder: its checkbox covers all the reminders with
   * this trigger.
   */
  readonly trigger: ReminderTrigger;
  /** Opens the editor. Only for reminders that the user has made. */
  readonly onEdit?: () => void;
}

/**
 * Holds no state: the tick is read from the chooser at each drawing. Whether `onEdit` is given
 * decides both the custom title and the buttons for editing and deleting.
 */
function Row({ chooser, trigger, onEdit }: RowProps) {
  // The same trigger reads differently for an all-day item, so the text needs `allDay` as well.
  const text = describeReminder(trigger, chooser.props.allDay);
  return (
    <li>
      <LabeledRow
        title={onEdit ? `自定义（${text}）` : text}
        disabled={false}
        controlFirst
        control={({ id }) => (
          <Checkbox
            id={id}
            size="small"
            className={styles.check}
            checked={chooser.isChosen(trigger)}
            onChange={() => chooser.toggle(trigger)}
          />
        )}
        trailing={
          onEdit && (
            <span>
              <CvAppBarActionButton
                density="compact"
                icon={<EditOutlined />}
                tooltip="编辑此提醒"
                onClick={onEdit}
              />
              <CvAppBarActionButton
                density="compact"
                icon={<DeleteOutlineRounded />}
                tooltip="删除此提醒"
                onClick={() => chooser.delete(trigger)}
              />
            </span>
          )
        }
      />
    </li>
  );
}
