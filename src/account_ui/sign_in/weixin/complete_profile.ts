import { PageKey } from '../../../app_state/page_opener.ts';

/** The page on which a user who has come with WeChat can add another way to sign in. */
export const completeProfilePageKey = new PageKey('complete_profile');
