import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { CycleDayRecord } from '../rules/cycle_day_record.ts';
import { CycleEntity } from '../rules/cycle_entity.ts';
import { CyclePeriod } from '../rules/cycle_period.ts';
import { CycleSettings } from '../rules/cycle_settings.ts';
import { parseCycleDate } from '../rules/cycle_values.ts';
import { joinNotes, joinOverlappingPeriods } from '../rules/join_periods.ts';
import { doPeriodsOverlap } from '../rules/period_changes.ts';
import type { CycleEntityRow } from './cycle_entity_row.ts';
import type { CycleRecords } from './cycle_records.ts';

/**
 * What is to be stored of rows from the cloud. What was changed here and not sent yet stays, field by field, and periods
 * that lie over each other now become one. Both go back to the cloud as changes of this device.
 */
export function rowsAfterPull(
  stored: CycleRecords,
  pulled: readonly CycleEntityRow[],
  instant: number,
): readonly CycleEntityRow[] {
  const theirs = stored.with(pulled);
  const merged = pulled.flatMap(row => {
    const mine = stored.rowOf(row.entityKey);
    // It became part of another one here, and so does what others have noted of it since.
    const isPart = mine?.deleted && stored.periods.some(period => isPartOf(row, period));
    return mine?.dirty && !isPart ? (changeOn(theirs, mine, row, instant) ?? []) : [];
  });
  const both = theirs.with(merged);
  const { changed, gone } = joinOverlappingPeriods(both.periods);
  return [
    ...pulled,
    ...merged,
    ...changed.map(period => both.rowFor(period, instant)),
    ...gone.map(period => both.deletionOf(period, instant)),
  ];
}

function isPartOf({ record }: CycleEntityRow, period: CyclePeriod): boolean {
  return record instanceof CyclePeriod && doPeriodsOverlap(record, period);
}

/** Null when nothing is left of it. */
function changeOn(
  records: CycleRecords,
  mine: CycleEntityRow,
  theirs: CycleEntityRow,
  instant: number,
): CycleEntityRow | null {
  const [own, other] = [contentOf(mine), contentOf(theirs)];
  const asItIs = () => records.changedRow(mine.payload, instant, mine.deleted);
  if (!own || !other) return asItIs();
  const payload = mergeFields(own, other, withDetails(mine.previous) ?? blankOf(mine.payload));
  if (JSON.stringify(payload) === JSON.stringify(other)) return null;
  try {
    const record = CycleEntity.validate(payload, false);
    return record instanceof CycleDayRecord
      ? records.rowFor(record, instant)
      : records.changedRow(payload, instant, false);
  } catch {
    // Each is right by itself, such as a later start and an earlier end.
    return asItIs();
  }
}

/** A deleted day is one of which nothing is noted. Null for anything else that is deleted. */
function contentOf({ payload, deleted }: CycleEntityRow): JsonObject | null {
  if (!deleted) return withDetails(payload);
  return payload.entity_type === 'day' ? blankOf(payload) : null;
}

/** What both devices have begun with. */
function blankOf({ entity_type: type, uuid }: JsonObject): JsonObject {
  if (type === 'settings') return new CycleSettings().toJson();
  if (type === 'period') return { notes: '' };
  return withDetails(new CycleDayRecord({ date: parseCycleDate(uuid) }).toJson());
}

function withDetails<Payload extends JsonObject | null>(payload: Payload): Payload {
  const isDay = payload?.entity_type === 'day';
  return isDay ? { ...payload, details: { ...noDetails, ...(payload.details as JsonObject) } } : payload;
}

const noDetails = { color: 0, mood: 0, discharge: 0 };

/** Where both have written a note, both stay. */
function mergeFields(mine: JsonObject, theirs: JsonObject, previous: JsonObject): JsonObject {
  const merged: Record<string, unknown> = {};
  for (const name of new Set([...Object.keys(theirs), ...Object.keys(mine)])) {
    const [own, other, former] = [mine[name], theirs[name], previous[name]];
    const isChanged = (value: unknown) => JSON.stringify(value) !== JSON.stringify(former);
    if (isJsonObject(own) && isJsonObject(other)) {
      merged[name] = mergeFields(own, other, isJsonObject(former) ? former : {});
    } else if (name === 'notes' && own && other && isChanged(own) && isChanged(other)) {
      merged[name] = joinNotes(String(other), String(own));
    } else merged[name] = isChanged(own) ? own : other;
    if (merged[name] === undefined) delete merged[name];
  }
  return merged;
}
