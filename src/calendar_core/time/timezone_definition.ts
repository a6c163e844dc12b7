/*
 * Turns the text of a VTIMEZONE into ZoneRules and keeps the outcome. The cached entry point looks
 * up definition and year, and on a miss parses and stores either the rules or the FormatError,
 * which it then throws on later calls too. Parsing gathers the onsets of the STANDARD and DAYLIGHT
 * blocks, sorts them by instant and folds them into transitions with one entry apiece. The year is
 * part of the key because recurrence rules are expanded up to a horizon that depends on it.
 */
import { FormatError } from '../../base/text/format_error.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { earliestInstant, type ZoneEntry, ZoneRules } from '../../base/time/zone_rules.ts';
import { splitIcsComponents } from '../ics/content_lines.ts';
import { readIcsProperty, readIcsPropertyValues } from '../ics/properties.ts';
import { parseIcsDateTime, parseIcsUtcOffset } from '../ics/values.ts';
import { observanceOnsets } from './observance_rule.ts';

const mostOnsets = 100_000;
const mostCached = 256;

/** When the clocks of a VTIMEZONE change, and to what. */
interface ObservanceOnset {
  readonly instant: number;
  readonly from: ZoneEntry;
  readonly to: ZoneEntry;
}

type Outcome = ZoneRules | FormatError;

const cache = new Map<string, Map<number, Outcome>>();
/**
 * Counts outcomes, one per definition and year, where cache.size would count definitions.
 */
let cachedCount = 0;

/**
 * Calls `parseTimezoneDefinition` once for each definition and year: the calendar asks for every event that it draws.
 */
export function parseTimezoneDefinitionCached(definition: string, year: number): ZoneRules {
  const outcome = cache.get(definition)?.get(year) ?? remember(definition, year);
  if (outcome instanceof FormatError) throw outcome;
  return outcome;
}

function remember(definition: string, year: number): Outcome {
  // A full cache is emptied as a whole; the count must go back with it, or every later miss would
  // empty it again.
  if (cachedCount >= mostCached) {
    cache.clear();
    cachedCount = 0;
  }
  const outcome = parseOutcome(definition, year);
  const byYear = cache.get(definition) ?? new Map<number, Outcome>();
  cache.set(definition, byYear.set(year, outcome));
  cachedCount++;
  return outcome;
}

function parseOutcome(definition: string, year: number): Outcome {
  try {
    return parseTimezoneDefinition(definition, year);
  } catch (error) {
    if (error instanceof FormatError) return error;
    throw error;
  }
}

/**
 * The rules of a VTIMEZONE, whose yearly changes are worked out up to the end of the year after the given one.
 * Fails with a FormatError.
 */
export function parseTimezoneDefinition(definition: string, year: number): ZoneRules {
  const name = readIcsProperty(definition, 'TZID');
  if (!name) throw new FormatError('VTIMEZONE requires TZID');
  const horizon = DateTime.utc(year + 2);
  const onsets: ObservanceOnset[] = [];
  for (const kind of ['STANDARD', 'DAYLIGHT']) {
    for (const block of splitIcsComponents(definition, kind)) {
      for (const onset of onsetsOf(block, kind === 'DAYLIGHT', name, horizon)) {
        // push returns the new length, so the 100,001st onset of all blocks together fails, and
        // the lazy generator works out no more.
        if (onsets.push(onset) > mostOnsets) throw new FormatError('Excessive VTIMEZONE transitions');
      }
    }
  }
  // The sort is stable, so at one instant DAYLIGHT stays behind STANDARD and wins below.
  onsets.sort((a, b) => a.instant - b.instant);
  const [first] = onsets;
  if (!first) throw new FormatError('VTIMEZONE requires observances');

  const transitions = [earliestInstant];
  const entries = [first.from];
  for (const { instant, to } of onsets) {
    // DTSTART may come back as the first date of its own rule; folding equal instants keeps the
    // transitions strictly rising.
    if (instant === transitions.at(-1)) {
      entries[entries.length - 1] = to;
    } else {
      transitions.push(instant);
      entries.push(to);
    }
  }
  return new ZoneRules(name, transitions, [...entries.keys()], entries);
}

function* onsetsOf(
  block: string,
  daylight: boolean,
  zoneName: string,
  horizon: DateTime,
): Generator<ObservanceOnset> {
  const read = (name: string) => readIcsProperty(block, name) ?? '';
  const start = parseIcsDateTime(read('DTSTART'));
  const offsetFrom = parseIcsUtcOffset(read('TZOFFSETFROM'));
  const from = { offset: offsetFrom, daylight: false, abbreviation: zoneName };
  const to = {
    offset: parseIcsUtcOffset(read('TZOFFSETTO')),
    daylight,
    abbreviation: read('TZNAME') || zoneName,
  };
  // Until the change the clock runs by the old offset, so that one is taken off: 02:00 at +01:00
  // gives 01:00 UTC.
  const onsetAt = (clockTime: DateTime) => ({ instant: clockTime.add(-offsetFrom).instant, from, to });

  yield onsetAt(start);
  const rule = read('RRULE');
  // A start at or past the horizon keeps its own onset, but its rule is not expanded.
  if (rule && start.isBefore(horizon)) {
    for (const clockTime of observanceOnsets(rule, start, offsetFrom, horizon)) yield onsetAt(clockTime);
  }
  // Listed dates are not cut at the horizon.
  for (const dates of readIcsPropertyValues(block, 'RDATE')) {
    for (const date of dates.split(',')) yield onsetAt(parseIcsDateTime(date));
  }
}
