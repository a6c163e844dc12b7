import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { Cancel } from '../../base/time/clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { dayLabelsKey } from '../../calendar_core/festivals/day_labels.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import type { PlacedEntry } from '../../events/range/placed_item.ts';
import type { DaySpan } from '../../storage/day_changes.ts';
import { dayChangesKey } from '../../storage/day_changes.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { textMeasureKey } from '../../ui_common/text_measure/text_measure.ts';
import type { BarGrid, RowSpan } from '../bars/bar_layout.ts';
import { type HandPreview, handPreview } from '../by_hand/hand_preview.ts';
import type { MonthHands } from '../by_hand/month_hands.ts';
import type { DayCell } from '../cell/day_cell.ts';
import { dayMarkSourcesKey } from '../cell/day_marks.ts';
import { dayAfterKey, type PressedKey } from '../day_keys.ts';
import { dayInMonth } from '../month_geometry.ts';
import { dotsOfDays, dotsOfItems, itemCountsOfDays } from './day_items.ts';
import type { DaySelection } from './day_selection.ts';
import { kept } from './kept.ts';
import {
  layOutMonth,
  type MonthLayout,
  type MonthPageDays,
  monthPageDays,
  type PixelSpan,
  rowsInSight,
  sharedDays,
} from './month_layout.ts';
import type { MonthPageActions, MonthPageOptions } from './month_page_options.ts';
import { type MonthWeek, monthWeeks } from './month_weeks.ts';

export interface MonthPageProps {
  /** The 1st of the month. */
  readonly month: DateTime;
  /** The size of the whole page, in pixels. */
  readonly width: number;
  readonly height: number;
  /** The chosen day. Without a selection no day can be chosen. */
  readonly selection?: DaySelection | undefined;
  readonly options?: MonthPageOptions | undefined;
  readonly actions?: MonthPageActions | undefined;
  readonly hands?: MonthHands | undefined;
  /** What is seen of the page when it appears, if not all: the items elsewhere follow when there is time. */
  readonly firstSight?: PixelSpan | undefined;
  /** Whether the keyboard can reach the page. False while nobody sees it. */
  readonly hasTabStop?: boolean | undefined;
}

interface MonthPageInput extends MonthPageProps {
  readonly services: Services;
}

/** All that is drawn. What is the same as before is the same object as before, and is not drawn anew. */
interface MonthContent {
  readonly layout: MonthLayout;
  readonly weeks: readonly MonthWeek[];
  readonly items: readonly PlacedEntry[];
  /** Where the bars lie. Null where the rows have no room for any. */
  readonly barGrid: BarGrid | null;
  readonly marker: MarkerPlace | null;
  readonly byHand: HandPreview;
  readonly isCurrentMonth: boolean;
}

/** Where the marker of the selected day lies, from the top left of the first cell. */
interface MarkerPlace {
  readonly cell: DayCell;
  readonly left: number;
  readonly top: number;
  /** Whether the marker comes from another day, not from another size of the page. */
  readonly glides: boolean;
  /** How far the marker swings beyond its place before it rests there. */
  readonly swingX: number;
  readonly swingY: number;
}

/** How far the marker swings at most: as a share of its way, and in pixels. */
const swing = 0.08;
const mostSwing = 6;

const noItems: readonly PlacedEntry[] = [];

export class MonthPageState extends ViewState<MonthPageInput> {
  /** The part of the page whose items are asked for at first. Null: all. */
  private sight = seenPart(this.props.firstSight);
  /** The weeks that have their bars from the start; null: all. */
  firstRows: RowSpan | null = null;
  /** The only days that are read by now; null: all are. */
  private daysAhead: DaySpan | null = null;
  content = this.build();
  private unfollow: Cancel = () => {};

