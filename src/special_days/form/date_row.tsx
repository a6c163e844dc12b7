/*
 * Shows the date of a special day as a settings row that opens a date picker when clicked. The
 * form state supplies the picker's start and format and receives the result, while the event it
 * holds feeds the preview badge at the end of the row. A missing year takes the place of that
 * badge.
 */
import CalendarMonthOutlined from '@mui/icons-material/CalendarMonthOutlined';
import type { DateTime } from '../../base/time/date_time.ts';
import { PillBadge } from '../../ui_common/cards/pill_badge.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { showDropdownDatePicker } from '../../ui_common/pickers/dates/show_dropdown_date_picker.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import styles from './date_row.module.css';
import { pickedDateLabel } from './special_date_captions.ts';
import type { SpecialDayFormState } from './special_day_form.ts';
import { specialDayAccentColor } from './special_day_kind.ts';
import { countdownCaption, specialDayPreviewText } from './special_day_preview.ts';

interface DateRowProps {
  readonly form: SpecialDayFormState;
  readonly today: DateTime;
}

/** The row for the date. It also says what is next on that. */
export function DateRow({ form, today }: DateRowProps) {
  const presenter = useService(presenterKey);
  const { kind, fields, event } = form;
  const { date } = fields;

  async function pick(anchor: HTMLElement) {
    // The month and day format is used when the year is unknown, so the user is not made to name
    // one.
    const picked = await showDropdownDatePicker(presenter, {
      initialDate: form.pickerDate,
      dateType: 'all',
      formatType: form.isYearUnknown ? 'md' : 'ymd',
      anchor,
    });
    // Nothing is picked when the dialog is dismissed, and the form then keeps its date.
    if (picked) form.pickDate(picked);
  }

  // A countdown's caption comes from its fields and event together, even when no date is set.
  // Other kinds show the date itself or a prompt to choose one.
  const caption =
    kind === 'countdown' ? countdownCaption(fields, event) : date ? pickedDateLabel(date) : '点击选择日期';
  // No preview is worked out while the year is missing or there is no event.
  const preview = form.needsYear ? null : event && specialDayPreviewText(event, today);
  return (
    <SettingsRow
      fieldIcon={<CalendarMonthOutlined />}
      title={<span className={date ? styles.caption : styles.hint}>{caption}</span>}
      trailing={
        form.needsYear ? (
          <span className={styles.missing}>请选择年份</span>
        ) : (
          preview && (
            <span className={styles.preview}>
              <PillBadge text={preview} color={specialDayAccentColor(kind)} />
            </span>
          )
        )
      }
      onClick={({ currentTarget }) => pick(currentTarget)}
    />
  );
}
