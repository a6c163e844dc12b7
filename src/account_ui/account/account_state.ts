import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { type PickedDate, toSolarDate } from '../../calendar_core/lunar/picked_date.ts';
import { cloudEngineKey } from '../../cloud/cloud_engine.ts';
import { syncErrorMessage } from '../../cloud/result_codes.ts';
import type { ApiResult } from '../../cloud/session/api_result.ts';
import { accountDataKey } from '../../cloud/session/sign_out/account_data.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import type { UserProfile } from '../../cloud/session/user_profile.ts';
import { lifeSettingsKey, usualBirthday } from '../../tools/progress/life_settings.ts';
import { offerBirthdayEvent } from '../../tools/progress/offer_birthday_event.ts';
import { saveUserBirthday } from '../../tools/progress/save_user_birthday.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { loadingOverlayKey } from '../../ui_common/feedback/loading_overlay.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import type { AddressKind } from '../credentials/address_kinds.ts';
import { unbindEmail, unbindPhone } from '../credentials/credential_requests.ts';
import { openBindEmailPage, openBindPhonePage } from '../credentials/open_bind_page.ts';
import { openPasswordPage } from '../credentials/open_password_page.ts';
import { openSignInPage } from '../sign_in/open_sign_in_page.ts';
import { askWeChat, weChatKey } from '../sign_in/weixin/we_chat.ts';
import { deleteAccount, unbindWeixin, updateNickname } from './account_requests.ts';
import { type AccountField, type AccountLook, accountTexts } from './account_rows.ts';

/** Questions that are asked in dialogs of their own. The answer is null when the user turns back. */
export interface AccountQuestions {
  askAboutBirthday(birthday: PickedDate | null): Promise<'select' | 'clear' | null>;
  pickBirthday(first: PickedDate, anchor: Anchor): Promise<PickedDate | null>;
  /** Asks for the code that is sent to an address of the account. */
  askForCode(kind: AddressKind): Promise<string | null>;
  /** Asks for the password of an account that is to be deleted. */
  askToDelete(): Promise<string | null>;
}

export interface AccountStateProps {
  readonly services: Services;
  readonly look: AccountLook;
  readonly questions: AccountQuestions;
  /** Called when nobody is signed in any more. */
  readonly onLeft: () => void;
}

const beforeUnbinding = {
  title: '解绑前设置密码',
  message: '请先设置登录密码，并保留至少一种登录方式，避免解绑后无法登录。',
};
const beforeDeletion = {
  title: '先设置密码',
  message: '删除账号前需要验证登录密码。当前账号还未设置密码，请先设置密码后再继续删除账号。',
};
const beforeLeave = {
  title: '退出登录？',
  message:
    '账号里的日程、待办、便签等会从这台设备移除，提醒也会停止。重新登录后会回来；还没同步的只在这台设备上，要在这里登录才会回来。',
  confirmLabel: '退出',
};
const beforeLeavingExamples = {
  ...beforeLeave,
  message: '示例和你在其中做的修改会删除，然后回到你自己的日历。',
};
const beforeResting = {
  ...beforeLeave,
  message:
    '账号里的日程、待办、便签等会从这台设备移除，提醒也会停止。还没有上传的内容先收在这台设备里，不再显示；你在这台设备上重新登录后，它们会回来并继续上传。',
};

/**
 * State of the account, with all that can be done with it, wherever it is shown. Between two steps the user may close
 * the view, and the session may end or become another one: then nothing more is asked.
 */
export class AccountState extends ViewState<AccountStateProps> {
  /** The field whose change is on its way to the service. */
  busyField: AccountField | null = null;
  private readonly users = this.props.services.get(userManagerKey);
  private readonly weChat = this.props.services.find(weChatKey);
  private readonly life = this.props.services.get(lifeSettingsKey);

  override start(): void {
    const { sessionChangeCount, signingOut, signOutError } = this.users;
    for (const notifier of [sessionChangeCount, signingOut, signOutError, this.life.lifeSettingsChanged]) {
      this.listen(notifier, () => this.update());
    }
  }

