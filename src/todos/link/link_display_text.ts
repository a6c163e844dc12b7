import type { TrackingLink } from '../../events/model/tracking_link.ts';
import type { RecordIndex } from '../../trackers/data/record_index.ts';
import { trackerTitle } from '../../trackers/look/tracker_title.ts';

/** 运动 · 跑步, by the name that the item has now. */
export function linkDisplayText(trackers: RecordIndex, link: TrackingLink): string {
  return trackerTitle(trackers, { name: trackers.categoryOfRecord(link), type: link.recordType });
}
