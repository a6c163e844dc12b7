/*
 * Provides the account services under their keys, starts what follows sign-out, expiry and
 * deletion, and connects WeChat, where there is one, to its handler. All of it depends on the user
 * manager, so that one is looked up first.
 */
import { accountEntryKey } from '../app_state/account_entry.ts';
import type { FolderStart } from '../app_state/folder_start.ts';
import type { Services } from '../app_state/services.ts';
import { userManagerKey } from '../cloud/session/user_manager.ts';
import { accountPasswordKey } from '../ui_common/identity/identity_proof.ts';
import { followSignOut } from './account/follow_sign_out.ts';
import { ShownAccount } from './account/shown_account.ts';
import { tellOfDeletion } from './account/told_deletion.ts';
import { SignedInPassword } from './credentials/signed_in_password.ts';
import { DemoAccount } from './demo_session/demo_account.ts';
import { demoSignInKey } from './sign_in/demo_account.ts';
import { followExpiry } from './sign_in/follow_expiry.ts';
import { type WeChat, weChatKey } from './sign_in/weixin/we_chat.ts';

/** Provides what the app shows of accounts. Without a service there are none. */
export function startAccountUi(services: Services): FolderStart {
  const users = services.find(userManagerKey);
  if (!users) return {};
  services.provide(accountPasswordKey, new SignedInPassword(services, users));
  services.provide(accountEntryKey, new ShownAccount(services, users));
  services.provide(demoSignInKey, new DemoAccount(services, users));
  followSignOut(services, users);
  followExpiry(services, users);
  tellOfDeletion(services);
  const weChat = services.find(weChatKey);
  // Not awaited: the start returns while the handler is still being loaded.
  if (weChat) void listenToWeChat(services, weChat);
  return {};
}

/**
 * Loads the handler only where there is a WeChat to listen to. One handler serves all answers,
 * because it remembers the codes it has had and whether a request is running; a new one for each
 * answer would let repeats through.
 */
async function listenToWeChat(services: Services, weChat: WeChat): Promise<void> {
  const { WeixinManager } = await import('./sign_in/weixin/weixin_manager.ts');
  const weixin = new WeixinManager(services);
  weChat.listen(response => void weixin.onResponse(response));
}
