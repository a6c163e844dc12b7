import type { Cancel, Clock } from '../../base/time/clock.ts';
import type { TrayPlace } from '../../platform/tray.ts';

/**
 * How long one press on the icon may take, in milliseconds. On some desktops it first takes the focus away from the
 * window, and some people press icons twice.
 */
const longestPress = 500;

interface SmallCalendarNeeds {
  readonly clock: Clock;
  /** Opens the window at the icon. The result closes it. */
  readonly open: (icon: TrayPlace | null) => Cancel;
  /** Whether typed text would be lost with the window. */
  readonly holdsText: () => boolean;
  /** Whether the user sees nothing of the window, because others lie over it or it is minimised. */
  readonly isCovered: () => boolean;
}

/** Opens and closes the small calendar beside the icon in the tray. */
export class SmallCalendarWindow {
  /** Whether the window stays when the user presses elsewhere. */
  isPinned = false;
  private leftAt = Number.NEGATIVE_INFINITY;
  private openedAt = Number.NEGATIVE_INFINITY;

  constructor(
    private readonly needs: SmallCalendarNeeds,
    private closeOpened: Cancel | null = null,
  ) {}

  get holdsText(): boolean {
    return this.needs.holdsText();
  }

  /** Opens the window or closes it. One that is covered is opened anew, since only a new window comes to the front. */
  iconPressed(icon: TrayPlace | null): void {
    const { clock, open, isCovered } = this.needs;
    if (this.closeOpened) {
      if (this.holdsText || clock.instant - this.openedAt <= longestPress) return;
      const isWanted = isCovered();
      this.close();
      if (!isWanted) return;
    } else if (clock.instant - this.leftAt <= longestPress) {
      return;
    }
    this.openedAt = clock.instant;
    this.closeOpened = open(icon);
  }

  /** Called when the user has pressed elsewhere. */
  left(): void {
    if (this.isPinned || !this.closeOpened || this.holdsText) return;
    this.leftAt = this.needs.clock.instant;
    this.close();
  }

  /** Closes the window. Also called once it has closed by itself. */
  close(): void {
    const { closeOpened } = this;
    this.closeOpened = null;
    closeOpened?.();
  }
}
