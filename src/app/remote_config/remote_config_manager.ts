import type { DataStore } from '../../app_state/data_store.ts';
import { ServiceKey } from '../../app_state/services.ts';
import { withTimeLimit } from '../../base/async/time_limit.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import { textHash } from '../../base/text/text_hash.ts';
import { syncErrorMessage } from '../../cloud/result_codes.ts';
import type { UserManager } from '../../cloud/session/user_manager.ts';
import type { Device } from '../../platform/device.ts';
import { isVisibleNow, matchesAudience, type RemoteAdSlot, readAdSlots } from './remote_ad_slot.ts';

const storedKey = 'remote_config_v1';
const seedKey = 'remote_almanac_banner_selection_seed_v1';
const firstLaunchKey = 'remote_ad_first_launch_completed_v1';
const patience = 5_000;

/** Holds what the service wants all apps to do and to show. The last answer counts until there is another one. */
export class RemoteConfigManager extends ChangeNotifier implements DataStore {
  readonly label = 'RemoteConfigCache';
  /** Holds no data of the user's, so nothing can be missing. */
  readonly contents = {};

  /** Whether the app offers what asks a language model. */
  aiEnabled = true;
  /** The address of the pages that friends open. Empty when the service has them itself. */
  sharePages = '';
  private startupPopups: readonly RemoteAdSlot[] = [];
  private almanacBanners: readonly RemoteAdSlot[] = [];
  /** Whether this is the user's first run of the app, in which no notices are shown. */
  private firstLaunch = true;
  private applied = '';

  constructor(
    private readonly device: Pick<Device, 'clock' | 'preferences' | 'system'>,
    private readonly users: Pick<UserManager, 'getJson' | 'currentUser'>,
  ) {
    super();
  }

  async load(): Promise<void> {
    const { preferences } = this.device;
    this.firstLaunch = preferences.getBool(firstLaunchKey) !== true;
    try {
      const config: unknown = JSON.parse(preferences.getString(storedKey) ?? '{}');
      if (isJsonObject(config)) this.applyConfig(config);
    } catch {
      // What cannot be read is replaced by the next answer.
    }
  }

  async finishWrites(): Promise<void> {}

  /** Asks the service, once in each run of the app. Without an answer all stays as it is. */
  async refresh(): Promise<void> {
    const { clock, preferences } = this.device;
    try {
      await this.endFirstLaunch();
      const config = await withTimeLimit(clock, patience, this.fetchConfig());
      this.applyConfig(config);
      await preferences.write({ [storedKey]: JSON.stringify(config) });
    } catch (error) {
      console.info(`[RemoteConfigManager] 拉取失败，使用缓存/默认值: ${error}`);
    }
  }

  get startupPopupSlot(): RemoteAdSlot | null {
    return this.slotsToShow(this.startupPopups)[0] ?? null;
  }

  /** The banner of the day. It is the same one all day long. */
  get almanacBanner(): RemoteAdSlot | null {
    const banners = this.slotsToShow(this.almanacBanners);
    const seed = this.device.preferences.getString(seedKey) ?? '';
    const today = this.device.clock.today.formatDateKey();
    const text = [seed, 'almanac_banner', today, ...banners.map(({ id }) => id)].join('|');
    return banners[(textHash(text) & 0x7fffffff) % banners.length] ?? null;
  }

  private slotsToShow(slots: readonly RemoteAdSlot[]): readonly RemoteAdSlot[] {
    if (this.firstLaunch) return [];
    const { now } = this.device.clock;
    const userId = this.users.currentUser?.id;
    return slots.filter(slot => isVisibleNow(slot, now) && matchesAudience(slot, userId));
  }

  /** Notes that the first run is over. That counts from the next start on. */
  private async endFirstLaunch(): Promise<void> {
    const { clock, preferences, system } = this.device;
    if (preferences.getBool(firstLaunchKey) && preferences.getString(seedKey)) return;
    const seed = `${(clock.instant * 1_000).toString(16)}_${system.name}`;
    await preferences.write({ [firstLaunchKey]: true, [seedKey]: preferences.getString(seedKey) || seed });
  }

  private async fetchConfig(): Promise<JsonObject> {
    const { ok, message, data } = await this.users.getJson('app/config', {
      platform: this.device.system.name,
    });
    // A status of success is not enough: an answer that is not the service's own may come with one, too.
    if (!ok || data?.errcode !== 0) throw new Error(message ?? syncErrorMessage(-10));
    return data;
  }

  /** Takes an answer as a whole or, when it cannot be read, not at all. */
  private applyConfig(config: JsonObject): void {
    const { ai_enabled: aiEnabled } = config;
    if (typeof (aiEnabled ?? true) !== 'boolean') throw new TypeError('ai_enabled is neither true nor false');
    const text = JSON.stringify(config);
    if (text === this.applied) return;
    this.applied = text;
    this.aiEnabled = aiEnabled !== false;
    this.sharePages = safeAddress(config.wx_miniprogram_fallback_url);
    this.startupPopups = readAdSlots(config, 'startup_popup');
    this.almanacBanners = readAdSlots(config, 'almanac_banner');
    this.notify();
  }
}

function safeAddress(value: unknown): string {
  const address = textForm(value)?.trim() ?? '';
  return URL.canParse(address) && new URL(address).protocol === 'https:' ? address : '';
}

export const remoteConfigKey = new ServiceKey<RemoteConfigManager>('remoteConfig');
