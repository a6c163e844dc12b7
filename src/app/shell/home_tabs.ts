/** The modules that always have a place in the wide layout, in the order of its tabs. */
const desktopModuleIds = ['overview', 'almanac', 'calendar', 'course', 'todo', 'note', 'record'];

export function isDesktopModule(id: string): boolean {
  return desktopModuleIds.includes(id);
}

/** The tabs of the wide layout: the modules, then whatever else the user has put on the phone's bar. */
export function desktopTabIds(phoneTabIds: readonly string[]): readonly string[] {
  return [...desktopModuleIds, ...phoneTabIds.filter(id => !isDesktopModule(id))];
}

/** The name under which the use of a tab is counted. */
export function featureOfTab(id: string): string {
  return { calendar: 'schedule', almanac: 'calendar' }[id] ?? id;
}

/** The value of the setting that means the tab that was open last. */
const lastTab = '__last__';

interface RememberedTabs {
  readonly homeTabMode: string;
  readonly lastMobileTabId: string;
  readonly lastDesktopTabId: string;
}

export function defaultPhoneTabId(remembered: RememberedTabs, phoneTabIds: readonly string[]): string {
  const { homeTabMode, lastMobileTabId } = remembered;
  const id = homeTabMode === lastTab ? lastMobileTabId : homeTabMode;
  return phoneTabIds.includes(id) ? id : (phoneTabIds[0] ?? 'almanac');
}

/** The tab of the wide layout at the start. It is always a module, never a tab that the user has added. */
export function defaultDesktopTabId(remembered: RememberedTabs): string {
  const { homeTabMode, lastMobileTabId, lastDesktopTabId } = remembered;
  const id = homeTabMode === lastTab ? lastDesktopTabId || lastMobileTabId : homeTabMode;
  return isDesktopModule(id) ? id : 'calendar';
}
