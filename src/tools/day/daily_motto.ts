import mottoText from '../../../assets/mottos.tsv?raw';
import { textLines } from '../../base/text/text_lines.ts';
import { DateTime } from '../../base/time/date_time.ts';

export interface MottoEntry {
  readonly text: string;
  readonly author: string;
}

const mottos: readonly MottoEntry[] = textLines(mottoText).map(line => {
  const [text = '', author = ''] = line.split('\t');
  return { text, author };
});
const firstDay = DateTime.wall(2020);

/** The saying of a day. They follow one another day by day; `offset` goes on from that of the day. */
export function dailyMotto(date: DateTime, offset = 0): MottoEntry {
  const place = (date.daysSince(firstDay) + offset) % mottos.length;
  return mottos.at(place) ?? { text: '', author: '' };
}

export function mottoCopyText({ text, author }: MottoEntry): string {
  return `${text}\n—— ${author}`;
}
