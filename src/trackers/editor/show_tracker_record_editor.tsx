import type { Services } from '../../app_state/services.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import type { TrackerRecordInput } from './tracker_record_form.ts';

interface EditorInput extends TrackerRecordInput {
  readonly anchor?: Anchor | undefined;
}

/** Opens the form of a record. True when something was saved or deleted. */
export async function showTrackerRecordEditor(
  services: Services,
  { anchor, ...input }: EditorInput = {},
): Promise<boolean> {
  const { showRecordForm } = await import('./show_record_form.tsx');
  return showRecordForm(services, input, anchor);
}
