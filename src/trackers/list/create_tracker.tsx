import type { Services } from '../../app_state/services.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { recordManagerKey } from '../data/record_manager.ts';
import { showTrackerRecordEditor } from '../editor/show_tracker_record_editor.tsx';
import type { TrackerTemplate } from '../editor/tracker_templates.ts';
import { trackerFilterOf } from './tracker_filter.ts';

/** Opens the form of a record as the template has it, in the group that is looked at. */
export function createTracker(
  services: Services,
  template?: TrackerTemplate,
  anchor?: Anchor,
): Promise<boolean> {
  const groupUuid = trackerFilterOf(services).groupUuid ?? '';
  return showTrackerRecordEditor(services, { ...template, groupUuid, anchor });
}

/** Opens the form of a record for the item that is open beside the list, if any. */
export function createTrackerFromSelection(
  services: Services,
  name: string | null,
  anchor?: Anchor,
): Promise<boolean> {
  if (name === null) return createTracker(services, undefined, anchor);
  const unit = services.get(recordManagerKey).recordsOfName(name)[0]?.unit ?? '';
  return showTrackerRecordEditor(services, { name, unit, isUnlocked: true, anchor });
}