  /** The user, also of a session that has ended. */
  get user(): UserProfile | null {
    return this.users.currentUser;
  }

  get isSignedIn(): boolean {
    return this.users.isSignedIn;
  }

  get birthday(): PickedDate | null {
    return this.life.loadUserBirthday();
  }

  get hasWeChat(): boolean {
    return this.weChat !== null;
  }

  get isSigningOut(): boolean {
    return this.users.signingOut.value;
  }

  get signOutError(): string | null {
    return this.users.signOutError.value;
  }

  signIn(): Promise<void> {
    return openSignInPage(this.props.services);
  }

  async change(field: AccountField, anchor: Anchor): Promise<void> {
    if (this.busyField) return;
    if (!this.isSignedIn) return this.signIn();
    if (field === 'nickname') await this.editNickname();
    else if (field === 'birthday') await this.editBirthday(anchor);
    else if (field === 'password') await this.openPassword();
    else if (field === 'weixin') await this.changeWeixin();
    else if (this.user?.[field]) await this.unbind(field);
    else if (field === 'phone') await openBindPhonePage(this.props.services);
    else await openBindEmailPage(this.props.services);
  }

  async signOut(): Promise<void> {
    const { services } = this.props;
    const { user, users } = this;
    const giveBack = () => services.get(cloudEngineKey).giveBack();
    const isGivenBack = await services.get(loadingOverlayKey).showWhile('正在确认云端内容...', giveBack);
    const rests = !isGivenBack || (await services.find(accountDataKey)?.hasUnsent()) === true;
    const usual = rests ? beforeResting : beforeLeave;
    const question = users.isDemoSession ? beforeLeavingExamples : usual;
    if (!(await services.get(presenterKey).showConfirmDialog(question))) return;
    // Somebody else may have signed in meanwhile.
    if (this.user?.id !== user?.id) return;
    if (await this.users.signOut({ isLastCopy: !isGivenBack })) this.leave();
  }

  async deleteAccount(): Promise<void> {
    if (!this.isSignedIn) return this.signIn();
    const { services, questions } = this.props;
    const isSame = this.sameAccount();
    if (!(await this.ensurePasswordSet(beforeDeletion)) || !isSame()) return;
    const password = await questions.askToDelete();
    if (password === null || !isSame()) return;
    const result = await services
      .get(loadingOverlayKey)
      .showWhile('删除中...', () => deleteAccount(services, password));
    if (result.ok) {
      // If the user is still there, not all could be removed here. The page says why, and offers a way out.
      if (!this.user) this.leave();
      return;
    }
    if (result.code === -29 && isSame()) {
      await this.users.refreshUserInfo();
      if (!isSame()) return;
      // The profile here was out of date: there is no password yet.
      if (this.user?.hasPassword === false) return this.deleteAccount();
    }
    this.sayFailure(result, `删除失败(${result.code})`);
  }

  private async editNickname(): Promise<void> {
    const isSame = this.sameAccount();
    const current = this.user?.nickname.trim() ?? '';
    const { look, services } = this.props;
    const nickname = await services.get(presenterKey).showTextInputDialog('修改昵称', {
      ...{ hint: '请输入昵称', initialText: current, maxLength: 30 },
      hasCounter: look !== 'page',
    });
    if (nickname === null || nickname === current || !isSame()) return;
    const result = await this.during('nickname', () => updateNickname(this.users, nickname));
    if (result.ok) this.say('昵称已保存');
    else this.sayFailure(result, '保存失败');
  }

  private async editBirthday(anchor: Anchor): Promise<void> {
    const { services, look, questions } = this.props;
    const { birthday } = this;
    const isSame = this.sameAccount();
    const answer = await questions.askAboutBirthday(birthday);
    if (answer === null || !isSame()) return;
    if (answer === 'clear') {
      await saveUserBirthday(services, null);
      return;
    }
    const { today } = services.get(deviceKey).clock;
    const picked = await questions.pickBirthday(birthday ?? usualBirthday(today), anchor);
    if (!picked || !isSame()) return;
    if (toSolarDate(picked)?.isAfter(today)) return this.say('生日不能晚于今天');
    if (!(await saveUserBirthday(services, picked)) || !isSame()) return;
    await offerBirthdayEvent(services, picked, accountTexts[look].birthdayAdded);
  }

