import { appMomentsKey } from '../../app_state/app_moments.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { tabBarFactorsKey } from '../../app_state/tab_bar_factors.ts';
import { trackFeatureUsage, usageEventsKey } from '../../app_state/usage_events.ts';
import { Debouncer } from '../../base/async/debouncer.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { almanacDetailPageKey } from '../../calendar_ui/almanac_tab/almanac_pages.ts';
import { calendarPagesKey } from '../../calendar_ui/page/calendar_pages.ts';
import { sharedSelection } from '../../month_grid/grid/day_selection.ts';
import { openLayersKey } from '../../ui_common/dialogs/open_layers.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import {
  defaultDesktopTabId,
  defaultPhoneTabId,
  desktopTabIds,
  featureOfTab,
  isDesktopModule,
} from './home_tabs.ts';

interface TabWithPage {
  readonly create?: (services: Services) => void;
  readonly returnToStart?: (services: Services) => void;
  readonly searchHint?: string;
}

export interface HomePageProps {
  readonly services: Services;
  /** The pages behind the tabs, by the ids of these. */
  readonly tabs: ReadonlyMap<string, TabWithPage>;
  readonly usePhoneLayout: boolean;
}

/** State of the home page: which tabs it has, which one is shown, and which one the next start will show. */
export class HomePageState extends ViewState<HomePageProps> {
  /** Whether the phone's layout is drawn. It changes together with the tabs, a moment after the window did. */
  usePhoneLayout = this.props.usePhoneLayout;
  currentTabId = '';
  /** The tabs that were opened. Their pages stay as they were left until the home page goes. */
  openedTabIds: readonly string[] = [];
  /**
   * Whether tips may be shown, which come at a start alone: whoever follows a link or is at work has something in mind.
   */
  mayShowTips = true;

  private readonly settings = this.props.services.get(appSettingsKey);
  private readonly usage = this.props.services.get(usageEventsKey);
  private phoneTabIds: readonly string[] = this.settings.mobileNavTabs;
  /** The open tab that is not among the phone's own: the window became narrow, or another page has led there. */
  private extraPhoneTabId: string | null = null;
  /** The tab of the bar from which the user was led to that one. */
  private wayBackId: string | null = null;

  private readonly layers = this.props.services.get(openLayersKey);
  private readonly clock = this.props.services.get(deviceKey).clock;
  private readonly scrollFactor = this.props.services.get(tabBarFactorsKey).tabBarScrollFactor;
  private readonly showTabBarSoon = new Debouncer(this.clock, 250, () => {
    this.scrollFactor.value = 1;
  });
  private movedAt = Number.NEGATIVE_INFINITY;

  constructor(props: HomePageProps) {
    super(props);
    this.show(this.defaultTabId);
  }

  override start(): void {
    this.listen(this.settings.settingsChanges, () => this.onSettingsChanged());
    this.askBeforeLeaving();
    const { services } = this.props;
    this.own(services.get(appMomentsKey).join('HomePage', { back: () => this.reportVisibleTab() }));
    services.get(calendarPagesKey).openCalendarAtDate = date => {
      this.closeOverTabs();
      this.openAtDate('calendar', date);
    };
    services.get(pageOpenerKey).openTab = id => {
      this.closeOverTabs();
      this.openModule(id);
    };
  }

  override stop(): void {
    this.layers.onLeave = null;
    this.props.services.get(calendarPagesKey).openCalendarAtDate = null;
    this.props.services.get(pageOpenerKey).openTab = undefined;
  }

  override propsChanged(): void {
    if (this.props.usePhoneLayout === this.usePhoneLayout) return;
    this.update(() => this.syncTabIndexWithLayout());
    this.askBeforeLeaving();
  }

  /** The tabs of the layout that is drawn. */
  get tabIds(): readonly string[] {
    return this.usePhoneLayout ? this.compactSectionIds : this.wideSectionIds;
  }

  get currentTabIndex(): number {
    return this.tabIds.indexOf(this.currentTabId);
  }

  get compactSectionIds(): readonly string[] {
    const { phoneTabIds, extraPhoneTabId } = this;
    return extraPhoneTabId === null ? phoneTabIds : [...phoneTabIds, extraPhoneTabId];
  }

  get wideSectionIds(): readonly string[] {
    return desktopTabIds(this.phoneTabIds);
  }

  /**
   * The tabs that the rail shows below its fixed modules. The timetable has no fixed button, but one while it is open.
   */
  get furtherRailIds(): readonly string[] {
    const extraTabIds = this.phoneTabIds.filter(id => !isDesktopModule(id));
    const hasTimetable = this.phoneTabIds.includes('course') || this.currentTabId === 'course';
    return hasTimetable ? ['course', ...extraTabIds] : extraTabIds;
  }

  /** The hint of 搜索 when it searches the open tab. Null when it searches the whole calendar. */
  get searchHint(): string | null {
    return this.props.tabs.get(this.currentTabId)?.searchHint ?? null;
  }

  get showsCreateButton(): boolean {
    return this.create !== undefined && (this.usePhoneLayout || this.currentTabId === 'calendar');
  }

  /** Whether the picture of an image theme lies behind the tab. Phones have it only behind what the user works in. */
  get showsPicture(): boolean {
    const { currentTabId: id } = this;
    return !this.usePhoneLayout || (isDesktopModule(id) && id !== 'overview');
  }

  /** Whether the open module, which is not on the phone's bar, has a button that leads back. */
  get hasWayBack(): boolean {
    return this.usePhoneLayout && this.extraPhoneTabId !== null && this.wayBackId !== null;
  }

  goBack(): void {
    if (this.wayBackId !== null) this.openTab(this.wayBackId);
  }

