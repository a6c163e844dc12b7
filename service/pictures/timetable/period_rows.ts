import { parseNumberOrNumeral } from '../../../src/calendar_core/typed_dates/numerals.ts';
import type { Area, FlatWord } from './flat_words.ts';

export interface PeriodRow {
  /** Such as "第1-2节 08:00-09:40". */
  readonly label: string;
  readonly middle: number;
}

interface Label {
  readonly text: string;
  readonly area: Area;
  readonly cell: Area;
  /** The periods that it names, or none. */
  readonly first: number;
  readonly last: number;
  readonly times: readonly string[];
}

const digits = '一二三四五六七八九十';
const number = `(?:1?\\d|十?[${digits}])`;
const periodForm = new RegExp(`^第?(${number})(?:[-~—–至、,，/]?(${number}))?(?:大?节课?)?$`);
const timeForm = /\d{1,2}:\d{2}/g;

/** The rows of a timetable that begins at `top`, by what stands to the left of the lessons. */
export function findRows(words: readonly FlatWord[], top: number): readonly PeriodRow[] {
  const read = words.map(readLabel).sort(byPlace);
  const numbered = withMissing(
    // Some timetables have a number twice, as 第1节 and 1.
    read.filter(({ first }) => first > 0).filter((label, index, all) => !isBeside(label, all[index - 1])),
    top,
    read.findLast(({ times }) => times.length > 0),
  );
  const labels = [...read.filter(({ first }) => first === 0), ...numbered].sort(byPlace);
  const heads = numbered.length > 0 ? numbered : labels.filter(isFirstTime);
  const groups = heads.map(head => [head]);
  const alone: Label[] = [];
  for (const label of labels) {
    if (heads.includes(label)) continue;
    const group = findGroup(label, heads, labels);
    if (group >= 0) groups[group]?.push(label);
    else alone.push(label);
  }
  const rows = heads.map((head, index) => ({
    label: labelOf(groups[index] ?? [], index),
    middle: middleOf(head),
  }));
  // Breaks have a row, too. What stands beside several rows, such as 上午, has none.
  const others = alone.filter(
    ({ cell }) => !rows.some(({ middle }) => cell.top < middle && middle < cell.bottom),
  );
  const breaks = others.flatMap(label => {
    const middle = middleOf(label);
    const together = others.filter(({ cell }) => cell.top < middle && middle < cell.bottom);
    return together[0] === label ? [{ label: together.map(({ text }) => text).join(' '), middle }] : [];
  });
  return [...rows, ...breaks].sort((a, b) => a.middle - b.middle);
}

function middleOf({ area }: Label): number {
  return (area.top + area.bottom) / 2;
}

function byPlace(a: Label, b: Label): number {
  return middleOf(a) - middleOf(b);
}

function isBeside(label: Label, other: Label | undefined): boolean {
  const height = label.area.bottom - label.area.top;
  return other !== undefined && Math.abs(middleOf(other) - middleOf(label)) < height / 2;
}

function readLabel({ text, area, cell }: FlatWord): Label {
  const times = text.match(timeForm) ?? [];
  const rest = text.replace(timeForm, '').replace(/^[\s\-~—–至（()）]+|[\s\-~—–至（()）]+$/g, '');
  const [, first = '', last = first] = periodForm.exec(rest) ?? [];
  const numberOf = (said: string) => parseNumberOrNumeral(said) ?? 0;
  return { text, area, cell, first: numberOf(first), last: numberOf(last), times };
}

/**
 * Corrects and adds numbers of rows: a digit that stands alone is easily overlooked, or mistaken. There are more rows
 * where there is room above, or a time below.
 */
