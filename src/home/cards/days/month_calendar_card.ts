import type { Services } from '../../../app_state/services.ts';
import { appSettingsKey } from '../../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import { type DayLunarInfo, dayLabelsKey } from '../../../calendar_core/festivals/day_labels.ts';
import { ShownDaysState } from '../../../calendar_ui/day/shown_days.ts';
import type { AgendaFilter } from '../../../events/range/agenda_filter.ts';
import { agendaItemsKey } from '../../../events/range/agenda_items.ts';
import { holidayCategoryId, solarTermCategoryId } from '../../../events/range/builtin_day_key.ts';
import { dotsOfItems } from '../../../month_grid/grid/day_items.ts';
import { DaySelection } from '../../../month_grid/grid/day_selection.ts';
import {
  dayInMonth,
  firstOfMonthSince1900,
  monthGeometry,
  monthIndexSince1900,
} from '../../../month_grid/month_geometry.ts';
import type { CardActions } from '../card_props.ts';

interface MonthCalendarCardInput {
  readonly services: Services;
  readonly date: DateTime;
  readonly actions: CardActions | null;
}

/** Leaves out of the calendar what the user has not planned, such as festivals. */
export const plansOnly: AgendaFilter = {
  withoutCategoryIds: new Set([
    holidayCategoryId,
    solarTermCategoryId,
    'default_category_note',
    'default_category_record',
    'default_category_course',
  ]),
};

const mostTitles = 3;

/** State of 日历. The board says which day it shows. */
export class MonthCalendarCardState extends ShownDaysState<MonthCalendarCardInput> {
  /** The chosen day for the large month, which moves it by itself. */
  readonly selection = new DaySelection(this.props.date);

  override start(): void {
    super.start();
    this.listen(this.props.services.get(dayLabelsKey).changes, () => this.update());
    this.listen(this.selection, () => this.selectDate(this.selection.day ?? this.props.date));
  }

  override propsChanged(): void {
    this.selection.day = this.props.date;
    super.propsChanged();
  }

  get info(): DayLunarInfo {
    return this.props.services.get(dayLabelsKey).forDate(this.props.date);
  }

  get isToday(): boolean {
    return this.props.date.isSameDay(this.today);
  }

  selectDate(date: DateTime): void {
    if (!date.isSameDay(this.props.date)) this.props.actions?.setDate(date.date);
  }

  /** Shows another month, at the same day or at its 1st. */
  stepMonth(months: 1 | -1, keepsDay: boolean): void {
    const { date } = this.props;
    const month = firstOfMonthSince1900(monthIndexSince1900(date) + months);
    this.selectDate(keepsDay ? dayInMonth(month, date.day) : month);
  }

  get dots(): ReadonlyMap<number, readonly string[]> {
    const { first, last } = this.shownDays;
    return dotsOfItems(this.plans, { first: first.epochDay, last: last.epochDay });
  }

  /** What is planned on a day: the first titles, and how many more there are. */
  plansOn({ epochDay }: DateTime): readonly string[] {
    const plans = this.plans.filter(({ first, lastInMonth }) => first <= epochDay && epochDay <= lastInMonth);
    const more = plans.length - mostTitles;
    return [
      ...plans.slice(0, mostTitles).map(({ entry }) => `• ${entry.title}`),
      ...(more > 0 ? [`另有 ${more} 项安排`] : []),
    ];
  }

  /** All days of the month's grid. The large month asks for the same ones, so that both share one list. */
  protected override get shownDays() {
    const { date, services } = this.props;
    const { firstDay } = monthGeometry(date, services.get(appSettingsKey).weekStart);
    return { first: firstDay, last: firstDay.addDays(41) };
  }

  private get plans() {
    const { first, last } = this.shownDays;
    return this.props.services.get(agendaItemsKey).placedEntriesOfRange(first, last, plansOnly);
  }
}
