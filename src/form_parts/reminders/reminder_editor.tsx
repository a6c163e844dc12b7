/*
 * Renders the form for one reminder and hands the result to close: a trigger on submit, null on
 * cancel. ReminderEditorState holds the draft, and each field only shows a part of it and sends
 * its edits through change. The trigger is derived from that draft, and while it is null the form
 * cannot be confirmed. Whether a day was given decides between two bodies: a day with an hour, or
 * a distance from the item that can give way to a fixed time.
 */
import Button from '@mui/material/Button';
import TextField from '@mui/material/TextField';
import type { CompositionEvent } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import type { ReminderTriggerType } from '../../app_state/enumerations.ts';
import { ClockTime } from '../../base/time/clock_time.ts';
import type { ReminderTrigger } from '../../events/model/event_reminder.ts';
import { showDatePickerForStyle } from '../../month_grid/pickers/show_date_picker_for_style.tsx';
import { DialogButtons } from '../../ui_common/dialogs/dialog_buttons.tsx';
import { type Close, presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { showTimeDialPicker } from '../../ui_common/pickers/times/show_time_dial_picker.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { SegmentedButtonGroup } from '../../ui_common/segments/segmented_button_group.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { ChoiceField } from '../choice_field.tsx';
import { digitsOf, typedDigits } from '../typed_digits.ts';
import styles from './reminder_editor.module.css';
import { mostDigits, type ReminderEditorOptions, ReminderEditorState } from './reminder_editor.ts';

interface ReminderEditorProps extends ReminderEditorOptions {
  readonly close: Close<ReminderTrigger>;
}

/** The form for one reminder: when an item reminds of itself. Shown by `showReminderEditor`. */
export function ReminderEditor({ close, ...options }: ReminderEditorProps) {
  // The clock is taken from the device services, so callers pass only the options. The state needs
  // it to propose a time one hour from now.
  const { clock } = useService(deviceKey);
  const editor = useViewState(ReminderEditorState, { ...options, clock });
  const { trigger } = editor;
  return (
    <form
      className={styles.form}
      onSubmit={event => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        // Null means cancelled to whoever opened the form, so a draft without a number must not
        // reach close.
        if (trigger) close(trigger);
      }}
    >
      {editor.isForDay ? <DayAndHour editor={editor} /> : <Distance editor={editor} />}
      <DialogButtons>
        <Button onClick={() => close(null)}>取消</Button>
        <Button type="submit" variant="contained" disabled={!trigger}>
          确定
        </Button>
      </DialogButtons>
    </form>
  );
}

interface PartProps {
  readonly editor: ReminderEditorState;
}

/**
 * The Record type makes the compiler ask for a label here as soon as a reminder type is added.
 */
const typeLabels: Readonly<Record<ReminderTriggerType, string>> = {
  beforeStart: '开始前',
  afterStart: '开始后',
  beforeEnd: '结束前',
  absoluteTime: '指定时间',
};
/**
 * There is no entry for absoluteTime: the lookup happens only in the branch where that type is
 * ruled out, and a fixed time has no amount.
 */
const amountLabels = { beforeStart: '提前时间', afterStart: '延后时间', beforeEnd: '结束前时间' } as const;
const units = [
  { value: 'day', label: '天' },
  { value: 'hour', label: '小时' },
  { value: 'minute', label: '分钟' },
] as const;

/**
 * A change of type touches nothing else in the draft, so the amount and unit are still there after
 * a visit to the fixed time. With a single type there is nothing to choose, and the segments are
 * left out.
 */
function Distance({ editor }: PartProps) {
  const { type, amount, unit } = editor.draft;
  return (
    <>
      {editor.types.length > 1 && (
        <SegmentedButtonGroup
          label="提醒方式"
          value={type}
          options={editor.types.map(value => ({ value, label: typeLabels[value] }))}
          onChange={value => editor.change({ type: value })}
          expand
        />
      )}
      {type === 'absoluteTime' ? (
        <FixedTime editor={editor} />
      ) : (
        <div className={styles.line}>
          <DigitsField
            label={amountLabels[type]}
            value={amount}
            onChange={value => editor.change({ amount: value })}
          />
          <ChoiceField
            label="单位"
            value={unit}
            options={units}
            height={42}
            onChange={value => editor.change({ unit: value })}
          />
        </div>
      )}
    </>
  );
}

function FixedTime({ editor }: PartProps) {
  const presenter = useService(presenterKey);
  const { time } = editor.draft;
  // The pickers deal with a date and a time of day separately, while the draft keeps both in one
  // value.
  const shownTime = new ClockTime(time.hour, time.minute);

  async function pickDate() {
    const date = await showDatePickerForStyle(presenter, time);
    // The picked date takes over the hour and minute of the draft: 00:40 on December 31 moved to
    // January 2 stays 00:40. A dismissed picker changes nothing.
    if (date) editor.change({ time: date.with({ hour: time.hour, minute: time.minute }) });
  }

  async function pickTime() {
    const picked = await showTimeDialPicker(presenter, shownTime);
    // Here the date stays, and only the hour and minute are replaced.
    if (picked) editor.change({ time: time.with({ hour: picked.hour, minute: picked.minute }) });
  }

  return (
    <div>
      <SettingsRow title="日期" trailing={time.formatDateKey()} onClick={pickDate} />
      <SettingsRow title="时间" trailing={String(shownTime)} onClick={pickTime} />
    </div>
  );
}

const dayKinds = [
  { value: true, label: '当天' },
  { value: false, label: '提前' },
];
/**
 * Only full hours can be chosen, from 0 to 23, because the draft keeps a plain hour without
 * minutes.
 */
const hours = Array.from({ length: 24 }, (_, hour) => ({
  value: hour,
  label: String(new ClockTime(hour, 0)),
}));

/**
 * On the day itself the number of days is hidden but stays in the draft, so it returns when the
 * user switches back. A reminder that begins on the same day has '1' waiting there.
 */
function DayAndHour({ editor }: PartProps) {
  const { isOnSameDay, daysBefore, hour } = editor.draft;
  return (
    <>
      <SegmentedButtonGroup
        label="提醒日"
        value={isOnSameDay}
        options={dayKinds}
        onChange={value => editor.change({ isOnSameDay: value })}
        expand
      />
      <div className={styles.line}>
        {!isOnSameDay && (
          <DigitsField
            label="提前天数"
            value={daysBefore}
            onChange={value => editor.change({ daysBefore: value })}
          />
        )}
        <ChoiceField
          label="时间"
          value={hour}
          options={hours}
          height={42}
          onChange={value => editor.change({ hour: value })}
        />
      </div>
    </>
  );
}

interface DigitsFieldProps {
  readonly label: string;
  readonly value: string;
  readonly onChange: (value: string) => void;
}

/**
 * The value stays text, so the field can be empty while someone types. The state turns it into a
 * number only when the trigger is read.
 */
function DigitsField({ label, value, onChange }: DigitsFieldProps) {
  return (
    <TextField
      label={label}
      value={value}
      className={styles.number}
      onChange={event => onChange(typedDigits(event))}
      slotProps={{
        htmlInput: {
          inputMode: 'numeric',
          autoComplete: 'off',
          maxLength: mostDigits,
          // An input method may compose full-width digits such as １０. Once it is done, the text of
          // the field itself is reduced to digits and passed on.
          onCompositionEnd: (event: CompositionEvent<HTMLInputElement>) =>
            onChange(digitsOf(event.currentTarget.value)),
        },
      }}
    />
  );
}
