import type { SettingsSectionKey } from '../../app_state/main_pages.ts';
import type { Draw } from '../../ui_common/dialogs/layer.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';

interface SettingsPageProps {
  /** The one that it is opened with. */
  readonly firstKey: SettingsSectionKey | undefined;
  /** There is room for the list beside the section. */
  readonly hasTwoPanes: boolean;
  /** The page itself. */
  readonly leave: () => void;
}

/** Lies over the rows of a section. */
export interface InnerPage {
  readonly title: string;
  readonly content: Draw;
}

/** Which section is chosen. It stays chosen when the page becomes narrower or wider. */
export class SettingsPageState extends ViewState<SettingsPageProps> {
  key: SettingsSectionKey = this.props.firstKey ?? 'software';
  inner: InnerPage | null = null;
  /** Where there is room for one of them, the section lies over the list. */
  private isOpened = this.props.firstKey !== undefined && !this.props.hasTwoPanes;
  /** Whoever came for one section goes back to where he was. */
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

  /** So often the user can go back within the page. */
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

  /** There is nothing left to show in it. */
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
