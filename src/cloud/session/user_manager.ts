import type { ChangeEffects } from '../../app_state/effects.ts';
import { ServiceKey } from '../../app_state/services.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { SerialQueue } from '../../base/async/serial_queue.ts';
import { TimeLimitError } from '../../base/async/time_limit.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import type { Changes } from '../../base/record/record_fields.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import type { Cancel } from '../../base/time/clock.ts';
import type { Device } from '../../platform/device.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { syncErrorMessage } from '../result_codes.ts';
import { ApiClient, type ServiceRequest } from './api_client.ts';
import {
  type ApiResult,
  failed,
  failedLike,
  isAuthFailureCode,
  parseApiResult,
  succeeded,
} from './api_result.ts';
import { OwnChoices } from './own_choices.ts';
import type { AccountData } from './sign_out/account_data.ts';
import { addressMarks } from './sign_out/account_name.ts';
import { type FormerAccount, type HowToLeave, SignOut } from './sign_out/sign_out.ts';
import { noSession, type Session, StoredSession } from './stored_session.ts';
import { UserBindings } from './user_bindings.ts';
import { settingsToJson, UserNotifySettings, type UserNotifySettingsFields } from './user_notify_settings.ts';
import { demoUserProfile, UserProfile } from './user_profile.ts';

interface UserManagerNeeds {
  readonly device: Pick<Device, 'http' | 'clock' | 'preferences' | 'secrets' | 'servers' | 'system'>;
  /** The address of the service, without a slash at its end. */
  readonly address: string;
  readonly settings: Pick<
    AppSettings,
    'enableAppNotifications' | 'enableEmailNotifications' | 'enableWeChatNotifications' | 'change'
  >;
  readonly effects: Pick<ChangeEffects, 'saving' | 'writeFailed'>;
  /** What else is here of the account. Without it, nothing goes when somebody else signs in. */
  readonly data?: AccountData | null;
}

interface RequestOptions {
  /** Whether the request is made in the name of whoever is signed in. */
  readonly authorised?: boolean;
}

interface RefreshOptions {
  /** Whether to ask for a new token where the present one is old. */
  readonly refreshToken?: boolean;
  /** Whether `sessionChangeCount` stays as it is. */
  readonly silent?: boolean;
}

const staleAnswer = '登录状态已变化，忽略旧响应';
const notSignedIn = '未登录';
const unreadableAnswer = syncErrorMessage(-10);
/** Codes with which the same values would be refused again. */
const refusedForGood: readonly number[] = [-1, -19, -20];
const questionPause = 15_000;

type UserRequest = Omit<ServiceRequest, 'headers'>;

/** Knows whose account the app works with, and sends the requests in its name. */
export class UserManager {
  readonly label = 'UserManager';
  readonly contents = { auth_user_info: '账号' };

  /** Rises with another user, profile or state of the session. */
  readonly sessionChangeCount = new RevisionCounter();
  /** Rises when the service has ended the session. */
  readonly sessionExpiryCount = new RevisionCounter();
  /** Rises when an account has left this device, and another one is here or none. */
  readonly accountLeft = new RevisionCounter();
  /** Rises when a birthday has come with an account or left with it. */
  readonly birthdayRevision = new RevisionCounter();
  readonly api: ApiClient;

  private session: Session = noSession;
  private settings: UserNotifySettings | null = null;
  private bindings: UserBindings | null = null;
  private expiryMessage: string | null = null;
  /** Counts the sessions. One with a renewed token is still the same. */
  private generation = 0;
  /** Counts what was changed here, for answers that were on their way meanwhile. */
  private editCount = 0;
  /** The request for a new password while it is on its way: its answer brings a session in place of the present one. */
  private replacement: Promise<unknown> | null = null;
  private cancelQuestion: Cancel | null = null;
  private readonly stored: StoredSession;
  private readonly choices: OwnChoices;
  private readonly refreshes = new SerialQueue();
  private readonly leaving: SignOut;

