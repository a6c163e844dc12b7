import type { Cancel } from '../base/time/clock.ts';
import type { PageNotice } from '../platform/page_notice.ts';
import { ServiceKey } from './services.ts';

/** Notices that the window puts on the desktop. A press on one brings the window to the front. */
export interface PageNotices {
  /**
   * Whether notices may be shown. askable: the browser has not asked the user yet. homeScreen: only an app that was
   * added to the home screen may show any.
   */
  readonly permission: 'allowed' | 'askable' | 'refused' | 'homeScreen';
  /** Listens for changes of the permission, which the user can make in the browser's settings. */
  listen(changed: () => void): void;
  /** Has the browser ask the user. It does so only right after a press. */
  ask(): Promise<void>;
  /** Shows a notice, unless the user is at work in the window and sees it there. The result removes it. */
  show(notice: PageNotice, onPress: () => void): Cancel;
}

export const pageNoticesKey = new ServiceKey<PageNotices>('pageNotices');
