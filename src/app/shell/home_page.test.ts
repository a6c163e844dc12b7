/*
 * Tests `HomePageState` without rendering it: which tab it starts on, what it stores for each
 * layout, and how it treats tabs that are not on the bar, the back gesture and scrolling.
 * `openHome` writes preferences to a test device, builds services over them and returns the state
 * with the parts that tests look at. Tests then act as the user would, through `selectTab`,
 * `resize` or the open layers, and move the device's clock by hand where time matters.
 */
import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { tabBarFactorsKey } from '../../app_state/tab_bar_factors.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { CalendarPages, calendarPagesKey } from '../../calendar_ui/page/calendar_pages.ts';
import { DaySelection, selectedDayKey } from '../../month_grid/grid/day_selection.ts';
import type { PreferenceChanges } from '../../platform/preferences.ts';
import { openLayersKey } from '../../ui_common/dialogs/open_layers.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { createServices } from '../start/app_services.ts';
import { HomePageState } from './home_page.ts';
import { OpenedPages } from './opened_pages.ts';

/**
 * Shared by the tests of this file, and `openHome` does not reset them. A further test that calls
 * one of them can upset the `toHaveBeenCalledOnce` checks below.
 */
const [create, returnToStart] = [vi.fn(), vi.fn()];
/**
 * Only the calendar can create something or return to its start. `course` has a page without
 * either, and other tabs, such as `almanac`, have no page here at all.
 */
const tabs = new Map<string, object>([
  ['calendar', { create, returnToStart }],
  ['course', {}],
]);

async function openHome(stored: PreferenceChanges, usePhoneLayout: boolean) {
  const device = await createTestDevice();
  // Has to come before the services are made, so that the settings find these values at the start.
  await device.preferences.write(stored);
  const window = { isVisible: new ValueNotifier(true), vibrate() {} };
  const services = createServices(device, window, new OpenedPages([]))
    .provide(calendarPagesKey, new CalendarPages())
    .provide(selectedDayKey, new DaySelection());
  const home = new HomePageState({ services, tabs, usePhoneLayout });
  home.attach(() => {});
  const settings = services.get(appSettingsKey);
  return {
    home,
    device,
    settings,
    services,
    tabBar: services.get(tabBarFactorsKey).tabBarScrollFactor,
    // Does what a component does when it renders with other props: sets them first, then tells the
    // state, which compares its tabs with the new layout.
    resize(toPhone: boolean) {
      home.props = { services, tabs, usePhoneLayout: toPhone };
      home.propsChanged();
    },
    // Runs at the end of a test that holds the result with `await using`, also when an expectation
    // fails.
    async [Symbol.asyncDispose]() {
      // A save that is under way needs the folder.
      await settings.saveAllSettings();
      await device.dispose();
    },
  };
}

const phone = true;
const wide = false;

test.each<[string, PreferenceChanges, boolean, string]>([
  ['nothing is stored', {}, phone, 'almanac'],
  ['nothing is stored', {}, wide, 'calendar'],
  ['the last tab', { lastMobileTabId: 'todo', lastDesktopTabId: 'note' }, phone, 'todo'],
  ['the last tab', { lastMobileTabId: 'todo', lastDesktopTabId: 'note' }, wide, 'note'],
  ['the last tab, remembered by its place', { home_tab_cache: 2 }, phone, 'todo'],
  ['a fixed tab', { homeTabMode: 'record', lastMobileTabId: 'todo' }, phone, 'record'],
  ['a fixed tab that is not on the bar', { homeTabMode: 'weather' }, phone, 'almanac'],
  [
    'a fixed tab that is no module',
    { homeTabMode: 'weather', mobileNavTabs: ['todo', 'weather'] },
    wide,
    'calendar',
  ],
  ['the overview', { homeTabMode: 'overview' }, wide, 'overview'],
])('starts on %s: %o', async (_, stored, usePhoneLayout, tab) => {
  await using opened = await openHome(stored, usePhoneLayout);
  expect(opened.home.currentTabId).toBe(tab);
});

