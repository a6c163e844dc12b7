import { Weekday } from '../../../app_state/enumerations.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { microsPerMillisecond } from '../../../base/time/duration.ts';
import type { ZoneEntry, ZoneRules } from '../../../base/time/zone_rules.ts';
import { lastCalendarYear, nthWeekdayOfMonth } from '../../../calendar_core/days/calendar_dates.ts';
import { unfoldIcsLines } from '../../../calendar_core/ics/content_lines.ts';
import { isReadableDefinition } from '../../../calendar_core/ics/timezone_fallbacks.ts';
import { escapeIcsText, formatIcsDateTime, formatIcsUtcOffset } from '../../../calendar_core/ics/values.ts';
import { resolveTimeZone } from '../../../calendar_core/time/resolve_time_zone.ts';

/** A way in which the clocks of a zone have changed, once or many times. */
interface ClockChange {
  readonly from: ZoneEntry;
  readonly to: ZoneEntry;
  /** What the clocks showed when they were changed. */
  readonly onsets: DateTime[];
}

/** What defines a zone in a calendar file: the definition that came with it, else its published rules. */
export function vtimezoneFor(zone: string, definition: string | null): string | null {
  if (definition && isReadableDefinition(definition)) return named(definition, zone);
  const rules = resolveTimeZone(zone);
  return rules && generateVTimezone(zone, rules);
}

/**
 * The definition with this name for its zone: that may be stored under its usual one, while the file that it came from
 * had another.
 */
function named(definition: string, zone: string): string {
  const line = `TZID:${escapeIcsText(zone)}`;
  const lines = unfoldIcsLines(definition);
  // A blank before the name counts too.
  return /^TZID[;:].*$/im.exec(lines)?.[0] === line
    ? definition
    : lines.replace(/^TZID[;:].*$/im, () => line);
}

export function generateVTimezone(zone: string, rules: ZoneRules): string {
  const changes = clockChangesOf(rules);
  const { offset } = rules.entryAt(0);
  const observances =
    changes.length > 0
      ? changes.flatMap(observancesOf)
      : observance({ offset, daylight: false }, offset, ['DTSTART:16010101T000000']);
  return ['BEGIN:VTIMEZONE', `TZID:${zone}`, ...observances, 'END:VTIMEZONE', ''].join('\r\n');
}

function clockChangesOf(rules: ZoneRules): readonly ClockChange[] {
  const changes = new Map<string, ClockChange>();
  for (const instant of rules.transitions.slice(1)) {
    const from = rules.entryAt(instant - 1);
    const to = rules.entryAt(instant);
    if (from.offset === to.offset && from.daylight === to.daylight) continue;
    const key = [from.offset, to.offset, to.daylight, to.abbreviation].join(' ');
    const change = changes.get(key) ?? { from, to, onsets: [] };
    change.onsets.push(DateTime.ofReading(instant + from.offset / microsPerMillisecond));
    changes.set(key, change);
  }
  return [...changes.values()];
}

/** The changes that return each year from now on as a rule, the others day by day. */
function observancesOf({ from, to, onsets }: ClockChange): readonly string[] {
  const yearly = yearlyRuleOf(onsets);
  const times = onsets.map(formatIcsDateTime);
  const single = times.slice(0, times.length - (yearly?.count ?? 0));
  // Some programs read no more than the first date of an RDATE, and none beside it.
  const dates = single.length > 1 ? single.map(time => `RDATE:${time}`) : [];
  return [
    ...(single[0] ? observance(to, from.offset, [`DTSTART:${single[0]}`, ...dates]) : []),
    ...(yearly
      ? observance(to, from.offset, [`DTSTART:${times[single.length]}`, `RRULE:${yearly.rule}`])
      : []),
  ];
}

function observance(
  { offset, daylight }: Pick<ZoneEntry, 'offset' | 'daylight'>,
  offsetBefore: number,
  times: readonly string[],
): readonly string[] {
  const kind = daylight ? 'DAYLIGHT' : 'STANDARD';
  return [
    `BEGIN:${kind}`,
    ...times,
    `TZOFFSETFROM:${formatIcsUtcOffset(offsetBefore)}`,
    `TZOFFSETTO:${formatIcsUtcOffset(offset)}`,
    `END:${kind}`,
  ];
}

/** A rule for the last so many onsets. Only what goes on as far as zones are known goes on for good. */
function yearlyRuleOf(onsets: readonly DateTime[]): { readonly rule: string; readonly count: number } | null {
  const last = onsets.at(-1);
  if (last?.year !== lastCalendarYear) return null;
  const { month, weekday, timeOfDay } = last;
  const countOf = (week: number) => {
    const exception = onsets.findLastIndex((onset, index) => {
      const year = last.year - (onsets.length - 1 - index);
      return onset.timeOfDay !== timeOfDay || !onset.isSameDay(nthWeekdayOfMonth(year, month, week, weekday));
    });
    return onsets.length - 1 - exception;
  };
  const fromBegin = Math.ceil(last.day / 7);
  const week = countOf(fromBegin) > countOf(-1) ? fromBegin : -1;
  const count = countOf(week);
  const code = Weekday.values[weekday - 1]?.toUpperCase();
  return count < 3 ? null : { rule: `FREQ=YEARLY;BYMONTH=${month};BYDAY=${week}${code}`, count };
}
