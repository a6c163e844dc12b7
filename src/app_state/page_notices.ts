import type { Cancel } from '../base/time/clock.ts';
import { ServiceKey } from './services.ts';

export interface PageNotice {
  /** A notice replaces an earlier one with the same id. */
  readonly id: string;
  /** Shared by notices of which a phone shows only the newest. */
  readonly series?: string | undefined;
  readonly title: string;
  readonly body: string;
  /** Whether it stays until it is answered. */
  readonly isLasting: boolean;
  /** Says what a press opens and when it was due: on a phone the page may be gone by then. */
  readonly payload: string;
  readonly time: number;
}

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
