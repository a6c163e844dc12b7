import type { Routes } from '../web/call.ts';
import type { AccountParts } from './account_parts.ts';
import { bindingRoutes } from './binding.ts';
import { passwordRoutes } from './changing_password.ts';
import { profileRoutes } from './profile.ts';
import { codeRoutes } from './sending_codes.ts';
import { signInRoutes } from './signing_in.ts';
import { weixinRoutes } from './weixin.ts';

export function accountRoutes(parts: AccountParts): Routes {
  return {
    ...signInRoutes(parts),
    ...codeRoutes(parts),
    ...passwordRoutes(parts),
    ...profileRoutes(parts),
    ...bindingRoutes(parts),
    ...weixinRoutes(parts),
  };
}
