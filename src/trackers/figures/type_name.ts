import type { TrackerRecord } from '../data/tracker_record.ts';

/** The category (类别) under which a record is counted. */
export function typeName({ type }: Pick<TrackerRecord, 'type'>): string {
  return type.trim() || '未分类';
}
