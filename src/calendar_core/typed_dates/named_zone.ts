/*
 * Finds the time zone of a place named right before words such as 时间, and where that phrase
 * stands.
 */
import { zonesOfPlace } from '../time/zone_places.ts';
import type { Phrase } from './read_phrases.ts';

const clockOfPlace = /的?(?:[当本]地)?时间(?![表段差线轴])/g;
const longestPlace = 8;

/** Reads by whose clock a time is meant: 北京时间, 旧金山当地时间. */
export function readZone(text: string): Phrase | undefined {
  for (const { index, 0: words } of text.matchAll(clockOfPlace)) {
    // Starts farthest left, so the longest place name wins.
    for (let start = Math.max(0, index - longestPlace); start < index; start++) {
      const [zone] = zonesOfPlace(text.slice(start, index));
      if (zone) return { start, end: index + words.length, zone };
    }
  }
  return undefined;
}