  selectTab(id: string): void {
    trackFeatureUsage(this.usage, featureOfTab(id));
    if (id === this.currentTabId) {
      if (this.usePhoneLayout) this.props.tabs.get(id)?.returnToStart?.(this.props.services);
      return;
    }
    if (!this.tabIds.includes(id)) return;
    this.update(() => {
      this.extraPhoneTabId = null;
      this.show(id);
    });
    this.persistSelectedTab();
  }

  /** Opens a module by its name. False when there is no such module, or it has no page yet. */
  openModule(id: string): boolean {
    const hasPlace = this.usePhoneLayout || this.tabIds.includes(id);
    if (!hasPlace || !this.props.tabs.has(id)) return false;
    trackFeatureUsage(this.usage, featureOfTab(id), 'open', 'navigation');
    this.openTab(id);
    return true;
  }

  /** Shows a day in 月历 or, on a phone without that on its bar, on a page of its own. */
  showDate(date: DateTime): void {
    const { services } = this.props;
    const hasAlmanac = !this.usePhoneLayout || this.phoneTabIds.includes('almanac');
    if (hasAlmanac) this.openAtDate('almanac', date);
    else services.get(pageOpenerKey).open(almanacDetailPageKey, date);
  }

  /**
   * Creates what the open tab is for. On a tab without anything of its own to create, that is an item of the calendar.
   */
  createForCurrentTab(): void {
    const create = this.create ?? this.props.tabs.get('calendar')?.create;
    create?.(this.props.services);
  }

  /** Called when a finger or a wheel moves on the page. */
  movedByHand(): void {
    this.movedAt = this.clock.instant;
  }

  pageScrolled(): void {
    // Pages also scroll by themselves, such as to their place while they appear. That does not hide the bar.
    const isByHand = Math.abs(this.clock.instant - this.movedAt) < 300;
    // A page that was let go rolls on, and the bar stays hidden.
    if (!isByHand && this.scrollFactor.value === 1) return;
    this.scrollFactor.value = 0;
    this.showTabBarSoon.schedule();
  }

  private get create() {
    return this.props.tabs.get(this.currentTabId)?.create;
  }

  private closeOverTabs(): void {
    this.layers.closeDownTo(this.layers.stepsBack - this.layers.depth);
  }

  private openAtDate(id: 'almanac' | 'calendar', date: DateTime): void {
    const { services } = this.props;
    // A hidden calendar reads the day when it is shown.
    sharedSelection(services).day = date;
    services.get(calendarPagesKey).top?.showDate(date);
    this.openTab(id);
  }

  /**
   * Opens a tab, also one that is not on the phone's bar. It stands there while it is open, and no start begins with
   * it.
   */
  private openTab(id: string): void {
    if (id === this.currentTabId) return;
    this.update(() => {
      if (this.phoneTabIds.includes(this.currentTabId)) this.wayBackId = this.currentTabId;
      this.extraPhoneTabId = this.phoneTabIds.includes(id) ? null : id;
      this.show(id);
    });
    if (!this.usePhoneLayout || this.extraPhoneTabId === null) this.persistSelectedTab();
  }

  /**
   * Asks before going back ends the app. On a phone that takes one step too many, and nothing on the screen says so.
   */
  private askBeforeLeaving(): void {
    this.layers.onLeave = this.usePhoneLayout ? () => this.backPressed() : null;
  }

  private backPressed(): void {
    this.layers.onLeave = null;
    this.props.services.get(toastCenterKey).showToast('再按一次退出', { milliseconds: 2_000 });
    this.own(this.clock.after(2_000, () => this.askBeforeLeaving()));
  }

  private show(id: string): void {
    this.currentTabId = id;
    if (!this.openedTabIds.includes(id)) this.openedTabIds = [...this.openedTabIds, id];
    this.reportVisibleTab();
  }

  private reportVisibleTab(): void {
    trackFeatureUsage(this.usage, featureOfTab(this.currentTabId), 'visible', 'foreground');
  }

  private get defaultTabId(): string {
    const { settings } = this;
    return this.usePhoneLayout
      ? defaultPhoneTabId(settings, this.phoneTabIds)
      : defaultDesktopTabId(settings);
  }

  /** Takes over the layout of the window. The module that is open stays open. */
  private syncTabIndexWithLayout(): void {
    this.usePhoneLayout = this.props.usePhoneLayout;
    this.extraPhoneTabId = this.phoneTabIds.includes(this.currentTabId) ? null : this.currentTabId;
    if (!this.tabIds.includes(this.currentTabId)) this.show(this.defaultTabId);
  }

  private onSettingsChanged(): void {
    const { mobileNavTabs } = this.settings;
    if (mobileNavTabs.join() === this.phoneTabIds.join()) return;
    const formerIndex = this.currentTabIndex;
    this.update(() => {
      this.phoneTabIds = mobileNavTabs;
      // Tabs are chosen in the settings, which stay open meanwhile.
      const staysOpen = this.currentTabId === 'settings' && !mobileNavTabs.includes('settings');
      this.extraPhoneTabId = staysOpen ? 'settings' : null;
      const { tabIds } = this;
      this.openedTabIds = this.openedTabIds.filter(id => isDesktopModule(id) || tabIds.includes(id));
      if (!tabIds.includes(this.currentTabId)) {
        this.show(tabIds[this.usePhoneLayout ? 0 : formerIndex] ?? this.defaultTabId);
      }
    });
    this.persistSelectedTab();
  }

  private persistSelectedTab(): void {
    const { currentTabId: id, currentTabIndex: homeTabCache } = this;
    this.settings.change(
      this.usePhoneLayout ? { homeTabCache, lastMobileTabId: id } : { homeTabCache, lastDesktopTabId: id },
    );
  }
}
