import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel } from '../../base/time/clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { firstDayOfWeek } from '../../calendar_core/days/weeks.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { type AgendaFilter, isWholeView } from '../../events/range/agenda_filter.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import type { DaySelection } from '../../month_grid/grid/day_selection.ts';
import type { MonthController } from '../../month_grid/months/month_controller.ts';
import { textMeasureKey } from '../../ui_common/text_measure/text_measure.ts';
import { type HiddenItems, hiddenItems } from '../day/hidden_items.ts';
import { ShownDaysState } from '../day/shown_days.ts';
import { ListedDays } from './listed_days.ts';
import { LoadedDays, longestGap } from './loaded_days.ts';

interface EventListInput {
  readonly services: Services;
  /** Its `month` follows the day at the top. */
  readonly control: MonthController;
  readonly selection: DaySelection;
  /** Told the day at the top whenever the list rests. */
  readonly place: DaySelection;
  readonly filter: AgendaFilter;
}

/** How many empty days end the search for items while much is still being read. More would say little then. */
const gapWhileLoading = 56;

/**
 * All days on which there is something, one below the other. Within a week the chosen day is the one at the top. A user
 * who scrolls on reads ahead, and chooses nothing.
 */
export class EventListViewState extends ShownDaysState<EventListInput> {
  private readonly loaded = new LoadedDays(({ first, last }) =>
    this.agenda.viewEntriesOfRange(DateTime.ofEpochDay(first), DateTime.ofEpochDay(last), this.props.filter),
  );
  readonly list = new ListedDays(this.loaded, this.sizesFor(0));
  /** Whether all of the calendar could be read. Null until somebody has waited for it. */
  private readonly isAllThere = new ValueNotifier<boolean | null>(null);
  private shownCalendars = this.readShownCalendars();
  private isUserScrolling = false;
  private cancelRest: Cancel = () => {};
  private isTakingAlong = false;

  constructor(props: EventListInput) {
    super(props);
    this.limitSearch();
    this.list.showDay((props.selection.day ?? this.today).epochDay);
  }

  override start(): void {
    super.start();
    const { services, control, selection } = this.props;
    this.shownCalendars = this.readShownCalendars();
    this.refresh();
    this.listen(this.isAllThere, () => this.refresh());
    this.listen(services.get(textMeasureKey).revision, () => this.layOut(this.list.sizes.view));
    this.listen(control.move, () => this.followMove());
    this.listen(selection, () => this.followSelection());
    control.showsDay = day => this.list.isInSight(day);
    this.followMove();
  }

  /** Whether there is room below what has been read, and more may come. */
  get isWaiting(): boolean {
    const { last, offset, sizes } = this.list;
    return this.isAllThere.value === null && last.top + last.height < offset + sizes.view;
  }

  /** Whether there is nothing on the last day nor after it. */
  get endsEmpty(): boolean {
    return (
      this.isAllThere.value === true && this.loaded.endsAt('after') && this.list.last.entries.length === 0
    );
  }

  /** What hidden calendars have in the month after the last day. */
  get hiddenItems(): HiddenItems | undefined {
    const { services, filter } = this.props;
    const hides = isWholeView(filter) && this.shownCalendars.size > 0;
    const first = DateTime.ofEpochDay(this.list.last.day);
    return hides ? hiddenItems(services, first, first.addDays(30)) : undefined;
  }

  layOut(viewHeight: number): void {
    // A hidden list has no size.
    if (viewHeight === 0) return;
    this.list.resize(this.sizesFor(viewHeight));
    this.drawAgain();
    this.followMove();
  }

  scrolled(offset: number): void {
    const { list } = this;
    // The browser answers a jump with this event, too.
    if (Math.abs(offset - list.offset) < 1) return;
    this.isUserScrolling = list.glideTarget === null;
    this.cancelRest();
    const { days, step } = list;
    list.scrollTo(offset);
    if (list.days !== days) this.drawAgain();
    else if (list.step !== step) this.update();
    this.tellMonth();
  }