  constructor(private readonly needs: UserManagerNeeds) {
    const { device, address, settings, data = null } = needs;
    this.api = new ApiClient(device, address);
    this.stored = new StoredSession(device, address);
    this.choices = new OwnChoices(device.preferences, settings, this.birthdayRevision);
    this.leaving = new SignOut({
      clock: device.clock,
      data: () => (this.isDemoSession ? null : data),
      session: {
        userId: () => this.currentUser?.id ?? null,
        isExpired: () => this.isSessionExpired,
        addresses: async () => (this.currentUser ? addressMarks(this.currentUser) : []),
        end: () => this.endStored(),
        store: () => this.stored.write(this.session),
        close: () => this.clearSessionState(),
      },
    });
    data?.join('生日', {
      rest: () => this.choices.rest(),
      takeIn: resting => this.choices.takeIn(resting),
      move: (_, userId) => this.choices.moveTo(userId),
    });
    this.signingOut.listen(() => {
      // What is under way belongs to nobody from here on.
      this.generation++;
      this.sessionChangeCount.increment();
    });
  }

  /** Whether an account is leaving this device: nothing is sent or fetched for it, and nobody can sign in. */
  get signingOut() {
    return this.leaving.isRunning;
  }

  /** Why a sign-out has failed, so that somebody is still signed in. For the user. */
  get signOutError() {
    return this.leaving.error;
  }

  get currentUser(): UserProfile | null {
    return this.session.profile;
  }

  get userSettings(): UserNotifySettings | null {
    return this.settings;
  }

  get notificationTargets(): UserBindings | null {
    return this.bindings;
  }

  get isDemoSession(): boolean {
    return this.session.isDemo;
  }

  /** Whether the service has ended the session. The profile stays, and all data with it. */
  get isSessionExpired(): boolean {
    return this.currentUser !== null && !this.isSignedIn;
  }

  get isSignedIn(): boolean {
    const { profile, token, isDemo } = this.session;
    return profile !== null && (isDemo || token !== null);
  }

  get hasUsableCloudSession(): boolean {
    const { profile, token } = this.session;
    return !this.signingOut.value && profile !== null && token?.userId === profile.id;
  }

  async load(): Promise<void> {
    this.session = await this.stored.read();
    this.sessionChangeCount.increment();
  }

  finishWrites(): Promise<void> {
    return this.stored.finishWrites();
  }

  /** Ignores all that is under way, as when another window takes over. */
  stop(): void {
    this.generation++;
    this.cancelQuestion?.();
  }

  /** Tells why the session has ended, to the first one who asks. */
  takeSessionExpiredMessage(): string | null {
    const message = this.expiryMessage;
    this.expiryMessage = null;
    return message;
  }

  getJson(
    path: string,
    query: Readonly<Record<string, string>> = {},
    { authorised = false }: RequestOptions = {},
  ): Promise<ApiResult<JsonObject>> {
    const request = { method: 'GET', url: this.api.buildUserUrl(path, query) } as const;
    return authorised ? this.askAuthorised(request) : this.ask(request, null);
  }

  postJson(
    path: string,
    body: JsonObject = {},
    { authorised = false }: RequestOptions = {},
  ): Promise<ApiResult<JsonObject>> {
    const request = { method: 'POST', url: this.api.buildUserUrl(path), body: JSON.stringify(body) } as const;
    return authorised ? this.askAuthorised(request) : this.ask(request, null);
  }

  /** Signs somebody in, with the whole answer of the service. */
  async applySignInResponse(data: JsonObject): Promise<ApiResult<UserProfile>> {
    const token = textForm(data.token);
    const profile = readProfile(data);
    if (!token || !profile) return failed(unreadableAnswer);
    const { data: local } = this.needs;
    const formerId = this.currentUser?.id;
    if (local) {
      const newcomer = {
        id: profile.id,
        addresses: await addressMarks(profile),
        findFormer: (userId: number) => this.findFormer(userId, token),
      };
      const refusal = await this.leaving.makeRoomFor(newcomer);
      if (refusal !== null) return failed(refusal);
      // Somebody has signed out or in meanwhile.
      const isOther = ![undefined, formerId, profile.id].includes(this.currentUser?.id);
      if (isOther || this.signingOut.value) return failed(staleAnswer);
    }
    if (profile.id !== this.currentUser?.id) this.settings = null;
    this.generation++;
    this.expiryMessage = null;
    this.session = { profile, token: { text: token, userId: profile.id }, isDemo: false };
    this.takeAnswer(data);
    this.sessionChangeCount.increment();
    const { generation } = this;
    await Promise.all([this.save(), this.keep(this.choices.belongTo(profile.id))]);
    // Should the profile get lost, it is still known whose data is here.
    if (local && generation === this.generation) await this.keep(local.marks.keep(profile.id));
    await this.takeBirthday();
    // Choices may have been made while the session had expired.
    void this.sendChoices(profile.id);
    if (formerId !== undefined && formerId !== profile.id) this.accountLeft.increment();
    return succeeded(profile);
  }