  override start(): void {
    const { services } = this.props;
    const refresh = () => this.refresh();
    this.listen(services.get(dayLabelsKey).changes, refresh);
    this.listen(services.get(tickerKey).days, refresh);
    this.listen(services.get(textMeasureKey).revision, refresh);
    const marks = services.find(dayMarkSourcesKey);
    if (marks) this.listen(marks, refresh);
    this.follow();
    // Something may have changed since it was built, or while the page was hidden.
    this.refresh();
  }

  override stop(): void {
    this.unfollow();
  }

  override propsChanged({ month, selection, options }: MonthPageInput): void {
    const now = this.props;
    const isSame =
      month === now.month && selection === now.selection && options?.weekCount === now.options?.weekCount;
    if (!isSame) this.follow();
    this.refresh();
  }

  addOtherItems(): void {
    if (!this.sight || this.daysAhead) return;
    this.sight = null;
    this.refresh();
  }

  press(day: DateTime, cell: Anchor): void {
    const { selection, actions, hands } = this.props;
    if (hands?.selectedItemId.value) {
      hands.selectedItemId.value = null;
      return;
    }
    if (selection) selection.day = day;
    actions?.onDayPressed?.(day, cell);
  }

  /** Takes a key. True when it means something here. */
  pressKey(pressed: PressedKey, day: DateTime, cell: Anchor): boolean {
    const { selection, services } = this.props;
    if (pressed.key === 'Enter' || pressed.key === ' ') {
      this.press(day, cell);
      return true;
    }
    const next = dayAfterKey(day, pressed, services.get(appSettingsKey).weekStart);
    if (next) selection?.moveFocusTo(next);
    return next !== null;
  }

  private itemsChanged(): void {
    if (this.daysAhead) this.showAllDays();
    this.refresh();
  }

  /** Shows the items of all days at once: a month that fills week by week would look as if it changed. */
  private showAllDays(): void {
    this.daysAhead = null;
    this.sight = null;
    this.firstRows = null;
  }

  private refresh(): void {
    if (this.daysAhead && !this.props.services.get(agendaItemsKey).daysAhead) this.showAllDays();
    const content = this.build(this.content);
    if (content === this.content) return;
    this.update(() => {
      this.content = content;
    });
  }

  /** Listens to the month and the selection that are shown now. */
  private follow(): void {
    this.unfollow();
    const { month, services, selection, hands, options } = this.props;
    // Includes the days around the month, which some pages show.
    const { weekCount: weeks, week: first = month } = options ?? {};
    const lastDay = weeks === undefined ? dayInMonth(month, 31) : first.addDays(7 * weeks - 1);
    const items = services.get(dayChangesKey).ofDays(first.addDays(-6), lastDay);
    const ends = [selection, hands?.drawn, hands?.stretched].map(source =>
      source?.listen(() => this.refresh()),
    );
    ends.push(items.listen(() => this.itemsChanged()));
    this.unfollow = () => {
      for (const end of ends) end?.();
    };
  }

