import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { dayLabelsKey } from '../../calendar_core/festivals/day_labels.ts';
import { placeOf } from '../../events/range/item_days.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import type { DayCell } from '../../month_grid/cell/day_cell.ts';
import { dayMarkSourcesKey, noMarks } from '../../month_grid/cell/day_marks.ts';
import { itemCountsOfDays } from '../../month_grid/grid/day_items.ts';
import { kept } from '../../month_grid/grid/kept.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { textMeasureKey } from '../../ui_common/text_measure/text_measure.ts';

export interface WeekDaysInput {
  readonly services: Services;
  /** The first day as `epochDay`. */
  readonly first: number;
  readonly count?: number | undefined;
  readonly chosen?: number | undefined;
  /** The day at which the keyboard comes in, if not the chosen one. */
  readonly tabStop?: number | undefined;
  /** How many days stand out, from the chosen one on. */
  readonly markedCount?: number;
  readonly isAllInSight?: boolean;
  /** The items of the days. */
  readonly entries?: readonly ViewEntry[] | undefined;
}

export class WeekDaysState extends ViewState<WeekDaysInput> {
  private known: readonly DayCell[] = [];

  override start(): void {
    const { services } = this.props;
    const marks = services.find(dayMarkSourcesKey);
    const sources = [
      services.get(dayLabelsKey).changes,
      services.get(tickerKey).days,
      services.get(textMeasureKey).revision,
      ...(marks ? [marks] : []),
    ];
    for (const source of sources) this.listen(source, () => this.update());
  }

  override propsChanged(): void {
    this.update();
  }

  /** What each day shows. A cell is the same object until something about its day changes. */
  get cells(): readonly DayCell[] {
    const {
      services,
      first,
      count = 7,
      chosen,
      tabStop = chosen,
      markedCount = 0,
      isAllInSight = markedCount === 0,
      entries = [],
    } = this.props;
    const itemCounts = itemCountsOfDays(entries.map(placeOf), { first, last: first + count - 1 });
    const today = services.get(deviceKey).clock.today.epochDay;
    const cells = Array.from({ length: count }, (_, column): DayCell => {
      const day = first + column;
      const isMarked = chosen !== undefined && day >= chosen && day < chosen + markedCount;
      const isToday = day === today;
      const info = services.get(dayLabelsKey).forDate(DateTime.ofEpochDay(day));
      const marks = services.find(dayMarkSourcesKey)?.marksOf(info.date) ?? noMarks;
      return kept(this.known[column], {
        info,
        isToday,
        isSelected: isMarked,
        isTabStop: day === tabStop,
        // Days beside those that stand out are fainter.
        isDimmed: !isAllInSight && !isMarked && !isToday,
        itemCount: itemCounts.get(day) ?? 0,
        dots: null,
        // There is room for one line below the number, so tickets are not named.
        marks: marks.ticketSale
          ? kept(this.known[column]?.marks, { ...marks, ticketSale: undefined })
          : marks,
        monthChip: '',
        style: undefined,
      });
    });
    this.known = kept(this.known, cells);
    return this.known;
  }
}
