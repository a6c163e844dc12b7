/*
 * Opens a form sheet that asks for a number and hands the outcome back as a promise. The form
 * closes with an object or with null, and the exported function turns that into three results: the
 * trimmed text, null for done without a record, and 'cancelled' for no answer. The typed text
 * stays a string all the way; it is parsed just to decide whether it may be saved.
 */
import Button from '@mui/material/Button';
import InputAdornment from '@mui/material/InputAdornment';
import TextField from '@mui/material/TextField';
import { type FormEvent, useState } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { TrackedTick } from '../../events/model/todo_trackers.ts';
import { sheetDateText } from '../../form_parts/date_section/sheet_date_text.ts';
import { type Close, presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { recordManagerKey } from '../data/record_manager.ts';
import type { TrackerRecord } from '../data/tracker_record.ts';
import { measuresPairs } from '../figures/measures_state.ts';
import { recordNumbers } from '../figures/record_number.ts';
import { trackerTitle } from '../look/tracker_title.ts';
import styles from './numeric_completion_dialog.module.css';

/**
 * The object around the value keeps two endings apart: `{ value: null }` is a deliberate answer,
 * while closing with a bare null means there was none.
 */
interface NumericCompletion {
  /** The value as it was typed; null: the todo is done without a record. */
  readonly value: string | null;
}

/** Asks for the value of what a todo has just been ticked for. */
export async function showNumericCompletionDialog(
  services: Services,
  record: TrackerRecord,
  { anchor }: Pick<TrackedTick, 'anchor'> = {},
): Promise<string | null | 'cancelled'> {
  // `||` rather than `??`, so that an empty title is replaced too.
  const title = trackerTitle(services.get(recordManagerKey), record) || '记录数值';
  const answer = await services
    .get(presenterKey)
    .showAdaptiveFormSheet<NumericCompletion>(
      title,
      close => <NumericCompletionDialog title={title} record={record} close={close} />,
      { anchor, isTitleHidden: true },
    );
  // Tests the object, not its value. `{ value: null }` is truthy and gives null, while a null
  // answer gives 'cancelled'; testing `answer.value` would turn done without a record into a
  // cancellation.
  return answer ? answer.value : 'cancelled';
}

interface NumericCompletionDialogProps {
  readonly title: string;
  readonly record: TrackerRecord;
  readonly close: Close<NumericCompletion>;
}

function NumericCompletionDialog({ title, record, close }: NumericCompletionDialogProps) {
  const { today } = useService(deviceKey).clock;
  const [value, setValue] = useState('');
  const [isRefused, setIsRefused] = useState(false);
  // A unit of spaces alone becomes '' here, and then the field shows no unit at its end.
  const unit = record.unit.trim();

  // Runs for Enter in the field as well as for the submit button. Without preventDefault the
  // browser would send the form and load the page anew.
  function save(event: FormEvent) {
    event.preventDefault();
    // Text in which no number is found keeps the sheet open with an error. Accepted text is closed
    // with as typed, save for the spaces around it: " 138/85 " comes back as "138/85".
    if (recordNumbers({ value, unit }).length === 0) setIsRefused(true);
    else close({ value: value.trim() });
  }

  return (
    <form noValidate onSubmit={save}>
      <header className={styles.header}>
        <h2>{title}</h2>
        <span>{sheetDateText(record.time, { currentYear: today.year, isLunar: false })}</span>
      </header>
      <div className={styles.answer}>
        <TextField
          autoFocus
          placeholder="输入数值"
          value={value}
          error={isRefused}
          helperText={isRefused && '请输入有效数值'}
          onChange={event => {
            setValue(event.target.value);
            // The error lasts from a refused submit to the next edit; typing alone never brings it
            // up.
            setIsRefused(false);
          }}
          slotProps={{
            htmlInput: {
              'aria-label': '数值',
              // The number pad of phones has no slash.
              inputMode: measuresPairs(`${record.name} ${record.type}`) ? 'text' : 'decimal',
              enterKeyHint: 'done',
              autoComplete: 'off',
            },
            formHelperText: { role: 'alert' },
            input: {
              endAdornment: unit !== '' && (
                <InputAdornment position="end" className={styles.unit}>
                  {unit}
                </InputAdornment>
              ),
            },
          }}
        />
        <Button type="submit" variant="contained">
          保存并完成
        </Button>
      </div>
      <footer className={styles.others}>
        <Button onClick={() => close({ value: null })}>仅完成</Button>
        <Button onClick={() => close(null)}>取消</Button>
      </footer>
    </form>
  );
}
