import type { TrackingLink } from '../../events/model/tracking_link.ts';
import type { RecordManager } from '../../trackers/data/record_manager.ts';
import { trackerTitle } from '../../trackers/look/tracker_title.ts';

/** Names what a link leads to, such as 运动 · 跑步, by the name that the item has now. */
export function linkDisplayText(trackers: RecordManager, link: TrackingLink): string {
  return trackerTitle(trackers, { name: trackers.categoryOfRecord(link), type: link.recordType });
}
