import type { SubscriptionReminderMode } from '../../../app_state/enumerations.ts';
import { settingsPageKey } from '../../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../../app_state/page_opener.ts';
import type { Services } from '../../../app_state/services.ts';
import { SqlError } from '../../../platform/sqlite.ts';
import { copyTextWithToast } from '../../../ui_common/cards/copy_text_with_toast.ts';
import { materialColors } from '../../../ui_common/colors/palettes.ts';
import { toastCenterKey } from '../../../ui_common/feedback/toast_center.ts';
import type { Color } from '../../../ui_common/look/color.ts';
import { ViewState } from '../../../ui_common/state/view_state.ts';
import {
  builtInCategoryIdsByName,
  canonicalBuiltInId,
  defaultAccountId,
  isDiscardedCategoryName,
  subscriptionAccountId,
} from '../built_in_calendars.ts';
import { calendarAccountManagerKey } from '../calendar_account_manager.ts';
import { CalendarCategory, type CategoryChanges, defaultColor } from '../calendar_category.ts';
import { calendarSubscriptionsKey, SubscriptionError } from '../calendar_subscriptions.ts';
import { canDeleteCalendar, deleteCalendar } from './delete_calendar.ts';

export interface NewCategoryWidgetProps {
  /** The calendar to change; none for a new one. */
  readonly category?: CalendarCategory | undefined;
  /** Whether a new calendar is a subscription, which is read from an address. */
  readonly subscribes?: boolean | undefined;
  /** Name that a new calendar has at first. */
  readonly name?: string | undefined;
  readonly onSaved: (category: CalendarCategory) => void;
  readonly onDeleted?: (() => void) | undefined;
}

type Input = NewCategoryWidgetProps & { readonly services: Services };

export class NewCategoryWidgetState extends ViewState<Input> {
  /** The calendar as it was when the form opened. */
  private readonly original =
    this.props.category ??
    newCalendar(
      this.props.services.get(calendarAccountManagerKey).allCalendarCategories,
      this.props.subscribes,
    );
  name = this.props.name ?? this.original.name;
  url = this.original.calendarUrl;
  color = this.original.color;
  reminderMode = this.original.subscriptionReminderMode;
  isSaving = false;
  nameError = '';
  urlError = '';
  error = '';

  private readonly calendars = this.props.services.get(calendarAccountManagerKey);
  private readonly subscriptions = this.props.services.find(calendarSubscriptionsKey);
  private readonly draft = this.props.subscribes ? this.subscriptions?.draft : undefined;
  private readonly pages = this.props.services.get(pageOpenerKey);

  /** Shows what was typed before the form was left. It is read only now: another form may have saved it meanwhile. */
  override start(): void {
    if (!this.draft) return;
    const left = this.draft.read();
    this.update(() => {
      this.name = typeof left?.name === 'string' ? left.name : '';
      this.url = typeof left?.url === 'string' ? left.url : '';
    });
  }

  get isSubscription(): boolean {
    return this.original.accountId === subscriptionAccountId;
  }

  /** Whether the form shows the address: only where addresses can be read. */
  get hasUrl(): boolean {
    return this.isSubscription && this.subscriptions !== null;
  }

  /** Whether the name may stay empty, since the address brings one. */
  get mayBeNameless(): boolean {
    return this.hasUrl && !this.props.category;
  }

  get canDelete(): boolean {
    const { category, onDeleted } = this.props;
    return category !== undefined && canDeleteCalendar(category) && onDeleted !== undefined;
  }

  get canOpenReminderSettings(): boolean {
    return this.pages.canOpen(settingsPageKey);
  }

  setName(name: string): void {
    this.update(() => {
      this.name = name;
      this.nameError = '';
    });
    this.keepDraft();
  }

  setUrl(url: string): void {
    this.update(() => {
      this.url = url;
      this.urlError = '';
    });
    this.keepDraft();
  }

  setColor(color: Color): void {
    this.update(() => {
      this.color = color;
    });
  }

  setReminderMode(mode: SubscriptionReminderMode): void {
    this.update(() => {
      this.reminderMode = mode;
    });
  }

  openReminderSettings(): void {
    this.pages.open(settingsPageKey, 'reminders');
  }

  copyUrl(): void {
    const url = this.url.trim();
    const { services } = this.props;
    if (url === '') services.get(toastCenterKey).showOverlayToast('暂无订阅链接');
    else void copyTextWithToast(services, url, this, '订阅链接已复制');
  }