  /**
   * Signs in somebody who only looks around, in a data folder that holds nothing but examples. No request is made in
   * their name.
   */
  async startDemoSession(email: string): Promise<UserProfile> {
    const profile = demoUserProfile(email, this.needs.device.clock.instant);
    this.generation++;
    this.session = { profile, token: null, isDemo: true };
    this.settings = new UserNotifySettings();
    this.sessionChangeCount.increment();
    await this.save();
    return profile;
  }

  /**
   * Gives the account another password, or proves the present one by telling it twice. `isOwn`: in the name of whoever is
   * signed in; else a code proves who it is. The service ends all sessions with it, and answers with a new one.
   */
  changePassword(body: JsonObject, { isOwn }: { readonly isOwn: boolean }): Promise<ApiResult<JsonObject>> {
    const changed = this.askForPassword(body, isOwn ? (this.session.token?.text ?? null) : null);
    const replacement = changed.finally(() => {
      if (this.replacement === replacement) this.replacement = null;
    });
    this.replacement = replacement;
    return replacement;
  }

  /** Signs in with the token that a changed or reset password has brought. */
  async adoptToken(token: string): Promise<ApiResult<UserProfile>> {
    const { profile } = this.session;
    if (profile && this.session.token?.text === token && this.hasUsableCloudSession)
      return succeeded(profile);
    const isSignedIn = profile !== null && this.session.token !== null;
    if (isSignedIn) {
      // The former one has ended with the password, whether or not we learn now whose this one is.
      this.session = { ...this.session, token: { text: token, userId: null } };
      await this.save();
    }
    const { generation } = this;
    const result = await this.ask({ method: 'GET', url: this.api.buildUserUrl('user/info') }, token);
    if (generation !== this.generation) return failed(staleAnswer);
    if (result.ok && result.data) {
      return this.applySignInResponse({ ...result.data, token: textForm(result.data.token) || token });
    }
    if (!isSignedIn || isAuthFailureCode(result.code)) return failedLike(result);
    this.askAgainWhose();
    return succeeded(profile);
  }

  /** Asks for the present profile and settings. One request at a time: the later answer has the newer token. */
  refreshUserInfo(options: RefreshOptions = {}): Promise<ApiResult<UserProfile>> {
    const { generation } = this;
    return this.refreshes.run(() =>
      generation === this.generation ? this.refresh(options) : failed(staleAnswer),
    );
  }

  /** Changes the profile as the service has just done. That counts, whether or not the next refresh succeeds. */
  async updateProfile(change: (profile: UserProfile) => UserProfile): Promise<void> {
    const { profile: before } = this.session;
    if (!before) return;
    const profile = change(before);
    this.editCount++;
    this.session = { ...this.session, profile };
    this.bindings = this.bindings?.copyWith({ emailBound: profile.email !== '' }) ?? null;
    this.sessionChangeCount.increment();
    await this.save();
  }

  async updateUserSettings(
    values: Changes<UserNotifySettingsFields>,
  ): Promise<ApiResult<UserNotifySettings>> {
    const sent = settingsToJson(values);
    if (this.isDemoSession) return succeeded(this.takeSettings(sent));
    if (!this.isSignedIn) return failed(notSignedIn);
    if (Object.keys(sent).length === 0) return failed('无可更新字段');
    const result = await this.postJson('user/update/settings', sent, { authorised: true });
    if (!result.ok || !result.data) return failedLike(result);
    this.editCount++;
    await this.keep(this.choices.settle(values));
    const { settings, notification_targets: targets } = result.data;
    if (isJsonObject(targets)) this.bindings = UserBindings.fromJson(targets);
    if (!isJsonObject(settings)) return failed('返回缺少 settings');
    // Two answers may come in another order than they were given.
    const own = Object.fromEntries(Object.entries(settings).filter(([key]) => key in sent));
    return succeeded(this.takeSettings(this.settings ? own : settings));
  }

  /** The token for a request that goes past this manager. It goes to no other server than the one that gave it. */
  tokenFor(url: string): string | null {
    return url.startsWith(`${this.api.baseUrl}/`) ? (this.session.token?.text ?? null) : null;
  }