  /** Called when the list stands still, and no finger holds it. */
  rested(): void {
    if (!this.isUserScrolling) return;
    // Much is drawn anew when another day is chosen. That would hold up a user who only pauses between two turns of the
    // wheel.
    this.cancelRest = this.after(this.props.services.get(deviceKey).clock, 150, () => {
      this.isUserScrolling = false;
      this.update(() => this.list.rest());
      if (this.isInChosenWeek) this.takeSelectionAlong();
      else this.tellPlace();
    });
  }

  /** Ends a glide: the list has arrived, or the user has taken hold of it. */
  endGlide(): void {
    if (this.list.glideTarget === null) return;
    this.update(() => this.list.endGlide());
    this.takeSelectionAlong();
  }

  protected override get shownDays() {
    const { first, last } = this.loaded.span;
    return { first: DateTime.ofEpochDay(first), last: DateTime.ofEpochDay(last) };
  }

  /** Reads the list again after a change. Only when calendars were switched on or off it begins anew, at today. */
  protected override refresh(): void {
    this.limitSearch();
    const before = this.shownCalendars;
    this.shownCalendars = this.readShownCalendars();
    const hasSwitched = [...this.shownCalendars].some(([id, isShown]) => before.get(id) === !isShown);
    if (hasSwitched) {
      this.showDay(this.today);
      this.takeSelectionAlong();
    } else {
      this.list.readAgain();
      this.drawAgain();
    }
  }

  private get agenda() {
    return this.props.services.get(agendaItemsKey);
  }

  private sizesFor(view: number) {
    const { textScale } = this.props.services.get(textMeasureKey);
    return { view, head: 44 * textScale, card: 56 * textScale + 8 };
  }

  /** The calendars by id, and whether each is shown. Empty in a preview, which has none of the user's calendars. */
  private readShownCalendars(): ReadonlyMap<string, boolean> {
    const calendars = this.props.services.find(calendarAccountManagerKey)?.allCalendarCategories ?? [];
    return new Map(calendars.map(({ id, isEnabled }) => [id, isEnabled]));
  }

  /** Limits how far the list reads. At the start, what is seen first does not wait for other days. */
  private limitSearch(): void {
    const gap = this.isAllThere.value === null ? gapWhileLoading : longestGap;
    this.loaded.searchedGap = this.agenda.daysAhead ? 0 : gap;
  }

  private drawAgain(): void {
    super.refresh();
    this.tellMonth();
    if (this.loaded.mayGoOn && !this.agenda.daysAhead) void this.waitForAll();
  }

  private async waitForAll(): Promise<void> {
    this.isAllThere.value = await this.agenda.whenLoaded();
  }

  private followMove(): void {
    const next = this.list.sizes.view > 0 && this.props.control.takeMove();
    if (!next) return;
    if ('to' in next) this.showDay(next.to);
    else this.update(() => this.list.turnPages(next.by));
  }

  private followSelection(): void {
    const { day } = this.props.selection;
    if (day && !this.isTakingAlong && day.epochDay !== this.list.current.day) this.showDay(day);
  }

  private showDay({ epochDay }: DateTime): void {
    this.isUserScrolling = false;
    this.cancelRest();
    this.list.showDay(epochDay);
    this.tellPlace();
    this.drawAgain();
  }

  private takeSelectionAlong(): void {
    this.isTakingAlong = true;
    this.props.selection.day = DateTime.ofEpochDay(this.list.current.day);
    this.isTakingAlong = false;
    this.tellPlace();
  }

  private get isInChosenWeek(): boolean {
    const { services, selection } = this.props;
    const { weekStart } = services.get(appSettingsKey);
    const weekOf = (day: DateTime) => firstDayOfWeek(day, weekStart).epochDay;
    return weekOf(selection.day ?? this.today) === weekOf(DateTime.ofEpochDay(this.list.current.day));
  }

  private tellPlace(): void {
    this.props.place.day = DateTime.ofEpochDay(this.list.current.day);
  }

  private tellMonth(): void {
    const { month } = this.props.control;
    const { year, month: number } = DateTime.ofEpochDay(this.list.current.day);
    if (year !== month.value.year || number !== month.value.month) month.value = DateTime.wall(year, number);
  }
}
