import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { dayInMonth } from '../../month_grid/month_geometry.ts';
import { type HiddenItems, hiddenItems } from './hidden_items.ts';
import { ShownDaysState } from './shown_days.ts';

export interface DayItemsProps {
  /** The day. Its time of day does not count. */
  readonly date: DateTime;
  /** The calendars to take items from, hidden or not. If empty, all that are shown. */
  readonly categoryIds?: ReadonlySet<string> | undefined;
}

export interface DayItemsInput extends DayItemsProps {
  readonly services: Services;
}

/** What is on one day. */
export class DayItemsState extends ShownDaysState<DayItemsInput> {
  /** The items of the day, taken from those of its month, which a page that shows the month has worked out already. */
  get entries(): readonly ViewEntry[] {
    const { services, date, categoryIds } = this.props;
    const { epochDay } = date;
    const agenda = services.get(agendaItemsKey);
    // At the start the month may not have been read yet: then the day alone is asked for.
    const [firstDay, lastDay] = agenda.daysAhead
      ? [date, date]
      : [date.with({ day: 1 }), dayInMonth(date, 31)];
    return agenda
      .placedEntriesOfRange(firstDay, lastDay, { categoryIds, isView: true })
      .filter(({ first, last }) => first <= epochDay && last >= epochDay)
      .map(({ entry }) => entry);
  }

  get emptyText(): string {
    return this.props.date.isSameDay(this.today) ? '今日暂无日程' : '当天暂无日程';
  }

  /** What the day has in hidden calendars. Nothing while calendars are singled out, which a bar says already. */
  get hiddenItems(): HiddenItems | undefined {
    const { services, date, categoryIds } = this.props;
    return categoryIds?.size ? undefined : hiddenItems(services, date);
  }

  protected override get shownDays() {
    const { date } = this.props;
    return { first: date, last: date };
  }
}