  /**
   * Notes that the service has ended the session. Nothing of the user's goes with it. `refused` is the token that the
   * service has refused: a newer session goes on.
   */
  markSessionExpired(message?: string, refused: string | null = this.session.token?.text ?? null): void {
    if (this.replacement) {
      void this.replacement.then(() => this.markSessionExpired(message, refused));
      return;
    }
    const { token } = this.session;
    if (!token || token.text !== refused || this.signingOut.value) return;
    this.generation++;
    this.session = { ...this.session, token: null };
    this.expiryMessage = message?.trim() || syncErrorMessage(401);
    this.sessionChangeCount.increment();
    this.sessionExpiryCount.increment();
    void this.save();
  }

  /**
   * Takes all of the account off this device. What the cloud lacks rests here until it signs in again. False when
   * somebody is still signed in: `signOutError` says why.
   */
  async signOut(how: HowToLeave = {}): Promise<boolean> {
    // Nobody can send for a deleted account any more, whatever becomes of the rest.
    if (how.isDeleted) this.session = { ...this.session, token: null };
    const { isDemoSession } = this;
    const hasLeft = await this.leaving.run(how);
    // The examples have a folder of their own, and no account leaves with them.
    if (hasLeft && !isDemoSession) this.accountLeft.increment();
    return hasLeft;
  }

  /** Ends a sign-out that was cut off. */
  resumeInterruptedLogoutCleanup(): Promise<void> {
    return this.leaving.resume();
  }

  /** Asks what has become of another account. Earlier versions of the service do not say it. */
  private async findFormer(userId: number, token: string): Promise<FormerAccount> {
    const url = this.api.buildUserUrl('user/former', { id: `${userId}` });
    const { ok, message, data } = await this.ask({ method: 'GET', url }, token);
    if (!data) throw new Error(message ?? unreadableAnswer);
    if (ok && data.is_deleted === true) return 'deleted';
    return ok && data.is_known === false ? 'lost' : 'there';
  }

  private async endStored(): Promise<void> {
    const { isDemoSession } = this;
    await this.stored.end().catch(error => {
      // The examples go with their folder.
      if (!isDemoSession) throw error;
    });
    // Where this fails, the next account removes these choices.
    await this.choices.forget().catch(error => console.error('[UserManager]', error));
  }

  private clearSessionState(): void {
    this.session = noSession;
    this.settings = null;
    this.bindings = null;
    this.expiryMessage = null;
  }

  private async refresh({
    refreshToken = true,
    silent = false,
  }: RefreshOptions): Promise<ApiResult<UserProfile>> {
    const { profile, token, isDemo } = this.session;
    if (profile && isDemo) return succeeded(profile);
    if (!profile || !token) return failed(notSignedIn);
    await this.sendChoices(profile.id);
    const { editCount } = this;
    const query = { refresh_token: refreshToken ? '1' : '0' };
    const result = await this.getJson('user/info', query, { authorised: true });
    if (!result.ok || !result.data) {
      this.askAgainWhose();
      return failedLike(result);
    }
    if (editCount !== this.editCount) return this.refresh({ refreshToken, silent });

    const fresh = readProfile(result.data);
    if (!fresh) return failed(unreadableAnswer);
    if (fresh.id !== profile.id) {
      this.markSessionExpired();
      return failed(syncErrorMessage(401));
    }
    const text = textForm(result.data.token) || token.text;
    this.session = { profile: fresh, token: { text, userId: fresh.id }, isDemo };
    this.takeAnswer(result.data);
    await Promise.all([this.save(), this.takeBirthday()]);
    if (!silent) this.sessionChangeCount.increment();
    return succeeded(fresh);
  }

  /** Asks later whose token this is. Until the service has said it, nothing is sent or fetched. */
  private askAgainWhose(): void {
    const isUnknown = () => this.session.token?.userId === null;
    this.cancelQuestion?.();
    if (!isUnknown()) return;
    this.cancelQuestion = this.needs.device.clock.after(
      questionPause,
      () => void (isUnknown() && this.refreshUserInfo()),
    );
  }

  /** Sends what was chosen here, before the service says what it has. */
  private async sendChoices(userId: number): Promise<void> {
    await this.keep(this.choices.belongTo(userId));
    const unsent = this.choices.unsent();
    if (Object.keys(unsent).length === 0) return;
    const result = await this.postJson('user/update/settings', settingsToJson(unsent), { authorised: true });
    const isRefused = result.data !== null && refusedForGood.includes(result.code);
    if (result.ok || isRefused) await this.keep(this.choices.settle(unsent));
  }

