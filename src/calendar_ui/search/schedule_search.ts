import { areLoaded } from '../../app_state/data_store.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { Debouncer } from '../../base/async/debouncer.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { firstCalendarYear, lastCalendarYear } from '../../calendar_core/days/calendar_dates.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { categoryFilterKey } from '../../events/calendars/category_filter.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { AgendaSearch } from '../../events/range/agenda_search.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import type { DateRange } from '../../month_grid/pickers/date_range_picker.ts';
import { noteManagerKey } from '../../notes/store/note_manager.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { recordManagerKey } from '../../trackers/data/record_manager.ts';
import { ShownDaysState } from '../day/shown_days.ts';
import { calendarPagesKey } from '../page/calendar_pages.ts';
import { nextReturns } from './next_returns.ts';
import { type SearchRangePreset, searchRangePresets, searchRangeText } from './search_range.ts';
import { searchUndatedItems, type UndatedSearchEntry } from './undated_items.ts';

export interface ScheduleSearchInput {
  readonly services: Services;
  /** What was typed into a search elsewhere. It is searched for at once. */
  readonly typed?: string | undefined;
}

/** A row of the results: the heading of a day, or of all that is on none (null), or an item below it. */
export type SearchResultRow =
  { readonly day: DateTime | null } | { readonly entry: ViewEntry; readonly kindLabel?: string };

export interface SearchResults {
  /** The words that were searched for. */
  readonly query: string;
  readonly rangeLabel: string;
  /** Items on days: from today on, then back into the past. */
  readonly dated: readonly ViewEntry[];
  /** Whether some items return only after the range. */
  readonly hasReturns: boolean;
  readonly undated: readonly UndatedSearchEntry[];
  /** How many were found, with those for which there is no room. */
  readonly totalCount: number;
  /** Names of hidden calendars that have what was searched for. Only filled where nothing else was found. */
  readonly hiddenCalendars: readonly string[];
}

const allDates: DateRange = {
  start: DateTime.wall(firstCalendarYear),
  end: DateTime.wall(lastCalendarYear, 12, 31),
};
const mostResults = 200;
const mostUndated = 40;
const typingPause = 220;
/** How long to wait after a change, which often comes from several stores. */
const changePause = 80;

/**
 * State of the search. It finds what the user types among all that is on the days of a range, and among todos and notes
 * that are on no day.
 */
export class ScheduleSearchState extends ShownDaysState<ScheduleSearchInput> {
  text = this.props.typed ?? '';
  rangePreset: SearchRangePreset = 'recent6Months';
  /** The words of the last search; empty when there was nothing to search for. */
  searchedQuery = '';
  results: SearchResults | null = null;
  isSearching = false;
  /** Whether not all could be searched. */
  hasFailed = false;

  private customRange: DateRange | null = null;
  private searchGeneration = 0;
  private isAllLoaded = false;

  private readonly clock = this.props.services.get(deviceKey).clock;
  private readonly agendaSearch = new AgendaSearch(this.props.services.get(agendaItemsKey), this.clock);
  private readonly searchSoon = new Debouncer(this.clock, typingPause, () => this.runSearch());
  private readonly followSoon = new Debouncer(this.clock, changePause, () => this.runSearch(true));

  override start(): void {
    super.start();
    const { services } = this.props;
    // Items on no day change without any change of days.
    this.listen(services.get(todoManagerKey).revision, () => this.followChange());
    this.listen(services.get(noteManagerKey).revision, () => this.followChange());
    this.listen(services.get(categoryFilterKey), () => this.followChange());
    if (this.text !== '' && !this.results) this.submit();
  }

  override stop(): void {
    super.stop();
    this.cancelSearch();
  }

  get range(): DateRange {
    const preset = searchRangePresets.find(({ id }) => id === this.rangePreset);
    return preset?.rangeAround(this.today) ?? this.customRange ?? { start: this.today, end: this.today };
  }

  get searchRangeLabel(): string {
    const preset = searchRangePresets.find(({ id }) => id === this.rangePreset);
    return preset ? (preset.fullLabel ?? preset.label) : searchRangeText(this.range);
  }

  /** What was searched, and how much was found. */
  get searchSummaryText(): string {
    const { dated = [], hasReturns = false, undated = [], totalCount = 0 } = this.results ?? {};
    if (this.searchedQuery === '') return `当前范围：${this.searchRangeLabel}`;
    const others = [hasReturns && ' · 含下次重复', undated.length > 0 && ' · 含无日期'];
    const scope = [this.searchRangeLabel, ...others].filter(Boolean).join('');
    if (this.isSearching) return `搜索中 · ${scope}`;
    if (this.hasFailed) return `搜索未完成，请稍后重试 · ${scope}`;
    const shownCount = dated.length + undated.length;
    const rest = totalCount > shownCount ? `，显示前 ${shownCount} 个` : '';
    return `${totalCount} 个结果${rest} · ${scope}`;
  }

  setText(text: string): void {
    this.update(() => {
      this.text = text;
    });
    this.searchSoon.schedule();
  }

  /** Searches at once, without waiting for the next letter. */
  submit(): void {
    void this.runSearch();
  }

  selectPreset(preset: SearchRangePreset): void {
    this.rangePreset = preset;
    this.rangeChanged();
  }

