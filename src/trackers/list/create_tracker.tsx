import type { Services } from '../../app_state/services.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { recordManagerKey } from '../data/record_manager.ts';
import { showTrackerRecordEditor } from '../editor/show_tracker_record_editor.tsx';
import type { TrackerTemplate } from '../editor/tracker_templates.ts';
import { trackerFilterOf } from './tracker_filter.ts';

/** Opens the form of a record in the group that is looked at, as the template has it. */
export function createTracker(
  services: Services,
  template?: TrackerTemplate,
  anchor?: Anchor,
): Promise<boolean> {
  const groupUuid = trackerFilterOf(services).groupUuid ?? '';
  return showTrackerRecordEditor(services, { ...template, groupUuid, anchor });
}

/** For the item that is open beside the list. One without records gives no hint what to write. */
export function createTrackerFromSelection(
  services: Services,
  name: string | null,
  anchor?: Anchor,
): Promise<boolean> {
  const newest = name === null ? undefined : services.get(recordManagerKey).recordsOfName(name)[0];
  if (!newest) return createTracker(services, undefined, anchor);
  const { unit } = newest;
  return showTrackerRecordEditor(services, { name: newest.name, unit, isUnlocked: true, anchor });
}