  private build(earlier?: MonthContent): MonthContent {
    const { month, services, selection, options = {}, hasTabStop = true, hands, firstSight } = this.props;
    const settings = services.get(appSettingsKey);
    const text = services.get(textMeasureKey);
    const { today } = services.get(deviceKey).clock;

    const days = monthPageDays(month, settings, options);
    const layout = kept(earlier?.layout, layOutMonth(this.props, days, settings, text, options));
    if (!earlier && firstSight) this.firstRows = this.rowsWithItems(firstSight, days, layout);
    const { firstRows } = this;
    const itemDays = this.sight && firstRows ? daysOfRows(firstRows, days) : days.withItems;
    const items = this.itemsOf(sharedDays(itemDays, this.daysAhead ?? itemDays));
    const { laneCount } = layout;
    const barGrid = {
      firstDay: days.firstCell,
      rowCount: days.rowCount,
      days: kept(earlier?.barGrid?.days, days.withItems),
      laneCount,
      cellWidth: layout.cellWidth,
      isCompact: layout.isCompact,
    };
    const withDots = laneCount < 1 ? items : noItems;
    const weeks = monthWeeks(
      {
        month,
        days,
        options,
        countsWeeks: layout.gutterWidth > 0,
        settings,
        today,
        labels: services.get(dayLabelsKey),
        marks: options.showsMarks === false ? null : services.find(dayMarkSourcesKey),
        dots:
          options.showsDots === 'ofItems'
            ? dotsOfItems(withDots, days.shown)
            : dotsOfDays(withDots, days.shown, settings),
        itemCounts: itemCountsOfDays(items, days.shown),
        selectedDay: selection?.day,
        hasTabStop,
      },
      earlier?.weeks,
    );
    return kept(earlier, {
      layout,
      weeks,
      items,
      barGrid: laneCount < 1 || options.showsItems === false ? null : kept(earlier?.barGrid, barGrid),
      marker: kept(earlier?.marker, markerPlace(weeks, days.firstCell, layout, earlier)),
      byHand: kept(earlier?.byHand, handPreview(hands, { days, layout })),
      isCurrentMonth: today.month === month.month && today.year === month.year,
    });
  }

  private rowsWithItems(sight: PixelSpan, { firstCell }: MonthPageDays, layout: MonthLayout): RowSpan {
    const rows = rowsInSight(sight, layout);
    const { daysAhead } = this.props.services.get(agendaItemsKey);
    if (!daysAhead) return rows;
    this.daysAhead = daysAhead;
    const [first, last] = [daysAhead.first, daysAhead.last].map(day => Math.floor((day - firstCell) / 7));
    return { first: Math.max(rows.first, first ?? 0), last: Math.min(rows.last, last ?? 0) };
  }

  private itemsOf({ first, last }: DaySpan): readonly PlacedEntry[] {
    const { services, options } = this.props;
    if (options?.showsItems === false || first > last) return noItems;
    return services
      .get(agendaItemsKey)
      .placedEntriesOfRange(DateTime.ofEpochDay(first), DateTime.ofEpochDay(last), options?.filter);
  }
}

function seenPart(sight: PixelSpan | undefined): PixelSpan | null {
  return sight && sight.bottom > sight.top ? sight : null;
}

function daysOfRows(rows: RowSpan, { firstCell, withItems }: MonthPageDays): DaySpan {
  return sharedDays(withItems, { first: firstCell + rows.first * 7, last: firstCell + rows.last * 7 + 6 });
}

function markerPlace(
  weeks: readonly MonthWeek[],
  firstCell: number,
  layout: MonthLayout,
  earlier: MonthContent | undefined,
): MarkerPlace | null {
  const cell = weeks.flatMap(({ cells }) => cells).find(({ isSelected }) => isSelected);
  if (!cell) return null;
  const index = cell.info.date.epochDay - firstCell;
  const { cellWidth, rowHeight, headHeight, markerSize, isCompact } = layout;
  const left = (index % 7) * cellWidth + (isCompact ? (cellWidth - markerSize) / 2 : 4);
  const top = Math.floor(index / 7) * rowHeight + (headHeight - markerSize) / 2;
  const isSamePage = layout === earlier?.layout && weeks[0]?.firstCell === earlier.weeks[0]?.firstCell;
  const before = isSamePage ? earlier.marker : null;
  if (!before) return { cell, left, top, glides: false, swingX: 0, swingY: 0 };
  const [x, y] = [left - before.left, top - before.top];
  const distance = Math.hypot(x, y);
  if (distance === 0) return { ...before, cell };

  const share = Math.min(swing, mostSwing / distance);
  const within = (reach: number, start: number, room: number) =>
    Math.min(Math.max(reach * share, -start), room - markerSize - start);
  return {
    ...{ cell, left, top },
    glides: true,
    swingX: within(x, left, 7 * cellWidth),
    swingY: within(y, top, weeks.length * rowHeight),
  };
}
