import type { Cancel } from '../base/time/clock.ts';
import { ServiceKey } from './services.ts';

export interface PageNotice {
  /** A second one with the same id takes its place. */
  readonly id: string;
  /** The same for all notices of a series, of which a phone shows the newest. */
  readonly series?: string | undefined;
  readonly title: string;
  readonly body: string;
  /** Stays until it is answered. */
  readonly isLasting: boolean;
  /** What a press opens, and when it was due: on a phone the page may be gone by then. */
  readonly payload: string;
  readonly time: number;
}

/** Notices that the window puts on the desktop by itself. A press on one brings the window to the front. */
export interface PageNotices {
  /**
   * askable: the browser has not asked the user yet. homeScreen: only an app that was added to the home screen may show
   * any.
   */
  readonly permission: 'allowed' | 'askable' | 'refused' | 'homeScreen';
  /** The user may change it in the browser's settings. */
  listen(changed: () => void): void;
  /** Only after a press of the user's. */
  ask(): Promise<void>;
  /** Whoever is at work in the window sees it there, and is shown none. */
  show(notice: PageNotice, onPress: () => void): Cancel;
}

export const pageNoticesKey = new ServiceKey<PageNotices>('pageNotices');
