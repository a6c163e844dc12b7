import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { changedDateFields, type FormDates } from '../../calendar_core/typed_dates/form_dates.ts';
import { editorDateLabel } from '../../events/texts/item_time_text.ts';
import { describeRecurrenceRule } from '../../events/texts/repeat_text.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';

/**
 * Lets a screen reader say which date the words of a title have become, as others see it. `label`: the date as the form
 * shows it.
 */
export function sayTypedDates(services: Services, before: FormDates, dates: FormDates, label?: string): void {
  const { start, end, allDay, recurrence, specialData } = dates;
  if (!start || changedDateFields(before, dates).length === 0) return;
  const currentYear = services.get(deviceKey).clock.today.year;
  const repeat = recurrence && `，${describeRecurrenceRule(recurrence, { start, specialData })}`;
  const text = label ?? `${editorDateLabel({ start, end, allDay }, { currentYear })}${repeat ?? ''}`;
  services.get(toastCenterKey).sayUnlessTold(`已识别，${text}`);
}
