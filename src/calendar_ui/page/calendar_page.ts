import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import type { CalendarView } from '../../app_state/enumerations.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { noUsageEvents, usageEventsKey } from '../../app_state/usage_events.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { categoryFilterKey } from '../../events/calendars/category_filter.ts';
import type { AgendaFilter } from '../../events/range/agenda_filter.ts';
import { DaySelection, sharedSelection } from '../../month_grid/grid/day_selection.ts';
import { type HingeSplit, isSideBySideSplit } from '../../ui_common/look/screen_layout.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { calendarPagesKey } from './calendar_pages.ts';
import type { CalendarViewControl, CalendarViewKind } from './calendar_view.ts';
import { type PageLayout, pageLayout, type Room } from './page_layout.ts';

export interface CalendarPageOptions {
  /**
   * Whether the calendar is part of another page, which brings services of its own. It then has nothing beside it and
   * remembers nothing. Its items can be changed, but none is created.
   */
  readonly embedded?: boolean | undefined;
  readonly initialDate?: DateTime | undefined;
  /** The view at first. If missing, the one that the user chose last. */
  readonly initialView?: CalendarView | undefined;
  readonly onViewChanged?: ((view: CalendarView) => void) | undefined;
}

export interface CalendarPageInput extends CalendarPageOptions {
  readonly services: Services;
  readonly views: readonly CalendarViewKind[];
  /** Size of the window, for which the page is laid out until it is measured: as a rule it need not be drawn twice. */
  readonly windowSize?: (() => { readonly width: number; readonly height: number }) | undefined;
}

/** Which day is chosen, in which view the calendar is shown, and what stands beside it. */
export class CalendarPageState extends ViewState<CalendarPageInput> {
  /** The chosen day, which all views show. */
  readonly selection = this.firstSelection();
  viewId = this.firstView();
  /** The items that the views and the day show. The same object until that changes. */
  filter = this.currentFilter();
  isSidebarFolded = false;
  sidebarWidth = this.settings.calendarSidebarWidth;
  private room: Omit<Room, 'sidebarWidth'> = this.props.windowSize?.() ?? { width: 0, height: 0 };
  /** Whether a fold leaves room for a part of a view on each side. */
  private hasWidePanes = false;
  layout = this.currentLayout();
  private readonly controls = new Map<CalendarView, CalendarViewControl>();
  /** The chosen day when the page was left. */
  private lastDate: DateTime | null = null;

  override start(): void {
    const { services, embedded } = this.props;
    this.listen(services.get(tickerKey).days, () => this.update());
    if (embedded) return;
    const pages = services.get(calendarPagesKey);
    this.own(pages.add(this));
    this.listen(pages.isPicking, () => this.followPicking());
    this.followPicking();
    this.listen(services.get(categoryFilterKey), () => this.refreshFilter());
    this.refreshFilter();
    // Another page may have chosen another day meanwhile.
    if (this.lastDate && !this.lastDate.isSameDay(this.date)) this.control.showDate(this.date);
  }

  override stop(): void {
    this.lastDate = this.date;
  }

  get today(): DateTime {
    return this.props.services.get(deviceKey).clock.today;
  }

  get date(): DateTime {
    return this.selection.day ?? this.today;
  }

  /** The day for new items. None in the year, where no day is seen to be chosen. */
  get newItemDay(): DateTime | undefined {
    return this.viewId === 'year' ? undefined : this.selection.newItemDay(this.today);
  }

  get singledOut(): ReadonlySet<string> | undefined {
    return this.filter.categoryIds;
  }

  /** Control of the view that is shown. */
  get control(): CalendarViewControl {
    return this.controlOf(this.viewId);
  }

  controlOf(id: CalendarView): CalendarViewControl {
    const known = this.controls.get(id);
    if (known) return known;
    const kind = this.props.views.find(view => view.id === id);
    if (!kind) throw new Error(`There is no view ${id}`);
    const control = kind.createControl(this.date, this.selection);
    this.controls.set(id, control);
    return control;
  }

