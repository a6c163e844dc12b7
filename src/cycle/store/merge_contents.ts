import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { mergeStringLists } from '../../base/text/merge_string_lists.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { mergePayloads } from '../../cloud/pull/apply_rows.ts';
import { CycleDayRecord } from '../rules/cycle_day_record.ts';
import { CyclePeriod, greatestGap } from '../rules/cycle_period.ts';
import { CycleSettings } from '../rules/cycle_settings.ts';
import { parseCycleDate } from '../rules/cycle_values.ts';
import { joinNotes } from '../rules/join_periods.ts';
import type { CycleEntityRow } from './cycle_entity_row.ts';
import type { CycleRecords } from './cycle_records.ts';

/**
 * The three versions of a record that was changed here and elsewhere, with the details of a day beside its other
 * fields.
 */
interface Contents {
  readonly mine: JsonObject;
  readonly theirs: JsonObject;
  readonly previous: JsonObject;
}

/**
 * Fields that are one thing, and come from the same side. How strong something was is written twice, roughly and
 * exactly.
 */
const together = [
  ['flow', 'details.flow_level'],
  ['pain', 'details.pain_level'],
  ['reminder_rule_id', 'reminder_timezone', 'reminders_enabled', 'reminder_days', 'reminder_minutes'],
];

/**
 * Merges a record that was changed here and elsewhere. Null when the version of the cloud holds as it is. `records` are
 * the others as they will be stored.
 */
export function mergeContents(
  mine: CycleEntityRow,
  theirs: CycleEntityRow,
  records: CycleRecords,
): JsonObject | null {
  const contents = {
    mine: contentOf(mine),
    theirs: contentOf(theirs),
    previous: mine.previous ? flat(mine.previous) : blankOf(mine.payload),
  };
  const merged = withAnsweredDays(withAllWords(contents), contents, records);
  return JSON.stringify(merged) === JSON.stringify(contents.theirs) ? null : nested(merged);
}

export function isDay({ payload }: Pick<CycleEntityRow, 'payload'>): boolean {
  return payload.entity_type === 'day';
}

/** The fields of a record. A deleted day is one of which nothing is noted. */
function contentOf({ payload, deleted }: CycleEntityRow): JsonObject {
  return deleted ? blankOf(payload) : flat(payload);
}

/** The fields that a new record begins with, on all devices. */
function blankOf({ entity_type: type, uuid }: JsonObject): JsonObject {
  if (type === 'settings') return new CycleSettings().toJson();
  if (type === 'period') return { notes: '' };
  return flat(new CycleDayRecord({ date: parseCycleDate(uuid) }).toJson());
}

const prefix = 'details.';
const noDetails = { color: 0, mood: 0, discharge: 0 };

function flat({ details, ...payload }: JsonObject): JsonObject {
  if (!isDay({ payload })) return payload;
  const all = Object.entries({ ...noDetails, ...(isJsonObject(details) && details) });
  return { ...payload, ...Object.fromEntries(all.map(([name, value]) => [prefix + name, value])) };
}

function nested(content: JsonObject): JsonObject {
  if (!isDay({ payload: content })) return content;
  const isDetail = ([name]: readonly [string, unknown]) => name.startsWith(prefix);
  const all = Object.entries(content);
  const details = all.filter(isDetail).map(([name, value]) => [name.slice(prefix.length), value] as const);
  return { ...Object.fromEntries(all.filter(one => !isDetail(one))), details: Object.fromEntries(details) };
}

const edges = ['start_date', 'end_date'] as const;

/**
 * Whether one device has only changed how a period begins, and the other how it ends: then both hold. Else its dates
 * are one thing.
 */
function areEdgesApart({ mine, theirs, previous }: Contents): boolean {
  const changed = [mine, theirs].map(one => edges.filter(edge => one[edge] !== previous[edge]));
  const start = (mine.start_date === previous.start_date ? theirs : mine).start_date;
  const end = (mine.end_date === previous.end_date ? theirs : mine).end_date;
  return changed.every(({ length }) => length < 2) && (!end || String(start) <= String(end));
}

/**
 * Merges the fields and loses no words: who clears a day has not read what was written since. Of symptoms holds what
 * both have done.
 */
function withAllWords(contents: Contents): JsonObject {
  const merged = mergePayloads(
    { together: areEdgesApart(contents) ? together : [edges, ...together] },
    contents,
  );
  const { mine, theirs, previous } = contents;
  const [own, other, former] = [mine, theirs, previous].map(({ notes }) => String(notes ?? ''));
  const isWrittenThere = other && other !== former;
  const isWrittenHere = own && own !== former;
  const notes = isWrittenHere ? joinNotes(other ?? '', own) : other;
  const symptoms = mergeStringLists(symptomsOf(previous), symptomsOf(mine), symptomsOf(theirs));
  return {
    ...merged,
    ...(isWrittenThere && { notes }),
    ...(isDay({ payload: merged }) && { symptoms: [...symptoms].sort() }),
  };
}

function symptomsOf({ symptoms }: JsonObject): readonly string[] {
  return Array.isArray(symptoms) ? symptoms.map(String) : [];
}

/**
 * Lets a period keep days on which the other device has answered 是, when they are near. Where both have changed its
 * dates, those hold that were left last.
 */
function withAnsweredDays(
  merged: JsonObject,
  { mine, theirs, previous }: Contents,
  records: CycleRecords,
): JsonObject {
  const datesOf = ({ start_date, end_date }: JsonObject) => JSON.stringify([start_date, end_date]);
  const areBothChanged = [mine, theirs].every(one => datesOf(one) !== datesOf(previous));
  if (!previous.start_date || !areBothChanged) return merged;
  const [period, other] = [merged, theirs].map(payload => CyclePeriod.fromJson(payload));
  if (!period?.end || !other?.end) return merged;
  const start = lastAnswered(period.start, other.start, -1, records);
  const end = lastAnswered(period.end, other.end, 1, records);
  return { ...merged, ...{ start_date: start.formatDateKey(), end_date: end.formatDateKey() } };
}

/**
 * The day up to which a period goes on beyond its edge: days must be answered with 是, each of them near to the one
 * before.
 */
function lastAnswered(edge: DateTime, last: DateTime, step: 1 | -1, records: CycleRecords): DateTime {
  let reached = edge;
  for (let day = edge.addDays(step); last.daysSince(day) * step >= 0; day = day.addDays(step)) {
    const answer = records.dayRecordOn(day)?.menstruating ?? null;
    if (answer === false || Math.abs(day.daysSince(reached)) > greatestGap) break;
    if (answer) reached = day;
  }
  return reached;
}
