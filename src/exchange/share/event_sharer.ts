/*
 * Holds the basket of items to share and leads the user from picking them to the share page, or to
 * the page where shares are managed. Both of these destinations are opened only after
 * `ensureSession` has agreed. Picking mode is a flag of the calendar pages that is switched here.
 * The basket's own listener does the rest: as long as something is in the basket, changes of
 * stored items are followed, and once it is emptied, from wherever, both the following and the
 * picking end.
 */
import { accountEntryKey } from '../../app_state/account_entry.ts';
import { PageKey, pageOpenerKey } from '../../app_state/page_opener.ts';
import { ServiceKey, type Services } from '../../app_state/services.ts';
import { textForm } from '../../base/text/stored_values.ts';
import type { Cancel } from '../../base/time/clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { firstCalendarYear, lastCalendarYear } from '../../calendar_core/days/calendar_dates.ts';
import { calendarPagesKey } from '../../calendar_ui/page/calendar_pages.ts';
import type { UserManager } from '../../cloud/session/user_manager.ts';
import type { ItemSharer } from '../../events/operations/item_sharer.ts';
import { reportShareAction, shareItemType } from '../../events/operations/report_share_action.ts';
import { ShareBasket } from '../../events/operations/share_basket.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { dayChangesKey } from '../../storage/day_changes.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { openOutside } from '../../ui_common/links/open_outside.ts';
import { findSharedItem } from './shared_item.ts';
import { SharedTimes } from './shared_times.ts';

export const eventSharePageKey = new PageKey('event_share');

/** All ways to sharing, and whatever has to be known on each of them. */
export class EventSharer implements ItemSharer {
  /**
   * The share form ticks and unticks in this same basket, so picking and form always agree.
   */
  readonly basket = new ShareBasket();
  /** Where friends find the pages of shares, when the service has them elsewhere. */
  pagesElsewhere: () => string = () => '';
  /**
   * Made together with the sharer and not at the first share, because its constructor is what
   * joins the change effects.
   */
  readonly times: SharedTimes;
  /**
   * Set exactly while the items of the basket are followed, so it also tells whether a
   * subscription exists.
   */
  private unfollow: Cancel | null = null;
  /**
   * The request under way, shared by all who ask meanwhile; null when none is.
   */
  private centerOpening: Promise<void> | null = null;

  constructor(
    readonly services: Services,
    readonly users: UserManager,
  ) {
    this.times = new SharedTimes(services);
    this.basket.listen(() => this.followItems());
  }

  /**
   * The item joins whatever is in the basket already, and does so before the session is checked:
   * if the user does not sign in, it is still there for the next attempt.
   */
  shareItem(item: AgendaItem): void {
    const { basket } = this;
    basket.add(item);
    this.report('action_share_single_item', { item_type: shareItemType(item), basket_count: basket.count });
    void this.openShareView();
  }

  shareBasket(): void {
    this.report('action_share_open_picker', { basket_count: this.basket.count, has_anchor_date: false });
    if (this.basket.count === 0) this.chooseItems();
    else void this.openShareView();
  }

  /**
   * Also called from the share form to add more, so the basket is left as it is. Entering is
   * reported only when picking was off before.
   */
  chooseItems(): void {
    const { isPicking } = this;
    if (!isPicking.value) {
      const parameters = { source: 'calendar_page', basket_count: this.basket.count };
      this.report('action_share_enter_selection', parameters);
    }
    isPicking.value = true;
    this.services.get(pageOpenerKey).openTab?.('calendar');
  }

  /**
   * The report comes first because it names the items in the basket, which `endSelection` clears.
   */
  cancelSelection(source: string): void {
    this.report('action_share_cancel_selection', { source });
    this.endSelection();
  }

  /**
   * Picking can be on with nothing in the basket, so the flag is reset here directly and not left
   * to the basket's listener.
   */
  endSelection(): void {
    this.basket.clear();
    this.isPicking.value = false;
  }

  /** Another press, while the service is still asked, opens nothing more. */
  openShareCenter(): Promise<void> {
    // `finally` resets the field after a failure too, otherwise every later press would get the
    // same failed promise back.
    this.centerOpening ??= this.askForCenter().finally(() => {
      this.centerOpening = null;
    });
    return this.centerOpening;
  }

  /** Whether the service would take a share. Leads to the sign-in page where nobody is signed in. */
  async ensureSession(): Promise<boolean> {
    const { services, users } = this;
    const toasts = services.get(toastCenterKey);
    if (users.isDemoSession) {
      toasts.showOverlayToast('演示账号不支持分享');
      return false;
    }
    // The session is read again after the sign-in page, since the user may have closed it without
    // signing in.
    if (!users.hasUsableCloudSession) await services.get(accountEntryKey).ensureSignedIn();
    if (!users.hasUsableCloudSession) toasts.showOverlayToast('登录后可创建分享');
    return users.hasUsableCloudSession;
  }

  private get isPicking() {
    return this.services.get(calendarPagesKey).isPicking;
  }

  private async openShareView(): Promise<void> {
    if (await this.ensureSession()) this.services.get(pageOpenerKey).open(eventSharePageKey);
  }

  private async askForCenter(): Promise<void> {
    // Nothing is said here, as `ensureSession` has already shown a toast when it refuses.
    if (!(await this.ensureSession())) return;
    const { services, users } = this;
    const { ok, message, data } = await users.postJson('share/center', {}, { authorised: true });
    const address = textForm(data?.url_link);
    if (ok && address) await openOutside(services, address);
    else services.get(toastCenterKey).showOverlayToast(message ?? '分享管理没有打开，请重试');
  }

  /** Keeps the basket up to date: what is changed or deleted meanwhile is so there, too. */
  private followItems(): void {
    // Runs at each change of the basket. Going from one item to two keeps the subscription made
    // for the first; going back to none cancels it and ends picking.
    const isEmpty = this.basket.count === 0;
    if (isEmpty) {
      this.isPicking.value = false;
      this.unfollow?.();
      this.unfollow = null;
    }
    if (isEmpty || this.unfollow) return;
    // Covers all years of the calendar and not just the days of the items, so an item moved to a
    // distant day is still noticed.
    const [first, last] = [DateTime.wall(firstCalendarYear), DateTime.wall(lastCalendarYear, 12, 31)];
    const changes = this.services.get(dayChangesKey).ofDays(first, last);
    this.unfollow = changes.listen(() => this.basket.refresh(item => findSharedItem(this.services, item)));
  }

  private report(action: string, parameters: Parameters<typeof reportShareAction>[3]): void {
    reportShareAction(this.services, action, this.basket.items, parameters);
  }
}

export const eventSharerKey = new ServiceKey<EventSharer>('eventSharer');
