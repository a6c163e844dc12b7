import type { Services } from '../../../app_state/services.ts';
import { type FormDialog, showFormDialog } from '../../../form_parts/drafts/show_form_dialog.tsx';
import { HolidayFormState } from './holiday_form.ts';
import { HolidayForm } from './holiday_form.tsx';

/**
 * Opens the form of a festival, without an id for a new one. Resolves when it is closed: true when the festival was
 * saved.
 */
export function showHolidayEditor(services: Services, id?: number): Promise<boolean> {
  return showFormDialog(services, holidayDialog(new HolidayFormState(services, id)));
}

export function holidayDialog(form: HolidayFormState): FormDialog {
  return {
    title: form.isNew ? '添加节日' : '编辑节日',
    state: form,
    draw: onSaved => <HolidayForm form={form} onSaved={onSaved} />,
  };
}
