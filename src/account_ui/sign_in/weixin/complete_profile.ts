import { PageKey } from '../../../app_state/page_opener.ts';

/** Whoever has come with WeChat may want another way to sign in. */
export const completeProfilePageKey = new PageKey('complete_profile');
