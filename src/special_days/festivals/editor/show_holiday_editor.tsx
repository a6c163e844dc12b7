import type { Services } from '../../../app_state/services.ts';
import { type FormDialog, showFormDialog } from '../../../form_parts/drafts/show_form_dialog.tsx';
import { HolidayFormState } from './holiday_form.ts';
import { HolidayForm } from './holiday_form.tsx';

/** Without an id for a new festival. Resolves when the form is closed; true when it was saved. */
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