  private async openPassword(): Promise<void> {
    const title = this.user?.hasPassword ? '修改密码' : '设置密码';
    await openPasswordPage(this.props.services, { title, mode: 'loggedIn' });
  }

  private async unbind(kind: AddressKind): Promise<void> {
    const isSame = this.sameAccount();
    if (!(await this.canUnbind())) return;
    const code = await this.props.questions.askForCode(kind);
    if (code === null || !isSame()) return;
    const unbindAddress = kind === 'phone' ? unbindPhone : unbindEmail;
    const result = await this.during(kind, () => unbindAddress(this.users, code));
    if (result.ok) return this.say('已解绑');
    this.sayFailure(result, syncErrorMessage(result.code));
    // Another device may have changed what is shown here.
    if (isSame()) await this.users.refreshUserInfo();
  }

  /** Binds or unbinds WeChat. What comes of binding is told by `WeixinManager`, which gets the answer. */
  private async changeWeixin(): Promise<void> {
    if (!this.user?.weixinId.trim()) {
      if (this.weChat) await askWeChat(this.weChat, 'bind');
      return;
    }
    if (!(await this.canUnbind())) return;
    const result = await this.props.services
      .get(loadingOverlayKey)
      .showWhile('解绑中...', () => unbindWeixin(this.users));
    if (result.ok) this.say('已解绑');
    else this.sayFailure(result, `解绑失败(${result.code})`);
  }

  private async canUnbind(): Promise<boolean> {
    const isSame = this.sameAccount();
    return (
      this.hasOtherLogin() &&
      (await this.ensurePasswordSet(beforeUnbinding)) &&
      isSame() &&
      // The account may have lost another login while the user was asked.
      this.hasOtherLogin()
    );
  }

  /** Whether the account has another login than the one that is to go. If not, the user is told so. */
  private hasOtherLogin(): boolean {
    const { user } = this;
    if (!user || !this.isSignedIn) {
      this.say('请先登录账号');
      return false;
    }
    const logins = [user.phone, user.email, user.weixinId, user.qq ?? ''].filter(
      login => login.trim() !== '',
    );
    if (logins.length < 2) this.say(syncErrorMessage(-28));
    return logins.length > 1;
  }

  private async ensurePasswordSet(question: { readonly title: string; readonly message: string }) {
    const { services } = this.props;
    if (!this.isSignedIn) {
      this.say('请先登录账号');
      return false;
    }
    if (this.user?.hasPassword) return true;
    const isSame = this.sameAccount();
    const wants = await services
      .get(presenterKey)
      .showConfirmDialog({ ...question, confirmLabel: '去设置密码' });
    if (!wants || !isSame()) return false;
    await openPasswordPage(services, { title: '设置密码', mode: 'loggedIn' });
    if (!isSame()) return false;
    await this.users.refreshUserInfo();
    if (!isSame()) return false;
    if (!this.user?.hasPassword) this.say('请先完成密码设置');
    return this.user?.hasPassword === true;
  }

  /** The result tells later whether the view is still open, with the same session. */
  private sameAccount(): () => boolean {
    const { isSignedIn } = this;
    const id = this.user?.id;
    return () => !this.isGone && this.isSignedIn === isSignedIn && this.user?.id === id;
  }

  private async during<T>(field: AccountField, work: () => Promise<T>): Promise<T> {
    this.update(() => {
      this.busyField = field;
    });
    try {
      return await work();
    } finally {
      this.update(() => {
        this.busyField = null;
      });
    }
  }

  private leave(): void {
    if (!this.isGone) this.props.onLeft();
  }

  private say(text: string): void {
    this.props.services.get(toastCenterKey).showOverlayToast(text);
  }

  private sayFailure({ message }: ApiResult, otherwise: string): void {
    this.say(message || otherwise);
  }
}