  private takeAnswer({ settings, notification_targets: targets }: JsonObject): void {
    this.bindings = isJsonObject(targets) ? UserBindings.fromJson(targets) : null;
    if (isJsonObject(settings)) this.takeSettings(settings);
  }

  private async takeBirthday(): Promise<void> {
    if (this.settings) await this.keep(this.choices.takeBirthday(this.settings));
  }

  /**
   * Takes over the settings of the service. What is missing stays as it is, and whether this device notifies is its
   * own.
   */
  private takeSettings(values: JsonObject): UserNotifySettings {
    const settings = UserNotifySettings.fromJson({
      ...(this.settings ?? new UserNotifySettings()).toJson(),
      ...values,
    });
    this.settings = settings;
    this.needs.settings.change({
      ...('email_notify' in values && { enableEmailNotifications: settings.emailNotify }),
      ...('weixin_notify' in values && { enableWeChatNotifications: settings.weixinNotify }),
    });
    return settings;
  }

  private async askAuthorised(request: UserRequest): Promise<ApiResult<JsonObject>> {
    const { generation } = this;
    const token = this.session.token?.text;
    if (!token) return { ok: false, code: 401, message: syncErrorMessage(401), data: null };
    const result = await this.ask(request, token);
    if (generation !== this.generation) return failed(staleAnswer);
    if (!isAuthFailureCode(result.code)) return result;
    // Where the token was renewed meanwhile, only the former one has ended.
    const isRenewed = await this.hasOtherToken(token, syncErrorMessage(result.code));
    if (!isRenewed) return result;
    return generation === this.generation ? this.askAuthorised(request) : failed(staleAnswer);
  }

  /** Whether another token has taken the place of a refused one, and may be tried. If not, the session has ended. */
  private async hasOtherToken(refused: string, message: string): Promise<boolean> {
    await this.replacement;
    const { token } = this.session;
    if (token && token.text !== refused) return true;
    this.markSessionExpired(message, refused);
    return false;
  }

  private async askForPassword(body: JsonObject, own: string | null): Promise<ApiResult<JsonObject>> {
    const { generation } = this;
    const url = this.api.buildUserUrl('user/update/password');
    const result = await this.ask({ method: 'POST', url, body: JSON.stringify(body) }, own);
    if (generation !== this.generation) return failed(staleAnswer);
    if (own !== null && isAuthFailureCode(result.code)) {
      this.markSessionExpired(syncErrorMessage(result.code), own);
    }
    const { token } = this.session;
    const text = result.ok ? textForm(result.data?.token) : null;
    // Where the password was only proved, the answer has the token that the request came with.
    if (token && text && text !== own) {
      this.editCount++;
      // The address whose password was reset may be that of another account by now.
      const userId = own === null ? null : token.userId;
      this.session = { ...this.session, token: { text, userId } };
      await this.save();
      this.sessionChangeCount.increment();
    }
    return result;
  }

  private async ask(request: UserRequest, token: string | null): Promise<ApiResult<JsonObject>> {
    try {
      // By the id of the device the service knows that no stranger asks.
      const headers = await this.api.buildHeaders(token);
      const { status, text } = await this.api.send({ ...request, headers });
      return parseApiResult(status, text);
    } catch (error) {
      return failed(error instanceof TimeLimitError ? '请求超时，请稍后重试' : '网络连接失败，请稍后重试');
    }
  }

  private async save(): Promise<void> {
    // During a sign-out, this would come after what that stores.
    if (!this.signingOut.value) await this.keep(this.stored.write(this.session));
  }

  /**
   * Waits until something is stored. Where that fails, the session goes on; only the next start would not know of it.
   */
  private async keep(write: Promise<unknown>): Promise<void> {
    this.needs.effects.saving(write);
    try {
      await write;
    } catch (error) {
      this.needs.effects.writeFailed(
        this.label,
        error instanceof SqlError ? error : new SqlError('other', String(error)),
      );
    }
  }
}

function readProfile({ user_info: json }: JsonObject): UserProfile | null {
  const profile = isJsonObject(json) ? UserProfile.fromJson(json) : null;
  return profile && profile.id > 0 ? profile : null;
}

/** There only when the app has the address of a service. */
export const userManagerKey = new ServiceKey<UserManager>('userManager');
