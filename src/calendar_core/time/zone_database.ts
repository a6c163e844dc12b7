import zoneText from '../../../assets/time_zones.txt?raw';
import { textLines } from '../../base/text/text_lines.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { microsPerMillisecond, microsPerSecond } from '../../base/time/duration.ts';
import { earliestInstant, ZoneRules } from '../../base/time/zone_rules.ts';

const firstInstant = DateTime.utc(1900).instant;

/** The rules of each zone still as text, by every name the zone has; expanded when somebody asks for them. */
const textByName = new Map<string, string>();
const rulesByName = new Map<string, ZoneRules>();

const [usualSteps = '', ...lines] = textLines(zoneText);
/** The most frequent steps, for which the rules write capital letters. */
const stepsByLetter = usualSteps.split(' ');
for (const line of lines) {
  const namesEnd = line.indexOf('\t');
  if (namesEnd < 0) continue;
  for (const name of line.slice(0, namesEnd).split(' ')) textByName.set(name, line.slice(namesEnd + 1));
}

export function isZoneName(name: string): boolean {
  return textByName.has(name);
}

let namesByLowerCase: ReadonlyMap<string, string> | null = null;

/** The name of a zone as the database writes it: Europe/Berlin for europe/berlin. Null when there is none. */
export function zoneNameLike(name: string): string | null {
  if (isZoneName(name)) return name;
  namesByLowerCase ??= new Map([...textByName.keys()].map(each => [each.toLowerCase(), each]));
  return namesByLowerCase.get(name.toLowerCase()) ?? null;
}

/** The published rules of a zone from 1900 to 2100, by an id such as "Asia/Shanghai", old ids included. */
export function findZone(name: string): ZoneRules | null {
  const known = rulesByName.get(name);
  if (known) return known;
  const text = textByName.get(name);
  if (text === undefined) return null;
  const rules = readRules(name, text);
  rulesByName.set(name, rules);
  return rules;
}

/** Reads what scripts/generate_time_zones.ts writes. */
function readRules(name: string, text: string): ZoneRules {
  const [kinds = '', order = '', steps = ''] = text.split('\t');
  const entries = kinds.split(',').map(kind => {
    const [offset, daylight, abbreviation = ''] = kind.split(' ');
    return { offset: Number(offset) * microsPerSecond, daylight: daylight === '1', abbreviation };
  });
  const zoneIndexes = [...order].map(index => Number.parseInt(index, 36));
  const transitions = [earliestInstant];
  // The clocks' reading at each change, before they are changed.
  let reading = firstInstant;
  for (const step of steps.match(/[A-Z]|[^A-Z ]+/g) ?? []) {
    const [hours = '', seconds = '0'] = (stepsByLetter[step.charCodeAt(0) - 65] ?? step).split('.');
    reading += Number.parseInt(hours, 36) * 3_600_000 + Number.parseInt(seconds, 36) * 1000;
    const before = entries[zoneIndexes[transitions.length - 1] ?? 0];
    transitions.push(reading - (before?.offset ?? 0) / microsPerMillisecond);
  }
  return new ZoneRules(name, transitions, zoneIndexes, entries);
}
