/*
 * Tests the state of the small calendar on the services of a started app with a test device. Each
 * test gets a fresh device, main services and page, and the page runs on the services derived for
 * the small window, so its calls pass through the lead to the main one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { ItemEditors } from '../../editing/open/item_editors.ts';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { startServices } from '../start/fixtures/start_services.ts';
import { SmallCalendarState } from './small_calendar.ts';
import { smallCalendarServices } from './small_calendar_services.ts';

let device: TestDevice;
let main: Services;
let page: SmallCalendarState;
const showMain = vi.fn();

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  // Two minutes before midnight, so that a short advance of the clock reaches the next day and
  // month.
  device = await createTestDevice({ now: DateTime.wall(2027, 1, 31, 23, 58) });
  main = await startServices(device);
  page = new SmallCalendarState({ services: smallCalendarServices(main, showMain).services });
  page.attach(() => {});
});
afterEach(() => device.dispose());

test('a new event is written in the main window, where text that is there is not lost', async () => {
  const showForm = vi.fn(async () => true);
  const editors = main.get(itemEditorKey);
  if (editors instanceof ItemEditors) editors.showForm = showForm;
  page.showDate(DateTime.wall(2027, 1, 20));
  page.createEvent();
  const input = { tab: 'event', start: DateTime.wall(2027, 1, 20) };
  // The lead asks about open layers before it runs the form, so the call comes only after
  // createEvent has returned.
  await vi.waitFor(() => expect(showForm).toHaveBeenCalledWith({ kind: 'new', input }, undefined));
  expect(showMain).toHaveBeenCalledTimes(1);

  const presenter = main.get(presenterKey);
  void presenter.showAdaptiveFormSheet('买票', () => null);
  presenter.layers[0]?.noteTyping();
  page.createEvent();
  await vi.waitFor(() => expect(presenter.layers).toHaveLength(2));
  // The second layer is the question about the typed text. Dismissing it makes the lead give null,
  // so the form is not called again and its count stays at 1.
  presenter.layers[1]?.dismiss();
  await vi.waitFor(() => expect(presenter.layers[1]?.open).toBe(false));
  expect([presenter.layers[0]?.open, showForm.mock.calls.length]).toEqual([true, 1]);
});

test('who has left it on today finds the new day in the morning', () => {
  // 23:58 plus five minutes is 00:03 on 1 February.
  device.clock.advance(5 * 60_000);
  expect(page.day.formatDateKey()).toBe('2027-02-01');
  expect(page.months.move.value).toEqual({ to: page.day });
});

test('the menu leads to each tab that the user has, and always to the notes', () => {
  main.get(appSettingsKey).change({ mobileNavTabs: ['todo', 'overview', 'record'] });
  expect(page.tabIds).toEqual(['overview', 'todo', 'note', 'record']);
});
