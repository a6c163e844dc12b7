import type { Preferences } from '../../platform/preferences.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';

export const defaultNavigationWidth = 220;
export const leastNavigationWidth = 180;
const mostNavigationWidth = 360;

interface NavigationWidthProps {
  readonly preferences: Preferences;
  readonly widthKey: string;
}

/** The width of the navigation, as the user has set it now or at an earlier time. */
export class NavigationWidthState extends ViewState<NavigationWidthProps> {
  width = this.storedWidth;

  resize(width: number): void {
    this.update(() => {
      this.width = width;
    });
  }

  /** Stores the width. It is no loss if that fails. */
  keep(): void {
    const { preferences, widthKey } = this.props;
    preferences.write({ [widthKey]: this.width }).catch(() => {});
  }

  private get storedWidth(): number {
    const stored = this.props.preferences.getNumber(this.props.widthKey);
    if (stored === null || !Number.isFinite(stored)) return defaultNavigationWidth;
    return Math.min(Math.max(stored, leastNavigationWidth), mostNavigationWidth);
  }
}

interface PageRoom {
  readonly availableWidth: number;
  readonly listWidth: number;
  readonly isCompact: boolean;
}

/** How wide the navigation may become before it takes away what the list and its details need; negative when it must go. */
export function mostNavigationWidthIn({ availableWidth, listWidth, isCompact }: PageRoom): number {
  const usual = isCompact ? 600 : Math.min(Math.max(listWidth, 200), 320) + 460;
  return Math.min(availableWidth - Math.max(usual, listWidth + 400), mostNavigationWidth);
}
