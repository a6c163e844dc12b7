import { type IcsComponent, icsComponents, icsComponentText } from '../../../calendar_core/ics/components.ts';
import { outsideDayName } from '../../../events/series/detached_exceptions.ts';
import { exclusionDateFor } from '../../../events/series/exclusion_dates.ts';
import { cutSeries, dayThere, laterPart } from '../../../events/series/over_theirs.ts';
import { IcsEvent } from '../read/ics_event.ts';
import { EventFile } from './event_file.ts';
import { writeEvent } from './write_event.ts';

const range = /;RANGE="?THISANDFUTURE"?/i;

/**
 * Splits a file in which all later days of a series follow one that was changed. Here these are a series of their own,
 * which gets a file of its own: on a server, all of a file has one uid. What is left comes first. Other files stay as
 * they are, and so does one whose rule the app has no words for.
 */
export function splitTurns(text: string, instant = 0): readonly string[] {
  if (!range.test(text)) return [text];
  const marked = new EventFile(text);
  const place = marked.events.findLastIndex(block => new IcsEvent(block).isForFuture);
  const turn = marked.events[place];
  if (!turn) return [text];
  const lines = turn.linesOf('RECURRENCE-ID').map(line => line.replace(range, ''));
  turn.setLines('RECURRENCE-ID', lines);
  const [rest, later] = [new EventFile(marked.toString()), new EventFile(marked.toString())];
  const { uid } = new IcsEvent(turn);
  const name = { uid, recurrenceId: '' };
  const [whole, copy] = [rest.find(name), later.find(name)];
  const series = whole && rest.read(whole);
  const days = whole ? rest.changedDays(whole) : [];
  const begin = days.find(({ block }) => block === rest.events[place])?.day;
  const next = later.events[place];
  const first = next && later.read(next);
  const cut = series?.recurrence && begin && first ? cutSeries(series, begin, first) : null;
  if (!series || !whole || !copy || !begin || !next || !cut) return [text];

  const { earlier, part } = cut;
  const former = laterPart(series, begin);
  const own = `${uid}-${outsideDayName(series, begin)}`.replace(/[^\w-]+/g, '-');
  const left = new Set(later.changedDays(copy).filter(({ day }) => !day.isBefore(begin)));
  for (const { block, day } of left) {
    const moved = dayThere(part, former, day);
    const times = part.start && { ...part, start: part.start, end: part.end ?? part.start };
    const line = moved && times && later.timeLine('RECURRENCE-ID', times, exclusionDateFor(part, moved));
    block.setLines('RECURRENCE-ID', block === next || !line ? [] : [line]);
    block.setLines('UID', [`UID:${own}`]);
  }
  const blocks = new Set([...left].map(({ block }) => block));
  later.remove(block => !blocks.has(block));
  writeEvent({ file: later, block: next, theirs: later.read(next), wanted: part, instant });

  const gone = new Set(days.filter(({ day }) => !day.isBefore(begin)).map(({ block }) => block));
  rest.remove(block => gone.has(block));
  writeEvent({ file: rest, block: whole, theirs: series, wanted: earlier, instant });
  return [...splitTurns(rest.toString(), instant), later.toString()];
}

/** The components of a calendar, with all such series split. */
export function componentsWithoutTurns(text: string): Iterable<IcsComponent> {
  if (!range.test(text)) return icsComponents(text);
  const components = [...icsComponents(text)];
  const zones = components.filter(({ name }) => name === 'VTIMEZONE');
  const events = components.filter(({ name }) => name === 'VEVENT');
  const isForFuture = ({ lines }: IcsComponent) => lines.some(line => range.test(line));
  const uids = new Set(events.filter(isForFuture).map(uidOf));
  const split = [...uids].flatMap(uid => {
    const own = [...zones, ...events.filter(event => uidOf(event) === uid)].map(icsComponentText);
    const series = ['BEGIN:VCALENDAR', ...own, 'END:VCALENDAR', ''].join('\r\n');
    return splitTurns(series).flatMap(part => [...icsComponents(part)]);
  });
  const others = components.filter(component => component.name !== 'VEVENT' || !uids.has(uidOf(component)));
  return [...others, ...split.filter(({ name }) => name === 'VEVENT')];
}

function uidOf(event: IcsComponent): string {
  return new IcsEvent(event).uid;
}
