/*
 * Builds the state of a record form and shows it in a form dialog. The dialog and the drawn form
 * share this one state, and the promise tells how it ended.
 */
import type { Services } from '../../app_state/services.ts';
import { showFormDialog } from '../../form_parts/drafts/show_form_dialog.tsx';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { TrackerRecordFormState, type TrackerRecordInput } from './tracker_record_form.ts';
import { TrackerRecordForm } from './tracker_record_form.tsx';

export function showRecordForm(
  services: Services,
  input: TrackerRecordInput,
  anchor?: Anchor,
): Promise<boolean> {
  const form = new TrackerRecordFormState(services, input);
  // A proposal gets the title for editing even if its record is new.
  const dialog = {
    title: form.isNew && !form.isProposal ? '新建追踪记录' : '编辑追踪记录',
    state: form,
    draw: (onSaved: () => void) => <TrackerRecordForm form={form} onSaved={onSaved} />,
  };
  return showFormDialog(services, dialog, anchor);
}
