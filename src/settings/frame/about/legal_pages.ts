import { PageKey } from '../../../app_state/page_opener.ts';

export const agreementPageKey = new PageKey('agreement');
export const privacyPageKey = new PageKey('privacy');
