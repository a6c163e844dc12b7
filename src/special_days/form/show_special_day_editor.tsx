import type { Services } from '../../app_state/services.ts';
import { type FormDialog, showFormDialog } from '../../form_parts/drafts/show_form_dialog.tsx';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { type SpecialDayFormInput, SpecialDayFormState } from './special_day_form.ts';
import { SpecialDayForm } from './special_day_form.tsx';
import { specialDayKindLabel } from './special_day_kind.ts';

interface SpecialDayEditorInput extends SpecialDayFormInput {
  /** The control at which the form opens in a wide window. Without it, in the middle. */
  readonly anchor?: Anchor | undefined;
}

/** Opens the form of a special day. Resolves when it is closed: true when something was saved. */
export function showSpecialDayEditor(
  services: Services,
  { anchor, ...input }: SpecialDayEditorInput,
): Promise<boolean> {
  return showFormDialog(services, specialDayDialog(new SpecialDayFormState(services, input)), anchor);
}

export function specialDayDialog(form: SpecialDayFormState): FormDialog {
  return {
    title: (form.isNew ? '新建' : '编辑') + specialDayKindLabel(form.kind),
    state: form,
    draw: onSaved => <SpecialDayForm form={form} onSaved={onSaved} />,
  };
}
