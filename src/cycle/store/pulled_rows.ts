import { CycleDayRecord } from '../rules/cycle_day_record.ts';
import { CycleEntity } from '../rules/cycle_entity.ts';
import { CyclePeriod } from '../rules/cycle_period.ts';
import { joinOverlappingPeriods } from '../rules/join_periods.ts';
import { doPeriodsOverlap } from '../rules/period_changes.ts';
import type { CycleEntityRow } from './cycle_entity_row.ts';
import type { CycleRecords } from './cycle_records.ts';
import { isDay, mergeContents } from './merge_contents.ts';

/**
 * The rows to be stored after a pull. What was changed here and not sent yet stays, field by field, and periods that
 * lie over each other now become one. Both go back to the cloud as changes of this device.
 */
export function rowsAfterPull(
  stored: CycleRecords,
  pulled: readonly CycleEntityRow[],
  instant: number,
): readonly CycleEntityRow[] {
  const theirs = stored.with(pulled);
  const merge = (rows: readonly CycleEntityRow[], records: CycleRecords) =>
    rows.flatMap(row => {
      const mine = stored.rowOf(row.entityKey);
      // The period became part of another one here, and so does what others have noted of it since.
      const isPart = mine?.deleted && stored.periods.some(period => isPartOf(row, period));
      return mine?.dirty && !isPart ? (changeOn(records, mine, row, instant) ?? []) : [];
    });
  const days = merge(pulled.filter(isDay), theirs);
  // What was answered of its days decides where a period ends, so days come first.
  const others = merge(
    pulled.filter(row => !isDay(row)),
    theirs.with(days),
  );
  const both = theirs.with([...days, ...others]);
  const { changed, gone } = joinOverlappingPeriods(both.periods);
  return [
    ...pulled,
    ...days,
    ...others,
    ...changed.map(period => both.rowFor(period, instant)),
    ...gone.map(period => both.deletionOf(period, instant)),
  ];
}

function isPartOf({ record }: CycleEntityRow, period: CyclePeriod): boolean {
  return record instanceof CyclePeriod && doPeriodsOverlap(record, period);
}

/** What was changed here, over the row from the cloud. Null when nothing of it is left. */
function changeOn(
  records: CycleRecords,
  mine: CycleEntityRow,
  theirs: CycleEntityRow,
  instant: number,
): CycleEntityRow | null {
  const isGone = [mine, theirs].some(row => row.deleted && !isDay(row));
  if (isGone) return records.changedRow(mine.payload, instant, mine.deleted);
  const payload = mergeContents(mine, theirs, records);
  if (!payload) return null;
  const record = CycleEntity.validate(payload, false);
  return record instanceof CycleDayRecord
    ? records.rowFor(record, instant)
    : records.changedRow(payload, instant, false);
}
