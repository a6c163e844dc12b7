import type { TrackerRecord } from '../data/tracker_record.ts';

/** 类别, as it is counted. */
export function typeName({ type }: Pick<TrackerRecord, 'type'>): string {
  return type.trim() || '未分类';
}
