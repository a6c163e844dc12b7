import { deviceKey } from '../../app_state/device_services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { dateText } from '../../calendar_core/days/date_texts.ts';
import { showDatePickerForStyle } from '../../month_grid/pickers/show_date_picker_for_style.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { DropdownField } from '../../ui_common/segments/dropdown_field.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';

interface DayFieldProps {
  /** What the day is for. A screen reader says it before the day. */
  readonly label: string;
  /** The day. Null shows `otherwise`. */
  readonly value: DateTime | null;
  readonly otherwise: string;
  readonly onChange: (day: DateTime) => void;
}

/** A field that shows a day and lets the user choose another one. */
export function DayField({ label, value, otherwise, onChange }: DayFieldProps) {
  const presenter = useService(presenterKey);
  const { clock } = useService(deviceKey);
  const text = value ? dateText(value) : otherwise;

  async function pick(field: HTMLElement) {
    const day = await showDatePickerForStyle(presenter, value ?? clock.today, field);
    if (day) onChange(day.date);
  }

  return (
    <DropdownField
      label={text}
      semanticLabel={`${label}：${text}`}
      height={34}
      onClick={event => pick(event.currentTarget)}
    />
  );
}