  hasView(id: CalendarView): boolean {
    return this.props.views.some(view => view.id === id);
  }

  selectCalendarView(id: CalendarView): void {
    if (id === this.viewId || !this.hasView(id)) return;
    this.update(() => {
      this.viewId = id;
    });
    if (this.room.width > 0) this.layOut();
    // The view may have been left at another day.
    this.control.showDate(this.date);
    if (!this.props.embedded) {
      this.settings.change({ calendarView: id });
      // Only the list lets the user pick items for sharing.
      if (id !== 'list') this.props.services.get(calendarPagesKey).isPicking.value = false;
    }
    this.props.onViewChanged?.(id);
  }

  /** Shows the view that the user has picked in the switcher, and counts that. */
  pickView(view: CalendarView): void {
    (this.props.services.find(usageEventsKey) ?? noUsageEvents).record('switch_calendar_view', { view });
    this.selectCalendarView(view);
  }

  showDate(date: DateTime): void {
    this.selection.day = date;
    this.control.showDate(date);
  }

  showsDay(day: DateTime): boolean {
    return this.control.showsDay?.(day) ?? false;
  }

  returnToday(): void {
    const { control, today } = this;
    this.selection.day = today;
    if (control.showNow) control.showNow();
    else control.showDate(today);
  }

  measured(width: number, height: number, hinge: HingeSplit | null = null): void {
    // A hidden page has no size.
    if (width === 0) return;
    this.room = { width, height, hinge: hinge?.axis };
    this.hasWidePanes = isSideBySideSplit(hinge);
    this.layOut();
  }

  toggleSidebar(): void {
    this.update(() => {
      this.isSidebarFolded = !this.isSidebarFolded;
    });
    this.layOut();
  }

  resizeSidebar(width: number): void {
    this.update(() => {
      this.sidebarWidth = width;
    });
    this.layOut();
  }

  keepSidebarWidth(): void {
    this.settings.change({ calendarSidebarWidth: this.sidebarWidth });
  }

  private followPicking(): void {
    if (this.props.services.get(calendarPagesKey).isPicking.value) this.selectCalendarView('list');
  }

  private get settings() {
    return this.props.services.get(appSettingsKey);
  }

  private firstSelection(): DaySelection {
    const { services, embedded, initialDate } = this.props;
    const isOfItsOwn = embedded || initialDate !== undefined;
    return isOfItsOwn ? new DaySelection(initialDate ?? this.today) : sharedSelection(services);
  }

  private firstView(): CalendarView {
    const { initialView = this.settings.calendarView } = this.props;
    return this.hasView(initialView) ? initialView : 'month';
  }

  private currentFilter(): AgendaFilter {
    const { services, embedded } = this.props;
    return embedded
      ? { showHidden: true }
      : { categoryIds: services.get(categoryFilterKey).value, isView: true };
  }

  private refreshFilter(): void {
    const filter = this.currentFilter();
    if (filter.categoryIds === this.filter.categoryIds) return;
    this.update(() => {
      this.filter = filter;
    });
  }

  private layOut(): void {
    const layout = this.currentLayout();
    const { hasSidebar, dayPlace } = this.layout;
    if (layout.hasSidebar === hasSidebar && layout.dayPlace === dayPlace) return;
    this.update(() => {
      this.layout = layout;
    });
  }

  private currentLayout(): PageLayout {
    if (this.props.embedded) return { hasSidebar: false, dayPlace: 'atCell' };
    const sidebarWidth = this.isSidebarFolded ? 0 : this.sidebarWidth;
    const { hasSidebar, dayPlace } = pageLayout({ ...this.room, sidebarWidth });
    const { fillsPage, spansFold } = this.props.views.find(view => view.id === this.viewId) ?? {};
    const hasWholePage = this.room.hinge ? spansFold && this.hasWidePanes : fillsPage;
    return { hasSidebar, dayPlace: hasWholePage ? 'atCell' : dayPlace };
  }
}
