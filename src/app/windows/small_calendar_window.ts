import type { Cancel, Clock } from '../../base/time/clock.ts';
import type { TrayPlace } from '../../platform/tray.ts';

/**
 * In milliseconds: on some desktops a press on the icon first takes the focus away from the window, and some people press
 * icons twice.
 */
const longestPress = 500;

interface SmallCalendarNeeds {
  readonly clock: Clock;
  /** Opens it at the icon, and gives what closes it. */
  readonly open: (icon: TrayPlace | null) => Cancel;
  /** What was typed there would go with it. */
  readonly holdsText: () => boolean;
  /** The user sees nothing of it: other windows lie over it, or it is minimised. */
  readonly isCovered: () => boolean;
}

/** When the small calendar beside the icon in the tray comes and goes. */
export class SmallCalendarWindow {
  /** It stays when the user presses elsewhere. */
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

  /** The icon opens it, and closes it again. Only a new window comes to the front. */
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

  /** The user has pressed elsewhere. */
  left(): void {
    if (this.isPinned || !this.closeOpened || this.holdsText) return;
    this.leftAt = this.needs.clock.instant;
    this.close();
  }

  /** Also once it has closed by itself. */
  close(): void {
    const { closeOpened } = this;
    this.closeOpened = null;
    closeOpened?.();
  }
}
