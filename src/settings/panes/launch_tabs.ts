import type { PageOpener } from '../../app_state/page_opener.ts';
import type { NavigationTabId } from '../../app_state/settings/navigation_tabs.ts';

/** The tabs of the wide layout, in the order of the list. */
const wideTabIds = ['overview', 'calendar', 'almanac', 'course', 'todo', 'note', 'record'];

/** The tabs that the app can start with. A phone has those of its bar. */
export function launchTabIds(
  usePhoneLayout: boolean,
  phoneTabIds: readonly NavigationTabId[],
  { tabIds: withPages = [] }: Pick<PageOpener, 'tabIds'>,
): readonly string[] {
  return (usePhoneLayout ? phoneTabIds : wideTabIds).filter(id => withPages.includes(id));
}
