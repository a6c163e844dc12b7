import mottoText from '../../../assets/mottos.tsv?raw';
import { DateTime } from '../../base/time/date_time.ts';

export interface MottoEntry {
  readonly text: string;
  readonly author: string;
}

const mottos: readonly MottoEntry[] = mottoText
  .trim()
  .split('\n')
  .map(line => {
    const [text = '', author = ''] = line.split('\t');
    return { text, author };
  });
const firstDay = DateTime.wall(2020);

/** One after the other, day by day. */
export function dailyMotto(date: DateTime): MottoEntry {
  const place = date.daysSince(firstDay) % mottos.length;
  return mottos.at(place) ?? { text: '', author: '' };
}
