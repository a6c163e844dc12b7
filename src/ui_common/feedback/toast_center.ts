import { ServiceKey } from '../../app_state/services.ts';
import { shortened } from '../../base/text/shortened.ts';
import type { Cancel, Clock } from '../../base/time/clock.ts';
import { MessageSlot } from './message_slot.ts';

export type ToastType = 'success' | 'info' | 'warning' | 'error';

interface ToastAction {
  readonly label: string;
  readonly run: () => void;
  /** Whether the action also means something once the user has gone on to another page. */
  readonly worksEverywhere?: boolean;
}

/** Who shows a message. Every `ViewState` is one. */
export interface ToastOwner {
  readonly isGone: boolean;
}

export interface ToastOptions {
  readonly type?: ToastType;
  readonly action?: ToastAction;
  readonly milliseconds?: number;
  /**
   * Whether the message is about something done many times in a row: it is not read out, and the next one changes
   * nothing but its text.
   */
  readonly isQuiet?: boolean;
  /**
   * Whether the message lies at the very bottom, for pages with nothing to press there. It then does not cover what has
   * just changed.
   */
  readonly isLow?: boolean;
  /**
   * The state that shows the message: once it is gone, nothing is shown and the action does nothing. It may be hidden,
   * as when the user has gone on to another tab.
   */
  readonly owner?: ToastOwner;
}

export interface Toast {
  readonly text: string;
  readonly type: ToastType;
  readonly isQuiet?: boolean;
  readonly isLow?: boolean;
  readonly action: Pick<ToastAction, 'label' | 'run'> | null;
}

export interface OverlayToast {
  readonly text: string;
  readonly position: 'top' | 'center' | 'bottom';
}

const displayTimes: Record<ToastType, number> = { success: 1_600, info: 2_200, warning: 2_800, error: 2_800 };
const displayTimeWithAction = 6_000;
const displayTimeOfQuiet = 4_000;
const displayTimeByKeyboard = 10_000;

/** Longer messages are cut: they quote what somebody has pasted. */
const longestText = 160;

/** Milliseconds in which a message may still come that says the same as the words to be heard. */
const timeForMessage = 300;
const spokenTime = 5_000;

const nothing = () => {};

/**
 * The short messages of the whole app: one at the bottom of the window, one drawn over everything. Each call
 * returns what takes its message away again.
 */
export class ToastCenter {
  readonly toast: MessageSlot<Toast>;
  readonly overlayToast: MessageSlot<OverlayToast>;
  /** Texts that are only heard. */
  readonly spoken: MessageSlot<{ readonly text: string }>;
  private cancelWords: Cancel = nothing;
  private isTold = false;
  /** Whoever moves by keyboard or screen reader needs longer to reach a button. */
  isKeyboardUsed = false;

  /** `currentPage` tells one page from another. */
  constructor(
    private readonly clock: Clock,
    private readonly currentPage: () => unknown,
  ) {
    this.toast = new MessageSlot(clock);
    this.overlayToast = new MessageSlot(clock);
    this.spoken = new MessageSlot(clock);
  }

  /**
   * Lets a screen reader say what others can see. Nothing is said where a message is shown at the time, and of several
   * texts at a time only the last one is.
   */
  say(text: string): void {
    this.isTold = false;
    this.sayUnlessTold(text);
    this.isTold = true;
  }

  /** Says something unless somebody who knows more about it speaks at the time. */
  sayUnlessTold(text: string): void {
    if (this.isTold) return;
    const { instant } = this.clock;
    this.cancelWords();
    this.cancelWords = this.clock.after(timeForMessage, () => {
      this.isTold = false;
      const toastAt = this.toast.value?.isQuiet ? Number.NEGATIVE_INFINITY : this.toast.shownAt;
      const messageAt = Math.max(toastAt, this.overlayToast.shownAt);
      if (messageAt < instant - timeForMessage) this.spoken.show({ text }, spokenTime);
    });
  }

  showToast(message: string, options: ToastOptions = {}): Cancel {
    const text = shortened(message, longestText);
    const { type = 'info', action, owner, isQuiet = false, isLow = false } = options;
    if (text.trim() === '' || owner?.isGone) return nothing;
    // Two messages at a time would be read as one.
    this.overlayToast.clear();
    const milliseconds =
      options.milliseconds ??
      (isQuiet ? displayTimeOfQuiet : action ? displayTimeWithAction : displayTimes[type]);
    if (!action) return this.toast.show({ text, type, isQuiet, isLow, action: null }, milliseconds);

    const page = this.currentPage();
    const run = () => {
      this.toast.clear();
      if (!owner?.isGone && (action.worksEverywhere || this.currentPage() === page)) action.run();
    };
    return this.toast.show(
      { text, type, isQuiet, isLow, action: { label: action.label, run } },
      this.isKeyboardUsed ? Math.max(milliseconds, displayTimeByKeyboard) : milliseconds,
    );
  }

  showSuccessToast(text: string): Cancel {
    return this.showToast(text, { type: 'success' });
  }

  showWarningToast(text: string): Cancel {
    return this.showToast(text, { type: 'warning' });
  }

  showErrorToast(text: string): Cancel {
    return this.showToast(text, { type: 'error' });
  }

  showOverlayToast(
    text: string,
    position: OverlayToast['position'] = 'center',
    milliseconds = 2_000,
  ): Cancel {
    if (text.trim() === '') return nothing;
    return this.overlayToast.show({ text: shortened(text, longestText), position }, milliseconds);
  }
}

export const toastCenterKey = new ServiceKey<ToastCenter>('toastCenter');
