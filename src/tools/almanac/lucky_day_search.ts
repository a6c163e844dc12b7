import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { Cancel } from '../../base/time/clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { relativeDayWord } from '../../calendar_core/days/relative_day_word.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import { calendarDays } from '../../month_grid/month_geometry.ts';
import { copyTextWithToast } from '../../ui_common/cards/copy_text_with_toast.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { scanAuspiciousDays } from './scan_auspicious_days.ts';

export interface LuckyDaySearchProps {
  /** The activity in the words of the almanac. */
  readonly activity: string;
  readonly description: string;
  /** The first day of the search. If missing, today. */
  readonly startDate?: DateTime | null | undefined;
}

interface LuckyDaySearchInput extends LuckyDaySearchProps {
  readonly services: Services;
}

/** How many days a search covers at first: three months. */
const usualDays = 92;

/** How many days are searched between two frames. */
const daysAtOnce = 1_000;

/** State of the search for days of a range that suit an activity. */
export class LuckyDaySearchState extends ViewState<LuckyDaySearchInput> {
  firstDay = this.props.startDate?.date ?? this.today;
  lastDay = usualLastDay(this.firstDay);
  weekendOnly = false;
  isSearching = false;
  private results: readonly DateTime[] = [];
  private endSearch: Cancel = () => {};

  override start(): void {
    this.listen(this.props.services.get(tickerKey).days, () => this.update());
    this.search();
  }

  override stop(): void {
    this.endSearch();
  }

  get today(): DateTime {
    return this.clock.today;
  }

  get shownDays(): readonly DateTime[] {
    return this.weekendOnly ? this.results.filter(({ weekday }) => weekday > 5) : this.results;
  }

  toggleWeekend(): void {
    this.update(() => {
      this.weekendOnly = !this.weekendOnly;
    });
  }

  setFirstDay(day: DateTime): void {
    if (day.isSameDay(this.firstDay)) return;
    this.firstDay = day.date;
    if (this.lastDay.isBefore(this.firstDay)) this.lastDay = usualLastDay(this.firstDay);
    this.search();
  }

  /** Sets the end of the range. A day before the first one changes nothing. */
  setLastDay(day: DateTime): void {
    if (day.isSameDay(this.lastDay) || day.date.isBefore(this.firstDay)) return;
    this.lastDay = day.date;
    this.search();
  }

  share(): Promise<void> {
    const lines = this.shownDays.map(day => `${rangeDayText(day)}  ${daysAwayText(day, this.today)}\n`);
    const text = `宜${this.props.activity}的日子：\n\n${lines.join('')}`;
    return copyTextWithToast(this.props.services, text, this, '已复制到剪贴板');
  }

  private get clock() {
    return this.props.services.get(deviceKey).clock;
  }

  /**
   * Searches the range. The usual ones take no time; a century is searched piece by piece, so that the page can still
   * be used.
   */
  private search(): void {
    this.endSearch();
    const { firstDay, lastDay } = this;
    const found: DateTime[] = [];
    const searchFrom = (day: DateTime) => {
      const next = day.addDays(daysAtOnce);
      const last = next.isAfter(lastDay) ? lastDay : next.addDays(-1);
      found.push(...scanAuspiciousDays(this.props.activity, day, last));
      const isSearching = !next.isAfter(lastDay);
      this.endSearch = isSearching ? this.clock.after(0, () => searchFrom(next)) : () => {};
      if (isSearching && this.isSearching) return;
      this.update(() => {
        this.isSearching = isSearching;
        this.results = isSearching ? [] : found;
      });
    };
    this.isSearching = false;
    searchFrom(firstDay);
  }
}

function usualLastDay(firstDay: DateTime): DateTime {
  return DateTime.ofEpochDay(Math.min(firstDay.epochDay + usualDays, calendarDays.last));
}

/** A day of the range in words: "2027.01.30 周六  腊月廿三" */
export function rangeDayText(day: DateTime): string {
  const date = day.formatDateKey().replaceAll('-', '.');
  return `${date} ${weekdayLabel(day.weekday, '周')}  ${LunarDate.fromSolar(day)?.monthDayText ?? ''}`;
}

/** How far away a day is. Only today has a word of its own, all others are counted. */
export function daysAwayText(day: DateTime, today: DateTime): string {
  return relativeDayWord(day.daysSince(today), 0, 0);
}
