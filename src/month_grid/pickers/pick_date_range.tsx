import type { Presenter } from '../../ui_common/dialogs/presenter.ts';
import type { DateRange, DateRangeOptions } from './date_range_picker.ts';
import { DateRangePicker } from './date_range_picker.tsx';

interface PickedRangeOptions extends DateRangeOptions {
  readonly title: string;
}

/** Asks for a range of days, however long. Null when the user turns away. */
export function pickDateRange(
  presenter: Presenter,
  { title, ...options }: PickedRangeOptions,
): Promise<DateRange | null> {
  return presenter.showAdaptiveFormSheet<DateRange>(
    title,
    close => <DateRangePicker {...options} close={close} />,
    { maxWidth: 440 },
  );
}
