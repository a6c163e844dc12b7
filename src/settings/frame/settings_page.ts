import type { SettingsSectionKey } from '../../app_state/main_pages.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';

interface SettingsPageProps {
  /** The one that it is opened with. */
  readonly firstKey: SettingsSectionKey | undefined;
  /** There is room for the list beside the section. */
  readonly hasTwoPanes: boolean;
  /** The page itself. */
  readonly leave: () => void;
}

/** Which section is chosen. It stays chosen when the page becomes narrower or wider. */
export class SettingsPageState extends ViewState<SettingsPageProps> {
  key: SettingsSectionKey = this.props.firstKey ?? 'software';
  /** Where there is room for one of them, the section lies over the list. */
  private isOpened = this.props.firstKey !== undefined && !this.props.hasTwoPanes;
  /** Whoever came for one section goes back to where he was. */
  private leadsOut = this.isOpened;

  get showsList(): boolean {
    return this.props.hasTwoPanes || !this.isOpened;
  }

  get showsSection(): boolean {
    return this.props.hasTwoPanes || this.isOpened;
  }

  /** Going back leads to the list. */
  get liesOverList(): boolean {
    return !this.showsList && !this.leadsOut;
  }

  choose(key: SettingsSectionKey): void {
    this.update(() => {
      this.key = key;
      this.isOpened ||= !this.props.hasTwoPanes;
      this.leadsOut = false;
    });
  }

  goBack(): void {
    if (this.leadsOut) this.props.leave();
    else this.update(() => (this.isOpened = false));
  }
}
