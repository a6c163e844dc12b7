import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { showTrackerRecordEditor } from '../editor/show_tracker_record_editor.tsx';
import type { TrackerDetailState } from './tracker_detail.ts';

/** Opens the form of a new record. It proposes what the newest record says, apart from its value. */
export async function addRecord({ props, item, records }: TrackerDetailState, anchor: Anchor): Promise<void> {
  const { name, isCheckIn } = item;
  const { type = '', desc = '', unit = '' } = records[0] ?? {};
  const proposal = { name, type, desc, unit, isCheckIn };
  await showTrackerRecordEditor(props.services, { ...proposal, isUnlocked: true, anchor });
}
