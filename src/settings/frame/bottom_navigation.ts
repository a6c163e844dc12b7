import type { PageOpener } from '../../app_state/page_opener.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import {
  defaultNavigationTabs,
  type NavigationTabId,
  navigationTabCatalogue,
} from '../../app_state/settings/navigation_tabs.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';

export const mostTabs = 5;
const fewestTabs = 2;

interface BottomNavigationProps {
  readonly settings: AppSettings;
  readonly pages: PageOpener;
}

/** State of 底部导航栏: which tabs the phone's bar has. The bar follows each change at once. */
export class BottomNavigationState extends ViewState<BottomNavigationProps> {
  override start(): void {
    this.listen(this.props.settings.settingsChanges, () => this.update());
  }

  get tabIds(): readonly NavigationTabId[] {
    return this.props.settings.mobileNavTabs;
  }

  /** The tabs that can be chosen. Those that have no page yet are left out. */
  get offeredIds(): readonly NavigationTabId[] {
    const { tabIds: withPages = [] } = this.props.pages;
    return navigationTabCatalogue
      .map(({ id }) => id)
      .filter(id => withPages.includes(id) && !this.tabIds.includes(id));
  }

  get mayAdd(): boolean {
    return this.tabIds.length < mostTabs;
  }

  get mayRemove(): boolean {
    return this.tabIds.length > fewestTabs;
  }

  add(id: NavigationTabId): void {
    if (this.mayAdd && !this.tabIds.includes(id)) this.save([...this.tabIds, id]);
  }

  remove(id: NavigationTabId): void {
    if (this.mayRemove) this.save(this.tabIds.filter(other => other !== id));
  }

  move(from: number, to: number): void {
    const id = this.tabIds[from];
    if (id) this.save(this.tabIds.toSpliced(from, 1).toSpliced(to, 0, id));
  }

  private save(mobileNavTabs: readonly NavigationTabId[]): void {
    this.props.settings.change({ mobileNavTabs });
  }
}

export function restoreDefaultTabs(settings: AppSettings): void {
  settings.change({ mobileNavTabs: defaultNavigationTabs });
}