test('counts which tab is seen and how it was reached, and of 生理期 nothing', async () => {
  await using opened = await openHome({ mobileNavTabs: ['calendar', 'course', 'cycle'] }, phone);
  const { home, services } = opened;
  // Set only now, so that the tab seen at the start is not counted.
  const record = vi.spyOn(services.get(usageEventsKey), 'record');
  home.selectTab('cycle');
  home.selectTab('course');
  // Going through `openModule` is reported as `navigation`, while `selectTab` is reported as
  // `user`. The calendar appears under the name `schedule`.
  home.openModule('calendar');
  expect(
    record.mock.calls.map(([, parameters]) =>
      Object.values(parameters ?? {})
        .slice(1)
        .join(' '),
    ),
  ).toEqual([
    'course open user',
    'course visible foreground',
    'schedule open navigation',
    'schedule visible foreground',
  ]);
});

test('phones have the picture of a theme only behind the modules, wide windows behind every tab', async () => {
  await using opened = await openHome({ mobileNavTabs: ['course', 'upcoming'] }, phone);
  const { home, resize } = opened;
  // Selects each tab in turn and leaves `upcoming` open, so the check after `resize` concerns the
  // very tab that had no picture on the phone.
  const seen = home.tabIds.map(id => {
    home.selectTab(id);
    return home.showsPicture;
  });
  expect(seen).toEqual([true, false]);
  resize(wide);
  expect(home.showsPicture).toBe(true);
});

test('the open module stays open when the layout changes', async () => {
  await using opened = await openHome({ mobileNavTabs: ['course', 'upcoming'] }, wide);
  const { home, resize, settings } = opened;
  // On a wide window the tabs from the phone's bar come after seven fixed places.
  expect(home.tabIds.slice(7)).toEqual(['upcoming']);
  expect(home.furtherRailIds).toEqual(['course', 'upcoming']);

  home.selectTab('overview');
  resize(phone);
  // A tab that is open but not on the bar is added at its end. The change of layout is no choice
  // by the user, so `lastMobileTabId` keeps its default.
  expect([home.currentTabId, home.tabIds]).toEqual(['overview', ['course', 'upcoming', 'overview']]);
  expect(settings.lastMobileTabId).toBe('almanac');

  // Choosing another tab takes the added one away again.
  home.selectTab('upcoming');
  expect(home.tabIds).toEqual(['course', 'upcoming']);
  resize(wide);
  expect(home.currentTabId).toBe('upcoming');
});

test('remembers the chosen tab for each layout', async () => {
  await using opened = await openHome({}, phone);
  const { home, device, resize, settings } = opened;
  home.selectTab('todo');
  // The preferences are read directly below, so the save has to be finished first.
  await settings.saveAllSettings();
  const { preferences } = device;
  expect([preferences.getNumber('home_tab_cache'), preferences.getString('lastMobileTabId')]).toEqual([
    2,
    'todo',
  ]);

  resize(wide);
  home.selectTab('note');
  await settings.saveAllSettings();
  expect([preferences.getNumber('home_tab_cache'), preferences.getString('lastDesktopTabId')]).toEqual([
    5,
    'note',
  ]);
  // The place is shared by both layouts and was overwritten with 5, but each layout keeps its own
  // tab id.
  expect(preferences.getString('lastMobileTabId')).toBe('todo');
});

test('a tab that the user takes off the bar gives way to the first one', async () => {
  await using opened = await openHome({}, phone);
  const { home, settings } = opened;
  home.selectTab('note');
  settings.change({ mobileNavTabs: ['todo', 'settings'] });
  expect([home.currentTabId, home.tabIds]).toEqual(['todo', ['todo', 'settings']]);
  expect(settings.lastMobileTabId).toBe('todo');

  // Users choose tabs on the settings tab, which stays open.
  home.selectTab('settings');
  settings.change({ mobileNavTabs: ['todo', 'calendar'] });
  expect([home.currentTabId, home.tabIds]).toEqual(['settings', ['todo', 'calendar', 'settings']]);
  home.selectTab('calendar');
  expect(home.tabIds).toEqual(['todo', 'calendar']);
});

test('the create button waits for the page of its tab', async () => {
  await using opened = await openHome({}, phone);
  const { home } = opened;
  // The start is `almanac`, which has no entry in `tabs` and so nothing to create with.
  expect(home.showsCreateButton).toBe(false);
  home.selectTab('calendar');
  expect(home.showsCreateButton).toBe(true);
  home.createForCurrentTab();
  expect(create).toHaveBeenCalledOnce();
});

