import type { AccountEntry, AccountHolder } from '../../app_state/account_entry.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { accountPageKey } from '../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import { encodeBase64 } from '../../base/text/base64.ts';
import type { UserManager } from '../../cloud/session/user_manager.ts';
import { openBindEmailPage } from '../credentials/open_bind_page.ts';
import { ensureSignedIn, openSignInPage } from '../sign_in/open_sign_in_page.ts';
import { accountDisplayName } from './display_name.ts';

/** What all pages show of the account. */
export class ShownAccount implements AccountEntry {
  readonly changes = new RevisionCounter();
  private picture = { address: '', url: '' };

  constructor(
    private readonly services: Services,
    private readonly users: UserManager,
  ) {
    users.sessionChangeCount.listen(() => this.changed());
  }

  get isSignedIn(): boolean {
    return this.users.isSignedIn;
  }

  get holder(): AccountHolder | null {
    const user = this.users.currentUser;
    if (!user) return null;
    const picture = user.avatarUrl === this.picture.address ? this.picture.url : '';
    return { name: accountDisplayName(user), picture, createdAt: user.createdAt };
  }

  open(): void {
    if (this.users.currentUser) this.services.get(pageOpenerKey).open(accountPageKey);
    else void this.signIn();
  }

  signIn(): Promise<void> {
    return openSignInPage(this.services);
  }

  ensureSignedIn(): Promise<boolean> {
    return ensureSignedIn(this.services);
  }

  bindEmail(): Promise<boolean> {
    return openBindEmailPage(this.services);
  }

  async refresh(): Promise<void> {
    if (this.isSignedIn) await this.users.refreshUserInfo();
  }

  private changed(): void {
    this.changes.increment();
    const address = this.users.currentUser?.avatarUrl ?? '';
    if (address !== this.picture.address) void this.fetchPicture(address);
  }

  /** Fetches the avatar through the device. The page itself may ask no other server for a picture. */
  private async fetchPicture(address: string): Promise<void> {
    this.picture = { address, url: '' };
    if (address === '') return;
    try {
      const { fetchPicture } = await import('../../notes/editor/pictures/fetch_picture.ts');
      const { type, bytes } = await fetchPicture(this.services.get(deviceKey), address);
      if (address !== this.picture.address) return;
      this.picture = { address, url: `data:${type};base64,${encodeBase64(bytes)}` };
      this.changes.increment();
    } catch (error) {
      console.error('[ShownAccount]', error);
    }
  }
}
