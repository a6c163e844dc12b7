import { deviceKey } from '../../../app_state/device_services.ts';
import type { Services } from '../../../app_state/services.ts';
import { shortened } from '../../../base/text/shortened.ts';
import { nearDateText } from '../../../calendar_core/days/date_texts.ts';
import { offerToTakeBack } from '../../../ui_common/feedback/change_by_hand.ts';
import { storedOrTold } from '../../../ui_common/feedback/stored_or_told.ts';
import type { Color } from '../../../ui_common/look/color.ts';
import { ViewState } from '../../../ui_common/state/view_state.ts';
import {
  isBuiltInAccountId,
  isPresetAccountId,
  specialAccountId,
  subscriptionAccountId,
} from '../built_in_calendars.ts';
import type { CalendarAccount } from '../calendar_account.ts';
import { calendarAccountManagerKey } from '../calendar_account_manager.ts';
import type { CalendarCategory, CategoryChanges } from '../calendar_category.ts';
import { categoryFilterKey } from '../category_filter.ts';
import { syncMarksKey } from '../sync_marks.ts';

export interface CalendarAccountsListOptions {
  /** Whether 我的日历 and 专题日历 are listed too. */
  readonly showBuiltInAccounts?: boolean | undefined;
}

type Input = CalendarAccountsListOptions & { readonly services: Services };

/** In milliseconds: a second press that comes sooner was not meant. */
const shortestPause = 100;

export class CalendarAccountsListState extends ViewState<Input> {
  private readonly calendars = this.props.services.get(calendarAccountManagerKey);
  private readonly filter = this.props.services.get(categoryFilterKey);
  private readonly marks = this.props.services.get(syncMarksKey);
  private readonly device = this.props.services.get(deviceKey);
  private readonly lastSwitches = new Map<string, number>();
  /**
   * The calendars of an account that were shown before its half ticked box was pressed, by the account's id. A second
   * press hides all, and taking that back shows these again.
   */
  private readonly choices = new Map<string, readonly CalendarCategory[]>();
  /** What the user has chosen for a calendar, by its id, until that is stored. */
  private readonly waiting = new Map<string, { readonly isOn: boolean }>();

  override start(): void {
    this.listen(this.calendars.revision, () => this.update());
    this.listen(this.filter, () => this.update());
    this.listen(this.marks.revision, () => this.update());
  }

  get accounts(): readonly CalendarAccount[] {
    const { showBuiltInAccounts = false } = this.props;
    return this.calendars.accounts.filter(({ id, calendars }) => {
      if (isBuiltInAccountId(id) && !showBuiltInAccounts) return false;
      // Subscriptions cannot be fetched here. They stay as they are for the user's other devices.
      if (id === subscriptionAccountId && !this.device.abilities.otherServers) return false;
      // A linked account without calendars is listed all the same: its menu offers to fetch them.
      return calendars.length > 0 || id !== subscriptionAccountId;
    });
  }

  /** How far the account is fetched, or that it is not in step. Empty when there is nothing to say. */
  noteOf(account: CalendarAccount): string {
    const progress = this.marks.accountSyncProgress(account.id);
    if (progress) return `同步 ${progress.done}/${progress.total}`;
    const problem = this.marks.accountProblem(account);
    if (!problem?.lastDay) return problem ? '未能同步' : '';
    return `未能同步 · 上次 ${nearDateText(problem.lastDay, this.device.clock.today)}`;
  }

  isAccountSyncing({ id }: CalendarAccount): boolean {
    return this.marks.isAccountSyncing(id);
  }

  isCalendarSyncing(category: CalendarCategory): boolean {
    return this.marks.isCalendarSyncing(category);
  }

  /** Whether the account has a menu. Those that are always there have none. */
  hasMenu({ id }: CalendarAccount): boolean {
    return !isPresetAccountId(id);
  }

  /** Whether the calendar is switched on, or singled out and therefore to be seen for the moment. */
  isShown({ id, isEnabled }: CalendarCategory): boolean {
    return this.waiting.get(id)?.isOn ?? (isEnabled || this.filter.value.has(id));
  }

  /** Whether all calendars of an account are shown; null when only some are. */
  accountCalendarsCheckState({ calendars }: CalendarAccount): boolean | null {
    const shown = calendars.filter(category => this.isShown(category));
    return shown.length === calendars.length ? true : shown.length === 0 ? false : null;
  }

  /** Whether the user has singled out other calendars, but not this one. */
  isLeftOut({ id }: CalendarCategory): boolean {
    return this.filter.value.size > 0 && !this.filter.value.has(id);
  }

  isLocked({ isWritable, accountId }: CalendarCategory): boolean {
    return !isWritable && accountId !== specialAccountId;
  }

  async toggleAccountCalendars(account: CalendarAccount): Promise<void> {
    const { id, calendars } = account;
    const isOn = this.accountCalendarsCheckState(account) !== true;
    const former = this.choices.get(id);
    this.choices.delete(id);
    const shown = calendars.filter(category => this.isShown(category));
    if (isOn && shown.length > 0) this.choices.set(id, shown);
    await this.show(calendars, isOn, former);
  }

  async toggleCalendar(category: CalendarCategory): Promise<void> {
    const { instant } = this.device.clock;
    const pause = instant - (this.lastSwitches.get(category.id) ?? Number.NEGATIVE_INFINITY);
    // The clock may have been set back.
    if (pause >= 0 && pause < shortestPause) return;
    this.lastSwitches.set(category.id, instant);
    this.choices.delete(category.accountId);
    await this.show([category], !this.isShown(category));
  }

  async recolor(category: CalendarCategory, color: Color): Promise<void> {
    await this.change([category], { color });
  }

  private async show(
    categories: readonly CalendarCategory[],
    isOn: boolean,
    former?: readonly CalendarCategory[],
  ): Promise<void> {
    const choice = { isOn };
    const ids = categories.map(({ id }) => id);
    this.update(() => {
      for (const id of ids) this.waiting.set(id, choice);
    });
    const hidden = isOn ? [] : categories.filter(({ isEnabled }) => isEnabled);
    const isStored = await this.change(categories, { isEnabled: isOn });
    if (isStored && !isOn) this.filter.remove(ids);
    if (isStored && hidden.length > 0) this.tellHidden(hidden, former);
    this.update(() => {
      for (const id of ids) if (this.waiting.get(id) === choice) this.waiting.delete(id);
    });
  }

  /** Tells what was hidden, and that its reminders no longer ring: nobody would notice before it is too late. */
  private tellHidden(hidden: readonly CalendarCategory[], former = hidden): void {
    const [first] = hidden;
    const names = hidden.length > 1 ? ` ${hidden.length} 个日历` : `「${shortened(first?.name ?? '', 20)}」`;
    const text = `已隐藏${names}，提醒也不再响`;
    offerToTakeBack(this.props.services, text, () => this.show(former, true));
  }

  private async change(categories: readonly CalendarCategory[], changes: CategoryChanges): Promise<boolean> {
    const change = () =>
      this.calendars.updateCategoriesAndSync(categories, current => current.copyWith(changes));
    return (await storedOrTold(this.props.services, change)) !== null;
  }
}
