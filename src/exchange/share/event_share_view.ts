import { deviceKey } from '../../app_state/device_services.ts';
import { isJsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import { reportShareAction } from '../../events/operations/report_share_action.ts';
import { compareShared } from '../../events/operations/share_basket.ts';
import { lastDayOfSpan } from '../../events/range/item_days.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { copyTextWithToast } from '../../ui_common/cards/copy_text_with_toast.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import type { EventSharer } from './event_sharer.ts';
import { fetchShareCode, fetchShareUrlLink, type ShareLink, shareWebLink } from './share_links.ts';
import { type ShareOptions, shareRequestBody } from './share_request.ts';
import { defaultShareTitle, findSharedItem, type SharedItem, toSharedItem } from './shared_item.ts';

interface EventShareViewInput {
  readonly sharer: EventSharer;
  /** Whether the link is on the device on which it will be passed on: then no code has to be scanned. */
  readonly isOnPhone: boolean;
  readonly close: () => void;
}

/** A share that the service has made. Later changes of the items do not reach it. */
export interface CreatedShare {
  readonly token: string;
  readonly title: string;
  readonly items: readonly SharedItem[];
  /** 0: for good. */
  readonly validityDays: number;
}

const day = 86_400_000;

/** How long a share can last, in days; 0 for good. */
export const validityChoices = [1, 7, 30, 0] as const;
const usualValidity = 7;

/** First a form for what is in the basket, then the link. What is ticked is the basket, so no way out loses it. */
export class EventShareViewState extends ViewState<EventShareViewInput> {
  /** All that can be ticked: what was in the basket when the form was opened. */
  offered: readonly SharedItem[] = [];
  title = '';
  options: ShareOptions = {
    allowSave: true,
    allowIcs: true,
    showLocation: true,
    showNotes: false,
    showOwner: true,
  };
  private chosenValidity: number | null = null;
  isCreating = false;
  failure: string | null = null;
  created: CreatedShare | null = null;
  /** The link that can be copied at once; the service may know a better one. */
  link: ShareLink | null = null;
  isLinkFinal = false;
  /** The address of the picture with the code. */
  code: string | null = null;
  isCodeMissing = false;
  isCenterOpening = false;
  private isTitleTyped = false;

  constructor(props: EventShareViewInput) {
    super(props);
    this.offer(this.basket.items);
  }

  override start(): void {
    this.listen(this.basket, () => this.update(() => this.offer(this.offered.map(({ item }) => item))));
  }

  get selected(): readonly SharedItem[] {
    return this.offered.filter(({ item }) => this.basket.contains(item));
  }

  /**
   * How many days friends can look; 0 for good. Unless the user has chosen, that is until the last shared day is over.
   */
  get validityDays(): number {
    const { today } = this.props.sharer.services.get(deviceKey).clock;
    const needed = Math.max(
      0,
      ...this.selected.map(({ entry }) => lastDayOfSpan(entry).daysSince(today) + 1),
    );
    const usual = validityChoices.filter(days => days >= usualValidity);
    return this.chosenValidity ?? usual.find(days => days >= needed) ?? 0;
  }

  toggle({ item }: SharedItem): void {
    if (this.isCreating) return;
    if (this.basket.contains(item)) this.basket.remove(item);
    else this.basket.add(item);
  }

  typeTitle(title: string): void {
    this.update(() => {
      this.title = title;
      this.isTitleTyped = true;
    });
  }

  choose(choice: Partial<ShareOptions>): void {
    this.update(() => {
      this.options = { ...this.options, ...choice };
    });
  }

  chooseValidity(days: number): void {
    this.update(() => {
      this.chosenValidity = days;
    });
  }

  async submitShare(): Promise<void> {
    if (this.isCreating) return;
    if (this.selected.length === 0) return this.say('请选择日程');
    if (this.title.trim() === '') return this.say('请填写分享标题');
    if (!(await this.props.sharer.ensureSession()) || this.isCreating) return;
    this.report('action_share_create', this.choices);
    this.update(() => {
      this.isCreating = true;
      this.failure = null;
    });
    const failure = await this.create(this.selected, this.title.trim());
    this.update(() => {
      this.isCreating = false;
      this.failure = failure;
    });
    if (failure !== null) this.say(failure);
    else await this.loadShareAssets();
  }

  /** Copies the link, and says who can open it if not everybody: friends would only see an error. */
  async copyShareLink(): Promise<void> {
    const { link } = this;
    if (!link) return;
    this.report('action_share_copy_link', { has_url_link: this.isLinkFinal });
    const done = {
      everybody: '链接已复制',
      this_network: '链接已复制，仅限同一网络',
      this_computer: '链接已复制，仅限本机',
    };
    await copyTextWithToast(this.props.sharer.services, link.address, this, done[link.reach]);
  }

  async openShareCenter(): Promise<void> {
    this.report('action_share_open_center', { source: 'share_dialog' });
    this.update(() => {
      this.isCenterOpening = true;
    });
    await this.props.sharer.openShareCenter();
    this.update(() => {
      this.isCenterOpening = false;
    });
  }

  continueAdding(): void {
    if (this.selected.length === 0) {
      this.say('请选择日程');
      return;
    }
    this.report('action_share_continue_adding', { replace_basket: true, basket_count: this.basket.count });
    this.props.sharer.chooseItems();
  }

  /** Whether the page may be left. Not while the service is at work: the link would be lost. */
  mayLeave(): boolean {
    if (this.isCreating) return false;
    this.report('action_share_exit_selection', { created: this.created !== null });
    return true;
  }

  cancelShareSelection(): void {
    this.props.sharer.cancelSelection('share_dialog');
    this.props.close();
  }

  private get basket() {
    return this.props.sharer.basket;
  }

  /** Has the service make the share. Null once it is there, else why it is not. */
  private async create(items: readonly SharedItem[], title: string): Promise<string | null> {
    const { sharer } = this.props;
    const { instant } = sharer.services.get(deviceKey).clock;
    const { validityDays } = this;
    const expiresAt = validityDays && instant + validityDays * day;
    const body = shareRequestBody({ items, title, expiresAt, options: this.options });
    const { ok, code, message, data } = await sharer.users.postJson('share', body, { authorised: true });
    const share = isJsonObject(data?.share) ? data.share : {};
    const token = textForm(share.share_token)?.trim();
    if (!ok || !token) {
      this.report('action_share_create_failure', { ...this.choices, error_code: code });
      return ok ? '分享创建失败' : message || '创建失败';
    }
    this.report('action_share_create_success', { ...this.choices, result_event_count: items.length });
    this.created = { token, title: textForm(share.title)?.trim() ?? title, items, validityDays };
    const shared = items.map(({ item }) => item);
    await sharer.times.note(shared, expiresAt).catch(error => console.error('[EventShareView]', error));
    this.link = shareWebLink(sharer.users, token, sharer.pagesElsewhere());
    sharer.endSelection();
    return null;
  }

  private async loadShareAssets(): Promise<void> {
    const { created } = this;
    const { sharer, isOnPhone } = this.props;
    if (!created) return;
    const askedCode = isOnPhone ? null : this.fetchCode(created.token);
    const link = await fetchShareUrlLink(sharer.users, created.token);
    this.update(() => {
      this.link = link ?? this.link;
      this.isLinkFinal = true;
    });
    const needsCode = !isOnPhone && this.link?.reach !== 'this_computer';
    const code = needsCode ? await askedCode : null;
    const isCodeMissing = needsCode && code === null;
    this.update(() => Object.assign(this, { code, isCodeMissing }));
    this.report(`action_share_load_assets_${isCodeMissing ? 'failure' : 'success'}`, {
      result_event_count: created.items.length,
      qr_code_loaded: code !== null,
      link_loaded: true,
      used_fallback_link: link === null,
      fullscreen: isOnPhone,
    });
  }

  /** The address of the picture. Null when it does not come: the link does as well. */
  private async fetchCode(token: string): Promise<string | null> {
    try {
      return await fetchShareCode(this.props.sharer.users, token);
    } catch (error) {
      console.error('[EventShareView]', error);
      return null;
    }
  }

  private offer(items: readonly AgendaItem[]): void {
    const { services } = this.props.sharer;
    this.offered = items
      .flatMap(item => findSharedItem(services, item) ?? [])
      .sort(compareShared)
      .map(item => toSharedItem(services, item));
    if (!this.isTitleTyped) this.title = defaultShareTitle(this.selected);
  }

  private get choices() {
    const { allowSave, allowIcs, showLocation, showNotes, showOwner } = this.options;
    return {
      expire_days: this.validityDays,
      allow_save: allowSave,
      allow_ics: allowIcs,
      show_location: showLocation,
      show_notes: showNotes,
      show_owner: showOwner,
      fullscreen: this.props.isOnPhone,
    };
  }

  private say(text: string): void {
    this.props.sharer.services.get(toastCenterKey).showOverlayToast(text);
  }

  private report(action: string, parameters?: Parameters<typeof reportShareAction>[3]): void {
    const items = (this.created?.items ?? this.selected).map(({ item }) => item);
    reportShareAction(this.props.sharer.services, action, items, parameters);
  }
}