  /** Searches all dates. Null when that has been done. */
  get searchAllDates(): (() => void) | null {
    const isAll = this.range.start.isSameDay(allDates.start) && this.range.end.isSameDay(allDates.end);
    return isAll ? null : () => this.selectRange(allDates);
  }

  selectRange(range: DateRange): void {
    this.customRange = range;
    this.selectPreset('custom');
  }

  protected override get shownDays() {
    const { start, end } = this.range;
    return { first: start, last: end };
  }

  /** Searches again, since something on these days has changed or another day has begun. */
  protected override refresh(): void {
    super.refresh();
    this.followChange();
  }

  private rangeChanged(): void {
    super.refresh();
    void this.runSearch();
  }

  private followChange(): void {
    if (this.searchedQuery !== '' && !this.searchSoon.isWaiting) this.followSoon.schedule();
  }

  private cancelSearch(): void {
    this.searchSoon.cancel();
    this.followSoon.cancel();
    this.searchGeneration++;
    this.agendaSearch.stop();
  }

  /**
   * Searches for what is typed. After a change the earlier results stay until all are found anew: they would shrink and
   * grow again.
   */
  private async runSearch(isAfterChange = false): Promise<void> {
    this.cancelSearch();
    const generation = this.searchGeneration;
    const query = this.text.trim();
    const showsProgress = this.isSearching || !isAfterChange;
    this.update(() => {
      this.searchedQuery = query;
      this.isSearching = query !== '' && showsProgress;
      if (query === '') this.results = null;
    });
    if (query === '') return;

    try {
      const isAllLoaded = await this.whenLoaded();
      if (generation !== this.searchGeneration) return;
      const results = await this.find(query, found => {
        if (showsProgress) this.show(found);
      });
      if (results) this.end(results, !isAllLoaded);
    } catch (error) {
      console.error('[ScheduleSearch]', error);
      if (generation === this.searchGeneration) this.end(this.results, true);
    }
  }

  /** The results; null when another search has taken the place of this one. */
  private async find(query: string, show: (found: SearchResults) => void): Promise<SearchResults | null> {
    const { services } = this.props;
    const { range, searchRangeLabel: rangeLabel } = this;
    const allUndated = searchUndatedItems(services, query);
    const undated = allUndated.slice(0, mostUndated);
    const resultsWith = (dated: readonly ViewEntry[], count: number, hasReturns = false): SearchResults => ({
      ...{ query, rangeLabel, dated, hasReturns, undated, hiddenCalendars: [] },
      totalCount: allUndated.length + count,
    });
    const filter = { query, categoryIds: services.get(calendarPagesKey).singledOut };
    const mostEntries = mostResults - undated.length;
    const question = { firstDay: range.start, lastDay: range.end, filter, mostEntries };
    const answer = await this.agendaSearch.run(question, dated => show(resultsWith(dated, dated.length)));
    if (!answer) return null;
    const { entries, count } = answer;
    const past = entries.findIndex(({ start }) => start.isBefore(this.today));
    const coming = past < 0 ? entries : entries.slice(0, past);
    // Where the user has picked days, nothing beyond them is wanted.
    const isAnyRange = this.rangePreset === 'recent6Months' && count < mostEntries;
    const returns = isAnyRange ? nextReturns(services, filter, { after: range.end, found: coming }) : [];
    const dated = [...coming, ...returns, ...entries.slice(coming.length)].slice(0, mostEntries);
    const results = resultsWith(dated, count + returns.length, returns.length > 0);
    if (results.totalCount > 0) return results;
    const all = await this.agendaSearch.run({ ...question, filter: { query, showHidden: true } }, () => {});
    return all && { ...results, hiddenCalendars: this.calendarNamesOf(all.entries) };
  }

  private calendarNamesOf(entries: readonly ViewEntry[]): readonly string[] {
    const calendars = this.props.services.get(calendarAccountManagerKey);
    const ids = new Set(entries.map(({ categoryId }) => categoryId));
    return [...ids].flatMap(id => calendars.findCalendarCategory(id)?.name ?? []);
  }

  private show(results: SearchResults | null): void {
    this.update(() => {
      this.results = results;
    });
  }

  private end(results: SearchResults | null, hasFailed: boolean): void {
    this.isSearching = false;
    this.hasFailed = hasFailed;
    this.show(results);
  }

  /**
   * Waits for all that can be searched: shortly after the start much is still being read. False when something cannot
   * be read, which the start has told the user.
   */
  private async whenLoaded(): Promise<boolean> {
    if (this.isAllLoaded) return true;
    const { services } = this.props;
    const notes = services.get(noteManagerKey);
    const stores = [
      services.get(eventManagerKey),
      services.get(todoManagerKey),
      notes,
      services.get(recordManagerKey),
    ];
    const isRead = await areLoaded(...stores);
    await notes.prepareSearch();
    this.isAllLoaded = isRead;
    return isRead;
  }
}

/** Puts the results below the days on which they begin, and those without a day last. */
export function buildSearchResultRows(
  dated: SearchResults['dated'],
  undated: SearchResults['undated'],
): readonly SearchResultRow[] {
  const rows: SearchResultRow[] = [];
  let day: DateTime | null = null;
  for (const entry of dated) {
    if (!day?.isSameDay(entry.start)) {
      day = entry.start.date;
      rows.push({ day });
    }
    rows.push({ entry });
  }
  return undated.length > 0 ? [...rows, { day: null }, ...undated] : rows;
}
