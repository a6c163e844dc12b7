/*
 * Defines which pages the phone's bar can show and how tab choices are read from the preferences.
 * The id type is derived from the catalogue, and stored ids are looked up in it, so an id that is
 * taken out there disappears from saved bars too. Positions from earlier versions go through two
 * fixed lists instead.
 */
import type { SettingForm } from './setting_forms.ts';

/** The pages that the user may put on the phone's bar. */
export const navigationTabCatalogue = [
  { id: 'overview', label: '我的主页' },
  { id: 'almanac', label: '月历' },
  { id: 'calendar', label: '日程' },
  { id: 'course', label: '课程' },
  { id: 'todo', label: '待办' },
  { id: 'note', label: '便签' },
  { id: 'record', label: '追踪' },
  { id: 'weather', label: '天气' },
  { id: 'birthday', label: '生日' },
  { id: 'anniversary', label: '纪念日' },
  { id: 'countdown', label: '倒数日' },
  { id: 'festivals', label: '节日节气' },
  { id: 'arrange', label: '排班日历' },
  { id: 'cycle', label: '生理周期' },
  { id: 'date_calc', label: '日期计算' },
  { id: 'almanac_detail', label: '老黄历' },
  { id: 'auspicious', label: '择吉日' },
  { id: 'upcoming', label: '近期事件' },
  { id: 'settings', label: '设置' },
] as const;

export type NavigationTab = (typeof navigationTabCatalogue)[number];
export type NavigationTabId = NavigationTab['id'];

export const defaultNavigationTabs: readonly NavigationTabId[] = [
  'almanac',
  'calendar',
  'todo',
  'note',
  'record',
];

export function findNavigationTab(id: unknown): NavigationTab | null {
  return navigationTabCatalogue.find(tab => tab.id === id) ?? null;
}

/** The tab at this place of the phone's bar, which is how earlier versions remembered it. */
export function navTabIdFromLegacyIndex(index: number): NavigationTabId {
  // Kept apart from the default tabs, so that a new default doesn't change what an old index
  // means. An index outside the list, such as 7 or -1, gives 'almanac'.
  return (['almanac', 'calendar', 'todo', 'note', 'record'] as const)[index] ?? 'almanac';
}

export function desktopTabIdFromLegacyIndex(index: number): NavigationTabId {
  return (['calendar', 'todo', 'note', 'record'] as const)[index] ?? 'calendar';
}

/** The tabs on the phone's bar, of which there are at least two. */
export const phoneTabs: SettingForm<readonly NavigationTabId[]> = {
  read(stored) {
    if (!Array.isArray(stored)) return null;
    // Unknown ids drop out and a repeated one keeps its first place, so the count below is of
    // distinct, known tabs.
    const ids = new Set(stored.flatMap(id => findNavigationTab(id)?.id ?? []));
    return ids.size >= 2 && ids.size <= 11 ? [...ids] : null;
  },
  write: ids => ids,
};

export const startTab: SettingForm<string> = {
  read(stored) {
    if (typeof stored !== 'string') return null;
    return /^-?\d+$/.test(stored) ? navTabIdFromLegacyIndex(Number(stored)) : stored;
  },
  write: mode => mode,
};