  async save(): Promise<void> {
    if (this.isSaving) return;
    this.update(() => {
      this.nameError = this.checkName();
      this.urlError = this.hasUrl && this.url.trim() === '' ? '请输入URL地址' : '';
      this.isSaving = this.nameError === '' && this.urlError === '';
      this.error = '';
    });
    if (!this.isSaving) return;
    let error = '';
    try {
      const category = await this.store();
      if (category) {
        this.dropDraft();
        this.props.onSaved(category);
      } else error = '这个日历已被删除';
    } catch (failure) {
      error = textOfFailure(failure);
      // The form may have been left meanwhile.
      if (this.isGone) this.props.services.get(toastCenterKey).showErrorToast(error);
    }
    this.update(() => {
      this.isSaving = false;
      this.error = error;
    });
  }

  /** Forgets what was typed, since it is saved or the user does not want it. */
  dropDraft(): void {
    this.draft?.keep(null);
  }

  async delete(): Promise<void> {
    const { services, category, onDeleted } = this.props;
    if (category && (await deleteCalendar(services, category))) onDeleted?.();
  }

  private keepDraft(): void {
    const { name, url } = this;
    this.draft?.keep(name.trim() + url.trim() === '' ? null : { name, url });
  }

  private checkName(): string {
    const name = this.name.trim();
    if (name === '') return this.mayBeNameless ? '' : '名称不能为空';
    const { accountId, name: formerName } = this.original;
    if (accountId !== defaultAccountId || name === formerName) return '';
    const reservedFor = builtInCategoryIdsByName.get(name);
    const isReserved = reservedFor !== undefined && reservedFor !== canonicalBuiltInId(this.original);
    return isReserved || isDiscardedCategoryName(name)
      ? `"${name}" 是系统保留默认分类名称，请换一个名称`
      : '';
  }

  /** Stores the calendar. Null when it does not exist any more. */
  private async store(): Promise<CalendarCategory | null> {
    const url = this.url.trim();
    // An address that cannot be read is not stored. One that stays was read before.
    const isOtherUrl = !this.props.category || url !== this.original.calendarUrl;
    const events =
      this.hasUrl && isOtherUrl ? await this.subscriptions?.fetchEvents(url, this.original.id) : undefined;
    const name = this.name.trim() || events?.name;
    if (!name) throw new SubscriptionError('这个日历没有自带名称，请先填写');
    const category = await this.storeCategory({
      name: changed(this.original.name, name),
      color: changed(this.original.color, this.color),
      calendarUrl: changed(this.original.calendarUrl, url),
      subscriptionReminderMode: changed(this.original.subscriptionReminderMode, this.reminderMode),
      isWritable: this.isSubscription ? false : undefined,
    });
    if (category && events) await this.subscriptions?.replaceEvents(category, events);
    return category;
  }

  private async storeCategory(changes: CategoryChanges): Promise<CalendarCategory | null> {
    const { id, accountId } = this.original;
    // A new calendar is there already when only its events could not be stored.
    if (!this.props.category && !this.calendars.findCalendarCategory(id, accountId)) {
      const category = this.original.copyWith(changes);
      if (await this.calendars.addCategory(category)) return category;
      throw new Error(`No account ${accountId}`);
    }
    const [category] = await this.calendars.updateCategoriesAndSync([this.original], current =>
      current.copyWith(changes),
    );
    return category ?? null;
  }
}

function newCalendar(others: readonly CalendarCategory[], subscribes = false): CalendarCategory {
  return new CalendarCategory({
    name: '',
    color: rarestColor(others),
    accountId: subscribes ? subscriptionAccountId : defaultAccountId,
    isWritable: !subscribes,
  });
}

/** The colours from the usual one on, in steps, since neighbours of the palette look alike. */
const spreadColors = materialColors.map(
  (_, count) =>
    materialColors[(materialColors.indexOf(defaultColor) + 7 * count) % materialColors.length] ??
    defaultColor,
);

/** The colour that the fewest calendars have. Else all new ones would look the same. */
function rarestColor(others: readonly CalendarCategory[]): Color {
  const countOf = (color: Color) => others.filter(other => other.color === color).length;
  return spreadColors.reduce((a, b) => (countOf(b) < countOf(a) ? b : a));
}

/**
 * The new value, or undefined to keep the stored one: what the user has left as it was may have been changed elsewhere
 * meanwhile.
 */
function changed<T>(original: T, value: T): T | undefined {
  return value === original ? undefined : value;
}

function textOfFailure(failure: unknown): string {
  if (failure instanceof SubscriptionError) return failure.message;
  console.error('[NewCategoryWidget]', failure);
  // The store itself has told the user why it could not save.
  return failure instanceof SqlError ? '' : '未知错误';
}
