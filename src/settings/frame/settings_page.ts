import type { SettingsSectionKey } from '../../app_state/main_pages.ts';
import type { Draw } from '../../ui_common/dialogs/layer.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';

interface SettingsPageProps {
  /** The section with which the page was opened. */
  readonly firstKey: SettingsSectionKey | undefined;
  /** Whether there is room for the list beside the section. */
  readonly hasTwoPanes: boolean;
  /** Leaves the settings. */
  readonly leave: () => void;
}

/** A page that lies over the rows of a section. */
export interface InnerPage {
  readonly title: string;
  readonly content: Draw;
}

/** State of the settings: which section is chosen. It stays so when the page becomes narrower or wider. */
export class SettingsPageState extends ViewState<SettingsPageProps> {
  key: SettingsSectionKey = this.props.firstKey ?? 'software';
  inner: InnerPage | null = null;
  /** Whether the section lies over the list, where there is room for only one of them. */
  private isOpened = this.props.firstKey !== undefined && !this.props.hasTwoPanes;
  /** Whether the way back leads out of the settings: a user who came for one section goes back to where they were. */
  private leadsOut = this.isOpened;

  override propsChanged(): void {
    this.update();
  }

  get showsList(): boolean {
    return this.props.hasTwoPanes || !this.isOpened;
  }

  get showsSection(): boolean {
    return this.props.hasTwoPanes || this.isOpened;
  }

  /** How often the user can go back within the settings. */
  get stepsBack(): number {
    const fromInner = this.inner && this.showsSection ? 1 : 0;
    return this.showsList || this.leadsOut ? fromInner : fromInner + 1;
  }

  choose(key: SettingsSectionKey): void {
    this.update(() => {
      this.key = key;
      this.inner = null;
      this.isOpened ||= !this.props.hasTwoPanes;
      this.leadsOut = false;
    });
  }

  /** Leaves the section when there is nothing left to show in it. */
  readonly endSection = (): void => {
    if (this.props.hasTwoPanes) this.choose('software');
    else this.goBack();
  };

  readonly openInner = (page: InnerPage): void => this.update(() => (this.inner = page));

  readonly goBack = (): void => {
    if (this.stepsBack === 0) this.props.leave();
    else if (this.inner) this.update(() => (this.inner = null));
    else this.update(() => (this.isOpened = false));
  };
}
