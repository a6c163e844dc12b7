import { PageKey } from '../../app_state/page_opener.ts';
import type { CalDavPresetName } from './account_kinds.ts';

/** 添加第三方账号 */
export const addAccountPageKey = new PageKey('addAccount');

/** A new account, or a stored one that is changed. */
export type AccountFormInput =
  | { readonly preset: CalDavPresetName; readonly onLinked?: (() => void) | undefined }
  | { readonly accountId: string };

export const accountFormPageKey = new PageKey<AccountFormInput>('accountForm');

/** 未同步的更改 of an account. */
export const unsentChangesPageKey = new PageKey<{ readonly accountId: string }>('unsentChanges');
