/*
 * Draws the dates of one period inside the shared frame, as two rows that each open a date picker.
 * A picked day goes into the form through `change`, and the form's revision redraws the rows.
 * Whether a later period exists decides the wording and whether the end may be left open.
 */
import EventAvailableOutlined from '@mui/icons-material/EventAvailableOutlined';
import EventOutlined from '@mui/icons-material/EventOutlined';
import Button from '@mui/material/Button';
import type { DateTime } from '../../../base/time/date_time.ts';
import { showDatePickerForStyle } from '../../../month_grid/pickers/show_date_picker_for_style.tsx';
import { presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import { SettingsGroup } from '../../../ui_common/rows/settings_group.tsx';
import { SettingsRow } from '../../../ui_common/rows/settings_row.tsx';
import { useService } from '../../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import styles from './cycle_editor.module.css';
import { CycleFormFrame, type CycleFormProps } from './cycle_form_frame.tsx';
import type { PeriodFormState } from './period_form.ts';

export function PeriodForm({ form, close }: CycleFormProps<PeriodFormState>) {
  useNotifier(form.revision);
  const presenter = useService(presenterKey);
  // `hasLaterPeriod` is worked out anew from the start in the form. If another period starts on
  // the 10th, a start on the 5th gives true and one on the 12th gives false.
  const { fields, hasLaterPeriod, isSaving } = form;
  const { start, end } = fields;

  // Calls `take` only if a day was picked, so leaving the picker changes nothing. The anchor is
  // read from the event before the wait, as React clears `currentTarget` after the handler.
  async function pick(day: DateTime, anchor: HTMLElement, take: (picked: DateTime) => void) {
    const picked = await showDatePickerForStyle(presenter, day, anchor);
    if (picked) take(picked.date);
  }

  // The button that clears the end is drawn only without a later period, since `isSound` refuses
  // an open end when one exists. With no end yet, its picker opens at the start date.
  return (
    <CycleFormFrame form={form} close={close}>
      <SettingsGroup
        footnote={
          hasLaterPeriod
            ? '这次经期之后已有记录，请填写实际结束日期。'
            : '只记录已发生的日期，尚未结束时保持进行中。'
        }
      >
        <SettingsRow
          fieldIcon={<EventOutlined />}
          title="开始日期"
          trailing={start.formatDateKey()}
          busy={isSaving}
          onClick={event => pick(start, event.currentTarget, picked => form.change({ start: picked }))}
        />
        <SettingsRow
          fieldIcon={<EventAvailableOutlined />}
          title="结束日期"
          trailing={end?.formatDateKey() ?? (hasLaterPeriod ? '选择结束日期' : '进行中')}
          busy={isSaving}
          onClick={event => pick(end ?? start, event.currentTarget, picked => form.change({ end: picked }))}
        />
        {end && !hasLaterPeriod && (
          <div className={styles.goesOn}>
            <Button size="small" disabled={isSaving} onClick={() => form.change({ end: null })}>
              尚未结束
            </Button>
          </div>
        )}
      </SettingsGroup>
    </CycleFormFrame>
  );
}
