import type { Anchor } from '../menus/menu_place.ts';
import { ViewState } from '../state/view_state.ts';

export type ViewMode = 'list' | 'grid';

export interface ViewModeSwitchProps {
  readonly mode: ViewMode;
  readonly onChange: (mode: ViewMode) => void;
  /** Opens what can be set about the list. Resolves when the user has chosen or turned away. */
  readonly onListOptions?: ((anchor: Anchor) => Promise<void>) | undefined;
}

export class ViewModeSwitchState extends ViewState<ViewModeSwitchProps> {
  /** Whether the options are open. The switch does nothing else meanwhile. */
  optionsOpen = false;

  /** Chooses a form of the page. The chosen list, pressed once more, opens its options. */
  async press(mode: ViewMode, anchor: Anchor): Promise<void> {
    if (this.optionsOpen) return;
    if (mode !== this.props.mode) {
      this.props.onChange(mode);
      return;
    }
    if (mode !== 'list' || !this.props.onListOptions) return;
    this.update(() => {
      this.optionsOpen = true;
    });
    try {
      await this.props.onListOptions(anchor);
    } finally {
      this.update(() => {
        this.optionsOpen = false;
      });
    }
  }
}