function withMissing(heads: readonly Label[], top: number, lastTime: Label | undefined): readonly Label[] {
  const [head, next] = heads;
  if (!head || !next) return heads;
  const distances = heads.slice(1).map((below, index) => middleOf(below) - middleOf(heads[index] ?? below));
  const usual = Math.max(1, distances.toSorted((a, b) => a - b)[Math.floor(distances.length / 2)] ?? 1);
  const numbered = [head];
  for (const [index, label] of heads.entries()) {
    if (index === 0) continue;
    const above = numbered.at(-1) ?? label;
    const size = above.last - above.first + 1;
    const expected = above.last + 1;
    const missing = (label.first - expected) / size;
    const distance = (middleOf(label) - middleOf(above)) / (missing + 1);
    const isLikely = Number.isInteger(missing) && Math.abs(distance / usual - 1) < 0.3;
    for (let count = 0; isLikely && count < missing; count++) {
      numbered.push(movedLabel(numbered.at(-1) ?? above, distance, size));
    }
    // Some timetables count anew in the afternoon.
    const isMistaken = heads[index + 1]?.first === expected + size || (missing > 0 && !isLikely);
    const shift = isMistaken ? expected - label.first : 0;
    numbered.push({ ...label, first: label.first + shift, last: label.last + shift });
  }
  const size = head.last - head.first + 1;
  while (numbered[0] && numbered[0].first > size && middleOf(numbered[0]) - usual > top) {
    numbered.unshift(movedLabel(numbered[0], -usual, -size));
  }
  let last = numbered.at(-1) ?? head;
  const end = lastTime && gapBetween(last, lastTime) < Infinity ? middleOf(lastTime) - 0.8 * usual : 0;
  while (middleOf(last) < end) {
    last = movedLabel(last, usual, size);
    numbered.push(last);
  }
  return numbered;
}

/** The label of a row whose number nobody has read. */
function movedLabel({ area, first, last }: Label, distance: number, periods: number): Label {
  return {
    text: '',
    area: { ...area, top: area.top + distance, bottom: area.bottom + distance },
    cell: { left: -Infinity, top: -Infinity, right: Infinity, bottom: Infinity },
    first: first + periods,
    last: last + periods,
    times: [],
  };
}

/**
 * Whether a label begins a row, where rows have no numbers: it is a span, or the first of two times below one another.
 */
function isFirstTime({ times }: Label, index: number, labels: readonly Label[]): boolean {
  const single = labels.filter(label => label.times.length === 1);
  const label = labels[index];
  return times.length > 1 || (times.length === 1 && label !== undefined && single.indexOf(label) % 2 === 0);
}

/** The index of the row to which a label belongs, or -1. Between two rows, the widest gap or a line parts them. */
function findGroup(label: Label, heads: readonly Label[], labels: readonly Label[]): number {
  const beside = heads.findIndex(head => isBeside(label, head));
  if (beside >= 0) return beside;
  const next = heads.findIndex(head => middleOf(head) > middleOf(label));
  const after = next < 0 ? heads.length : next;
  const [above, below] = [heads[after - 1], heads[after]];
  const [start, end] = [above ? middleOf(above) : -Infinity, below ? middleOf(below) : Infinity];
  const between = labels.filter(other => start <= middleOf(other) && middleOf(other) <= end);
  const gaps = between.slice(1).map((lower, index) => gapBetween(between[index] ?? lower, lower));
  const place = between.indexOf(label);
  const widest = gaps.indexOf(Math.max(...gaps));
  const isPartedAbove = gaps.slice(0, place).includes(Infinity) || !above;
  const isPartedBelow = gaps.slice(place).includes(Infinity) || !below;
  if (isPartedAbove && isPartedBelow) return -1;
  if (isPartedAbove || isPartedBelow) return isPartedAbove ? after : after - 1;
  return place <= widest ? after - 1 : after;
}

function gapBetween(upper: Label, lower: Label): number {
  const isParted = isLineBetween(upper.cell, lower.area) || isLineBetween(upper.area, lower.cell);
  return isParted ? Infinity : lower.area.top - upper.area.bottom;
}

function isLineBetween(upper: Area, lower: Area): boolean {
  return upper.bottom <= lower.top;
}

function labelOf(group: readonly Label[], index: number): string {
  const times = group.toSorted((a, b) => middleOf(a) - middleOf(b)).flatMap(label => label.times);
  const { first = 0, last = 0 } = group[0] ?? {};
  const period = first === 0 ? `第${index + 1}节` : `第${first === last ? first : `${first}-${last}`}节`;
  return times.length > 1 ? `${period} ${times[0]}-${times.at(-1)}` : period;
}
