import { DateTime } from '../../base/time/date_time.ts';
import { clockText, monthDayText } from '../../calendar_core/days/date_texts.ts';
import { ownerOfBuiltIn, specialAccountId } from '../../events/calendars/built_in_calendars.ts';
import { daysOfSpan } from '../../events/range/item_days.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import type { TextMeasure } from '../../ui_common/text_measure/text_measure.ts';
import { breakTitle, fitTitle, type TitleRoom } from './fit_title.ts';
import { type BarPiece, lastsDays, type PlacedBar } from './placed_bar.ts';

/** Lengths of the style sheet, before the user's own text size. */
const titleSize = 11;
const timeSize = 10;
const gap = 4;
const iconWidth = 15;
const dotWidth = 8;

/** Pixels that a bar leaves free at its sides. */
const margins = 3;
/** The room for "+15" at the end of a bar. */
const countWidth = 24;

interface BarTexts {
  readonly title: string;
  /** The time. Empty where the bar tells none. */
  readonly time: string;
}

/**
 * The texts of a bar. One that begins at 22:00 and lasts for days says so before its title, and at its very end when it
 * is over.
 */
export function barTexts({ entry, dayCount, beginsEarlier, endsLater }: BarPiece): BarTexts {
  const { start, end, allDay } = entry;
  // A title from outside may come in several lines.
  const title = entry.title.replaceAll(/\s+/g, ' ');
  if (allDay) return { title, time: '' };
  if (dayCount === 1 && !beginsEarlier && !endsLater) return { title, time: clockText(start) };
  return {
    title: beginsEarlier ? title : `${clockText(start)} ${title}`,
    time: endsLater || !end ? '' : clockText(end),
  };
}

interface Cells {
  /** The width of a cell, in pixels. */
  readonly cellWidth: number;
  /** Whether cells are too narrow for a title with its time beside it. */
  readonly isCompact: boolean;
  readonly columnsInSight?: number | undefined;
}

interface ShownTexts extends BarTexts {
  readonly hasIcon: boolean;
}

/**
 * What a bar shows of its texts. They come already cut: a box that clips what is too long costs time in each frame, and a
 * month has hundreds of bars.
 */
export function shownTexts(bar: PlacedBar, cells: Cells, text: TextMeasure): ShownTexts {
  const { cellWidth, isCompact, columnsInSight = 7 } = cells;
  const { entry, dayCount, laneSpan, countedDay } = bar;
  const isCounted = countedDay !== undefined;
  const texts = barTexts(bar);
  const { title } = texts;
  const time = isCounted ? '' : texts.time;
  const isLasting = lastsDays(bar);
  const { textScale } = text;
  const countRoom = isCounted ? countWidth * textScale : 0;
  const timeWidth = time ? text.width(time, timeSize) + gap * textScale : 0;

  if (isCompact && !isLasting) {
    const room = narrowRoom(entry, cellWidth - countRoom, text);
    const shown = fitTitle(title, room, laneSpan);
    const hasTimeBeside = room.indent + room.widthOf(title) + timeWidth <= room.width;
    const hasTime = laneSpan > 1 ? shown.split('\n').length < laneSpan : hasTimeBeside;
    return { title: shown, time: hasTime && !isTiny(cellWidth, text) ? time : '', hasIcon: room.indent > 0 };
  }

  const hasIcon = showsIcon(entry);
  const hasDot = !hasIcon && !isCompact && !entry.allDay && !isLasting;
  const room = {
    width:
      Math.min(isCounted ? countedDay + 1 : dayCount, columnsInSight) * cellWidth -
      countRoom -
      margins -
      2 * gap * textScale -
      (isCompact ? 0 : timeWidth),
    indent: (hasIcon ? iconWidth : hasDot ? dotWidth : 0) * textScale,
    widthOf: (part: string) => text.width(part, titleSize),
  };
  return { title: fitTitle(title, room, 1), time: isCompact ? '' : time, hasIcon };
}

/** How many lines the title and the time of a single day would fill in a narrow cell, of `most`. */
export function lineCountOf(bar: BarPiece, cellWidth: number, most: number, text: TextMeasure): number {
  const { title, time } = barTexts(bar);
  const lines = breakTitle(title, narrowRoom(bar.entry, cellWidth, text), most);
  return lines.length + (time && !isTiny(cellWidth, text) ? 1 : 0);
}

function narrowRoom(entry: ViewEntry, cellWidth: number, text: TextMeasure): TitleRoom {
  return {
    width: cellWidth - margins - 3 * text.textScale,
    indent: showsIcon(entry) && !isTiny(cellWidth, text) ? iconWidth * text.textScale : 0,
    widthOf: part => text.width(part, titleSize),
  };
}

/** Whether cells are so narrow that the title comes first: there is neither icon nor time. */
function isTiny(cellWidth: number, { textScale }: TextMeasure): boolean {
  return cellWidth < 45 * textScale;
}

/** Whether a bar has an icon. An ordinary event at its time has a dot instead, or nothing. */
function showsIcon({ allDay, kind, categoryId }: ViewEntry): boolean {
  return allDay || kind === 'todo' || ownerOfBuiltIn(categoryId) === specialAccountId;
}

/** What a screen reader says of a bar: "待办，已完成，买菜，7月3日 18:00". */
export function barLabel({ title, start, end, allDay, kind, completed }: ViewEntry): string {
  const { first, last } = daysOfSpan({ start, end, allDay });
  const times = [start, ...(end && last > first ? [end] : [])];
  return [
    ...(kind === 'todo' ? ['待办', completed ? '已完成' : '未完成'] : []),
    title,
    times.map(time => (allDay ? monthDayText(time) : `${monthDayText(time)} ${clockText(time)}`)).join('至'),
  ].join('，');
}

/** What a screen reader says of items without a bar: "7月3日还有2项" */
export function hiddenLabel(epochDay: number, count: number): string {
  return `${monthDayText(DateTime.ofEpochDay(epochDay))}还有${count}项`;
}