test('a second press on a tab leads back to its start, on phones', async () => {
  await using opened = await openHome({}, wide);
  const { home, resize } = opened;
  home.selectTab('calendar');
  expect(returnToStart).not.toHaveBeenCalled();
  resize(phone);
  // The calendar was already open before the window changed, so this is a second press. The same
  // press on the wide window did nothing.
  home.selectTab('calendar');
  expect(returnToStart).toHaveBeenCalledOnce();
});

test.each([
  [wide, ['note', 'todo']],
  [phone, ['note', 'todo']],
  [phone, ['calendar', 'todo']],
])('a tool leads to a day of the calendar, also where that has no tab: %o, %o', async (layout, tabs) => {
  await using opened = await openHome({ mobileNavTabs: tabs }, layout);
  const { home, services } = opened;
  home.selectTab('todo');
  const layers = services.get(openLayersKey);
  for (const _ of ['tool', 'dialog']) {
    // Each layer closes itself as soon as it is asked to, as a page with nothing to save does.
    const close = layers.add(() => close());
  }
  services.get(calendarPagesKey).openCalendarAtDate?.(DateTime.wall(2027, 2, 26));
  expect([home.currentTabId, home.tabIds.includes('calendar'), layers.depth]).toEqual(['calendar', true, 0]);
  expect(services.get(selectedDayKey).day?.formatDateKey()).toBe('2027-02-26');
  // Closing the two layers must not pass for a back gesture on the bare tab, which would show the
  // hint about leaving the app.
  expect(services.get(toastCenterKey).toast.value).toBeNull();
});

test.each([wide, phone])('a tool that is a tab takes the place of the toolbox: %o', async layout => {
  await using opened = await openHome({}, layout);
  const { home, services } = opened;
  const { layers } = services.get(pageOpenerKey) as OpenedPages;
  const close = layers.add(() => close());
  services.get(pageOpenerKey).openTab?.('course');
  expect([home.currentTabId, layers.depth, home.showsCreateButton]).toEqual(['course', 0, false]);
  expect(layout === phone ? home.tabIds : home.furtherRailIds).toContain('course');
  // Only the phone offers a way back, yet `goBack` returns to the first tab in both layouts.
  expect(home.hasWayBack).toBe(layout === phone);
  home.goBack();
  expect([home.currentTabId, home.hasWayBack]).toEqual([layout === phone ? 'almanac' : 'calendar', false]);
  // Opened once more to show the other way out: choosing a tab also removes the added one.
  services.get(pageOpenerKey).openTab?.('course');
  home.selectTab('calendar');
  expect(layout === phone ? home.tabIds : home.furtherRailIds).not.toContain('course');
});

test('on phones, going back leaves the app when it is done twice within two seconds', async () => {
  await using opened = await openHome({}, phone);
  const { services, device, resize } = opened;
  const layers = services.get(openLayersKey);
  const toast = () => services.get(toastCenterKey).toast.value?.text;

  const close = layers.add(() => close());
  // On phones `stepsBack` is one more than the number of layers. With one layer it is 2, so going
  // back to 1 closes the layer and shows no hint.
  layers.closeDownTo(1);
  expect([layers.depth, toast()]).toEqual([0, undefined]);

  // Uses up the extra step. For two seconds `stepsBack` is 0, so another back gesture leaves the
  // app; after that the step returns and the hint is gone.
  layers.closeDownTo(0);
  expect([layers.stepsBack, toast()]).toEqual([0, '再按一次退出']);
  device.clock.advance(2_000);
  expect([layers.stepsBack, toast()]).toEqual([1, undefined]);
  resize(wide);
  expect(layers.stepsBack).toBe(0);
});

test('the bar makes room while the user scrolls, not while a page finds its place', async () => {
  await using opened = await openHome({}, phone);
  const { home, device, tabBar } = opened;
  // No touch came before this scroll, so the bar keeps its full factor of 1.
  home.pageScrolled();
  expect(tabBar.value).toBe(1);

  home.movedByHand();
  // Each scroll comes 200 ms after the last and keeps the bar away, though the touch itself was up
  // to 600 ms ago.
  for (const _ of Array.from({ length: 4 })) {
    home.pageScrolled();
    expect(tabBar.value).toBe(0);
    device.clock.advance(200);
  }
  // Now 250 ms have passed since the last scroll. The bar is back, and a scroll without a new
  // touch no longer moves it.
  device.clock.advance(50);
  expect(tabBar.value).toBe(1);
  home.pageScrolled();
  expect(tabBar.value).toBe(1);
});
