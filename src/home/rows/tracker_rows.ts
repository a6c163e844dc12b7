import type { DateTime } from '../../base/time/date_time.ts';
import { clockText, nearDateText } from '../../calendar_core/days/date_texts.ts';
import type { RecordManager } from '../../trackers/data/record_manager.ts';
import type { SummaryRow } from './summary_row.ts';

const mostRecords = 5;

/** The latest record of each tracker, those of starred ones first. Locked trackers have no row. */
export function buildTrackerRows(today: DateTime, trackers: RecordManager): readonly SummaryRow[] {
  return trackers.categoriesInDisplayOrder
    .filter(({ isLock }) => !isLock)
    .flatMap(({ name, isStar }) => {
      const [latest] = trackers.recordsOfName(name);
      if (!latest?.hasDay) return [];
      const { id, time, type, value, unit } = latest;
      const when = `${nearDateText(time, today)} ${clockText(time)}`;
      return {
        key: id,
        title: name,
        line: type ? `${when} · ${type}` : when,
        trailing: value && value + unit,
        isStarred: isStar,
        color: null,
        source: { kind: 'record', trackerName: name, recordId: id } as const,
        date: null,
      };
    })
    .slice(0, mostRecords);
}
