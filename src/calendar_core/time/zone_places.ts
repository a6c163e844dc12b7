import zoneNameText from '../../../assets/zone_names.txt?raw';
import { textLines } from '../../base/text/text_lines.ts';

/** The Chinese names of each zone by its id: that of its city, then of other large cities, regions and countries. */
const namesById = new Map<string, readonly string[]>();
const idsByName = new Map<string, readonly string[]>();
for (const line of textLines(zoneNameText)) {
  const [id = '', ...names] = line.split(' ');
  namesById.set(id, names);
  for (const name of names) idsByName.set(name, [...(idsByName.get(name) ?? []), id]);
}

/**
 * The places in a zone: 洛杉矶, 旧金山, 西雅图 … for "America/Los_Angeles". There are none for a zone that only its id names.
 */
export function placesInZone(zone: string): readonly string[] {
  return namesById.get(zone) ?? [];
}

/** The zones that a city, region or country has. The first one is meant where only one can be. */
export function zonesOfPlace(name: string): readonly string[] {
  return idsByName.get(name) ?? [];
}
